/*
 * Drives the self-screening list as a user does, by pressing, typing and moving between screens,
 * against a practice server that can be made slow, failing or unreachable. The tests compare the
 * cards shown with the requests the server has noted and the rows kept in the cache. Filtering,
 * the label of the days and the reading of the cache are also called directly. The server is
 * started anew before each test, and passes issued to it during a test change what the next load
 * brings.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { commitsTo } from '@/records/database/commits'
import { dbCount, dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { localDateKey } from '@/records/time/timeText'
import {
  appears,
  goTo,
  holdClock,
  openScreen,
  press,
  setOnline,
  shown,
  startAtNoon,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { NAMED_PASSES } from '../../../app-server/practice/data/passes'
import { issueNamedPass } from '../../../app-server/practice/passes'
import { readSummary } from '../selfScreeningSummary'
import { readCachedSummaries } from '../summaryCache'
import { answerWithPage, startWithPasses } from '../testing'
import { filterSummaries, readFilters } from './listFilters'
import { windowLabel } from './listWords'

const LIST = '/self-screening'
const CACHE = STORES.SELF_SCREENINGS_CACHE
/** Of the named passes, these are for the screener's post. */
const HERE = 7

let server: AppServer

beforeEach(() => {
  startAtNoon()
  server = startWithPasses()
})
afterEach(() => void vi.useRealTimers())

const cards = () => shown('button.card')
const showsCards = (count: number) => vi.waitFor(() => expect(cards()).toHaveLength(count))
/**
 * What follows the page size in each list request. Other requests have no second part and vanish
 * in the `flatMap`, so the length counts list requests alone.
 */
const queries = () => server.requests.flatMap(({ path }) => path.split('per_page=50&')[1] ?? [])
const savedAt = () => localStorage.getItem('ss.list.savedAt')
/**
 * Without an end: every list request is dropped until `recover` is called.
 */
const cutOff = () => server.fail('/self-screenings', { drop: true }, Number.POSITIVE_INFINITY)

test('figures, sheet and search narrow the list, which comes back as it was left', async () => {
  await openScreen(LIST)
  await appears(/7 All 2 Flagged 1 High risk .* Northgate Land Post · last 30 days/)
  await press('1 High risk')
  await showsCards(1)
  await press('Filter', 'Medium risk')
  await appears(/Filter: Medium risk .* Samuel Otieno/)
  await type('Search by reference, name or POE code', ' nobody ')
  await appears('No record matches "nobody"')
  await goTo('/home')
  await goTo(LIST)
  // The filter and the search outlive the visit to another screen, and the text is sent without
  // the spaces typed around it.
  await vi.waitFor(() => expect(queries().at(-1)).toBe('page=1&risk=MEDIUM&q=nobody'))
  await press('Clear filters')
  await showsCards(HERE)
})

test('more rows follow only those of the same filters', async () => {
  // With the two flagged passes that are there already this makes 52, so the filtered list has a
  // second page of two.
  for (let n = 0; n < 50; n += 1) {
    issueNamedPass(server.state, { ...NAMED_PASSES.flagged, token: `QV${n}.0` })
  }
  await openScreen(LIST)
  await showsCards(50)
  // Holds back the answer for the new filter, so that "Load more" is pressed while the old rows
  // still stand.
  server.fail('/self-screenings', { delayMs: 300 })
  await press(/^\d+ Flagged$/, 'Load more')
  await vi.waitFor(() => expect(queries()).toHaveLength(3))
  await showsCards(50)
  await press('Load more')
  await showsCards(52)
  // The third request is still for page 1: page 2 is asked for only once the rows of the new
  // filter are in.
  expect(queries().map(query => query.slice(0, 6))).toEqual([
    'page=1',
    'page=1',
    'page=1',
    'page=2',
  ])
})

test('offline the saved rows are counted and filtered, but none of another post', async () => {
  await openScreen(LIST, 'national')
  // The national user saves one row more than the screener may see. It stays in the cache, and
  // must not show up below.
  await vi.waitFor(async () => expect(await dbCount(CACHE)).toBe(HERE + 1))
  cutOff()
  await openScreen(LIST, 'screener')
  await showsCards(HERE)
  // Figures counted from saved rows carry a plus.
  await appears(
    /7\+ All 2\+ Flagged .* 2\+ flagged travellers expected .* Offline — saved copy from/,
  )
  expect(textOf()).not.toContain('Hannah Lockyer')
  await press('2+ Flagged')
  await showsCards(2)

  setOnline(false)
  server.recover()
  await press('7+ All')
  // Nothing is pressed after this: being online again is enough for the notice to go.
  setOnline(true)
  await vi.waitFor(() => expect(textOf()).not.toContain('Offline'))
})

test('a page that comes while a large cache is read is not replaced by it', async () => {
  // Each row is a second older than the one before, so no two of the same day share a time.
  const old = (n: number) => ({
    public_ref: `OLD${n}`,
    cached_for_user_id: 1,
    // Of the last month, but for the first 100.
    created_at: new Date(Date.now() - (n < 100 ? 40 : 2) * 86_400_000 - n * 1000).toISOString(),
  })
  // Saved before the list is opened, so that its first read of the cache already has all 600 rows
  // to go through.
  await dbPutBatch(
    CACHE,
    Array.from({ length: 600 }, (_, n) => old(n)),
  )
  await openScreen(LIST)
  await showsCards(HERE)
  // The list's own read began earlier, so it ends earlier.
  const read = vi.fn()
  await readCachedSummaries({ id: 1 }, new AbortController().signal, read)
  expect(read).toHaveBeenCalled()
  // Lets a late result of the cache reach the screen, where it would change the number of cards.
  await flushPromises()
  expect(cards()).toHaveLength(HERE)
  cutOff()
  await openScreen(LIST)
  // 500 of the old rows are two days old, and the 7 from the server were saved beside them. The
  // 100 from 40 days ago lie outside the 30 days.
  await appears('507 All')
})

// A lost connection, an error status, and two answers with status 200 that do not hold a list: the
// last two must count as failures as well.
test.each([
  [cutOff, 'no saved copy on this phone yet'],
  [() => server.fail('/self', { status: 500 }), 'Could not load (500) — Fault 500'],
  [answerWithPage, 'Could not load (200)'],
  [() => server.fail('/self', { status: 200, body: { success: true } }), 'Could not load (200)'],
])('a failed load says so, and is tried again (%#)', async (fail, text) => {
  fail()
  await openScreen(LIST)
  await appears(text)
  // A failed load must not pass for a list without records; for the same reason the figures show
  // dashes and not zeros.
  expect(shown('.list-empty')).toEqual([])
  expect(textOf()).toMatch(/— All — Flagged — High risk — Pass used — flagged travellers expected/)
  server.recover()
  await press('Retry')
  await showsCards(HERE)
})

test('a refresh that brings nothing new writes nothing, and a list that was left asks nothing', async () => {
  // Timeouts stay real, as the waiting helpers need them to go on polling while the clock and the
  // intervals stand still.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  await openScreen(LIST)
  await expect.poll(() => dbCount(CACHE)).toBe(HERE)
  const commits = commitsTo(CACHE)
  const loadedAt = savedAt()
  await vi.advanceTimersByTimeAsync(30_000)
  // A new time of saving shows that the refresh has come through, even though its rows were the
  // same.
  await vi.waitFor(() => expect(savedAt()).not.toBe(loadedAt))
  // The store works in order: what the refresh writes comes before this.
  await dbCount(CACHE)
  await goTo('/home')
  await vi.advanceTimersByTimeAsync(60_000)
  // One request for opening and one for the refresh; the minute after leaving adds none.
  expect([queries().length, commitsTo(CACHE)]).toEqual([2, commits])
})

test('a search finds a reference in groups, and never a masked name', () => {
  const rows = [
    { public_ref: 'QV7K3Q', name: 'Amina' },
    { public_ref: 'QVB', name: 'Am•••' },
  ].map(readSummary)
  const found = (q: string) => filterSummaries(rows, readFilters({ q })).map(row => row.public_ref)
  // Case, spaces and hyphens do not matter in a reference. A hyphen alone finds nothing, rather
  // than every row.
  expect(['qv 7k-3', 'am', '-'].map(found)).toEqual([['QV7K3Q'], ['QV7K3Q'], []])
})

test('names are found in the passport’s order, though the server looks for them as typed', async () => {
  await openScreen(LIST)
  await showsCards(HERE)
  const search = (text: string) => type('Search by reference, name or POE code', text)
  await search('OTIENO samuel')
  await showsCards(1)
  expect(cards().join()).toContain('Samuel Otieno')
  cutOff()
  // In the saved rows the beginning of a name is enough, in either order.
  await search('Otieno Sam')
  await press('Retry')
  await appears('Offline —')
  await showsCards(1)

  server.recover()
  // Fifty records with the same first name can fill a page by themselves; still, only the one that
  // has both names may show.
  for (let n = 0; n < 50; n += 1) {
    issueNamedPass(server.state, { ...NAMED_PASSES.flagged, name: 'Samuel Wu', token: `QV${n}.0` })
  }
  await search('Samuel Otieno')
  await press('Retry')
  await appears('Older records are not loaded.')
  await press('Load more')
  await showsCards(1)
})

test('the days that the list covers', () => {
  const today = localDateKey(Date.now())
  const windows = [
    { from: today, to: today, all: false },
    { from: '2020-06-01', to: '2020-06-07', all: false },
    { from: '', to: '', all: true },
  ]
  // Both ends count, so a window from today to today is one day.
  expect(windows.map(windowLabel)).toEqual(['last 1 day', '01 Jun – 07 Jun', 'all dates'])
})

test('all loaded pages follow colleagues, and stay when the network or an answer is lost', async () => {
  holdClock(Date.now())
  for (let n = 0; n < 50; n += 1) {
    issueNamedPass(server.state, { ...NAMED_PASSES.flagged, token: `QV${n}.0` })
  }
  await openScreen(LIST)
  await showsCards(50)
  await press('Load more')
  await showsCards(HERE + 50)
  issueNamedPass(server.state, { ...NAMED_PASSES.flagged, name: 'Zola New', token: 'QVNEW.0' })
  await vi.advanceTimersByTimeAsync(30_000)
  await appears('Zola New')
  // 50 issued, 7 named and the new one: the refresh renews both pages, and does not shrink the
  // list to the first.
  expect(cards()).toHaveLength(HERE + 51)

  server.fail('/self-screenings', { drop: true })
  await vi.advanceTimersByTimeAsync(30_000)
  await appears('Offline — saved copy from')
  expect(cards()).toHaveLength(HERE + 51)
  setOnline(false)
  await flushPromises()
  // Counted after the flush, so that only requests made on coming online are added to it.
  const asked = queries().length
  setOnline(true)
  // 58 rows at 50 a page are two pages, and each of them is asked for again.
  await vi.waitFor(() => expect(queries()).toHaveLength(asked + 2))
  await flushPromises()
  expect(cards()).toHaveLength(HERE + 51)
})
