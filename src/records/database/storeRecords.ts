/*
 * Ties each store name to the type of its records, so that generic code such as `tx.get` or
 * `storeServerRows` knows the record type from the name it is given. The keys must match the
 * values of `STORES`, because `StoreRecords[S]` is looked up with a `StoreName`. These are types
 * alone: nothing checks a stored row against them at run time.
 */
import type { Alert, AlertFollowup } from '../kinds/alert'
import type { AggregatedSubmission, PoeContact, ScanRouteRecord } from '../kinds/others'
import type { PrimaryScreeningRecord } from '../kinds/primaryScreening'
import type { ReferralNotification } from '../kinds/referral'
import type {
  SecondaryAction,
  SecondaryCase,
  SecondaryExposure,
  SecondarySample,
  SecondarySuspectedDisease,
  SecondarySymptom,
  SecondaryTravelCountry,
} from '../kinds/secondaryCase'

/** A row of which only the key is known: whoever reads it checks the other fields. */
type LooseRow<Key extends string, Value = string> = Record<Key, Value> & Record<string, unknown>

/** What each store holds: reads take their type from here. */
export interface StoreRecords {
  users_local: LooseRow<'client_uuid'>
  primary_screenings: PrimaryScreeningRecord
  notifications: ReferralNotification
  secondary_screenings: SecondaryCase
  secondary_symptoms: SecondarySymptom
  secondary_exposures: SecondaryExposure
  secondary_actions: SecondaryAction
  secondary_samples: SecondarySample
  secondary_travel_countries: SecondaryTravelCountry
  secondary_suspected_diseases: SecondarySuspectedDisease
  alerts: Alert
  alert_followups: AlertFollowup
  aggregated_submissions: AggregatedSubmission
  /**
   * The key may be a number or a text, and IndexedDB keeps these apart: 7 does not find a row
   * stored under '7'.
   */
  aggregated_templates_cache: LooseRow<'id', number | string>
  poe_notification_contacts: PoeContact
  self_screenings_cache: LooseRow<'public_ref'>
  self_screen_routes: ScanRouteRecord
  sync_batches: LooseRow<'client_batch_uuid'>
  sync_batch_items: LooseRow<'entity_client_uuid'>
}
