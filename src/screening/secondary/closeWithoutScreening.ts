import { STORES } from '@/records/database/stores'
import { transact } from '@/records/database/transact'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { nextVersion } from '@/records/recordEnvelope'
import { CLOSED_WITHOUT_SCREENING, isCaseFiled } from '@/records/serverCase'
import { withoutParking } from '@/records/sync'
import { caseRowsIn, ROW_STORES } from './form/case/caseRows'
import { type CaseTransaction, editCase } from './form/case/caseWrites'
import { unsavedChange } from './form/case/unsavedChange'

export const CLOSE_WITHOUT_SCREENING_REASONS = [
  { code: 'TRAVELLER_LEFT', label: 'Traveller left' },
  { code: 'OPENED_BY_MISTAKE', label: 'Opened by mistake' },
  { code: 'DUPLICATE', label: 'Duplicate' },
  { code: 'HANDLED_ELSEWHERE', label: 'Handled elsewhere' },
] as const

export type CloseReason = (typeof CLOSE_WITHOUT_SCREENING_REASONS)[number]['code']

/** What the case keeps as its `disposition_details`, in English; empty for an unknown code. */
export function closeReasonText(code: string): string {
  const reason = CLOSE_WITHOUT_SCREENING_REASONS.find(reason => reason.code === code)
  return reason ? `${CLOSED_WITHOUT_SCREENING}: ${reason.label}` : ''
}

/** The case as it is once closed; throws for an unknown reason and for a case that is filed. */
export function closeWithoutScreening(
  caseRecord: SecondaryCase | null | undefined,
  code: string,
  now: string,
): SecondaryCase {
  const disposition_details = closeReasonText(code)
  if (!disposition_details) throw new Error(`Unknown close reason: ${code}`)
  if (!caseRecord || isCaseFiled(caseRecord)) {
    throw new Error('Only a case still in progress can be closed without screening')
  }
  return {
    ...caseRecord,
    case_status: 'CLOSED',
    final_disposition: 'OTHER',
    disposition_details,
    dispositioned_at: caseRecord.dispositioned_at || now,
    closed_at: now,
    updated_at: now,
    record_version: nextVersion(caseRecord.record_version),
  }
}

interface Closing {
  caseUuid: string
  referralUuid: string
  reason: CloseReason
  now: string
  /** The versions of a form's own copies: the stored ones end above these too. */
  heldVersions?: { case?: number; referral?: number }
  /** Of the case form. What was entered there and not saved stays on the case. */
  draft?: unknown
}

/** In the version of the stored case: the closing is the same edit. */
async function withUnsaved(tx: CaseTransaction, stored: SecondaryCase | null, draft: unknown) {
  const change = stored && unsavedChange(draft, stored, await caseRowsIn(tx, stored.client_uuid))
  if (!change) return stored
  return { ...(await editCase(tx, stored, change)), record_version: stored.record_version }
}

/**
 * Closes a stored case and, where the phone holds it, its referral: both or neither. It throws as
 * `closeWithoutScreening` does, and leaves the sending to the caller.
 */
export function closeCaseAndReferral({
  caseUuid,
  referralUuid,
  reason,
  now,
  heldVersions,
  draft,
}: Closing) {
  const { SECONDARY_SCREENINGS: CASES, NOTIFICATIONS: REFERRALS } = STORES
  return transact([CASES, REFERRALS, ...ROW_STORES], async tx => {
    const stored = await tx.get(CASES, caseUuid)
    const isMistake = reason === 'OPENED_BY_MISTAKE'
    const examined = isMistake ? stored : await withUnsaved(tx, stored, draft)
    const closed = closeWithoutScreening(examined, reason, now)
    const referral = await tx.get(REFERRALS, referralUuid)
    return {
      caseRecord: tx.put(CASES, {
        ...withoutParking(closed),
        sync_status: 'UNSYNCED',
        record_version: Math.max(closed.record_version, nextVersion(heldVersions?.case)),
      }),
      referral:
        referral &&
        tx.put(REFERRALS, {
          ...referral,
          status: 'CLOSED',
          closed_at: now,
          updated_at: now,
          sync_status: 'UNSYNCED',
          record_version: Math.max(
            nextVersion(referral.record_version),
            nextVersion(heldVersions?.referral),
          ),
        }),
    }
  })
}
