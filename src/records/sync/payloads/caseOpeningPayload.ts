import { APP_CONFIG } from '../../appConfig'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { serverNowIso } from '../../time/clock'

/** The number of the officer who opened the case; 0 when the case does not say. */
export function caseOpener(secondaryCase: SecondaryCase) {
  return Number(secondaryCase.opened_by_user_id || secondaryCase.created_by_user_id) || 0
}

/** The few words with which a case is opened on the server. */
export function buildCaseOpeningPayload(secondaryCase: SecondaryCase) {
  return {
    client_uuid: secondaryCase.client_uuid,
    reference_data_version: secondaryCase.reference_data_version || APP_CONFIG.REFERENCE_DATA_VER,
    notification_id: secondaryCase.notification_id,
    primary_screening_id: secondaryCase.primary_screening_id,
    opened_by_user_id: caseOpener(secondaryCase),
    opened_at: secondaryCase.opened_at || serverNowIso(),
    opened_timezone: secondaryCase.opened_timezone || null,
    device_id: secondaryCase.device_id || 'unknown',
    app_version: secondaryCase.app_version || APP_CONFIG.VERSION,
    platform: secondaryCase.platform || 'ANDROID',
    traveler_gender: secondaryCase.traveler_gender || 'UNKNOWN',
    record_version: secondaryCase.record_version || 1,
  }
}
