import { dbGetAllByIndex } from '../../database/operations'
import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { Alert } from '../../kinds/alert'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { nextVersion } from '../../recordEnvelope'
import { type CaseEnding, caseStage, isCaseFiled, type ServerCase } from '../../serverCase'
import { spaced } from '../../values'
import { guardedPatch } from '../attempt/guardedPatch'
import { markFailed } from '../attempt/recordMarks'
import type { PushOutcome, SyncRecord } from '../syncFields'
import { decisionAsSent } from './caseVerdict'
import { EDITED_MEANWHILE } from './pushSteps'

// What is stored and sent stays in English. The register translates its sentences as it shows them.

const FILED_FIRST = 'Another officer filed this case first'
const FILING_KEPT = 'Your filing is kept on this phone only'
const ENDED_FIRST = 'Another officer has ended this case'
const FINDINGS_KEPT = 'Your findings are kept on this phone only'
const WAY_ON = 'Continue the case and file it'
/** @english */
const SECOND_FILING = 'Second filing'

/** The phone keeps a filing that came after another officer's. */
export const isSecondFiling = (record: SyncRecord) => isParkedFor(FILED_FIRST, record)

/** The phone keeps an examination that went on after another officer had ended the case. */
export const isKeptExamination = (record: SyncRecord) => isParkedFor(ENDED_FIRST, record)

function isParkedFor(reason: string, { needs_attention, last_sync_error }: SyncRecord) {
  return Boolean(needs_attention && last_sync_error?.startsWith(reason))
}

/** Others may have acted on how the case ended, so what comes after waits for a person to settle it. */
export async function parkCase(
  unsent: SecondaryCase,
  serverCase: ServerCase,
): Promise<PushOutcome> {
  const isFiling = isCaseFiled(unsent)
  if (isFiling) await noteOnAlerts(unsent)
  const code = TAXONOMY_CODES.SYNC_CONFLICT_409
  const parked = await markFailed(
    STORES.SECONDARY_SCREENINGS,
    unsent,
    isFiling
      ? `${FILED_FIRST}${decisionOf(serverCase)}. ${FILING_KEPT}.`
      : `${ENDED_FIRST}${decisionOf(serverCase)}. ${FINDINGS_KEPT}. ${WAY_ON}.`,
    { terminal: true, attempted: true, code },
  )
  return parked ? { ok: false, parked, code, conflict: true } : EDITED_MEANWHILE
}

/** The alert goes out on the case of the first filing, which may be a harmless one. */
async function noteOnAlerts(filed: SecondaryCase) {
  const note = `${SECOND_FILING}${decisionOf(filed)}; the case holds another officer's.`
  const alerts = await dbGetAllByIndex(STORES.ALERTS, 'secondary_screening_id', filed.client_uuid)
  for (const alert of alerts.filter(found => !isSent(found))) {
    await guardedPatch<Alert>(STORES.ALERTS, alert.client_uuid, null, stored => {
      const details = stored.alert_details ?? ''
      if (isSent(stored) || details.startsWith(SECOND_FILING)) return stored
      return {
        ...stored,
        alert_details: `${note} ${details}`.trim(),
        record_version: nextVersion(stored.record_version),
      }
    })
  }
}

/** " (RELEASED, LOW risk)"; a code keeps no underscore, or the explanation of a refusal drops it. */
function decisionOf(ending: CaseEnding) {
  if (caseStage(ending) === 'closedUnscreened') return ' (not screened)'
  const [disposition, risk] = decisionAsSent(ending)
  const words = [disposition && spaced(disposition), risk && `${risk} risk`].filter(Boolean)
  return words.length > 0 ? ` (${words.join(', ')})` : ''
}
