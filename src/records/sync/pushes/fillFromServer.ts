import { STORES } from '../../database/stores'
import { transact } from '../../database/transact'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { isBlank } from '../../lists'
import { CASE_CHILD_STORES, CHILD_LISTS, replaceRows, type ServerCase } from '../../serverCase'
import { CASE_ANSWERS } from '../payloads/secondaryCasePayload'

const CASES = STORES.SECONDARY_SCREENINGS

/**
 * Gives the stored case the answers and rows that only the server has, so that sending it blanks
 * none of them. Null when the case has been edited meanwhile.
 */
export function fillFromServer(
  { client_uuid, record_version }: SecondaryCase,
  serverCase: ServerCase,
): Promise<SecondaryCase | null> {
  return transact([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, client_uuid)
    if (stored?.record_version !== record_version) return null
    for (const child of CHILD_LISTS) {
      const own = await tx.getAllByIndex(child.store, 'secondary_screening_id', client_uuid)
      if (own.length === 0) await replaceRows(tx, client_uuid, child, serverCase[child.list] ?? [])
    }
    const missing = CASE_ANSWERS.filter(
      field => isUnanswered(stored[field]) && !isUnanswered(serverCase[field]),
    )
    const answers = Object.fromEntries(missing.map(field => [field, serverCase[field]]))
    return tx.put(CASES, { ...stored, ...answers })
  })
}

const isUnanswered = (value: unknown) => isBlank(value) || value === 'UNKNOWN'
