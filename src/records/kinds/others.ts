import type { RecordEnvelope } from '../recordEnvelope'
import type { SyncFields } from '../sync/syncFields'
import { isFlagSet } from '../values'
import type { TemperatureUnit, UserId } from './codes'

/** A person to whom the server sends notices about alerts. */
export interface PoeContact extends RecordEnvelope, SyncFields, ContactSubscriptions {
  level: 'POE' | 'DISTRICT' | 'PHEOC' | 'NATIONAL' | 'WHO'
  /** 1 is called first; larger numbers are backups. */
  priority_order: number | null
  full_name: string
  position: string | null
  organisation: string | null
  phone: string | null
  alternate_phone: string | null
  email: string | null
  alternate_email: string | null
  preferred_channel: 'EMAIL' | 'SMS' | 'BOTH' | null
  /** The server's id of the next contact of the chain. */
  escalates_to_contact_id: number | null
  notes: string | null
  is_active?: boolean | number
}

export const CONTACT_SUBSCRIPTIONS = [
  'receives_critical',
  'receives_high',
  'receives_medium',
  'receives_low',
  'receives_tier1',
  'receives_tier2',
  'receives_breach_alerts',
  'receives_followup_reminders',
  'receives_daily_report',
  'receives_weekly_report',
] as const

export type ContactSubscription = (typeof CONTACT_SUBSCRIPTIONS)[number]

export type ContactSubscriptions = { [key in ContactSubscription]?: boolean | number | null }

type ScanRouteEnvelope = Pick<
  RecordEnvelope,
  | 'client_uuid'
  | 'app_version'
  | 'platform'
  | 'sync_status'
  | 'record_version'
  | 'sync_attempt_count'
  | 'last_sync_error'
  | 'created_at'
  | 'updated_at'
> &
  Partial<Pick<RecordEnvelope, 'server_id' | 'synced_at'>>

/** A scanned self-screening pass that waits for the server to record it. */
export interface ScanRouteRecord extends ScanRouteEnvelope, SyncFields {
  /** Reference of the pass. */
  public_ref: string
  /** Proves the pass; erased once the server has taken the scan. */
  token: string | null
  user_id: UserId | null
  country_code: string
  poe_code: string
  observed_temperature_value: number | null
  observed_temperature_unit: TemperatureUnit
  force_refer: boolean
  device_id: string | null
  /** What the server made of the scan. */
  result: Record<string, unknown> | null
}

export interface AggregatedTemplateValue {
  template_id: number
  template_column_id: number
  column_key: string
  data_type: 'INTEGER' | 'DECIMAL' | 'PERCENT' | 'TEXT' | 'BOOLEAN' | 'DATE' | 'SELECT'
  value_numeric: number | null
  value_text: string | null
  value_boolean: boolean | null
}

/** One report of a point of entry over one period. */
export interface AggregatedSubmission extends RecordEnvelope, SyncFields {
  submitted_by_user_id: UserId | null
  /** First day, "YYYY-MM-DD 00:00:00". */
  period_start: string
  /** Last day, "YYYY-MM-DD 23:59:59". */
  period_end: string
  total_screened: number
  total_male: number
  total_female: number
  total_other: number
  total_unknown_gender: number
  total_symptomatic: number
  total_asymptomatic: number
  total_referrals?: number
  total_alerts?: number
  notes: string | null
  template_id: number
  template_code: string
  template_version: number
  template_values: AggregatedTemplateValue[]
  is_local_draft: false
  submitted_by_name?: string | null
  user_full_name?: string | null
  deleted_at?: string | null
}

/** An unfinished report. It lies among the submissions, one a template and period, and is never sent. */
export interface ReportDraft
  extends Omit<RecordEnvelope, 'sync_status'>,
    Pick<
      AggregatedSubmission,
      | 'submitted_by_user_id'
      | 'period_start'
      | 'period_end'
      | 'notes'
      | 'template_id'
      | 'template_code'
      | 'template_version'
      | 'deleted_at'
    > {
  /** Older builds left their drafts `UNSYNCED`. */
  sync_status: 'DRAFT' | 'UNSYNCED'
  is_local_draft: true
  /** By column key. */
  draft_values: Record<string, number | string | boolean>
  draft_step?: string
}

export function isReportDraft(row: { sync_status?: unknown; is_local_draft?: unknown } | null) {
  return row?.sync_status === 'DRAFT' || isFlagSet(row?.is_local_draft)
}
