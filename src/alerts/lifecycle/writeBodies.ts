/*
 * Describes the input of the writes on an alert, from closing and escalating to evidence and
 * breach reports. These are types only, so nothing is checked at run time. The follow-up,
 * resolution, evidence and breach shapes go into the request bodies under these same field names,
 * so renaming a field changes what the server receives.
 */
import type { AlertCloseCategory } from '@/records/kinds/alert'
import type { RoutingLevel } from '@/records/kinds/codes'
import type { TimelinessPhase } from '../escalation/timeliness'

export interface CloseArguments {
  close_category?: AlertCloseCategory
  close_note?: string
  /** For a duplicate: the alert that stays. */
  merged_into_alert_id?: number | null
  /**
   * Either 1 or left out; the type admits neither `true` nor 0.
   */
  override_blocking_followups?: 1
  override_reason?: string
}

export interface Reassignment {
  owner_user_id: number
  level: RoutingLevel | null
  reason: string | null
}

export interface Escalation {
  to_level: RoutingLevel
  reason: string
  notify?: boolean
}

export interface FollowupTaskForm {
  action_code: string
  action_label: string
  /** On the clock of whoever chose it; empty for none. */
  due_at: string
  blocks_closure: boolean
  notes: string
  /**
   * `addFollowup` makes a key when this is left out.
   */
  client_uuid?: string
  /** The words of its notices. */
  title?: string
  /**
   * Stands in for a missing title in the notice of a new follow-up, and is part of the reminder's
   * text.
   */
  action_text?: string
}

/**
 * When all blockers are resolved at once, the same reason and reference are sent for each of them.
 */
export interface BlockerResolution {
  resolution: 'COMPLETED' | 'NOT_APPLICABLE'
  reason: string
  evidence_ref?: string | null
}

/** The empty text means "not stated". */
export interface CaseOutcome {
  /**
   * Has no empty choice, unlike the lab, clinical and action fields: a classification must be
   * given, if only `UNKNOWN`.
   */
  case_classification:
    | 'SUSPECTED'
    | 'PROBABLE'
    | 'CONFIRMED'
    | 'DISCARDED'
    | 'LOST_TO_FOLLOWUP'
    | 'UNKNOWN'
  case_classification_reason: string
  lab_status:
    | ''
    | 'PENDING'
    | 'POSITIVE'
    | 'NEGATIVE'
    | 'INCONCLUSIVE'
    | 'INSUFFICIENT_SAMPLE'
    | 'NOT_TESTED'
  lab_disease_code: string
  lab_test_method: string
  clinical_outcome:
    | ''
    | 'RECOVERED'
    | 'CONVALESCING'
    | 'DECEASED'
    | 'LOST_TO_FOLLOWUP'
    | 'TRANSFERRED'
    | 'UNKNOWN'
  ph_action:
    | ''
    | 'STANDARD_SURVEILLANCE'
    | 'ENHANCED_SURVEILLANCE'
    | 'OUTBREAK_INVESTIGATION'
    | 'OUTBREAK_RESPONSE'
    | 'IHR_NOTIFIED'
  outbreak_status: 'NONE' | 'SPORADIC' | 'CLUSTER' | 'OUTBREAK' | 'EPIDEMIC' | 'PANDEMIC'
  ihr_notified: boolean
  ihr_reference: string
  notes: string
  source?: 'WIZARD'
}

export interface NewEvidence {
  category: 'PHOTO' | 'OTHER'
  title: string
  description?: string | null
  /**
   * The key must be present, and null says that there is no file; `external_url` works the same
   * way.
   */
  file_ref: string | null
  file_mime: string
  file_size_bytes: number
  external_url: string | null
}

export interface BreachReport {
  phase: TimelinessPhase
  target_hours: number | null
  elapsed_hours: number | null
  root_cause_category: string
  root_cause_text: string
  mitigation_plan: string
  owner_level: RoutingLevel
}
