/*
 * Tests the user list against an in-memory phone and server: what it shows when empty or when the
 * server fails, how it is filtered and paged, and how one or many accounts are changed. Tests
 * prepare the server's accounts or faults, open the screen and read its text. The recorded list
 * requests show when the list was loaded and with which filters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import {
  appears,
  find,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import { newAccount } from '../../../app-server/accounts'
import type { AppServer } from '../../../app-server/appServer'
import { headCount } from './list/headCount'
import { editUser, openUsers, pullDown, settled, WAIT } from './testing'

let server: AppServer
/**
 * Keeps the query, so tests can check the filters as well as the number of loads.
 */
const listRequests = () =>
  server.requests.filter(({ path }) => path.startsWith('/users?')).map(({ path }) => path)

function listBecomes(names: string[]) {
  return vi.waitFor(() => expect(shown('.account-card .row__title')).toEqual(names), WAIT)
}

const serverHasNone = () =>
  server.fail('/users', { status: 200, body: { success: true, data: { items: [] } } })

/**
 * Changes the server's accounts directly, so it has to run before the screen loads them.
 */
function deactivate(...usernames: string[]) {
  for (const account of server.state.accounts) {
    if (usernames.includes(account.username)) account.is_active = false
  }
}

beforeEach(() => {
  server = startPhone()
})

// The last two columns are the figure shown and the list requests expected. A phone that has read
// nothing shows a dash, while 0 is a count the server has given.
test.each([
  ['without a network', () => setOnline(false), 'This phone has not read the users yet', '—', 0],
  ['by a server that has none', serverHasNone, 'No users in this scope', '0', 1],
])('an empty phone offers to add a user %s', async (_, happens, text, figure, requests) => {
  happens()
  await openUsers()
  // Three parts mean that the text stands on the page twice.
  expect(textOf().split(text)).toHaveLength(3)
  expect(shown('.figure-tile')[0]).toBe(`${figure} Total`)
  expect(shown('[aria-label=Role] button')[0]).toBe(`All ${figure}`)
  expect(textOf()).toContain(`${figure} users`)
  await press('Add User')
  await appears('Add Officer')
  expect(listRequests()).toHaveLength(requests)
})

test.each([
  { delayMs: 60_000 },
  { status: 500 },
  { status: 200, body: '<html>' },
  { status: 200, body: { success: true, data: { items: [null, 3, { username: 'no id' }] } } },
])('the stored accounts are shown whatever the server does: %j', async fault => {
  await openUsers()
  // The fault is set after the first opening has stored the accounts, so the second opening meets
  // it with a full list on the phone.
  server.fail('/users', fault)
  await openScreen('/Users')
  await appears('✓ All 8 users loaded')
})

test('search and filters narrow the list on the phone, and the role narrows the next request', async () => {
  deactivate('data')
  await openUsers('post')
  expect(textOf()).toContain('Showing users at Northgate Land Post · Northgate District POE ADMIN')
  await type('Search', ' POE_SEC ')
  await listBecomes(['Ruth Banda'])
  await type('Search', 'nobody')
  await appears('No matches found')
  await press('Clear', 'Inactive')
  await listBecomes(['Peter Zulu'])
  await press('Clear', 'Quick Actions', 'Damaged (0)')
  await appears(/0 of 0 users damaged only/)
  await press('Clear', 'Screener 1')
  await listBecomes(['Amina Kato'])

  await pullDown()
  const ofPost = '/users?user_id=5&poe_code=Northgate%20Land%20Post'
  // Searching, Inactive and Damaged caused no request of their own. The second one comes from
  // pulling down and carries the role still chosen.
  expect(listRequests()).toEqual([ofPost, `${ofPost}&role_key=SCREENER`])
})

test('accounts behind the server’s first page are listed, and can be edited', async () => {
  // Ids 9 to 120 add 112 accounts to the 8 already there, which makes the 120 expected below.
  for (let id = 9; id <= 120; id += 1) {
    const names = { username: `officer${id}`, full_name: `Officer ${id}` }
    server.state.accounts.push(newAccount(id, { ...names, role_key: 'NATIONAL_ADMIN' }))
  }
  await openUsers()
  await appears('All 120 users uploaded')
  await type('Search', 'officer99')
  await editUser('Officer 99')
  await type('Phone', '555')
  await press('Update User')
  await told('User updated and uploaded.')
  expect(server.state.accounts.find(({ id }) => id === 99)).toMatchObject({ phone: '555' })
})

test('one card at a time shows its details', async () => {
  await openUsers()
  await press(/^AK Amina Kato/, /^MC Martha Chanda/)
  // Two cards were pressed but only the second has a dl, so opening it closed the first.
  expect(shown('.account-card:has(dl)')).toEqual([
    expect.stringMatching(/Server ID 8 .* Phone — .* POE — .* Last Login Never .* v1 .* srv-8/),
  ])
})

test('a bulk change asks about those it would change, and loads the list once', async () => {
  deactivate('data', 'primary')
  await openUsers()
  await appears('All 8 users loaded')
  await press('Select', /^Peter Zulu/, 'Deactivate')
  await told('All selected accounts are already inactive.')
  await press(/^Amina/, /^Joseph/, /^Ruth/, /^Grace/, /^Daniel/, /^Esther/, /^Martha/)
  await appears('8 selected')
  await press('Deactivate')
  // Peter Zulu is still selected, so seven more make 8. Two of these are inactive already, which
  // leaves 6 to ask about.
  const question = /^Deactivate 6 accounts\? Amina Kato, Ruth Banda, .*, Martha Chanda Cancel/
  await vi.waitFor(() => expect(shown('ion-alert').join()).toMatch(question), WAIT)
  // Searches within the dialog, since the page has a Deactivate button of its own.
  find('Deactivate', document.querySelector('ion-alert') ?? undefined)?.click()

  await vi.waitFor(() => expect(find('Select')).toBeDefined(), WAIT)
  await settled()
  expect(server.state.accounts.filter(account => account.is_active)).toEqual([])
  expect(textOf()).toMatch(/All 8 users uploaded .* 0 Active/)
  // One load on opening and one after the whole change, not one for each account.
  expect(listRequests()).toHaveLength(2)
})

test('large counts are short', () => {
  const counts = [0, 999, 2000, 12_340, 123_456, 1_250_001, 12_600_000]
  // Figures below 1000 stay exact. Larger ones are rounded: 12,340 keeps a decimal as 12.3K, while
  // 12,600,000 becomes 13M.
  expect(counts.map(headCount)).toEqual(['0', '999', '2K', '12.3K', '123K', '1.3M', '13M'])
})
