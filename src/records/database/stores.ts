/** The object stores of the device's database, in the order in which they are listed everywhere. */
export const STORES = {
  /** User accounts; also the cached answers of the screening dashboard. */
  USERS_LOCAL: 'users_local',
  PRIMARY_SCREENINGS: 'primary_screenings',
  /** Referrals from primary to secondary screening. */
  NOTIFICATIONS: 'notifications',
  SECONDARY_SCREENINGS: 'secondary_screenings',
  SECONDARY_SYMPTOMS: 'secondary_symptoms',
  SECONDARY_EXPOSURES: 'secondary_exposures',
  SECONDARY_ACTIONS: 'secondary_actions',
  SECONDARY_SAMPLES: 'secondary_samples',
  SECONDARY_TRAVEL_COUNTRIES: 'secondary_travel_countries',
  SECONDARY_SUSPECTED_DISEASES: 'secondary_suspected_diseases',
  ALERTS: 'alerts',
  ALERT_FOLLOWUPS: 'alert_followups',
  AGGREGATED_SUBMISSIONS: 'aggregated_submissions',
  AGGREGATED_TEMPLATES_CACHE: 'aggregated_templates_cache',
  POE_NOTIFICATION_CONTACTS: 'poe_notification_contacts',
  SELF_SCREENINGS_CACHE: 'self_screenings_cache',
  /** Scanned passes that wait for a connection. */
  SELF_SCREEN_ROUTES: 'self_screen_routes',
  /** Kept for the devices that have them, and always empty: a full phone looks for space in the first. */
  SYNC_BATCHES: 'sync_batches',
  SYNC_BATCH_ITEMS: 'sync_batch_items',
} as const

export type StoreName = (typeof STORES)[keyof typeof STORES]

/** The field that holds a record's key. */
export const STORE_KEY_PATHS: Readonly<Record<StoreName, string>> = {
  users_local: 'client_uuid',
  primary_screenings: 'client_uuid',
  notifications: 'client_uuid',
  secondary_screenings: 'client_uuid',
  secondary_symptoms: 'client_uuid',
  secondary_exposures: 'client_uuid',
  secondary_actions: 'client_uuid',
  secondary_samples: 'client_uuid',
  secondary_travel_countries: 'client_uuid',
  secondary_suspected_diseases: 'client_uuid',
  alerts: 'client_uuid',
  alert_followups: 'client_uuid',
  aggregated_submissions: 'client_uuid',
  aggregated_templates_cache: 'id',
  poe_notification_contacts: 'client_uuid',
  self_screenings_cache: 'public_ref',
  self_screen_routes: 'client_uuid',
  sync_batches: 'client_batch_uuid',
  sync_batch_items: 'entity_client_uuid',
}

const CASE_ROW_INDEXES = ['secondary_screening_id']

/** Each index bears the name of its field, which it lists only where that holds a number or a text. */
export const STORE_INDEXES: Readonly<Record<StoreName, readonly string[]>> = {
  users_local: [
    'sync_status',
    'role_key',
    'country_code',
    'is_active',
    'username',
    'username_ci',
    'email_ci',
  ],
  primary_screenings: [
    'sync_status',
    'poe_code',
    'captured_at',
    'captured_by_user_id',
    'referral_created',
    'symptoms_present',
  ],
  notifications: [
    'sync_status',
    'poe_code',
    'primary_screening_id',
    'status',
    'notification_type',
    'priority',
  ],
  secondary_screenings: [
    'sync_status',
    'poe_code',
    'case_status',
    'primary_screening_id',
    'notification_id',
    'opened_by_user_id',
  ],
  secondary_symptoms: CASE_ROW_INDEXES,
  secondary_exposures: CASE_ROW_INDEXES,
  secondary_actions: CASE_ROW_INDEXES,
  secondary_samples: CASE_ROW_INDEXES,
  secondary_travel_countries: CASE_ROW_INDEXES,
  secondary_suspected_diseases: CASE_ROW_INDEXES,
  alerts: ['sync_status', 'poe_code', 'status', 'risk_level', 'secondary_screening_id'],
  alert_followups: [
    'sync_status',
    'poe_code',
    'alert_id',
    'alert_client_uuid',
    'status',
    'due_at',
    'action_code',
  ],
  aggregated_submissions: [
    'sync_status',
    'poe_code',
    'period_start',
    'district_code',
    'template_id',
  ],
  aggregated_templates_cache: ['country_code', 'status', 'reporting_frequency', 'is_default'],
  poe_notification_contacts: ['sync_status', 'poe_code', 'country_code', 'district_code', 'level'],
  self_screenings_cache: [
    'risk_band',
    'intended_poe_code',
    'pass_status',
    'is_flagged',
    'created_at',
  ],
  self_screen_routes: ['sync_status', 'public_ref', 'poe_code', 'created_at'],
  sync_batches: ['status', 'device_id'],
  sync_batch_items: ['sync_batch_id', 'entity_type'],
}
