import type { ServerAlertRow } from '@/records/kinds/alert'
import { guessClockMode } from '@/records/time/timestamps'
import { formatDayMonth, formatDayMonthTime, minutesBetween } from '@/records/time/timeText'
import { formatMinutesText } from '@/shell/wording'
import { ageInHours } from '../../card/cardTexts'
import { formatHours } from '../../words/durations'

/** Writes an alert's times, read by the clock that wrote them. */
export function alertTimes(alert: ServerAlertRow) {
  const mode = guessClockMode(alert)
  return {
    day: (time: unknown) => formatDayMonth(time, mode),
    moment: (time: unknown) => formatDayMonthTime(time, mode),
    between(from: unknown, to: unknown) {
      const minutes = minutesBetween(from, mode, to)
      return minutes === null ? '—' : formatMinutesText(minutes)
    },
    /** Counted here: a stored row keeps the server's count of the day it was last written. */
    elapsed: formatHours(ageInHours(alert, Date.now())),
  }
}
