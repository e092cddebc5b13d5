import type { AuthSession } from '@/records/access/session'
import { STORES } from '@/records/database/stores'
import { type Transaction, transact } from '@/records/database/transact'
import type { Alert } from '@/records/kinds/alert'
import type { Sex } from '@/records/kinds/codes'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { CaseIdentity, SecondaryCase } from '@/records/kinds/secondaryCase'
import { newRecordEnvelope } from '@/records/recordEnvelope'
import { isCaseFiled, isUnfiledListCopy } from '@/records/serverCase'
import { withoutParking } from '@/records/sync'
import { CASE_FINDINGS } from '@/records/sync/payloads/secondaryCasePayload'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { type Givers, joinRows, judgeAnswers, noteGivers } from '@/records/whoseAnswer'
import { untoldDisposition } from '../../labels'
import { type CaseRows, caseRowsIn, ROW_STORES, replaceCaseRows } from './caseRows'

// The sync engine and the queue write the same records while the form is open. So each write here
// changes only its own fields of the record as it is stored at that moment, and takes its rows along.

const { SECONDARY_SCREENINGS: CASES, NOTIFICATIONS: REFERRALS, ALERTS } = STORES

/** The stored case has been filed or closed by somebody else; nothing was written. */
export class CaseClosedError extends Error {
  readonly stored: SecondaryCase

  constructor(stored: SecondaryCase) {
    super('The case is closed')
    this.stored = stored
  }
}

export interface CaseChange {
  fields: Partial<SecondaryCase>
  rows?: Partial<CaseRows>
  /** Of the findings that are new to the case; the others stay as they are stored. */
  givers?: Givers
}

function edited<Stored extends SecondaryCase | ReferralNotification>(
  stored: Stored | null,
  held: Stored,
  fields: Partial<Stored>,
): Stored {
  return {
    ...(stored ?? held),
    ...fields,
    sync_status: 'UNSYNCED',
    record_version: Math.max(stored?.record_version || 1, held.record_version || 1) + 1,
    updated_at: sqlTimestampNow(),
  }
}

export type CaseTransaction = Transaction<typeof CASES | (typeof ROW_STORES)[number]>

export async function editCase(
  tx: CaseTransaction,
  held: SecondaryCase,
  { fields, rows = {}, givers = new Map() }: CaseChange,
) {
  const stored = await tx.get(CASES, held.client_uuid)
  if (stored && isCaseFiled(stored)) throw new CaseClosedError(stored)
  const { travel, symptoms, exposures } = await caseRowsIn(tx, held.client_uuid)
  const before = stored ?? held
  const stands = judgeAnswers(givers, before, [...travel, ...symptoms, ...exposures])
  await replaceCaseRows(tx, held.client_uuid, {
    ...rows,
    travel: rows.travel && joinRows(rows.travel, travel, stands),
    symptoms: rows.symptoms && joinRows(rows.symptoms, symptoms, stands),
    exposures: rows.exposures && joinRows(rows.exposures, exposures, stands),
  })
  const kept = CASE_FINDINGS.filter(field => before[field] !== undefined && !stands(field))
  // A case that is being worked on is not stale, whatever the queue's purge made of it meanwhile.
  const alive = stored?.deleted_at ? { deleted_at: null } : null
  const next = edited(stored, held, {
    case_status: 'IN_PROGRESS',
    ...alive,
    ...fields,
    ...Object.fromEntries(kept.map(field => [field, before[field]])),
  })
  const unsent_answers = noteGivers(before, givers, next.record_version)
  return tx.put(CASES, withoutParking({ ...next, unsent_answers }))
}

async function editReferral(
  tx: Transaction<typeof REFERRALS>,
  held: ReferralNotification,
  fields: Partial<ReferralNotification>,
) {
  return tx.put(REFERRALS, edited(await tx.get(REFERRALS, held.client_uuid), held, fields))
}

/** Opens the case and puts its referral in progress. A case that came meanwhile is taken instead. */
export function openCase(user: AuthSession, referral: ReferralNotification, sex: Sex | undefined) {
  return transact([CASES, REFERRALS], async tx => {
    const cases = await tx.getAllByIndex(CASES, 'notification_id', referral.client_uuid)
    const known = cases.find(stored => !stored.deleted_at && !isUnfiledListCopy(stored))
    if (known) return { secondaryCase: known, referral }

    const opened_at = sqlTimestampNow()
    const opening = { status: 'IN_PROGRESS', opened_at, assigned_user_id: user.id } as const
    const opened = await editReferral(tx, referral, opening)
    const secondaryCase = tx.put(CASES, {
      ...newRecordEnvelope(user),
      primary_screening_id: opened.primary_screening_id,
      notification_id: opened.client_uuid,
      opened_by_user_id: user.id,
      case_status: 'IN_PROGRESS',
      // One that is closed at once must still say who has left.
      traveler_full_name: opened.traveler_full_name,
      traveler_gender: sex || 'UNKNOWN',
      opened_at,
      opened_timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || null,
      dispositioned_at: null,
      closed_at: null,
      unsent_answers: { traveler_full_name: 0, traveler_gender: 0 },
    })
    return { secondaryCase, referral: opened }
  })
}

export function saveCase(held: SecondaryCase, change: CaseChange) {
  return transact([CASES, ...ROW_STORES], tx => editCase(tx, held, change))
}

interface Filing extends CaseChange {
  secondaryCase: SecondaryCase
  referral: ReferralNotification
  alert: Alert | null
}

/** Closes case and referral and raises the alert, all or nothing. A case never gets a second alert. */
export function fileCase({ secondaryCase, referral, alert, fields, ...change }: Filing) {
  return transact([CASES, REFERRALS, ALERTS, ...ROW_STORES], async tx => {
    const closed_at = sqlTimestampNow()
    const ending = {
      case_status: 'CLOSED',
      // A close without screening, which this filing replaces, has left its reason here.
      disposition_details:
        untoldDisposition({ final_disposition: fields.final_disposition }) || null,
      dispositioned_at: closed_at,
      closed_at,
    } as const
    const earlier = await tx.getAllByIndex(
      ALERTS,
      'secondary_screening_id',
      secondaryCase.client_uuid,
    )
    const hasAlert = earlier.some(({ deleted_at }) => !deleted_at)
    return {
      secondaryCase: await editCase(tx, secondaryCase, {
        ...change,
        fields: { ...fields, ...ending },
      }),
      referral: await editReferral(tx, referral, { status: 'CLOSED', closed_at }),
      alert: alert && !hasAlert ? tx.put(ALERTS, alert) : null,
    }
  })
}

/** Lets the lists name the traveller of an open case; it is sent with the next save. */
export function keepNameOnCase(caseUuid: string, name: CaseIdentity) {
  return transact(CASES, async tx => {
    const stored = await tx.get(CASES, caseUuid)
    if (!stored || isCaseFiled(stored)) return
    const named = { ...stored, ...name }
    if (JSON.stringify(named) !== JSON.stringify(stored)) {
      tx.put(CASES, { ...named, updated_at: sqlTimestampNow() })
    }
  })
}
