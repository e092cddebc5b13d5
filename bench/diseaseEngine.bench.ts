/*
 * Has the disease engine timed in a real browser and prints the median beside an aim of 5 ms.
 */
import { test } from 'vitest'
import type { DiseaseEngineFigures } from './diseaseEngine.page'
import { report, useBrowser } from './harness'

const runInBrowser = useBrowser()

test('disease engine', async () => {
  const { medianMs } = await runInBrowser<DiseaseEngineFigures>('/bench/diseaseEngine.page.ts')
  report('The full answer for one case', medianMs, 'ms at the median', 5)
})
