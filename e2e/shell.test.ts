/*
 * Tests the frame around the screens: the menu, typed addresses, the welcome tour, signing in and
 * out, the app lock, and the message for an engine that is too old. Screens left behind can stay
 * in the document, which is why some checks ask for visible elements or count the pages alive. The
 * lock tests write their settings to local storage and then reload, so that the application starts
 * with them.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accounts } from '../app-server/accounts'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, openMenu, restartAtHome, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp()

const menu = (page: Page) => page.getByRole('navigation', { name: 'Application navigation' })

/**
 * Counts hidden pages too, since a screen that is no longer in front can still be in the document.
 */
const screensAlive = (page: Page) => page.locator('#main-content .ion-page')

async function signOut(page: Page) {
  await openMenu(page)
  await menu(page).getByRole('button', { name: 'Sign out' }).click()
  const confirm = page.getByRole('button', { name: 'Sign Out', exact: true })
  await confirm.waitFor()
  await expectAccessible(page)
  await confirm.click()
  await page.getByLabel('Username or email').waitFor()
}

async function enterPin(page: Page, pin: string) {
  for (const digit of pin) await page.getByRole('button', { name: `Digit ${digit}` }).click()
}

test.each(accounts)('$username opens every screen of the menu', async ({ username }) => {
  const page = await app.open()
  await signIn(page, username)
  await goTo(page, '/home')
  await openMenu(page)
  // The entry of the current screen is left out. Home must therefore be current whenever the menu
  // opens, or `nth(index)` would count along a different list.
  const screens = menu(page).locator('button.item:not([aria-current])')
  const addresses = new Set<string>()
  const count = await screens.count()
  for (let index = 0; index < count; index += 1) {
    await screens.nth(index).click()
    // Waits for home to go, so that the heading counted next belongs to the opened screen.
    await page.locator('.ion-page.home').waitFor({ state: 'hidden' })
    const title = page.getByRole('heading', { level: 1 }).filter({ visible: true })
    // During a change of screens two headings may be visible for a moment, so the count is polled
    // until exactly one is left.
    await expect.poll(() => title.count()).toBe(1)
    // A set drops duplicates: if two of 12 entries led to the same address, it would hold 11 and
    // the comparison with `count` would fail.
    addresses.add(page.url())
    await goTo(page, '/home')
    await openMenu(page)
  }
  expect(addresses.size).toBe(count)
})

test('everything of the frame can be used with a screen reader', async () => {
  const page = await app.open()
  await page.getByText('Download the Android app').waitFor()
  await expectAccessible(page)
  await signIn(page, 'national')
  await page.getByRole('button', { name: 'Skip' }).waitFor()
  await expectAccessible(page)
  await goTo(page, '/home')
  await page.getByText('Updated just now').waitFor()
  await expectAccessible(page)
  await page.getByLabel('Filter by POE').click()
  await page.getByRole('dialog').waitFor()
  await expectAccessible(page)
  await page.keyboard.press('Escape')

  await openMenu(page)
  // The languages show their codes, and are spoken by their names.
  await expectAccessible(page, ['label-content-name-mismatch'])
  await page.keyboard.press('Control+K')
  await page.getByRole('dialog', { name: 'Jump to a screen' }).waitFor()
  await expectAccessible(page)
})

test('the welcome tour can be read, and nothing opens over it', async () => {
  // With no stored state the phone does not know that its tour has been shown, so the tour opens
  // after the sign-in.
  const page = await app.open({ storageState: undefined })
  await signIn(page, 'screener')
  await page.getByRole('dialog', { name: 'New features unlocked' }).waitFor()
  await page.keyboard.press('Control+K')
  await expectAccessible(page)
  // `count()` reads once and does not wait. The accessibility check before it gives a wrongly
  // opened dialog time to appear.
  expect(await page.getByRole('dialog', { name: 'Jump to a screen' }).count()).toBe(0)
})

test('an address that the role may not open leads home', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  for (const forbidden of ['/Users', '/DiseaseInteligence', '/my-cases']) {
    await goTo(page, forbidden)
    await page.waitForURL('**/#/home')
  }
})

test('a typed address opens its screen, and back leads to the one before', async () => {
  const page = await app.open()
  await signIn(page, 'post')
  await restartAtHome(page)
  await openMenu(page)
  await menu(page).getByRole('button', { name: 'Active alerts' }).click()
  const alerts = page.getByRole('heading', { name: 'Alerts', level: 1 })
  await alerts.waitFor()

  await goTo(page, '/home')
  await page.getByRole('heading', { name: 'Northgate Land Post' }).waitFor()
  await page.goBack()
  await alerts.waitFor()
})

test('no screen outlives its user, and the next one starts afresh', async () => {
  const page = await app.open()
  await signIn(page, 'national')
  for (const path of ['/PrimaryScreening', '/DiseaseInteligence', '/home']) {
    // The count is taken before moving on, because each of these addresses must add a page while
    // the earlier ones stay alive. Otherwise the zero after signing out would prove little.
    const before = await screensAlive(page).count()
    await goTo(page, path)
    await expect.poll(() => screensAlive(page).count()).toBeGreaterThan(before)
  }
  await signOut(page)
  expect(await screensAlive(page).count()).toBe(0)

  // The address is one that the next user, a screener, may not open. It must not survive the
  // sign-in, which has to end on the welcome screen with a single page alive.
  await goTo(page, '/DiseaseInteligence')
  await signIn(page, 'screener')
  await page.getByRole('heading', { level: 1 }).waitFor()
  expect([new URL(page.url()).hash, await screensAlive(page).count()]).toEqual(['#/welcome', 1])
  await goTo(page, '/home')
  await openMenu(page)
})

test('signs out and in again without a network, but not with another password', async () => {
  const page = await app.open()
  await signIn(page, 'secondary')
  await goTo(page, '/home')
  // The network goes before the sign-out, so both the refusal and the new sign-in must be decided
  // on the phone.
  await goOffline(page)
  await signOut(page)

  await page.getByLabel('Username or email').fill('secondary')
  await page.getByLabel('Password', { exact: true }).fill('another')
  await page.getByRole('button', { name: 'Sign in' }).click()
  // An alert region may be there while still empty; the pattern asks for at least one character,
  // so only a real message ends the wait.
  await page.getByRole('alert').filter({ hasText: /./ }).waitFor()
  await expectAccessible(page)
  await signIn(page, 'secondary')
  await goTo(page, '/home')
  const offline = page.getByText('Offline', { exact: true }).filter({ visible: true })
  await offline.first().waitFor()
  await expectAccessible(page)
})

test('a refusal with one very long word leaves the sign-in form on the screen', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  // Ninety letters without a space offer no place to break the line, so the message could push the
  // form wider than the screen.
  app.server.fail('/auth/login', { status: 401, body: { success: false, message: 'x'.repeat(90) } })
  await page.getByLabel('Username or email').fill('screener')
  await page.getByLabel('Password', { exact: true }).fill('another')
  await page.keyboard.press('Enter')
  await page.getByText('xxx').waitFor()
  // A form without a box gives undefined here, which fails the comparison as well.
  expect((await page.locator('form').boundingBox())?.width).toBeLessThan(SMALL_PHONE.width)
})

test('locks after a while away and opens with the PIN only', async () => {
  const page = await app.open()
  // Takes over the page's timers, so that `runFor(1000)` fires what is due within a second without
  // waiting for it.
  await page.clock.install()
  await signIn(page, 'screener')
  await goTo(page, '/home')
  await page.evaluate(() => window.dispatchEvent(new CustomEvent('app-lock-request-setup')))
  await enterPin(page, '246810')
  await page.clock.runFor(1000)
  // Setting up a PIN asks for it twice; the lock closes only after the repetition.
  await enterPin(page, '246810')
  await page.clock.runFor(1000)
  const lock = page.getByRole('dialog', { name: 'App lock' })
  await lock.waitFor({ state: 'hidden' })

  // The lock is switched on in storage directly, and the reload makes the application start
  // locked.
  await page.evaluate(() => localStorage.setItem('cap.applock.enabled', '1'))
  await page.reload()
  await lock.getByText('Unlock to continue').waitFor()
  await expectAccessible(page)
  await page.keyboard.press('Control+K')
  expect(await page.getByRole('dialog', { name: 'Jump to a screen' }).isVisible()).toBe(false)
  // A wrong PIN must leave the lock standing; the right one is then still accepted.
  await enterPin(page, '111111')
  await page.clock.runFor(1000)
  expect(await lock.isVisible()).toBe(true)
  await enterPin(page, '246810')
  await page.clock.runFor(1000)
  await lock.waitFor({ state: 'hidden' })
})

test('"Forgot PIN?" in a copied tab ends the session of the locked one, too', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  // Local storage is shared by all tabs of the same origin, so the copied tab finds the same lock.
  // Neither value was made from a PIN typed here, which leaves "Forgot PIN?" as the way out.
  await page.evaluate(() => {
    localStorage.setItem('cap.applock.enabled', '1')
    localStorage.setItem('app.lock.pin_hash', 'somebody’s')
    localStorage.setItem('app.lock.pin_salt', 'somebody’s')
  })
  await page.reload()
  const lock = (tab: Page) => tab.getByRole('dialog', { name: 'App lock' })
  await lock(page).waitFor()

  const copying = page.context().waitForEvent('page')
  // A tab opened this way starts with a copy of the opener's session storage. `void` keeps the new
  // window from being handed back as the result of the evaluation.
  await page.evaluate(() => void window.open(location.href))
  const copy = await copying
  await lock(copy).getByText('Unlock to continue').waitFor()
  await copy.getByRole('button', { name: 'Forgot PIN?' }).click()
  await copy.getByRole('button', { name: 'Sign out' }).click()
  await copy.getByLabel('Username or email').waitFor()

  // As the browser tells a tab that comes to the front.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByLabel('Username or email').waitFor()
  expect(await lock(page).isVisible()).toBe(false)
  expect(await screensAlive(page).count()).toBe(0)

  await signIn(page, 'screener')
  await page.reload()
  // Forgetting the PIN removes it but leaves the lock switched on, so after the reload the lock
  // asks for a new PIN, not for the old one.
  await lock(page).getByText('Set your PIN').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await screensAlive(page).first().waitFor()
})

test('an engine that is too old says so in place of the application', async () => {
  const page = await app.open()
  // Runs before the page's own scripts, so the application already meets an engine that supports
  // nothing when it starts.
  await page.addInitScript(() => {
    CSS.supports = () => false
  })
  // The reload returns as soon as the new document begins to arrive; the wait for the text below
  // does the rest.
  await page.reload({ waitUntil: 'commit' })
  await page.getByText('This browser or web view is too old.').waitFor()
  expect(await page.locator('#app').count()).toBe(0)
  // Neither the application's root nor a single script may remain, so the message has taken the
  // place of the whole document.
  expect(await page.evaluate(() => document.scripts.length)).toBe(0)
})
