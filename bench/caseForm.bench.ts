/*
 * Times the case form in the whole application, on a phone filled with records, offline and
 * slowed. Each waiting referral is opened once from the welcome page. The last form stays open,
 * and the walk through its steps starts there, looking for the longest block of each.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { goOffline, goTo, signIn, useApp } from '../e2e/app'
import { caseDesk } from '../e2e/desks/caseDesk'
import { fillPhone } from './fillPhone'
import { report, slowDown } from './harness'

const app = useApp()

const RECORDS = 20_000
const OPENED = 5

/** Milliseconds from asking for the form until its filled first field has been painted. */
function openForm(page: Page, referral: string, n: number) {
  return page.evaluate(
    async ({ referral, n }) => {
      // The clock runs inside the page, so the trip between test and browser is not counted.
      const start = performance.now()
      // Looking for this traveller's name keeps a form left from an earlier round from counting.
      const isFilled = (input: HTMLInputElement) =>
        input.value === `Traveller ${n}` && !input.closest('.ion-page-invisible')
      location.hash = `#/secondary-screening/${referral}`
      do await new Promise(requestAnimationFrame)
      while (![...document.querySelectorAll('input')].some(isFilled))
      // Frame callbacks run before the paint, so a further task is awaited.
      await new Promise(painted => setTimeout(painted))
      return performance.now() - start
    },
    { referral, n },
  )
}

/** The longest task while each later step is built, and while the analysis runs. */
async function longestTasks(page: Page) {
  const desk = caseDesk(page)
  // Browsers report only tasks of 50 ms or more as long. They are kept as marks, which later calls
  // into the page can read.
  await page.evaluate(() => {
    new PerformanceObserver(list => {
      for (const { duration } of list.getEntries()) performance.mark('task', { detail: duration })
    }).observe({ type: 'longtask' })
  })
  const tap = (name: string) =>
    page.evaluate(name => {
      const buttons = [...document.querySelectorAll('button')]
      buttons.findLast(button => button.textContent?.trim() === name)?.click()
    }, name)

  async function during(name: string) {
    // Otherwise a block of the previous step would count again.
    await page.evaluate(() => performance.clearMarks('task'))
    await tap(name)
    await page.waitForTimeout(2000)
    return page.evaluate(() => {
      const marks = performance.getEntriesByName('task')
      // Without a long task the result is 0, not -Infinity.
      return Math.max(0, ...marks.map(mark => Number(Reflect.get(mark, 'detail'))))
    })
  }
  // The order matters: each button is on the screen that the taps before it lead to, and a missing
  // one is passed over silently.
  const symptoms = await during('Save & continue')
  const exposures = await during('Next')
  const answer = await during('No')
  const analysis = await during('Analyse →')
  const disposition = await during('Review complete — Disposition →')
  await desk.atStep(5)
  return { symptoms, exposures, answer, analysis, disposition }
}

test('case form', async () => {
  const page = await app.open()
  await signIn(page, 'secondary')
  await page.waitForLoadState('networkidle')
  await goOffline(page)
  const amounts = { screenings: RECORDS, cases: RECORDS, alerts: 0, waiting: OPENED }
  const referrals = await fillPhone(page, amounts)
  // Comes after the filling, which would otherwise be slowed too.
  await slowDown(page)

  const times: number[] = []
  for (const [n, referral] of referrals.entries()) {
    await goTo(page, '/welcome')
    await page.waitForTimeout(1500)
    times.push(await openForm(page, referral, n))
  }
  const among = 'with 20,000 records, without a network, slowed 4 times'
  report(`The first case form of a shift usable, ${among}`, times[0] ?? 0, 'ms', 1000)
  // Four times remain; of 300, 320, 350 and 400 this takes 350, the upper of the middle two.
  report('The later ones (median)', times.slice(1).sort((a, b) => a - b)[2] ?? 0, 'ms', 1000)
  for (const [what, ms] of Object.entries(await longestTasks(page))) {
    report(`Longest block on the way to: ${what}`, ms, 'ms', 100)
  }
})
