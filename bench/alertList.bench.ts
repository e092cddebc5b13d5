/*
 * Runs the alert list page in a slowed browser and reports three times from it: the first cards,
 * the longest block while the rest is read, and the slowest search keystroke.
 */
import { test } from 'vitest'
import type { AlertListFigures } from './alertList.page'
import { report, useBrowser } from './harness'

const runInBrowser = useBrowser()

test('alert list', async () => {
  const figures = await runInBrowser<AlertListFigures>('/bench/alertList.page.ts', { slow: true })
  const among = 'with 20,000 stored alerts and no network, on a slow phone'
  report(`The first cards, ${among}`, figures.firstCardsMs, 'ms', 1000)
  report('Reading the others holds up the screen', figures.readBlockMs, 'ms', 100)
  report('The slowest keystroke in the search', figures.keystrokeMs, 'ms', 100)
})
