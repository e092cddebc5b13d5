import { DAY_MS } from '@/records/time/calendar'
import { type ClockMode, parseTimestamp } from '@/records/time/timestamps'
import { MONTHS } from '@/records/time/timeText'
import { t } from '@/shell/language/translate'

/** @english */
const WEEKDAYS = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ')

/** By the first of these that it has, a row keeps its place on the screen while it changes. */
export interface ListRow {
  client_uuid?: string | null
  id?: string | number | null
  public_ref?: string | null
}

/** The rows of one local calendar day, or those without a readable date. */
export interface DayGroup<Row> {
  key: string
  label: string
  items: Row[]
  /** How many rows the day has, where `items` are only its first. */
  total?: number
}

interface DayForm {
  weekday?: boolean
  /** Always, or never. */
  year?: boolean
}

interface RowDate<Row> extends DayForm {
  dateOf: (row: Row) => unknown
  /** Whose clock wrote that date. */
  clockOf?: (row: Row) => ClockMode
}

/** Days stand in the order in which the rows first name them. */
export function groupByDay<Row>(
  rows: Row[],
  { dateOf, clockOf, ...form }: RowDate<Row>,
): DayGroup<Row>[] {
  const groups = new Map<string, DayGroup<Row>>()
  for (const row of rows) {
    const time = parseTimestamp(dateOf(row), clockOf?.(row))
    const date = time ? new Date(time) : null
    const key = date ? `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}` : 'undated'
    const group = groups.get(key) ?? { key, label: dayLabel(date, form), items: [] }
    groups.set(key, group)
    group.items.push(row)
  }
  return [...groups.values()]
}

/** The groups cut to their first `count` rows; each still tells how many its day has. */
export function firstOfGroups<Row>(groups: DayGroup<Row>[], count: number): DayGroup<Row>[] {
  let room = count
  return groups.flatMap(day => {
    const items = day.items.slice(0, room)
    room -= items.length
    return items.length > 0 ? { ...day, items, total: day.items.length } : []
  })
}

/**
 * "Today", "Yesterday" or the date, with its year when that is not this one. With the weekday, the
 * day has two digits.
 */
export function dayLabel(date: Date | null, { weekday = false, year }: DayForm = {}) {
  if (!date) return t('Undated')
  const today = new Date()
  // Rounded, because a day on which the clocks change has 23 or 25 hours.
  const daysAgo = Math.round((startOfDay(today) - startOfDay(date)) / DAY_MS)
  if (daysAgo === 0) return t('Today')
  if (daysAgo === 1) return t('Yesterday')
  // By hand: the browser's first date format takes a slow phone 70 ms.
  const day = `${String(date.getDate()).padStart(weekday ? 2 : 1, '0')} ${MONTHS[date.getMonth()]}`
  const hasYear = year ?? date.getFullYear() !== today.getFullYear()
  const text = hasYear ? `${day} ${date.getFullYear()}` : day
  return weekday ? `${WEEKDAYS[date.getDay()]}${hasYear ? ',' : ''} ${text}` : text
}

function startOfDay(date: Date) {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()
}
