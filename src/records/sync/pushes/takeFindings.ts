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
import { contentOf, contentOfRows, giversOf, joinRows, judgeAnswers } from '../../whoseAnswer'
import { CASE_ANSWERS, CASE_FINDINGS } from '../payloads/secondaryCasePayload'
import { isGraver } from './caseVerdict'

const CASES = STORES.SECONDARY_SCREENINGS
/** Both follow from the findings, and a colleague's graver ones stay. */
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
  const { client_uuid, record_version, last_synced_record_version = 0 } = unsent
  const knownVersion = unsent.full_copy_version ?? last_synced_record_version
  const serverVersion = serverCase.record_version ?? 0
  if (caseStage(unsent) !== 'closedUnscreened' && serverVersion < knownVersion) return unsent
  return transactServersWord([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, client_uuid)
    if (stored?.record_version !== record_version) return null
    const isSigned = caseStage(stored) === 'filed'
    const lists = CHILD_LISTS.filter(({ list }) => !isSigned || !DECIDED_LISTS.includes(list))
    const others = lists.flatMap(({ list }) => serverCase[list] ?? [])
    const givers = giversOf(stored)
    const stands = judgeAnswers(givers, serverCase, others)
    // Two phones can reach the same version: their answers tell whose it is.
    const isNewer = serverVersion > knownVersion
    let hasOthersFindings = false
    for (const child of lists) {
      const rows = replacedBy(serverCase, child.list)
      if (!rows) continue
      const own = await tx.getAllByIndex(child.store, 'secondary_screening_id', client_uuid)
      const joined = joinRows(own, rows, stands)
      const isSame = contentOfRows(joined) === contentOfRows(own)
      if (isSame && !isNewer) continue
      await replaceRows(tx, client_uuid, child, joined)
      hasOthersFindings ||= !isSame
    }

    const given = withOfficersCodes(stored, serverCase)
    const told = (isSigned ? CASE_FINDINGS : CASE_ANSWERS).filter(
      field => given[field] !== undefined,
    )
    const findings = told.filter(field => !VERDICT.includes(field) && !stands(field))
    hasOthersFindings ||= contentOf(given, findings) !== contentOf(stored, findings)
    if (!isNewer && !hasOthersFindings) return stored
    // Without others' findings, a graver verdict may be this phone's own earlier one, since corrected.
    const isOwnVerdict = !hasOthersFindings && (!isNewer || givers.has('risk_level'))
    const isVerdictTaken = !isOwnVerdict && isGraver(serverCase, stored)
    const verdict = told.filter(field => isVerdictTaken && VERDICT.includes(field))
    const answers = Object.fromEntries(
      [...findings, ...verdict].map(field => [field, given[field]]),
    )
    // A new version tells the open form that there is news.
    const version = Math.max(record_version, serverVersion) + 1
    const versions = { record_version: version, full_copy_version: undefined }
    return tx.put(CASES, { ...stored, ...answers, ...versions })
  })
}
