import type { RecordEnvelope } from '../recordEnvelope'
import type { SyncFields } from '../sync/syncFields'
import type { Flag, RiskLevel, RoutingLevel, TemperatureUnit, UserId } from './codes'

export type AlertStatus = 'OPEN' | 'ACKNOWLEDGED' | 'CLOSED'

export type AlertCloseCategory =
  | 'RESOLVED'
  | 'FALSE_POSITIVE'
  | 'DUPLICATE'
  | 'LOST_TO_FOLLOWUP'
  | 'TRANSFERRED_OUT_OF_COUNTRY'
  | 'DECEASED'
  | 'OTHER'

/** An alert as raised when a case is filed; copies from the server carry the rest. */
export interface Alert extends RecordEnvelope, SyncFields, AlertServerFields {
  /** The case's `client_uuid`, or its server id when the case is not on this phone. */
  secondary_screening_id: string | number | null
  secondary_screening_client_uuid?: string | null
  generated_from: string
  risk_level: RiskLevel | null
  alert_code: string
  alert_title: string | null
  alert_details: string | null
  routed_to_level: RoutingLevel
  ihr_tier: string | null
  status: AlertStatus
  acknowledged_by_user_id: UserId | null
  acknowledged_at: string | null
  closed_at: string | null
  deleted_at?: string | null
}

/** Timeliness targets, in hours from an alert's creation. */
export interface SlaTargets {
  detect: number
  notify: number
  respond: number
}

export interface AlertServerFields extends AlertCaseFields {
  secondary_screening_server_id?: number | null
  cached_for_user_id?: UserId | null
  poe_name?: string | null
  district_name?: string | null
  province_name?: string | null
  pheoc_name?: string | null
  origin_device_id?: string | null
  hours_since_creation?: number | null
  overdue_24h?: boolean
  current_owner_level?: RoutingLevel | null
  current_owner_user_id?: number | null
  acknowledged_by_name?: string | null
  pheic_declared_at?: string | null
  close_category?: AlertCloseCategory | null
  close_note?: string | null
  /** The alert's own targets, in place of those of its risk. */
  sla_hours?: SlaTargets | null
}

/** What the server copies onto an alert from its case. */
interface AlertCaseFields {
  secondary_case_client_uuid?: string | null
  secondary_case?: {
    client_uuid?: string | null
    case_status?: string | null
    final_disposition?: string | null
    disposition_details?: string | null
    risk_level?: string | null
  } | null
  syndrome?: string | null
  top_disease_code?: string | null
  top_disease_name?: string | null
  /** In percent. */
  top_disease_confidence?: number | null
  top_suspected_disease?: { disease_code?: string | null; disease_name?: string | null } | null
  traveler_full_name?: string | null
  traveler_name?: string | null
  traveler_label?: string | null
  traveler_anonymous_code?: string | null
  traveler_nationality_country_code?: string | null
  traveler_nationality?: string | null
  traveler_age_or_dob?: string | null
  traveler_age_years?: number | null
  traveler_gender?: string | null
  temperature_value?: number | null
  temperature_unit?: TemperatureUnit | null
}

/** An alert as the server lists it. Any field may be missing, and a stored alert is one too. */
export type ServerAlertRow = Partial<Alert>

/** A task of an alert as the server lists it in the alert's case file. */
export interface FollowupTask {
  id?: number | string | null
  client_uuid: string
  /** The alert's server id; a task made on this phone waits for it. */
  alert_id?: number | string | null
  action_code: string
  action_label: string | null
  status: 'PENDING' | 'IN_PROGRESS' | 'COMPLETED' | 'NOT_APPLICABLE' | 'BLOCKED'
  due_at?: string | null
  started_at?: string | null
  completed_at?: string | null
  assigned_to_user_id?: UserId | null
  assigned_to_role?: string | null
  notes?: string | null
  evidence_ref?: string | null
  who_notification_reference?: string | null
  /** The alert cannot be closed while this task is open. */
  blocks_closure: Flag | boolean
  created_by_user_id: UserId | null
  device_id: string
}

/** A task that is kept on this phone until its alert and then the task itself are sent. */
export interface AlertFollowup extends RecordEnvelope, SyncFields, FollowupTask {
  client_uuid: string
  created_by_user_id: UserId | null
  device_id: string
  id?: number | string | null
  /** The alert's `client_uuid`. */
  alert_client_uuid: string | null
}
