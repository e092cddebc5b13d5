/*
 * Checks in a browser that a POST from the page carries a signature header and is answered with
 * 200, first after a reload and then after the same user has signed in again in a second tab.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { BASE_PATH } from '../app-server/appServer'
import { signIn, useApp } from './app'

const app = useApp()

/** Writes through the page's own fetch; the server refuses a wrong signature. */
async function writeFrom(page: Page) {
  await page.waitForFunction('globalThis.__poeFetchIntercepted')
  const url = `${BASE_PATH}/client-logs?probe`
  // The wait is registered before the fetch starts, so a quick response cannot slip past it.
  const [response] = await Promise.all([
    page.waitForResponse(seen => seen.url().endsWith(url)),
    page.evaluate(to => void fetch(to, { method: 'POST', body: '{}' }), url),
  ])
  return {
    status: response.status(),
    signature: response.request().headers()['x-device-signature'],
  }
}

const SIGNED = { status: 200, signature: expect.stringMatching(/^t=\d+,v1=[0-9a-f]{64}$/) }
const KEPT_KEY = `localStorage.getItem('poe.signingKey.v1')`

test('writes are signed after a reload, and after a sign-in in another tab', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  const firstKey = await (await page.waitForFunction(KEPT_KEY)).jsonValue()
  await page.reload()
  expect(await writeFrom(page)).toEqual(SIGNED)

  const tab = await page.context().newPage()
  await tab.goto(app.url)
  await signIn(tab, 'screener')
  // Neither an absent key nor the first one will do: the other tab's sign-in must have replaced it
  // in shared storage before this tab writes.
  await page.waitForFunction(`![null, ${JSON.stringify(firstKey)}].includes(${KEPT_KEY})`)
  expect(await writeFrom(page)).toEqual(SIGNED)
})
