/*
 * Prints three times of the screenings register in a slowed browser. Only the names found can fail
 * the test: they show that the search gave the right answer and not just a fast one.
 */
import { expect, test } from 'vitest'
import { report, useBrowser } from './harness'
import type { RegisterFigures } from './registers.page'

const runInBrowser = useBrowser()

test('register of screenings', async () => {
  const figures = await runInBrowser<RegisterFigures>('/bench/registers.page.ts', { slow: true })
  const among = 'among 20,000 screenings, without a network, on a slow phone'
  report(`The first rows, ${among}`, figures.firstRowsMs, 'ms', 1000)
  report('A filter is answered', figures.filterMs, 'ms', 200)
  report('A search is answered, after the pause in typing', figures.searchMs, 'ms', 200)
  expect(figures.found).toEqual(['Traveller 20000'])
})
