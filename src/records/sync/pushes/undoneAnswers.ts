import { dbGetAllByIndex } from '../../database/operations'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { CHILD_LISTS, caseStage, type ServerCase } from '../../serverCase'
import { codeOf, contentOf, giversOf } from '../../whoseAnswer'
import type { ServerId } from '../syncFields'
import { type CaseLook, lookById } from './lookAtCase'

/**
 * On a slow line another phone can look before this one's save arrives, and save after it: the server
 * takes both, and the answers of the first are gone. Gives the look by which they have to be sent
 * again, or which was not answered; null when they stand.
 */
export async function lookWhetherUndone(
  sent: SecondaryCase,
  serverId: ServerId,
): Promise<CaseLook | null> {
  const names = [...giversOf(sent)].flatMap(([name, giver]) => (giver === 'officer' ? name : []))
  if (caseStage(sent) !== 'open' || names.length === 0) return null
  const look = await lookById(sent, serverId)
  const stands = !look.unanswered && !(await isAnyUndone(names, sent, look.serverCase))
  return stands ? null : look
}

/**
 * A newer version may hold another answer, since its officer has seen this one's. None at all was
 * hardly meant: whoever saved that had looked too early.
 */
async function isAnyUndone(names: string[], sent: SecondaryCase, serverCase: ServerCase | null) {
  if (!serverCase) return false
  const isNewer = (serverCase.record_version ?? 0) > sent.record_version
  // An answer of the server may lack lists and fields.
  const told = CHILD_LISTS.filter(({ list }) => serverCase[list])
  const own = await Promise.all(
    told.map(({ store }) => dbGetAllByIndex(store, 'secondary_screening_id', sent.client_uuid)),
  )
  const ownAnswer = answersIn(sent, own.flat())
  const heldAnswer = answersIn(
    serverCase,
    told.flatMap(({ list }) => serverCase[list] ?? []),
  )
  return names
    .filter(name => !(name in sent) || serverCase[name] !== undefined)
    .some(name => {
      const held = heldAnswer(name)
      return held !== ownAnswer(name) && (!isNewer || held === NOTHING)
    })
}

const NOTHING = contentOf({}, [''])

const answersIn = (held: object, rows: readonly object[]) => (name: string) => {
  const row = rows.find(each => codeOf(each) === name)
  return row ? contentOf(row) : contentOf(held, [name])
}
