/*
 * Reports the engine's sending time as a multiple of a bare loop's, so the speed of the machine
 * largely cancels out: 10 s against 4 s gives 2.5. The two blocking times are reported in
 * milliseconds.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { SyncEngineFigures } from './syncEngine.page'

const runInBrowser = useBrowser()

test('sync engine', async () => {
  const figures = await runInBrowser<SyncEngineFigures>('/bench/syncEngine.page.ts')
  const ratio = figures.engineMs / figures.bareMs
  report('2,000 unsent screenings sent', ratio, '× a bare loop', 2.5)
  const stored = 'over 20,000 stored records blocks the screen for'
  report(`A flush with nothing to send ${stored}`, figures.idleFlushBlockMs, 'ms', 50)
  report(`A count of what is unsent ${stored}`, figures.countsBlockMs, 'ms', 50)
})
