/*
 * Has the browser read 60 made-up documents with a zone and 60 with a code, then reports for each
 * kind the share missed and the mean time of a picture, and at the end how many zones and codes
 * were taken wrongly.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { Trial } from './scanner.page'
import { madeUpCases } from './scannerCases'

const runInBrowser = useBrowser()

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
/**
 * `read` is a share from 0 to 1: trials of 1, 0.5 and 0 have a mean of 0.5, so 50% was missed.
 */
const percentMissed = (trials: Trial[]) => 100 - 100 * mean(trials.map(({ read }) => read))

const AIMS = [
  { kind: 'zone', name: 'Zones', missed: 5, ms: 300 },
  { kind: 'print', name: 'Printed values', missed: 25, ms: 1000 },
  { kind: 'code', name: 'Codes', missed: 10, ms: 300 },
]

test('the scanner, on made-up documents from clean to badly damaged', async () => {
  const all = await runInBrowser<Trial[]>('/bench/scanner.page.ts', {
    input: await madeUpCases(60),
  })
  for (const { kind, name, missed, ms } of AIMS) {
    const trials = all.filter(trial => trial.kind === kind)
    report(`${name} not read`, percentMissed(trials), '%', missed)
    report(`${name}, one picture`, mean(trials.map(trial => trial.ms)), 'ms', ms)
  }
  const clean = all.filter(({ kind, damage }) => kind === 'print' && damage === 0)
  report('Printed values not read on clean frames', percentMissed(clean), '%', 10)
  report('Zones and codes taken wrongly', all.filter(({ isWrong }) => isWrong).length, 'in all', 0)
})
