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

/** All screenings on this phone. */
export const readStored = keptRows(STORES.PRIMARY_SCREENINGS, toScreeningRow)

/**
 * What the report of a period shows while the rest of a full phone is read: its days, one at a time, so
 * that the screen stays free. Nothing of any other phone.
 */
export async function readPeriodFirst({ from, to }: PeriodRange) {
  const rows: ScreeningRow[] = []
  const count = await dbCount(STORES.PRIMARY_SCREENINGS)
  if (count <= QUICKLY_READ || from === ALL_TIME_START) return rows
  const chartFrom = addDays(to, 1 - DAILY_DAYS)
  for (let day = from < chartFrom ? from : chartFrom; day <= to; day = addDays(day, 1)) {
    // The server's days begin at 22:00 UTC.
    const hours = IDBKeyRange.bound(`${addDays(day, -1)} 22`, `${day} 22`, false, true)
    rows.push(...(await capturedWithin(hours)).map(toScreeningRow))
  }
  return rows
}
