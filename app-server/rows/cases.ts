import type { CaseStatus, UserId } from '@/records/kinds/codes'
import type {
  CaseChild,
  CaseDecision,
  CaseIdentity,
  CaseVitalSigns,
  SecondarySample,
} from '@/records/kinds/secondaryCase'
import type { SecondaryCasePayload } from '@/records/sync/payloads/secondaryCasePayload'
import { placeCodes } from '../place'
import {
  type Fields,
  findByUuid,
  insertRow,
  type Row,
  reviseRow,
  rowsOf,
  type ServerState,
  updateRow,
} from '../state'
import { closeReferral, referralOf } from './referrals'
import type { ScreeningRow } from './screenings'

type ChildList = 'symptoms' | 'exposures' | 'actions' | 'travel_countries' | 'suspected_diseases'

/**
 * A case as the phone opens it and then sends it whole, with its child rows inside. Its own times
 * (`opened_at`, `dispositioned_at`, `closed_at`) are the phone's, in UTC.
 */
export interface CaseFields
  extends CaseIdentity,
    CaseVitalSigns,
    CaseDecision,
    Partial<Pick<SecondaryCasePayload, ChildList>> {
  client_uuid: string
  /** The screening's `client_uuid`, however the phone named the screening. */
  primary_screening_id?: string
  /** The referral as the phone knows it; `referralOf` the screening is the server's. */
  notification_id?: string | number
  opened_by_user_id?: UserId
  opened_at?: string
  case_status?: CaseStatus
  record_version?: number
  /** Entered on the server; no phone sends them. */
  samples?: (Omit<SecondarySample, keyof CaseChild> & { id: number })[]
}

export type CaseRow = Row<'secondary_screenings'>

export function isFiled({ case_status }: CaseRow) {
  return case_status === 'CLOSED' || case_status === 'DISPOSITIONED'
}

/** The newest case of a screening, and so of its referral. */
export function caseOf(state: ServerState, screeningUuid: unknown) {
  const cases = rowsOf(state, 'secondary_screenings')
  return cases.findLast(row => row.primary_screening_id === screeningUuid)
}

/** The screening behind a referral's uuid: the server's own, or the phone's that a case names. */
export function screeningUuidOf(state: ServerState, referralUuid: string) {
  const named =
    findByUuid(state, 'notifications', referralUuid) ??
    rowsOf(state, 'secondary_screenings').find(row => row.notification_id === referralUuid)
  return named?.primary_screening_id
}

/** Opens a case at the place of its screening; the waiting referral is then in progress. */
export function openCase(
  state: ServerState,
  screening: ScreeningRow,
  opening: CaseFields & Fields,
  at?: number,
): CaseRow {
  const referral = referralOf(state, screening.client_uuid)
  if (referral?.status === 'OPEN') {
    const { opened_at = null, opened_by_user_id: assigned_user_id = null } = opening
    reviseRow(referral, { status: 'IN_PROGRESS', opened_at, assigned_user_id }, at)
  }
  const parent = { ...placeCodes(screening), primary_screening_id: screening.client_uuid }
  const table = 'secondary_screenings'
  return insertRow(state, table, { ...opening, ...parent, case_status: 'IN_PROGRESS' }, at)
}

/** Changes a case; once it is filed, its referral is closed. */
export function saveCase(
  state: ServerState,
  held: CaseRow,
  changes: Partial<CaseRow>,
  at?: number,
) {
  updateRow(held, changes, at)
  const referral = referralOf(state, held.primary_screening_id)
  if (referral && isFiled(held)) closeReferral(referral, at)
  return held
}
