/*
 * Compares saving a traveller with two bare writes, on a small and on a large store.
 */
import { test } from 'vitest'
import type { CaptureFigures } from './capture.page'
import { report, useBrowser } from './harness'

const runInBrowser = useBrowser()

test('capture', async () => {
  const figures = await runInBrowser<CaptureFigures>('/bench/capture.page.ts')
  const { saveMs, bareMs } = figures.among20000
  const overBare = saveMs / bareMs
  const overBareAmong200 = figures.among200.saveMs / figures.among200.bareMs
  const saved = 'A traveller saved and referred, with 20,000 screenings on the device'
  report(saved, saveMs, 'ms', 100)
  report(saved, overBare, '× the two bare writes', 5)
  // With 30 ms over 10 ms among 20,000 and 12 ms over 6 ms among 200, this is 3 / 2 = 1.5.
  report(saved, overBare / overBareAmong200, '× as much as with 200', 2)
})
