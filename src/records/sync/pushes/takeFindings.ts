import { STORES } from '../../database/stores'
import { transactServersWord } from '../../database/transact'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import {
  CASE_CHILD_STORES,
  CHILD_LISTS,
  caseStage,
  replacedBy,
  replaceRows,
  type ServerCase,
  withOfficersCodes,
} from '../../serverCase'
import { giversOf, joinRows, judgeAnswers } from '../../whoseAnswer'
import { CASE_ANSWERS, CASE_FINDINGS } from '../payloads/secondaryCasePayload'
import { isGraver } from './caseVerdict'

const CASES = STORES.SECONDARY_SCREENINGS
/** Both follow from the findings, and the graver ones stay. */
const VERDICT: readonly string[] = ['syndrome_classification', 'risk_level']
/** What an officer signs for with a filing. */
const DECIDED_LISTS: readonly string[] = ['actions', 'suspected_diseases']

/**
 * Takes into an unsent case what others have found: all that this phone's officers have not answered
 * since the server last had it. A filing keeps its decision. Null when the case has been edited
 * meanwhile.
 */
export async function takeFindings(
  unsent: SecondaryCase,
  serverCase: ServerCase,
): Promise<SecondaryCase | null> {
  if (caseStage(unsent) !== 'closedUnscreened' && !isNews(unsent, serverCase)) return unsent
  const { client_uuid, record_version } = unsent
  return transactServersWord([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, client_uuid)
    if (stored?.record_version !== record_version) return null
    const isSigned = caseStage(stored) === 'filed'
    const lists = CHILD_LISTS.filter(({ list }) => !isSigned || !DECIDED_LISTS.includes(list))
    const others = lists.flatMap(({ list }) => serverCase[list] ?? [])
    const stands = judgeAnswers(giversOf(stored), serverCase, others)
    for (const child of lists) {
      const rows = replacedBy(serverCase, child.list)
      if (!rows) continue
      const own = await tx.getAllByIndex(child.store, 'secondary_screening_id', client_uuid)
      await replaceRows(tx, client_uuid, child, joinRows(own, rows, stands))
    }

    const given = withOfficersCodes(stored, serverCase)
    const isVerdictTaken = isGraver(serverCase, stored)
    const taken = (isSigned ? CASE_FINDINGS : CASE_ANSWERS).filter(field => {
      const isTaken = VERDICT.includes(field) ? isVerdictTaken : !stands(field)
      return isTaken && given[field] !== undefined
    })
    const answers = Object.fromEntries(taken.map(field => [field, given[field]]))
    // A new version tells the open form that there is news.
    const version = Math.max(record_version, serverCase.record_version ?? 0) + 1
    const versions = { record_version: version, full_copy_version: undefined }
    return tx.put(CASES, { ...stored, ...answers, ...versions })
  })
}

/** Somebody has written since the phone last had the whole case. */
function isNews(
  { full_copy_version, last_synced_record_version = 0 }: SecondaryCase,
  { record_version }: ServerCase,
) {
  return (record_version ?? 0) > (full_copy_version ?? last_synced_record_version)
}
