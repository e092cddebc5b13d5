import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { goTo, signIn, useApp } from '../e2e/app'
import { caseDesk } from '../e2e/caseDesk'
import { report, slowDown } from './harness'

const app = useApp()

const RECORDS = 20_000
const OPENED = 5

/** Travellers with screening, referral, case and rows; the first few have not been examined yet. */
function fillPhone(page: Page) {
  return page.evaluate(
    async ([records = 0, opened = 0]) => {
      const db = await new Promise<IDBDatabase>(resolve => {
        const request = indexedDB.open('poe_offline_db')
        request.onsuccess = () => resolve(request.result)
      })
      const stores = [
        'primary_screenings',
        'notifications',
        'secondary_screenings',
        'secondary_symptoms',
      ]
      const tx = db.transaction(stores, 'readwrite')
      const sent = { sync_status: 'SYNCED', record_version: 1, last_synced_record_version: 1 }
      const put = (store: string, client_uuid: string, fields: object) =>
        tx.objectStore(store).put({ client_uuid, ...sent, ...fields })
      for (let n = 0; n < records; n += 1) {
        const traveller = {
          traveler_full_name: `Traveller ${n}`,
          gender: 'FEMALE',
          temperature_value: 38.7,
        }
        const status = n < opened ? 'OPEN' : 'CLOSED'
        put('primary_screenings', `p${n}`, { ...traveller, quick_symptoms_json: '["bleeding"]' })
        put('notifications', `r${n}`, { ...traveller, status, primary_screening_id: `p${n}` })
        if (status === 'OPEN') continue
        put('secondary_screenings', `c${n}`, { notification_id: `r${n}`, case_status: status })
        put('secondary_symptoms', `s${n}`, {
          secondary_screening_id: `c${n}`,
          symptom_code: 'cough',
        })
      }
      await new Promise(done => tx.addEventListener('complete', done))
      db.close()
    },
    [RECORDS, OPENED],
  )
}

/** Milliseconds from asking for the form until its filled first field has been painted. */
function openForm(page: Page, n: number) {
  return page.evaluate(async n => {
    const start = performance.now()
    const isFilled = (input: HTMLInputElement) =>
      input.value === `Traveller ${n}` && !input.closest('.ion-page-invisible')
    location.hash = `#/secondary-screening/r${n}`
    do await new Promise(requestAnimationFrame)
    while (![...document.querySelectorAll('input')].some(isFilled))
    await new Promise(painted => setTimeout(painted))
    return performance.now() - start
  }, n)
}

/** The longest task while each later step is built, and while the analysis runs. */
async function longestTasks(page: Page) {
  const desk = caseDesk(page)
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
    await page.evaluate(() => performance.clearMarks('task'))
    await tap(name)
    await page.waitForTimeout(2000)
    return page.evaluate(() => {
      const marks = performance.getEntriesByName('task')
      return Math.max(0, ...marks.map(mark => Number(Reflect.get(mark, 'detail'))))
    })
  }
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
  await page.context().setOffline(true)
  await fillPhone(page)
  await slowDown(page)

  const times: number[] = []
  for (let n = 0; n < OPENED; n += 1) {
    await goTo(page, '/welcome')
    await page.waitForTimeout(1500)
    times.push(await openForm(page, n))
  }
  const among = 'with 20,000 records, without a network, slowed 4 times'
  report(`The first case form of a shift usable, ${among}`, times[0] ?? 0, 'ms', 1000)
  report('The later ones (median)', times.slice(1).sort((a, b) => a - b)[2] ?? 0, 'ms', 1000)
  for (const [what, ms] of Object.entries(await longestTasks(page))) {
    report(`Longest block on the way to: ${what}`, ms, 'ms', 100)
  }
})
