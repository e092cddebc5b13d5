import { promiseTimeout } from '@vueuse/core'
import { capturedWithin } from '@/records/database/capturedWithin'
import { keptRows } from '@/records/database/keptRows'
import { dbCount } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { ALL_TIME_START, addDays } from '@/records/time/calendar'
import type { PeriodRange } from '../periodRange'
import { DAILY_DAYS } from './figures'
import { type ScreeningRow, toScreeningRow } from './screeningRows'

/** The first reading of more than this takes a slow phone seconds, in which it does little else. */
const QUICKLY_READ = 2000
/** In it a good network has answered. */
const HEAD_START_MS = 1500

/** All screenings on this phone. */
export const readStored = keptRows(STORES.PRIMARY_SCREENINGS, toScreeningRow)

/**
 * What the report of a period can show before a full phone is read. Nothing on any other phone, and
 * nothing when the server's rows come first.
 */
export async function readPeriodFirst(
  range: PeriodRange,
  asking: Promise<{ listed: readonly unknown[] }> | null,
) {
  if ((await dbCount(STORES.PRIMARY_SCREENINGS)) <= QUICKLY_READ) return []
  const answered = asking?.then(({ listed }) => listed.length > 0)
  const isAnswered = await Promise.race([answered, promiseTimeout(HEAD_START_MS)])
  return isAnswered || range.from === ALL_TIME_START ? [] : readDays(range)
}

/** A day at a time, so that the screen stays free. */
async function readDays({ from, to }: PeriodRange) {
  const rows: ScreeningRow[] = []
  const chartFrom = addDays(to, 1 - DAILY_DAYS)
  for (let day = from < chartFrom ? from : chartFrom; day <= to; day = addDays(day, 1)) {
    // The server's days begin at 22:00 UTC.
    const hours = IDBKeyRange.bound(`${addDays(day, -1)} 22`, `${day} 22`, false, true)
    rows.push(...(await capturedWithin(hours)).map(toScreeningRow))
  }
  return rows
}
