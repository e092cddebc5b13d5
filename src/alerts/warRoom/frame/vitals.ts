import { toCelsius } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import type { CaseScreening } from '../../lifecycle/caseFile/clinicalRecord'

/** A value is inside a band from its first number on, and below its second. */
const BANDS = {
  temperature: { normal: [36, 37.5], safe: [-Infinity, 38.5] },
  pulse: { normal: [60, 100], safe: [50, 120] },
  respiration: { normal: [12, 22], safe: [8, 30] },
  oxygen: { normal: [94, Infinity], safe: [90, Infinity] },
} as const

/** A sign outside its normal band also says which way, so that colour is not all that tells. */
function vitalTone(kind: keyof typeof BANDS, value: number | null) {
  const { normal, safe } = BANDS[kind]
  const isInside = ([from, below]: readonly [number, number]) =>
    value === null || (value >= from && value < below)
  if (isInside(normal)) return null
  const arrow = Number(value) < normal[0] ? '↓' : '↑'
  return { tone: isInside(safe) ? 'warning' : 'danger', arrow } as const
}

/** The vital signs that were measured. */
export function vitalTiles(screening: CaseScreening) {
  const { temperature_value, temperature_unit, pulse_rate, respiratory_rate } = screening
  const diastolic = screening.bp_diastolic ?? screening.blood_pressure_diastolic
  const tiles = [
    {
      label: t('Temperature'),
      value: temperature_value,
      unit: `°${temperature_unit.charAt(0) || 'C'}`,
      band: vitalTone('temperature', toCelsius(temperature_value, temperature_unit)),
    },
    { label: t('Pulse'), value: pulse_rate, unit: 'bpm', band: vitalTone('pulse', pulse_rate) },
    {
      label: t('Respiration'),
      value: respiratory_rate,
      unit: '/min',
      band: vitalTone('respiration', respiratory_rate),
    },
    {
      label: 'SpO₂',
      value: screening.oxygen_saturation,
      unit: '%',
      band: vitalTone('oxygen', screening.oxygen_saturation),
    },
    {
      label: t('BP'),
      value: screening.bp_systolic ?? screening.blood_pressure_systolic,
      unit: diastolic ? `/${diastolic}` : 'mmHg',
      band: null,
    },
  ]
  return tiles.filter(tile => tile.value !== null)
}
