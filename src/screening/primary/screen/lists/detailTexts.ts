import { t } from '@/shell/language/translate'
import { directionLabel, NO_VALUE, sexLabel } from '@/shell/wording'
import type { QueuedReferral } from '../../captureState'
import type { TravellerFacts } from '../../labels'

/** A colleague's screening may not be on this phone, and the referral tells the same of its traveller. */
export const travellerOf = (referral: QueuedReferral) => referral.primary ?? referral

export const sexText = (traveller: TravellerFacts) => t(sexLabel(traveller.gender)) || NO_VALUE
export const directionText = (traveller: TravellerFacts) =>
  t(directionLabel(traveller.traveler_direction)) || NO_VALUE

/** As measured: "36.75°C". */
export function temperatureText(traveller: TravellerFacts, missing: string): string {
  const temperature = traveller.temperature_value
  return temperature == null ? missing : `${temperature}°${traveller.temperature_unit ?? 'C'}`
}

/** The server's number is kept under either name. */
export function serverIdText({ id, server_id }: { id?: unknown; server_id?: unknown }): string {
  return String(id ?? server_id ?? t('Not yet on the server'))
}
