import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { pdfPages } from '../src/reports/pdf/testing'
import { expectAccessible } from './accessibility'
import { goTo, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp({ practice: true })

async function openDashboard(page: Page) {
  await goTo(page, '/screening-dashboard')
  await page.getByRole('button', { name: /^Screening analysis/ }).waitFor()
}

test('far from the server’s clock it agrees with the home page, and reports without a network', async () => {
  const page = await app.open({ timezoneId: 'America/New_York' })
  await signIn(page, 'post')
  await page.waitForURL('**/#/welcome')
  await goTo(page, '/home')
  const onHome = page.locator('.home .figure--hero')
  await expect.poll(() => onHome.innerText()).toMatch(/^\d+$/)
  const today = await onHome.innerText()

  await openDashboard(page)
  await page.getByText(`${today} today`, { exact: true }).waitFor()
  await page.getByRole('button', { name: 'Custom' }).click()
  await page.getByRole('button', { name: 'Today', exact: true }).click()
  await page.getByRole('button', { name: new RegExp(`^${today} Screened`, 'i') }).waitFor()
  await expectAccessible(page)

  await page.evaluate(async () => {
    await navigator.serviceWorker.ready
  })
  await page.context().setOffline(true)
  await page.getByText(/^Offline · saved copy from/).waitFor()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Download PDF report' }).click()
  const pages = pdfPages(readFileSync(await (await download).path()))
  expect(pages[0]?.join('|')).toContain(`Screened Today|${today}|`)
  expect(pages.at(-1)).toContain('REPORT AUTHORIZATION')
})

test('an open section is as long as its content, and a closed one cannot be reached', async () => {
  const syndromes = Array.from({ length: 20 }, (_, n) => ({ syndrome: `SYNDROME_${n}`, count: n }))
  app.server.fail('/dashboard/epi', { status: 200, body: { success: true, data: { syndromes } } })
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'national')
  await page.waitForURL('**/#/welcome')
  await openDashboard(page)

  const hours = page.getByRole('img', { name: /^Busiest \d\d:00/ })
  expect(await hours.count()).toBe(0)
  await page.getByRole('button', { name: /^Epidemiology/ }).click()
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
