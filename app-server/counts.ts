import type { Context } from 'hono'
import { celsiusOf } from '@/records/temperature'
import { DAY_MS } from '@/records/time/calendar'
import { type DayCounts, historyOf } from './practice/history'
import { capturedAt, isVoided, type ScreeningRow } from './rows/screenings'
import { postsInScope, rowsInScope } from './scope'
import type { ServerState } from './state'
import { serverDay, startOfDay } from './time'

const FEVER_C = 37.5

/** Counts the travellers of a `serverDay`; by a time of day, only those who came until then. */
export type DayCounter = (day: number, untilMs?: number) => DayCounts

/** Counts in the asking user's area: the screenings that are not voided, and the practice history. */
export function dayCounter(c: Context, state: ServerState): DayCounter {
  const posts = postsInScope(c, state)
  const byDay = new Map<number, ScreeningRow[]>()
  for (const row of rowsInScope(c, state, 'primary_screenings')) {
    if (isVoided(row)) continue
    const day = serverDay(capturedAt(row))
    const rows = byDay.get(day) ?? []
    rows.push(row)
    byDay.set(day, rows)
  }

  return (day, untilMs = DAY_MS) => {
    const rows = (byDay.get(day) ?? []).filter(row => capturedAt(row) <= startOfDay(day) + untilMs)
    const history = posts.map(post => historyOf(state, post.poe_code, day))
    const count = (kind: keyof DayCounts, isOne: (row: ScreeningRow) => unknown) =>
      history.reduce((total, counts) => total + counts[kind], rows.filter(isOne).length)
    return {
      total: count('total', () => true),
      symptomatic: count('symptomatic', row => row.symptoms_present),
      fever: count('fever', row => (celsiusOf(row) ?? 0) >= FEVER_C),
      referrals: count('referrals', row => row.symptoms_present),
    }
  }
}
