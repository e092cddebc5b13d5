import { isRecord } from '@/records/guards'
import { percentOf } from '@/records/numbers'
import { DAY_MS } from '@/records/time/calendar'
import { isWithinRange, localDateKey } from '@/records/time/timeText'
import { readCount } from '@/records/values'
import type { SelfScreeningSummary } from '../selfScreeningSummary'

export type Kpis = ReturnType<typeof countKpis>

export function countKpis(rows: SelfScreeningSummary[], now = Date.now()) {
  const flagged = rows.filter(({ is_flagged }) => is_flagged)
  const having = (field: 'risk_band' | 'pass_status', code: string) =>
    rows.filter(summary => summary[field]?.toUpperCase() === code).length
  // Nearly all have arrived long ago, which their date's text tells sooner than its time.
  const yesterday = localDateKey(now - DAY_MS)
  const soon = flagged.filter(
    ({ expected_arrival_date: date }) =>
      date && date >= yesterday && isWithinRange(date, 'wall', now - DAY_MS, now + 7 * DAY_MS),
  )
  return {
    total: rows.length,
    flagged: flagged.length,
    flag_rate: percentOf(flagged.length, rows.length),
    high: having('risk_band', 'HIGH'),
    arriving_soon: soon.length,
    used: having('pass_status', 'USED'),
    revoked: having('pass_status', 'REVOKED'),
  }
}

/** The figures that the server sent take the place of the known ones; the others stay. */
export function mergeKpis(known: Kpis, sent: unknown): Kpis {
  if (!isRecord(sent)) return known
  const merged = Object.entries(known).map(([name, count]) => [
    name,
    readCount(sent[name]) ?? count,
  ])
  return { ...known, ...Object.fromEntries(merged) }
}
