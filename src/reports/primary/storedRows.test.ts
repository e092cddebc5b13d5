/*
 * Checks when the early read of a period gives rows, and at which hour its days turn.
 */
import { expect, test } from 'vitest'
import { dbPutBatch } from '@/records/database/operations'
import { startPhone } from '@/records/sync/testing'
import { readPeriodFirst } from './storedRows'

const TODAY = { from: '2026-03-31', to: '2026-03-31' }

const keep = (times: string[]) =>
  dbPutBatch(
    'primary_screenings',
    times.map((captured_at, n) => ({ client_uuid: `${captured_at} ${n}`, captured_at })),
  )

test('only a full phone gives the report’s days first, and not for all time', async () => {
  startPhone()
  // Days turn at 22:00 UTC: the first time is still 17 March, the second 18 March, where the 14
  // days begin.
  await keep(['2026-03-17 21:59:59', '2026-03-17 22:00:00', '2026-03-31 21:59:59'])
  expect(await readPeriodFirst(TODAY)).toEqual([])

  // Makes 2,003 rows, past the limit of 2,000.
  await keep(Array.from({ length: 2000 }, () => '2025-01-01 08:00:00'))
  const rows = await readPeriodFirst(TODAY)
  expect(rows.map(({ day }) => day)).toEqual(['2026-03-18', '2026-03-31'])
  expect(await readPeriodFirst({ ...TODAY, from: '2000-01-01' })).toEqual([])
})
