import { STORES } from '../../database/stores'
import { transactServersWord } from '../../database/transact'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import {
  CASE_CHILD_STORES,
  CHILD_LISTS,
  caseStage,
  replaceRows,
  type ServerCase,
  withOfficersCodes,
} from '../../serverCase'
import { isUnanswered } from '../../whoseAnswer'
import { CASE_ANSWERS } from '../payloads/secondaryCasePayload'
import { takeFindings } from './takeFindings'

const CASES = STORES.SECONDARY_SCREENINGS

/**
 * Gives the stored case what others have answered, so that sending it undoes none of that. Null when
 * the case has been edited meanwhile.
 */
export function fillFromServer(unsent: SecondaryCase, serverCase: ServerCase) {
  return unsent.unsent_answers ? takeFindings(unsent, serverCase) : fillGaps(unsent, serverCase)
}

/**
 * Nobody noted whose the answers are: the phone's stand, and the server's fill its gaps. Where the
 * phone has nothing to send but a close, all of the server's go before its own, which may be older.
 */
function fillGaps(
  { client_uuid, record_version }: SecondaryCase,
  serverCase: ServerCase,
): Promise<SecondaryCase | null> {
  return transactServersWord([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, client_uuid)
    if (stored?.record_version !== record_version) return null
    const isOnlyClosed = lacksOnlyClose(stored)
    for (const child of CHILD_LISTS) {
      const rows = serverCase[child.list] ?? []
      const own = await tx.getAllByIndex(child.store, 'secondary_screening_id', client_uuid)
      const isTaken = own.length === 0 || (isOnlyClosed && rows.length > 0)
      if (isTaken) await replaceRows(tx, client_uuid, child, rows)
    }
    const given = withOfficersCodes(stored, serverCase)
    const taken = CASE_ANSWERS.filter(
      field => !isUnanswered(given[field]) && (isOnlyClosed || isUnanswered(stored[field])),
    )
    const answers = Object.fromEntries(taken.map(field => [field, given[field]]))
    const versions = isOnlyClosed ? versionsAbove(stored, serverCase) : null
    return tx.put(CASES, { ...stored, ...answers, ...versions })
  })
}

/** The server has had every answer of the version that was closed; the first version has none. */
function lacksOnlyClose(stored: SecondaryCase) {
  const { record_version, last_synced_record_version = 1 } = stored
  return (
    caseStage(stored) === 'closedUnscreened' && last_synced_record_version >= record_version - 1
  )
}

/** The close comes right after the server's version, also if it has to be sent again. */
function versionsAbove({ record_version }: SecondaryCase, serverCase: ServerCase) {
  const last_synced_record_version = Math.max(record_version - 1, serverCase.record_version ?? 0)
  return { last_synced_record_version, record_version: last_synced_record_version + 1 }
}
