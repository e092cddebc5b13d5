/*
 * Turns a stored aggregated submission into the object that goes to the server, naming each field
 * so that nothing else on the record goes along. Missing counts become 0 and missing notes or
 * template details become null, while the identifiers, the period and the record version pass
 * through as stored.
 */
import { APP_CONFIG } from '../../appConfig'
import type { UserId } from '../../kinds/codes'
import type { AggregatedSubmission } from '../../kinds/others'

/**
 * The submitter is the first filled value of the submission's own submitter, its creator and
 * `fallbackUserId`. With none of the three, the field holds whatever empty fallback was passed in.
 */
export function buildAggregatedPayload(
  submission: AggregatedSubmission,
  fallbackUserId?: UserId | null,
) {
  // `template_values` is sent as a list in every case: anything that is not an array becomes `[]`.
  return {
    client_uuid: submission.client_uuid,
    reference_data_version: submission.reference_data_version,
    submitted_by_user_id:
      submission.submitted_by_user_id || submission.created_by_user_id || fallbackUserId,
    period_start: submission.period_start,
    period_end: submission.period_end,
    total_screened: submission.total_screened ?? 0,
    total_male: submission.total_male ?? 0,
    total_female: submission.total_female ?? 0,
    total_other: 0,
    total_unknown_gender: 0,
    total_symptomatic: submission.total_symptomatic ?? 0,
    total_asymptomatic: submission.total_asymptomatic ?? 0,
    total_referrals: submission.total_referrals ?? 0,
    total_alerts: submission.total_alerts ?? 0,
    notes: submission.notes || null,
    template_id: submission.template_id ?? null,
    template_code: submission.template_code ?? null,
    template_version: submission.template_version ?? null,
    template_values: Array.isArray(submission.template_values) ? submission.template_values : [],
    device_id: submission.device_id,
    app_version: submission.app_version || APP_CONFIG.VERSION,
    platform: submission.platform || 'ANDROID',
    record_version: submission.record_version,
  }
}
