import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { AppServer } from '../app-server/appServer'
import { NAMED_PASSES } from '../app-server/practice/data/passes'
import { issueNamedPass } from '../app-server/practice/passes'
import { reviseRow, rowsOf } from '../app-server/state'
import { follow } from './alerts/followUp/testing'
import { raise } from './alerts/testing'
import { startPhone } from './records/sync/testing'
import {
  CASES_PATH,
  catchExports,
  examineElsewhere,
  names,
  openSettled,
  SCREENINGS_PATH,
  screenElsewhere,
} from './registers/testing'
import { keepReferrals, referElsewhere } from './screening/secondary/queue/testing'
import {
  actAs,
  appears,
  closeScreens,
  find,
  openScreen,
  press,
  setOnline,
  shown,
  startAtNoon,
  textOf,
  type,
} from './shell/testing'

/** A list that comes from the server page by page. */
interface LongList {
  address: string
  who?: string
  /** More than the server's first page. */
  rows: number
  /** Puts a record onto the server, for the user to see. */
  add(server: AppServer, name: string, minutesAgo: number): unknown
  /** Looks for the record named "Sought", the oldest of all. */
  look?(): Promise<unknown>
  /** What the list says where it cannot know, with and without a network. */
  notLoaded?: RegExp
}

const minutesBack = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

const screenings = {
  address: SCREENINGS_PATH,
  rows: 101,
  add: (server: AppServer, name: string, minutesAgo: number) =>
    screenElsewhere(server, name, {
      captured_at: minutesBack(minutesAgo),
      gender: name === 'Sought' ? 'MALE' : 'FEMALE',
    }),
  notLoaded: /Nothing on this phone matches/,
}

const cases = {
  address: CASES_PATH,
  rows: 51,
  add: (server: AppServer, name: string, minutesAgo: number) =>
    examineElsewhere(server, name, {
      opened_at: minutesBack(minutesAgo),
      case_status: name === 'Sought' ? 'IN_PROGRESS' : 'CLOSED',
      syndrome_classification: name === 'Sought' ? 'MENINGITIS' : 'OTHER',
    }),
  notLoaded: /Nothing on this phone matches/,
}

const alerts = {
  who: 'district',
  add: (server: AppServer, name: string, minutesAgo: number) =>
    raise(server, name, minutesAgo / 60),
}

const passes = {
  address: '/self-screening',
  rows: 51,
  add(server: AppServer, name: string, minutesAgo: number) {
    const pass = name === 'Sought' ? NAMED_PASSES.feverish : NAMED_PASSES.well
    const token = `QV${1000 + minutesAgo}.0`
    return issueNamedPass(server.state, { ...pass, name, token }, Date.now() - minutesAgo * 60_000)
  },
}

const search = () => type('Search records', 'sought')

const LISTS: Record<string, LongList> = {
  'the screenings, searched': { ...screenings, look: search },
  'the screenings, filtered': { ...screenings, look: () => press('Filters', 'Male') },
  'the cases, searched': { ...cases, look: search },
  'the cases, filtered': {
    ...cases,
    look: () => press('Filters').then(() => type('Syndrome', 'MENINGITIS')),
  },
  'the cases, by a group of statuses': { ...cases, look: () => press(/Active$/) },
  'the alerts, searched': {
    ...alerts,
    address: '/alerts',
    rows: 51,
    look: () => type('Search alerts', 'sought'),
    notLoaded: /0\+ Critical .* Older alerts are not loaded\./,
  },
  'my cases': {
    ...alerts,
    address: '/my-cases',
    rows: 101,
    notLoaded: /Older alerts are not loaded\.|has not been checked with the server yet/,
  },
  'the health passes, by risk': {
    ...passes,
    look: () => press(/High risk$/),
    notLoaded: /0\+ High risk .* Nothing on this phone matches The server may hold more\./,
  },
  'the health passes, searched': {
    ...passes,
    look: () => type('Search by reference, name or POE code', 'sought'),
    notLoaded: /Nothing on this phone matches The server may hold more\./,
  },
  'the referral queue, searched': {
    address: '/NotificationsCenter',
    who: 'secondary',
    rows: 201,
    add: (server, name, minutesAgo) => referElsewhere(server, name, 37, minutesAgo),
    look: () => type('Search referrals', 'sought'),
  },
  'the follow-up queue': {
    address: '/FollowUpQueue',
    rows: 51,
    add: (server, name) => follow(server, name),
    notLoaded: /\d left|Could not load the follow-up list/,
  },
}

let server: AppServer
beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue()
  sessionStorage.clear()
  startAtNoon()
  server = startPhone()
  return () => void vi.useRealTimers()
})

/** Opens the list with its first page, behind which the sought record lies. */
async function open({ address, who, rows, add }: LongList) {
  for (let n = rows; n > 0; n -= 1) add(server, `Other ${n}`, n)
  add(server, 'Sought', rows + 1)
  await openScreen(address, who)
  await vi.waitFor(() => expect(textOf()).toMatch('Other 1'))
  await vi.waitFor(() => expect(find('Refresh') ?? {}).not.toHaveProperty('disabled', true))
}

const isFound = () => /Sought/.test(textOf())

describe.each(Object.entries(LISTS))('%s', (_, list) => {
  test('find what lies behind the first page, or say that it is not loaded', async () => {
    await open(list)
    await list.look?.()
    await vi.waitFor(() =>
      expect(isFound() || (list.notLoaded?.test(textOf()) && find(/^Load more/))).toBeTruthy(),
    )
  })

  test('say without a network that they do not know, also after a restart', async () => {
    const answers = async () => {
      await list.look?.()
      await vi.waitFor(() => expect(isFound() || list.notLoaded?.test(textOf())).toBe(true))
    }
    await open(list)
    setOnline(false)
    await answers()
    closeScreens()
    sessionStorage.clear()
    await openScreen(list.address, list.who ?? 'screener')
    await answers()
  })
})

/** Presses "Load more" until there is no more. */
async function loadToEnd() {
  while (find(/^Load more/)) {
    await press(/^Load more/)
    const isIdle = () => expect(find(/^Load/) ?? {}).not.toHaveProperty('disabled', true)
    await vi.waitFor(isIdle)
  }
}

test('a register’s file has all that was loaded, also what the screen has given up', async () => {
  for (let n = 310; n > 0; n -= 1) cases.add(server, `Case ${n}`, n)
  const files = catchExports()
  await openSettled(CASES_PATH, 'national')
  await loadToEnd()
  await appears('Older records shown')
  await press('Export 310 loaded records')
  expect(files[0]?.lines).toHaveLength(310)
  await press(/^Closed/)
  await appears('300+ results')
}, 30_000)

test.each([
  ['leave the list', 'CLOSED', 61],
  ['go on to another status of its group', 'IN_PROGRESS', 70],
] as const)('nobody is passed over when others %s between two pages', async (_, status, left) => {
  for (let n = 70; n > 0; n -= 1) {
    examineElsewhere(server, `Case ${n}`, { opened_at: minutesBack(n), case_status: 'OPEN' })
  }
  const rows = rowsOf(server.state, 'secondary_screenings')
  // The first pull of changes would bring them all.
  for (const row of rows) row.updated_at = '2020-01-01 00:00:00'
  await openSettled(`${CASES_PATH}?status=ACTIVE`, 'national')
  await appears('50+ results')
  for (const row of rows.slice(-9)) reviseRow(row, { case_status: status })
  await loadToEnd()
  const active = rows.slice(0, left).map(row => row.traveler_full_name)
  await vi.waitFor(() => expect(names()).toEqual(expect.arrayContaining(active)))
})

test('nor when health passes are used meanwhile', async () => {
  for (let n = 70; n > 0; n -= 1) passes.add(server, `Pass ${n}`, n)
  await openScreen(passes.address)
  await press('Filter', 'Pass not used yet')
  await vi.waitFor(() => expect(server.requests.at(-1)?.path).toMatch('pass_status=ISSUED'))
  await appears('Load more')
  for (const pass of rowsOf(server.state, 'self_screenings').slice(-9)) pass.pass_status = 'USED'
  await loadToEnd()
  await vi.waitFor(() => expect(shown('button.card')).toHaveLength(70))
})

test('a pull that brings many rows leaves no gap below the newest', async () => {
  for (let n = 650; n > 0; n -= 1) screenings.add(server, `Row ${n}`, n)
  await openSettled(SCREENINGS_PATH, 'screener')
  const pulled = () => server.requests.some(({ path }) => /[?&]page=7&.*updated_after/.test(path))
  await vi.waitFor(() => expect(pulled()).toBe(true))
  await appears('550 remaining')
  setOnline(false)
  await appears('showing 300 of the 650 records')
  setOnline(true)
  while (!find(/^Older records shown/)) await press(/^Load more/)
  await vi.waitFor(() => expect(names()[0]).toBe('Row 101'))
}, 30_000)

test('a server that fails hides no health pass that the phone knows', async () => {
  for (let n = 51; n > 0; n -= 1) passes.add(server, n === 51 ? 'Sought' : `Pass ${n}`, n)
  await openScreen(passes.address, 'screener')
  await loadToEnd()
  closeScreens()
  await openScreen(passes.address, 'screener')
  await appears('Load more')
  server.fail('/self-screenings', { status: 500 }, Number.POSITIVE_INFINITY)
  await press(/High risk$/)
  await appears('Sought')
})

test('a search of the referral queue that begins with one letter finds the oldest, too', async () => {
  actAs('secondary')
  server.fail('/referral-queue', { status: 500 }, Number.POSITIVE_INFINITY)
  const closed = (n: number) => ({ status: 'CLOSED', created_at: minutesBack(n) })
  const others = Array.from({ length: 1000 }, (_, n) => ({
    client_uuid: `Other ${n}`,
    ...closed(n),
  }))
  await keepReferrals(...others, { client_uuid: 'Sought', ...closed(2000) })
  await openScreen('/NotificationsCenter', 'secondary')
  await press(/^Closed/)
  await type('Search referrals', 's')
  await appears('1000 results')
  await type('Search referrals', 'sought')
  await appears('1 result of')
})
