/*
 * Checks that the application opens and works when its network, its cache storage or its site
 * fails, and that a new build takes over without losing a form in progress. The site is served
 * from a temporary copy of the build, since one test builds over it. The tests share that copy and
 * one server, so order matters: those after the rebuild run on the new version, and the last one
 * stops the server for good.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, expect, inject, test, vi } from 'vitest'
import { goOffline, goTo, signIn, untilKept, useApp } from './app'
import { buildInto } from './build'
import { showToCamera } from './camera'
import { deskWithScanner, untilReadersKept } from './desks/documentScanner'
import { addressOf, SCREENS } from './screens'
import { FRONT } from './screenWalk'

const site = mkdtempSync(join(tmpdir(), 'border-health-site-'))
// The injected build is only the source of the copy, so building into the site later leaves it as
// it was.
cpSync(inject('builtApp'), site, { recursive: true })
afterAll(() => rmSync(site, { recursive: true, force: true }))

const app = useApp({ practice: true, root: () => site })

/** Types a name into the form, a screen that the browser has not opened before. */
async function beginTraveller(page: Page, name: string) {
  // Changing only the hash loads no new document. Callers do this with the network off or the site
  // gone, so the screen's files must already be within the browser's reach.
  await page.evaluate(() => {
    location.hash = '#/PrimaryScreening'
  })
  await page.getByRole('button', { name: 'Type instead' }).click()
  await nameField(page).fill(name)
}

const nameField = (page: Page) => page.getByLabel('Traveller full name')

test('without a service worker the capture still opens once the network is gone', async () => {
  const page = await app.open({ serviceWorkers: 'block' })
  await signIn(page, 'screener')
  // With workers blocked there is no kept copy to fall back on. Going offline before the
  // background loading has ended could leave the capture screen without its code.
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await beginTraveller(page, 'GRACE OKELLO')
  expect(await nameField(page).inputValue()).toBe('GRACE OKELLO')
})

test('a cache storage that fails does not keep the application from opening', async () => {
  const page = await app.open()
  await untilKept(page)
  const context = page.context()
  // The worker may not have started yet, so its event is awaited only when the list is still
  // empty.
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))
  // The worker has a global scope of its own, so the failing open has to be set there; replacing
  // it in the page would not touch the worker.
  await worker.evaluate(() => {
    caches.open = () => Promise.reject(new Error('No space left'))
  })
  const answer = await page.reload()
  expect(answer?.fromServiceWorker()).toBe(true)
  await signIn(page, 'screener')
})

test('a new version comes with the next load, and the traveller on the form stays', async () => {
  const page = await app.open()
  await untilKept(page)
  await signIn(page, 'screener')

  // From here on the site has none of the files that the open version is made of.
  vi.stubEnv('VITE_APP_VERSION', '7.0.0')
  // Vite puts VITE_ variables into the bundle while building, so the version has to be stubbed
  // before this call.
  await buildInto(site)
  await beginTraveller(page, 'GRACE OKELLO')

  await page.reload()
  await nameField(page).waitFor()
  expect(await nameField(page).inputValue()).toBe('GRACE OKELLO')
  // A tab of the same context shares the worker and the caches, so the version shown here is the
  // one the browser now holds.
  const tab = await page.context().newPage()
  await tab.goto(app.url)
  await tab.getByText('v7.0.0').waitFor()
})

test('after one sign-in, a document is read and every screen opens with the network switched off', async () => {
  const page = await app.open()
  const { openScanner, confirm, read } = await deskWithScanner(page, 'national')
  await untilReadersKept(page)
  await goOffline(page)
  await showToCamera(page, 'passport')
  await openScanner()
  await confirm()
  await read('WANJIRU GRACE NJERI')

  await page.reload()
  const shown = () => page.locator(FRONT).innerText()
  for (const screen of SCREENS) {
    // A screen counts as opened when the front text differs from the one before it. Two neighbours
    // in the list with the same text would therefore time out, and the message tells which screen
    // it was.
    const before = await shown()
    await goTo(page, addressOf(screen, app.server.state))
    await expect.poll(shown, { message: screen.name, timeout: 15_000 }).not.toBe(before)
  }
})

test('opened once, the application opens and works whatever becomes of its site', async () => {
  const page = await app.open()
  await untilKept(page)
  await signIn(page, 'screener')
  // Another document of the site does not take the application's place.
  await page.goto(`${app.url}manifest.webmanifest`)
  await app.stop()

  /** Opens the application while its site gives the same answer to everything, or none at all. */
  async function openWhile(status?: number, html?: string) {
    // Takes over the port of the stopped server, so the browser sees the same origin with its
    // worker and kept files. Without a status the request is accepted but never answered.
    const site = createServer((_request, response) => {
      if (status) response.writeHead(status, { 'Content-Type': 'text/html' }).end(html)
    }).listen(Number(new URL(app.url).port), '127.0.0.1')
    const tab = await page.context().newPage()
    await tab.goto(app.url)
    site.close()
    // close() only stops new connections; requests left without an answer would stay open until
    // they are cut here.
    site.closeAllConnections()
    return tab
  }

  const OPENS = 'Username or email'
  // A gateway error, a plain page and a shell whose script is missing must all give way to the
  // kept application. A page with a form and a 403 must reach the user as they were sent.
  for (const [status, html, text] of [
    [502, '<h1>Bad gateway</h1>', OPENS],
    [200, '<h1>Back at nine</h1>', OPENS],
    [200, '<div id="app">New</div><script src="/assets/missing.js"></script>', OPENS],
    [200, '<form>Sign in to this site</form>', 'Sign in to this site'],
    [403, '<p>Only from the office</p>', 'Only from the office'],
  ] as const) {
    const tab = await openWhile(status, html)
    await tab.getByText(text).waitFor()
    await tab.close()
  }

  const tab = await openWhile()
  await signIn(tab, 'screener')
  await beginTraveller(tab, 'GRACE OKELLO')
  expect(await nameField(tab).inputValue()).toBe('GRACE OKELLO')
})
