import { dateKeyOf } from '@/records/time/calendar'

function dayFormatter(timeZone?: string) {
  return new Intl.DateTimeFormat('en-US', {
    timeZone,
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
  })
}

let serverOffsetMs = () => 0
let formatter = dayFormatter()

/** Sets the zone of the point of entry and how far the server's clock is ahead of the device's. */
export function setPoeClock({
  timeZone,
  offsetMs = () => 0,
}: {
  timeZone: string
  offsetMs?: () => number
}) {
  serverOffsetMs = offsetMs
  formatter = dayFormatter(timeZone)
}

export function poeNowMs(): number {
  const offset = serverOffsetMs()
  return Date.now() + (Number.isFinite(offset) ? offset : 0)
}

/** The calendar date of an instant at the point of entry. */
export function poeDateOf(milliseconds: number): string {
  const parts = new Map(formatter.formatToParts(milliseconds).map(part => [part.type, part.value]))
  return [parts.get('year'), parts.get('month'), parts.get('day')].join('-')
}

export const poeToday = () => poeDateOf(poeNowMs())
export const poeYear = () => Number(poeToday().slice(0, 4))
export const poeTodayPlus = (days: number) => addDaysIso(poeToday(), days)

/** A date counted on the UTC calendar, so that no clock change moves it. */
export function addDaysIso(isoDate: string, days: number): string {
  const date = new Date(`${isoDate}T00:00:00Z`)
  date.setUTCDate(date.getUTCDate() + days)
  return dateKeyOf(date)
}
