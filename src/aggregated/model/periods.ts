import { addDays, dateKeyOf } from '@/records/time/calendar'
import { localDateKey } from '@/records/time/timeText'

/** First and last day as YYYY-MM-DD, both included. They belong to no time zone. */
export interface Period {
  start: string
  end: string
}

export interface ReportingPeriod extends Period {
  key: string
}

/** A day as the date whose UTC fields name it, which no zone or summer time can shift. */
export const utcDate = (day: string) => new Date(`${day}T00:00:00Z`)

/** `count` whole months from a month that is numbered on from January of the year 0. */
function months(first: number, count: number): Period {
  const firstDayOf = (month: number) =>
    dateKeyOf(new Date(Date.UTC(Math.floor(month / 12), month % 12)))
  return { start: firstDayOf(first), end: addDays(firstDayOf(first + count), -1) }
}

/** The closed period that lies so many periods back, the latest being 1. */
function periodBefore(today: string, frequency: string, back: number): Period {
  const date = utcDate(today)
  const month = date.getUTCFullYear() * 12 + date.getUTCMonth()
  if (frequency === 'MONTHLY') return months(month - back, 1)
  if (frequency === 'QUARTERLY') return months((Math.floor(month / 3) - back) * 3, 3)
  if (frequency === 'DAILY') return { start: addDays(today, -back), end: addDays(today, -back) }
  const sunday = addDays(today, -(date.getUTCDay() || 7) - 7 * (back - 1))
  return { start: addDays(sunday, -6), end: sunday }
}

/** The latest periods that have ended, the newest first. Reports without a rhythm go by weeks. */
export function recentReportingPeriods(
  frequency: string,
  time = Date.now(),
  count = 6,
): ReportingPeriod[] {
  const today = localDateKey(time)
  return Array.from({ length: count }, (_, index) => {
    const { start, end } = periodBefore(today, frequency, index + 1)
    return { start, end, key: `${start}_${end}` }
  })
}
