/*
 * Tests the staff directory on a practice phone whose server records its requests and can be told
 * to fail. Most cases open the screen by its address, press and type as a user would, and compare
 * the cards shown with the paths asked. The server is started anew before each test, so the
 * recorded paths belong to that test alone. The last table checks the grouping of phone numbers
 * without a screen.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { startPhone, whileSending } from '@/records/sync/testing'
import { appears, find, goTo, openScreen, press, shown, told, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { shownNumber } from './staffMember'

let server: AppServer
beforeEach(() => {
  server = startPhone({ practice: true })
})

/**
 * In the order asked and with their queries, as the tests compare page numbers and filters.
 */
const asked = () =>
  server.requests.map(({ path }) => path).filter(path => path.startsWith('/users'))
const listed = (count: number) =>
  vi.waitFor(() => expect(document.querySelectorAll('.staff-card')).toHaveLength(count))

it('pages through the staff, and asks again for a page that failed', async () => {
  await openScreen('/directory', 'national')
  await listed(30)

  // The fault meets one request only, so the second press gets the page and 30 cards become 60.
  server.fail('/users', { status: 500 })
  await press('Load more')
  await told('Could not load directory: HTTP 500')
  await press('Load more')
  await listed(60)
  await press('Load more')
  await listed(server.state.accounts.length)

  // Page 2 stands twice because a page that failed is not counted as loaded.
  expect(asked().map(path => path.match(/&page=(\d)/)?.[1])).toEqual(['1', '2', '2', '3'])
  expect(find('Load more')).toBeUndefined()
})

it('takes the role of the address at every entry, and filters by chip and search', async () => {
  await openScreen('/directory?role=POE_ADMIN', 'screener')
  await appears('Grace Phiri')
  expect(new Set(shown('.staff-card .tag'))).toEqual(new Set(['POE Admin']))

  await press('POE Admin', 'Everyone')
  // Two entries in quick succession lead to one request: the second restarts the typing pause, and
  // the blanks around the text are trimmed when it is sent.
  await type('Search directory', ' amina k')
  await type('Search directory', ' amina kato ')
  await listed(1)
  // The first request, for the role in the address, is left out. Under 'Everyone' neither an empty
  // role nor an empty search appears in the path.
  expect(asked().slice(1)).toEqual([
    '/users?user_id=1&per_page=30&page=1',
    '/users?user_id=1&per_page=30&page=1&search=amina%20kato',
  ])

  await goTo('/profile')
  await goTo('/directory?role=PHEOC_OFFICER')
  await vi.waitFor(() => expect(shown('.chip[aria-pressed=true]')).toEqual(['PHEOC']))
})

it('drops the answer of a load that was replaced', async () => {
  // Holds the first load until letThrough is called, so that the load for 'National' overtakes it.
  // The late answer must then neither replace the one card nor raise a toast.
  let letThrough = () => {}
  whileSending(() => new Promise<void>(resolve => (letThrough = resolve)))
  await openScreen('/directory', 'national')
  await press('National')
  await listed(1)
  letThrough()
  await flushPromises()
  expect(shown('.staff-card .row__title')).toEqual(['Martha Chanda'])
  expect(document.querySelector('ion-toast')).toBeNull()
})

it.each([
  ['a sign-in page', { status: 200, body: '<html>Sign in</html>' }],
  ['an answer without a list', { status: 200, body: { success: true, data: { items: 7 } } }],
  ['no network', { drop: true }],
])('does not take %s for an empty directory', async (_, fault) => {
  // Each of these faults must offer 'Try again'; the fault is spent by then, so the press brings
  // the staff.
  server.fail('/users', fault)
  await openScreen('/directory', 'screener')
  await press('Try again')
  await appears('Grace Phiri')
})

it('reaches a person by links that their address cannot rewrite', async () => {
  const writeText = vi.fn().mockResolvedValue(undefined)
  Object.defineProperty(navigator, 'clipboard', { value: { writeText }, configurable: true })
  // The first row has no name but a username, and leaves out is_active; the second has neither
  // phone nor email, so it adds no links.
  const data = [
    { username: 'kl', phone: '+210 (97) 123-4567;ext', email: 'a@b.org?bcc=c@d.org' },
    { name: 'No Ways', is_active: 0 },
  ]
  server.fail('/users', { status: 200, body: { success: true, data } })
  await openScreen('/directory', 'screener')
  await listed(2)

  const links = [...document.querySelectorAll('.staff-card a')]
  // The number loses its spaces, brackets, hyphen and the tail after the digits. In the address
  // the question mark and equals sign are encoded, so 'bcc' stays part of the recipient instead of
  // becoming a header.
  expect(links.map(link => link.getAttribute('href'))).toEqual([
    'tel:+210971234567',
    'mailto:a@b.org%3Fbcc%3Dc@d.org',
  ])
  // Only an explicit 0 marks a card as inactive; a missing flag does not.
  expect(shown('.staff-card').map(card => card.includes('Inactive'))).toEqual([false, true])
  expect(find('Load more')).toBeUndefined()

  await press(/^K kl/, 'Copy number')
  await told('Number copied')
  await appears('Status Inactive')
  expect(writeText).toHaveBeenCalledWith('+210971234567')
})

it.each([
  ['+210 971-234-567', '+210 97 123 4567'],
  ['+2109712345678', '+2109712345678'],
  ['+255971234567', '+255971234567'],
  ['n/a', ''],
])('shows the number %s as "%s"', (phone, expected) => {
  // The calling code is passed in, so the result does not hang on the build settings. A number
  // with one digit too many stays ungrouped, as does one of another country.
  expect(shownNumber(phone, '210')).toBe(expected)
})
