/*
 * Compares one day's figures across the report screens, online, offline and in the exported PDFs,
 * and checks that a chart is drawn again at the new width of its card. The first test reads the
 * day's count once from the home screen and holds the later screens and documents to it, so
 * nothing may add a screening meanwhile. Its own rows for today are therefore inserted before the
 * page signs in.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openCase } from '../app-server/rows/cases'
import { insertRow } from '../app-server/state'
import { sqlTimestampNow } from '../src/records/time/timestamps'
import { pdfPages } from '../src/reports/pdf/testing'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, SMALL_PHONE, signIn, useApp, withinOneDay } from './app'

await withinOneDay()
const app = useApp({ practice: true })
const WAIT = { timeout: 15_000 }

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

async function signedIn(who: string, options: Parameters<typeof app.open>[0]) {
  const page = await app.open(options)
  await signIn(page, who)
  return page
}

async function downloaded(page: Page, buttonName: string) {
  // The wait for the download starts before the click that causes it, so a fast one is not missed.
  const download = page.waitForEvent('download')
  await button(page, buttonName).click()
  const file = readFileSync(await (await download).path())
  // The bars keep neighbouring texts apart, so a figure can be matched with its caption: 12
  // screenings today must read `|12|TRAVELLERS SCREENED`.
  return { file, text: pdfPages(file).flat().join('|') }
}

test('in New York all screens agree on today, send nothing back, and report without a network', async () => {
  // The practice day is empty just after midnight, the server's or the phone's.
  const justNow = insertRow(app.server.state, 'primary_screenings', {
    client_uuid: 'just-now',
    captured_by_user_id: 2,
    captured_at: sqlTimestampNow(),
    poe_code: 'Northgate Land Post',
    traveler_full_name: 'Grace Okello',
    gender: 'FEMALE',
    record_version: 1,
  })
  // Gives today at least one case, which the PDF check needs: it accepts only a count starting
  // with 1 to 9 before CASES OPENED.
  openCase(app.server.state, justNow, {
    client_uuid: 'just-now-case',
    opened_at: sqlTimestampNow(),
    record_version: 1,
  })
  // New York is four or five hours behind UTC, so for part of each day its date differs from the
  // UTC date.
  const page = await signedIn('post', { timezoneId: 'America/New_York' })
  // Marks the end of the sign-in's requests; the slice at the end looks only at those after it.
  const since = app.server.requests.length
  await goTo(page, '/home')
  const onHome = page.locator('.home .figure--hero')
  // Reading at once could catch a placeholder, so the figure is taken only when the text is digits
  // and nothing else.
  await expect.poll(() => onHome.innerText(), WAIT).toMatch(/^\d+$/)
  const today = await onHome.innerText()

  await goTo(page, '/screening-dashboard')
  await page.getByText(`${today} today`, { exact: true }).waitFor()
  await button(page, 'Custom').click()
  await button(page, /^Today$/).click()
  // The anchor keeps 12 from matching inside "112 Screened".
  await button(page, new RegExp(`^${today} Screened`, 'i')).waitFor()
  await expectAccessible(page)

  await goTo(page, '/primary-screening/report')
  await page.getByRole('combobox', { name: 'Reporting period' }).click()
  await page.getByRole('dialog').getByText('Today', { exact: true }).click()
  const screened = button(page, `${today} Travellers screened`)
  await screened.waitFor()
  await expectAccessible(page)
  await screened.click()
  await button(page, new RegExp(`^${today} Total`, 'i')).waitFor()

  await goTo(page, '/secondary-screening/report')
  await page
    .getByRole('status')
    .filter({ hasText: /Updated \d/ })
    .waitFor()
  await expectAccessible(page)

  await goOffline(page)
  // The reload empties the page's memory, so the figures from here on must come from what the
  // phone has stored.
  await page.reload()
  await page.getByText('This phone is offline').waitFor()
  const cases = await downloaded(page, 'Export PDF')
  expect(cases.text).toMatch(/Period: Today.*\|[1-9]\d*\|CASES OPENED/)
  // Latin-1 turns each byte into one character, so the text parts of the PDF can be searched among
  // its binary ones.
  expect(cases.file.toString('latin1').match(/\/Subtype \/Image\n\/Width 1701/g)?.length).toBe(2)

  await goTo(page, '/primary-screening/report')
  await page.getByText(/^Offline: figures are from/).waitFor()
  const screenings = await downloaded(page, 'Download PDF report')
  expect(screenings.text).toContain(`|${today}|TRAVELLERS SCREENED`)

  await goTo(page, '/screening-dashboard')
  await page.getByText(/^Offline · saved copy from/).waitFor()
  const intelligence = await downloaded(page, 'Download PDF report')
  expect(intelligence.text).toContain(`Screened Today|${today}|`)
  expect(intelligence.text).toContain('REPORT AUTHORIZATION')

  // Coming back online makes the sync engine send all that it takes to be due.
  await page.context().setOffline(false)
  await page.getByText(/^Offline · saved copy from/).waitFor({ state: 'detached' })
  await page.waitForLoadState('networkidle')
  const sent = app.server.requests.slice(since).filter(({ method }) => method !== 'GET')
  expect(sent.filter(({ path }) => path !== '/client-logs')).toEqual([])
}, 120_000)

test('a drawn chart follows its card, also when that changed while the page was left', async () => {
  const page = await signedIn('national', { viewport: { width: 800, height: 800 } })
  await goTo(page, '/secondary-screening/report')
  const chart = page.getByRole('img', { name: /^Daily caseload, last 14 days\. \d+ cases/ })
  // While the canvas has no width attribute, `Number(null)` gives 0, so the poll simply goes on.
  const drawnWidth = () => chart.locator('canvas').getAttribute('width').then(Number)
  await expect.poll(drawnWidth, WAIT).toBeGreaterThan(700)

  await button(page, /Critical$/).click()
  await page.waitForURL(/primary-screening\/records\?.*risk=CRITICAL/)
  await page.getByLabel('Search records').waitFor()
  // The window shrinks while another screen is in front, so the chart must take up its new width
  // when the report comes back.
  await page.setViewportSize(SMALL_PHONE)
  await page.goBack()
  await expect.poll(drawnWidth, WAIT).toBe(294)

  await button(page, 'Explain Per-POE caseload').click()
  await page.getByRole('columnheader', { name: '% of national' }).waitFor()
  await expectAccessible(page)
})
