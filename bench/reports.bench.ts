/*
 * Runs the page module in the browser once for each report, on a slow phone, and reports its
 * slowest change of filter and how often a reload wrote to the store.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { ReportFigures } from './reports.page'

const runInBrowser = useBrowser()

test.each([
  ['primary', '20,000 screenings'],
  ['secondary', '2,000 cases'],
])('%s report', async (input, among) => {
  const figures = await runInBrowser<ReportFigures>('/bench/reports.page.ts', { slow: true, input })
  const what = `The ${input} report with ${among}, on a slow phone`
  report(`${what}: the slowest change of filter`, figures.filterMs, 'ms', 200)
  report(`${what}: a load that brings nothing new writes`, figures.reloadWrites, 'times', 0)
})
