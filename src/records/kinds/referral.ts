import type { RecordEnvelope } from '../recordEnvelope'
import type { SyncFields } from '../sync/syncFields'
import type {
  ReferralPriority,
  ReferralStatus,
  Sex,
  TemperatureUnit,
  TravelDirection,
  UserId,
} from './codes'
import type { SelfScreenDeclaration } from './selfScreenDeclaration'

type FieldsOfServerCopies = 'server_id' | 'server_received_at' | 'sync_note'
type FieldsNeverKept = 'idempotency_key' | 'created_by_role'

/**
 * The referral of a traveller with symptoms to secondary screening. It is written together with its
 * screening and never sent itself: the server makes its own when the screening arrives.
 */
export interface ReferralNotification
  extends Omit<RecordEnvelope, FieldsOfServerCopies | FieldsNeverKept | 'app_version'>,
    Partial<Pick<RecordEnvelope, FieldsOfServerCopies>>,
    SyncFields {
  app_version: string | null
  /** The screening's `client_uuid`; a copy from the server may hold the server's id as text. */
  primary_screening_id: string
  primary_uuid: string | null
  /** The server's own uuid of a referral that was made on this phone; it is asked for by that. */
  server_uuid?: string | null
  notification_type: 'SECONDARY_REFERRAL'
  status: ReferralStatus
  priority: ReferralPriority
  reason_code: string
  reason_text: string | null
  assigned_role_key: string
  assigned_user_id: UserId | null
  assigned_user_name?: string | null
  opened_at: string | null
  closed_at: string | null
  gender: Sex | null
  traveler_full_name: string | null
  traveler_direction: TravelDirection | null
  temperature_value: number | null
  temperature_unit: TemperatureUnit | null
  captured_at: string | null
  screener_name: string | null
  is_voided_primary?: boolean
  /** Reference of the traveller's self-screening pass. */
  public_ref?: string | null
  /** It came while nobody watched the queue, which has yet to tell of it. */
  is_untold?: boolean
  self_screening_id?: number | null
  self_screen?: Partial<SelfScreenDeclaration>
  deleted_at?: string | null
}
