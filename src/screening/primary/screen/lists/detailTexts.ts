import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { t } from '@/shell/language/translate'
import { directionLabel, NO_VALUE, sexLabel } from '@/shell/wording'

type Screening = Partial<PrimaryScreeningRecord> | null

export const sexText = (screening: Screening) => t(sexLabel(screening?.gender)) || NO_VALUE
export const directionText = (screening: Screening) =>
  t(directionLabel(screening?.traveler_direction)) || NO_VALUE

/** As measured: "36.75°C". */
export function temperatureText(screening: Screening, missing: string): string {
  const temperature = screening?.temperature_value
  return temperature == null ? missing : `${temperature}°${screening?.temperature_unit ?? 'C'}`
}

/** The server's number is kept under either name. */
export function serverIdText({ id, server_id }: { id?: unknown; server_id?: unknown }): string {
  return String(id ?? server_id ?? t('Not yet on the server'))
}
