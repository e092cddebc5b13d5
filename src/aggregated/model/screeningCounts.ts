/*
 * Counts one period's report figures from screening records. The records are narrowed once, to
 * counted ones captured within the period, and every figure is then taken from that same list.
 */
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { isFever, toCelsius } from '@/records/temperature'
import { addDays } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { isWithinRange } from '@/records/time/timeText'
import { isCountedRecord, readCount, upperCode } from '@/records/values'
import type { Period } from './periods'

/** Older records hold numbers as texts, and may lack any field. */
type Screening = { [Field in keyof PrimaryScreeningRecord]?: unknown }

/** The figures of a report, counted from screenings. Days are those of the phone's own zone. */
export function countsFromPrimaryScreenings(
  screenings: readonly Screening[],
  { start, end }: Period,
) {
  const from = parseTimestamp(start)
  // The end day belongs to the period, so the range runs to just before the next day begins: for
  // an end of 2024-03-07 that is 1 short of the start of 2024-03-08.
  const until = parseTimestamp(addDays(end, 1)) - 1
  const counted = screenings.filter(
    screening =>
      isCountedRecord(screening) && isWithinRange(screening.captured_at, 'device', from, until),
  )
  const count = (isOne: (screening: Screening) => boolean) => counted.filter(isOne).length
  // A gender other than these two codes still counts in the total, so 10 screened may show 5 male
  // and 4 female.
  return {
    total_screened: counted.length,
    total_male: count(({ gender }) => gender === 'MALE'),
    total_female: count(({ gender }) => gender === 'FEMALE'),
    total_symptomatic: count(({ symptoms_present }) => readCount(symptoms_present) === 1),
    total_asymptomatic: count(({ symptoms_present }) => readCount(symptoms_present) === 0),
    fever_above_38: count(({ temperature_value, temperature_unit }) =>
      isFever(toCelsius(temperature_value, upperCode(temperature_unit).charAt(0))),
    ),
  }
}
