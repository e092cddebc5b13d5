/*
 * Turns the codes of screenings and referrals into wording for the screen. Stored values are taken
 * as unknown or partial, so a code without a label falls back to a default, a derived name or
 * nothing at all. The functions keep no state and can be called in any order.
 */
import { isRecord } from '@/records/guards'
import { parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { oneDecimal } from '@/records/temperature'
import { capitalised, spaced, upperCode } from '@/records/values'
import { directionLabel, QUICK_SYMPTOM_LABELS, sexLabel } from '@/shell/wording'

type Labels = ReadonlyMap<string, string>

export const CAPTURE_QUEUE_LABELS: Labels = new Map([
  ['OPEN', 'Waiting'],
  ['IN_PROGRESS', 'Being seen'],
  ['CLOSED', 'Seen'],
])

export const captureQueueLabel = (status: unknown) =>
  CAPTURE_QUEUE_LABELS.get(upperCode(status)) ?? 'Waiting'

/** "joint_pain" as "Joint pain". */
function ownSymptomName(code: string) {
  return capitalised(spaced(code))
}

/** The names of a record's quick symptoms, stored as a list of codes or its JSON text. */
export function quickSymptomNames(value: unknown): string[] {
  // Text that is not valid JSON ends up as an empty list through the array check below.
  const codes = typeof value === 'string' ? parseJson(value) : value
  if (!Array.isArray(codes)) return []
  return codes
    .filter(code => typeof code === 'string' && code.trim() !== '')
    .map(code => QUICK_SYMPTOM_LABELS.get(code) ?? ownSymptomName(code))
}

/** What a screening and its referral both tell. */
export type TravellerFacts = Partial<
  Pick<
    PrimaryScreeningRecord | ReferralNotification,
    'gender' | 'traveler_direction' | 'temperature_value' | 'temperature_unit'
  >
>

/** "Male · Arriving · 37.5 °C" */
export function travellerSummaryLine(
  record: TravellerFacts | null | undefined,
  translate: (text: string) => string = text => text,
): string {
  // Null and undefined give an empty line.
  if (!isRecord(record)) return ''
  const labels = [sexLabel(record.gender), directionLabel(record.traveler_direction)]
  // Empty labels are dropped before translation, so the translator gets no empty text and the line
  // no stray separator.
  const parts = labels.filter(Boolean).map(label => translate(label))
  // A missing value becomes NaN and null becomes 0; both fail the test below, so no temperature is
  // shown.
  const temperature = Number(record.temperature_value)
  if (temperature > 0 && Number.isFinite(temperature)) {
    // A unit other than F, or none, is shown as °C; the value itself is not converted.
    parts.push(`${oneDecimal(temperature)} °${record.temperature_unit === 'F' ? 'F' : 'C'}`)
  }
  return parts.join(' · ')
}
