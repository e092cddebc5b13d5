/*
 * Checks, on a small phone, that a collapsed section of the dashboard keeps its chart out of reach
 * and that an opened one grows until the chart fits inside. The server's answer is fixed before
 * the sign-in, so the dashboard has twenty syndromes to show from its first request on.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectAccessible } from './accessibility'
import { goTo, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp({ practice: true })

async function openDashboard(page: Page) {
  await goTo(page, '/screening-dashboard')
  await page.getByRole('button', { name: /^Screening analysis/ }).waitFor()
}

test('an open section is as long as its content, and a closed one cannot be reached', async () => {
  const syndromes = Array.from({ length: 20 }, (_, n) => ({ syndrome: `SYNDROME_${n}`, count: n }))
  app.server.fail('/dashboard/epi', { status: 200, body: { success: true, data: { syndromes } } })
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'national')
  await openDashboard(page)

  const hours = page.getByRole('img', { name: /^Busiest \d\d:00/ })
  // A search by role passes over hidden elements, so a count of 0 means that assistive technology
  // cannot reach the chart either.
  expect(await hours.count()).toBe(0)
  await page.getByRole('button', { name: /^Epidemiology/ }).click()
  // Without a box the edge is NaN, which is never greater than 0, so the poll goes on until both
  // boxes exist.
  const bottomOf = (box: { y: number; height: number } | null) =>
    box ? box.y + box.height : Number.NaN
  const roomBelowChart = async () =>
    bottomOf(await page.locator('[data-section=epi]').boundingBox()) -
    bottomOf(await hours.boundingBox())
  await expect.poll(roomBelowChart).toBeGreaterThan(0)

  await page
    .getByRole('button', { name: /VHF Syndrome|Critical IHR/ })
    .first()
    .click()
  await page.getByText('Recommended action').waitFor()
  await expectAccessible(page)
})
