import type { ReferralPriority } from '@/records/kinds/codes'
import { temperatureBand } from '@/records/temperature'

/** How urgently the traveller is to be seen; only one with symptoms is referred at all. */
export function referralPriority(
  isSymptomatic: boolean,
  temperature: number | null,
): ReferralPriority {
  const band = isSymptomatic ? temperatureBand(temperature) : null
  if (band === 'crit') return 'CRITICAL'
  return band === 'warn' ? 'HIGH' : 'NORMAL'
}

/** Shown beside the priority. */
export const PRIORITY_REASONS: Readonly<Record<ReferralPriority, string>> = {
  CRITICAL: '≥38.5°C with symptoms detected',
  HIGH: '≥37.5°C with symptoms detected',
  NORMAL: 'Symptoms present — no elevated temperature',
}
