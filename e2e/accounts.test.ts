/*
 * Walks through the user list in a real browser: accounts made offline, what becomes of their
 * passwords, and how a long list grows. The tests share one application and its server, whose log
 * of requests shows where a password was sent. `openUsers` signs in and waits for the list, and
 * `createOffline` then cuts the network and leaves one record waiting for upload. Each test
 * restores the network itself when it needs the upload.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { newAccount } from '../app-server/accounts'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, openMenu, signIn, useApp } from './app'

/**
 * Made of letters, digits and hyphens only, which JSON leaves unescaped, so a plain search finds
 * it in any of the texts below.
 */
const PASSWORD = 'river-stone-42'
const app = useApp()

/**
 * The name must match in full, capitals included: 'Sign Out' does not press 'Sign out'.
 */
const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).first().click()
/**
 * Hidden matches are passed over, since a page that was left can stay in the document.
 */
const read = (page: Page, text: string) =>
  page.getByText(text).filter({ visible: true }).first().waitFor()
/**
 * Searches the whole logged request, not only its body, and gives the paths in the order they
 * came.
 */
const requestsWithPassword = () =>
  app.server.requests
    .filter(request => JSON.stringify(request).includes(PASSWORD))
    .map(({ path }) => path)

async function openUsers(page: Page) {
  await signIn(page, 'national')
  await goTo(page, '/Users')
  await read(page, 'users uploaded')
}

async function createOffline(page: Page, username: string) {
  await goOffline(page)
  await press(page, 'Add user')
  await page.getByLabel('Full Name').fill('Mercy Daka')
  await page.getByLabel('Username').fill(username)
  await page.getByPlaceholder('Min 8 characters').fill(PASSWORD)
  await page.getByText('— Select POE —').click()
  await page.getByRole('option', { name: 'Northgate Land Post' }).click()
  await expectAccessible(page)
  await press(page, 'Create User')
  // The password is shown once after the account is made, and the dialog has to be dismissed
  // before the list can be read.
  await read(page, PASSWORD)
  await press(page, "I've stored it")
  await read(page, '1 record pending upload')
}

/** All that the browser keeps for the application, and the page itself, as one text. */
async function everythingKept(page: Page) {
  const lasting = await page.context().storageState({ indexedDB: true })
  // `storageState` covers cookies, local storage and IndexedDB but not session storage, which has
  // to be read in the page.
  const session = await page.evaluate(() => ({ ...sessionStorage }))
  return JSON.stringify([lasting, session, await page.content()])
}

test('an account made without a network signs in later, and its password rests nowhere', async () => {
  const page = await app.open()
  const logged: string[] = []
  const answers: Promise<string>[] = []
  // Listening starts before the first sign-in, so that no message or answer of the whole walk is
  // missed.
  page.on('console', message => logged.push(message.text()))
  page.on('requestfinished', request => {
    if (request.resourceType() !== 'fetch') return
    // An answer without a body has no text to give.
    answers.push(
      request
        .response()
        .then(answer => answer?.text() ?? '')
        .catch(() => ''),
    )
  })
  await openUsers(page)
  await expectAccessible(page)
  await createOffline(page, 'm.daka')
  const keptOffline = await everythingKept(page)
  // Proves that the snapshot really holds the account's record; without it, the next check would
  // also pass on an empty snapshot.
  expect(keptOffline).toContain('username_ci')
  expect(keptOffline).not.toContain(PASSWORD)

  await page.context().setOffline(false)
  await read(page, 'All 9 users uploaded')
  await goTo(page, '/profile')
  await read(page, '@national')
  await expectAccessible(page)
  await press(page, 'Sign Out')
  // Waited for from before the click, as the load could otherwise be over before anyone listens.
  const reloaded = page.waitForEvent('load')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await reloaded
  await signIn(page, 'm.daka', PASSWORD)
  await goTo(page, '/profile')
  await read(page, '@m.daka')

  const answered = (await Promise.all(answers)).join()
  // Shows that answers about the new account were collected, so that finding no password in them
  // means something.
  expect(answered).toContain('m.daka')
  expect([await everythingKept(page), logged, answered].join()).not.toContain(PASSWORD)
  expect(JSON.stringify(app.server.state.accounts)).not.toContain(PASSWORD)
  // The password leaves the device exactly twice: when the account is uploaded and when its owner
  // signs in.
  expect(requestsWithPassword()).toEqual(['/users', '/auth/login'])
})

test("a password that still waits is forgotten at the menu's sign-out", async () => {
  // Empties the server's own list in place, because the last check expects no request with the
  // password since this point.
  app.server.requests.length = 0
  const page = await app.open()
  await openUsers(page)
  await createOffline(page, 'mercy.d')
  await goTo(page, '/home')
  await openMenu(page)
  // The menu's button only asks; the one pressed next, with a capital O, confirms.
  await page.getByRole('navigation').getByRole('button', { name: 'Sign out' }).click()
  await press(page, 'Sign Out')
  await signIn(page, 'national')
  await goTo(page, '/Users')
  // The record outlives the sign-out, and only its password is gone.
  await read(page, '1 record pending upload')

  await page.context().setOffline(false)
  // Once the network is back the upload is tried, and the list says why this account cannot be
  // sent.
  await read(page, 'Password not in session memory')
  expect(requestsWithPassword()).toEqual([])
})

test('a long list grows by fifty cards as its end is reached', async () => {
  const { accounts } = app.server.state
  // Fills up to 120 whatever number is there already: with 9 accounts it adds 111, with ids 100 to
  // 210.
  for (let id = 100; accounts.length < 120; id++) {
    accounts.push(
      newAccount(id, { username: `u${id}`, full_name: `U ${id}`, role_key: 'SCREENER' }),
    )
  }
  const page = await app.open()
  await openUsers(page)
  for (const shown of [50, 100]) {
    await page.getByTitle(`Showing ${shown} of 120 users`).waitFor()
    await read(page, 'Loading more users…')
    // The count must be exact: a list that drew all its cards at once would fail here.
    expect(await page.locator('.account-card').count()).toBe(shown)
    // Bringing the end into view is what calls for more cards: 50 become 100, and then the
    // remaining 20 follow.
    await page.getByText('Loading more users…').evaluate(end => end.scrollIntoView())
  }
  await read(page, '✓ All 120 users loaded')
})
