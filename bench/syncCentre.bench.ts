/*
 * Runs the sync centre's page module in the browser and reports how soon its figures show and how
 * long opening it and running its checks hold up the screen.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { CentreFigures } from './syncCentre.page'

const runInBrowser = useBrowser()

test('sync centre', async () => {
  const figures = await runInBrowser<CentreFigures>('/bench/syncCentre.page.ts')
  const among = 'with 20,000 records, 500 of them failed'
  report(`The sync centre's figures, ${among}`, figures.figuresMs, 'ms', 1000)
  report('Opening it holds up the screen', figures.openBlockMs, 'ms', 50)
  report('Its checks hold up the screen', figures.checksBlockMs, 'ms', 50)
})
