import { isRecord } from '@/records/guards'
import { parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { oneDecimal } from '@/records/temperature'
import { upperCode } from '@/records/values'

type Labels = ReadonlyMap<string, string>

export const DIRECTION_LABELS: Labels = new Map([
  ['ENTRY', 'Arriving'],
  ['EXIT', 'Leaving'],
  ['TRANSIT', 'In transit'],
])

export const SEX_LABELS: Labels = new Map([
  ['MALE', 'Male'],
  ['FEMALE', 'Female'],
  ['OTHER', 'Other'],
  ['UNKNOWN', 'Not recorded'],
])

export const CAPTURE_QUEUE_LABELS: Labels = new Map([
  ['OPEN', 'Waiting'],
  ['IN_PROGRESS', 'Being seen'],
  ['CLOSED', 'Seen'],
])

export const PRIORITY_LABELS: Labels = new Map([
  ['CRITICAL', 'Critical'],
  ['HIGH', 'High'],
  ['NORMAL', 'Routine'],
])

/** In the order of the symptom chips. */
export const QUICK_SYMPTOM_LABELS: Labels = new Map([
  ['fever', 'Fever'],
  ['respiratory', 'Respiratory'],
  ['gastrointestinal', 'Gastrointestinal'],
  ['skin_rash', 'Skin / Rash'],
  ['bleeding', 'Bleeding'],
  ['weakness_malaise', 'Weakness / Malaise'],
  ['general_weakness', 'General Body Weakness'],
  ['pain', 'Pain'],
  ['other', 'Other'],
])

export const directionLabel = (code: unknown) => DIRECTION_LABELS.get(upperCode(code)) ?? ''
export const sexLabel = (code: unknown) => SEX_LABELS.get(upperCode(code)) ?? ''
export const captureQueueLabel = (status: unknown) =>
  CAPTURE_QUEUE_LABELS.get(upperCode(status)) ?? 'Waiting'
export const priorityLabel = (priority: unknown) =>
  PRIORITY_LABELS.get(upperCode(priority)) ?? 'Routine'

export function priorityTone(priority: unknown): 'critical' | 'high' | 'normal' {
  const code = upperCode(priority)
  if (code === 'CRITICAL') return 'critical'
  return code === 'HIGH' ? 'high' : 'normal'
}

/** "joint_pain" as "Joint pain". */
function sentenceCase(code: string) {
  return code.charAt(0).toUpperCase() + code.slice(1).replaceAll('_', ' ')
}

/** The names of a record's quick symptoms, stored as a list of codes or its JSON text. */
export function quickSymptomNames(value: unknown): string[] {
  const codes = typeof value === 'string' ? parseJson(value) : value
  if (!Array.isArray(codes)) return []
  return codes
    .filter(code => typeof code === 'string' && code.trim() !== '')
    .map(code => QUICK_SYMPTOM_LABELS.get(code) ?? sentenceCase(code))
}

/** "Male · Arriving · 37.5 °C" */
export function travellerSummaryLine(
  record: Partial<PrimaryScreeningRecord> | null | undefined,
  translate: (text: string) => string = text => text,
): string {
  if (!isRecord(record)) return ''
  const labels = [sexLabel(record.gender), directionLabel(record.traveler_direction)]
  const parts = labels.filter(Boolean).map(label => translate(label))
  const temperature = Number(record.temperature_value)
  if (temperature > 0 && Number.isFinite(temperature)) {
    parts.push(`${oneDecimal(temperature)} °${record.temperature_unit === 'F' ? 'F' : 'C'}`)
  }
  return parts.join(' · ')
}
