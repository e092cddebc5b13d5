import type { TemperatureUnit } from '@/records/kinds/codes'
import { upperCode } from '@/records/values'

export interface Temperature {
  temperature_value: number | null
  temperature_unit: TemperatureUnit
}

/** What a thermometer can show on a living traveller. */
export const READINGS = { C: { lowest: 25, highest: 45 }, F: { lowest: 77, highest: 113 } }

export const readUnit = (unit: unknown): TemperatureUnit => (upperCode(unit) === 'F' ? 'F' : 'C')

/** Without a reading there is no unit either. */
export const readingToStore = ({ temperature_value, temperature_unit }: Temperature) => ({
  temperature_value,
  temperature_unit: temperature_value === null ? null : temperature_unit,
})

export function isPossibleReading({ temperature_value: reading, temperature_unit }: Temperature) {
  const { lowest, highest } = READINGS[temperature_unit]
  return reading === null || (reading >= lowest && reading <= highest)
}
