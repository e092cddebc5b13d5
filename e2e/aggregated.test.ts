/*
 * Runs the built application in Chromium against a practice server of its own and follows
 * aggregated reports from template to received submission. Each test signs in through deskOf,
 * which returns the page together with the report desk's helpers, and then works through what an
 * officer sees. One server state serves the whole file. The first test publishes its template from
 * one browser profile and fills it from another, so the two share nothing but that server.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, signIn, useApp } from './app'
import { reportDesk } from './desks/reportDesk'

const app = useApp({ practice: true })

async function deskOf(username: string) {
  const page = await app.open()
  await signIn(page, username)
  return { page, ...reportDesk(page) }
}

/**
 * Takes only a dd that directly follows its dt, in document order and as displayed text, so
 * numbers are compared as strings.
 */
const figuresIn = (list: Locator) => list.locator('dt + dd').allInnerTexts()

test('a published template is filled without a network, and received once', async () => {
  await (await deskOf('national')).publishTemplate('Market day count')

  const { page, ...desk } = await deskOf('data')
  await desk.openReport('Market day count')
  // The requests that opening the report sets off must end first; cut off halfway, the form might
  // not be on the phone.
  await page.waitForLoadState('networkidle')
  await goOffline(page)
  await desk.openForm()
  await expectAccessible(page)
  await desk.press('Next')
  await desk.enterFigures({
    'Total screened': 40,
    'Total male': 21,
    'Total female': 17,
    'Total symptomatic': 3,
  })
  await expectAccessible(page)
  await desk.press('Next', 'Next')
  await desk.read('Values')
  const reviewed = await figuresIn(page.locator('dl.values'))
  // The total typed was 40, but the review shows 38, which is 21 + 17. The last figure, 35, is 38
  // less the 3 symptomatic.
  expect(reviewed).toEqual(['38', '21', '17', '3', '35'])
  await expectAccessible(page)
  // The double click tries to submit twice; the count of server rows at the end proves that one
  // report came of it.
  await desk.button('Submit report').dblclick()
  await desk.read('Waiting to upload')
  await desk.press('Done')
  await desk.read('Offline — using the form saved on this phone.')
  await desk.read('Waiting to upload')

  // Nothing is pressed between the return of the network and "Received", so the upload has to
  // start by itself.
  await page.context().setOffline(false)
  await desk.read('Received')
  await expectAccessible(page)
  await desk.press('Past reports')
  await desk.read('Load older reports')
  await expectAccessible(page)
  await desk.button(/Market day count/).click()
  const detail = page.getByRole('region', { name: 'Report detail' })
  await detail.getByText('Received').waitFor()
  expect(await figuresIn(detail.locator('dl').first())).toEqual(reviewed)
  await expectAccessible(page)
  const reports = rowsOf(app.server.state, 'aggregated_submissions')
  expect(reports.filter(report => report.template_code === 'MARKET_DAY_COUNT_V1')).toHaveLength(1)
})

test('hub and form work on one draft', async () => {
  const { page, ...desk } = await deskOf('post')
  await desk.openReport('Weekly surveillance report')
  await expectAccessible(page)
  await desk.enterFigures({ Male: 3 })
  await desk.openForm()
  await desk.press('Next')
  // The 3 typed under "Male" on the hub must show in the form, and the 8 typed there must come
  // back to the hub.
  expect(await desk.figure('Total male').inputValue()).toBe('3')
  await desk.enterFigures({ 'Total male': 8 })
  await desk.press('Back to reports')
  await expect.poll(() => desk.figure('Male').inputValue()).toBe('8')
  await desk.submitReport()
  await desk.read('8 travellers')
})

test('administration and every step of the wizard are accessible', async () => {
  const { page, ...desk } = await deskOf('national')
  await goTo(page, '/admin/aggregated-templates')
  await desk.read('Columns (16 / 57 enabled)')
  await expectAccessible(page)
  await desk.button(/^Cholera/).click()
  await desk.read('Template is locked')
  await expectAccessible(page)

  await desk.press('+ New')
  await desk.field('Report name').fill('Evening tally')
  for (const heading of [
    'What is this report for?',
    'Start with',
    'Columns',
    'Validation & rules',
  ]) {
    // Waiting for each heading keeps "Next" from being pressed on the step before. Without exact,
    // "Columns" would also match any longer heading that contains it.
    await page.getByRole('heading', { name: heading, exact: true }).waitFor()
    if (heading === 'Start with') await desk.button(/^Daily POE tally/).click()
    await expectAccessible(page)
    await desk.press('Next')
  }
  await desk.read('Fields (9)')
  await expectAccessible(page)
})
