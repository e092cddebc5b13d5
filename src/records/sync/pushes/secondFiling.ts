import { dbGetAllByIndex } from '../../database/operations'
import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { Alert } from '../../kinds/alert'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { nextVersion } from '../../recordEnvelope'
import type { CaseEnding, ServerCase } from '../../serverCase'
import { spaced } from '../../values'
import { guardedPatch } from '../attempt/guardedPatch'
import { markFailed } from '../attempt/recordMarks'
import type { PushOutcome, SyncRecord } from '../syncFields'
import { decisionAsSent } from './caseVerdict'

// What is stored and sent stays in English.

/** @english */
const FILED_FIRST = 'Another officer filed this case first'
/** @english */
const SECOND_FILING = 'Second filing'

/** The phone keeps a filing that came after another officer's. */
export function isSecondFiling({ needs_attention, last_sync_error }: SyncRecord) {
  return Boolean(needs_attention && last_sync_error?.startsWith(FILED_FIRST))
}

/** Others may have acted on the first filing, so the second waits for a person to settle it. */
export async function parkSecondFiling(
  filed: SecondaryCase,
  serverCase: ServerCase,
): Promise<PushOutcome> {
  const code = TAXONOMY_CODES.SYNC_CONFLICT_409
  const reason = `${FILED_FIRST}${decisionOf(serverCase)}. Your filing is kept on this phone only.`
  await noteOnAlerts(filed)
  const parked = await markFailed(STORES.SECONDARY_SCREENINGS, filed, reason, {
    terminal: true,
    code,
  })
  return { ok: false, parked, code, conflict: true }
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
function decisionOf(filing: CaseEnding) {
  const [disposition, risk] = decisionAsSent(filing)
  const words = [disposition && spaced(disposition), risk && `${risk} risk`].filter(Boolean)
  return words.length > 0 ? ` (${words.join(', ')})` : ''
}
