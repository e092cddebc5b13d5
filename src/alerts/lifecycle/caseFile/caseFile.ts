import { flag, list, optional, row, texts } from '@/records/rowReader'
import { readAlertRow } from '../../alertRow'
import { readAdvisor } from './advisor'
import { CLINICAL_RECORD } from './clinicalRecord'

export const readTasks = list(
  row({
    ...texts('id', 'action_code', 'action_label', 'status', 'due_at', 'notes'),
    blocks_closure: flag,
  }),
)

export const isOpenTask = ({ status }: { status: string }) =>
  status !== 'COMPLETED' && status !== 'NOT_APPLICABLE'

const readTimelineEvent = row({
  ...texts('id', 'created_at', 'severity', 'event_category', 'event_code', 'summary'),
  ...texts('actor_name', 'actor_role'),
  /** Made on this phone; it goes with the next case file from the server. */
  pending: flag,
})

/** An outcome as recorded. What was not stated is empty. */
export const readCaseOutcome = optional(
  row({
    ...texts('case_classification', 'case_classification_reason', 'clinical_outcome'),
    ...texts('lab_status', 'lab_disease_code', 'lab_test_method'),
    ...texts('ph_action', 'outbreak_status', 'ihr_reference', 'notes', 'source'),
    ihr_notified: flag,
  }),
)

/** The notices that the server has sent about an alert. */
export const readCommsInbox = row({
  notifications: list(
    row(texts('id', 'template_code', 'recipient_email', 'status', 'sent_at', 'error_detail')),
  ),
})

/** A missing list reads as empty, a missing text as empty, anything else that is missing as null. */
export const readCaseFile = row({
  alert: readAlertRow,
  advisor: readAdvisor,
  followups: readTasks,
  blockers: readTasks,
  timeline: list(readTimelineEvent),
  comments: list(row(texts('id', 'author_name', 'author_user_id', 'created_at', 'body_text'))),
  evidence: list(
    row({
      ...texts('id', 'title', 'category', 'description', 'file_mime', 'external_url'),
      ...texts('uploader_name', 'created_at'),
    }),
  ),
  case_outcome: readCaseOutcome,
  breach_reports: list(
    row({
      ...texts('id', 'phase', 'status', 'created_at'),
      ...texts('root_cause_category', 'root_cause_text', 'mitigation_plan'),
    }),
  ),
  permissions: row({
    can_acknowledge: flag,
    can_close: flag,
    can_reopen: flag,
    can_escalate: flag,
    can_reassign: flag,
    can_record_outcome: flag,
    can_log_breach: flag,
  }),
  ...CLINICAL_RECORD,
})

export type AlertCaseFile = ReturnType<typeof readCaseFile>
export type RecordedOutcome = AlertCaseFile['case_outcome']
export type AlertTask = AlertCaseFile['followups'][number]
export type AlertTimelineEvent = AlertCaseFile['timeline'][number]
export type AlertNoticeRow = ReturnType<typeof readCommsInbox>['notifications'][number]
