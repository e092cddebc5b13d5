import { afterEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../app-server/appServer'
import { follow } from './alerts/followUp/testing'
import { raise } from './alerts/testing'
import { startPhone } from './records/sync/testing'
import { openScreen, setOnline, shown, startAtNoon, textOf, type } from './shell/testing'

const WANTED = 'Wanted'

interface PagedList {
  name: string
  address: string
  who: string
  /** How many rows a page holds. */
  page: number
  /** Gives the server a row of this name. The one looked for is the oldest. */
  add(server: AppServer, name: string, hoursAgo: number): unknown
  look?(): Promise<unknown>
  /** What the screen says of rows that it has not loaded, or of a list that it never had. */
  admits: RegExp
}

const LISTS: PagedList[] = [
  {
    name: 'alerts',
    address: '/alerts',
    who: 'district',
    page: 50,
    add: raise,
    look: () => type('Search alerts', WANTED),
    admits: /0\+ Total 0\+ Critical .* Older alerts are not loaded\. Load more/,
  },
  {
    name: 'my cases',
    address: '/my-cases',
    who: 'district',
    page: 100,
    add: raise,
    admits: /Older alerts are not loaded\. Load more|has not been checked with the server yet/,
  },
  {
    name: 'follow-up queue',
    address: '/FollowUpQueue',
    who: 'screener',
    page: 50,
    add: (server, name) => follow(server, name),
    admits: /Load more · 1 left|Could not load the follow-up list/,
  },
]

/** Either is true; "nothing matches" and "0" are not. */
const isAnswered = ({ admits }: PagedList) =>
  vi.waitFor(() => {
    const isFound = shown('article, li').some(row => row.includes(WANTED))
    expect(isFound ? 'found' : textOf()).toMatch(isFound ? 'found' : admits)
  }, 8000)

afterEach(() => void vi.useRealTimers())

describe.each(LISTS)('a row behind the first page of: $name', list => {
  it('is found or named as not loaded, with and without a network', async () => {
    startAtNoon()
    const server = startPhone()
    for (let n = 1; n <= list.page; n += 1) list.add(server, `Newer ${n}`, 1)
    list.add(server, WANTED, 30)
    const look = async () => {
      await list.look?.()
      await isAnswered(list)
    }

    await openScreen(list.address, list.who)
    await look()
    setOnline(false)
    await look()
    await openScreen(list.address, list.who)
    await look()
  })
})
