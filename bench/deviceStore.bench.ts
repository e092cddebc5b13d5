/*
 * Reports what the device store costs as a ratio to bare IndexedDB, so that the machine's own
 * speed largely cancels out, for single records and for counts.
 */
import { test } from 'vitest'
import type { DeviceStoreFigures } from './deviceStore.page'
import { report, useBrowser } from './harness'

const runInBrowser = useBrowser()

test('device store', async () => {
  const figures = await runInBrowser<DeviceStoreFigures>('/bench/deviceStore.page.ts')
  report(
    'A record saved and read through the device store',
    figures.storeMs / figures.bareMs,
    '× bare IndexedDB',
    1.2,
  )
  report(
    'The counts of 20,000 records',
    figures.countsMs / figures.bareCountsMs,
    '× bare IndexedDB',
    1.2,
  )
})
