/*
 * Checks the state behind a list screen: its search, growing window, day groups, export text and
 * return to where it was left. Each test builds its lists in a fresh effect scope, with empty
 * session storage and a clock that starts on the morning of 5 March 2026. Time passes only when a
 * test advances it, so waits can be checked to the millisecond.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { actAs } from '@/shell/testing'
import { useListChassis } from './listChassis'

interface Row {
  name: string
  country?: string | null
  at?: string
}

const NOW = new Date(2026, 2, 5, 9)
let scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  sessionStorage.clear()
  scope = effectScope()
  // Vitest runs the returned function after the test; stopping the scope ends the effects of every
  // list made in it.
  return () => {
    scope.stop()
    vi.useRealTimers()
  }
})

/** The list as a screen makes it, with one filter of its own. */
function openList(rows: Row[]) {
  const status = ref<unknown>('all')
  const list = scope.run(() =>
    useListChassis({
      key: 'test',
      items: rows,
      searchFields: row => [row.name, row.country],
      dateOf: row => row.at,
      clockOf: () => 'wall',
      getFilters: () => ({ status: status.value }),
      setFilters: filters => {
        status.value = filters.status
      },
    }),
  )
  // `run` gives undefined on a stopped scope, so this also narrows the type.
  if (!list) throw new Error('The scope was stopped')
  return { ...list, status }
}

const travellers = (count: number) => Array.from({ length: count }, (_, n) => ({ name: `T${n}` }))
const names = (rows: Row[]) => rows.map(row => row.name)

/**
 * Vue runs watchers after the current step by default, so a tick has to pass before the test moves
 * the clock.
 */
async function type(list: ReturnType<typeof openList>, text: string) {
  list.query.value = text
  await nextTick()
}

test('a search waits for the last keystroke and wants every word in some field', async () => {
  const list = openList([
    { name: 'Okello Grace', country: 'Uganda' },
    { name: 'Grace Tembo', country: null },
    { name: 'Mwale Joseph', country: 'Zambia' },
  ])
  // Each text follows the last one after 200 ms, less than the wait, so none of the first two is
  // applied. The third has capitals, extra spaces and its words in two different fields.
  for (const text of ['u', 'ug', ' uganda  GRACE ']) {
    await type(list, text)
    vi.advanceTimersByTime(200)
  }
  // 600 ms have passed since the first text but only 200 since the last, so all rows still stand.
  // The next 50 ms complete the wait.
  expect(list.searched.value).toHaveLength(3)
  vi.advanceTimersByTime(50)
  expect(names(list.searched.value)).toEqual(['Okello Grace'])
  list.clearSearch()
  expect(list.searched.value).toHaveLength(3)
})

test('the window grows by 100 and starts again with a new search', async () => {
  const list = openList(travellers(250))
  const sizes = [list.windowed.value.length]
  // The third call finds all 250 rows shown already and adds nothing.
  for (let n = 0; n < 3; n++) {
    list.growWindow()
    sizes.push(list.windowed.value.length)
  }
  expect(sizes).toEqual([100, 200, 250, 250])
  await type(list, 't')
  vi.advanceTimersByTime(250)
  expect(list.windowed.value).toHaveLength(100)
})

test('rows stand under their local day, in the order in which the days appear', () => {
  const list = openList([
    { name: 'a', at: '2026-03-05 00:10' },
    { name: 'b', at: '2026-03-04 23:50' },
    { name: 'c' },
    { name: 'd', at: '2026-03-03' },
    { name: 'e', at: '2025-12-31 08:00' },
    { name: 'f', at: '2026-03-05 08:00' },
    { name: 'g', at: 'soon' },
  ])
  // "f" joins "a" although other days stand between them, and the unreadable "soon" shares a group
  // with the missing date.
  expect(list.groups.value.map(group => [group.label, ...names(group.items)])).toEqual([
    ['Today', 'a', 'f'],
    ['Yesterday', 'b'],
    ['Undated', 'c', 'g'],
    ['3 Mar', 'd'],
    ['31 Dec 2025', 'e'],
  ])
  // The month in the key counts from 0, so this is 5 March.
  expect(list.groups.value[0]?.key).toBe('2026-2-5')
})

// Null and a blank search do not count as filters, but a status of 0 does, although it is falsy.
// Among T0 to T11, "t11" matches one name, which also checks the singular.
test.each([
  ['all', '', 'Export all 12 records'],
  [null, '  ', 'Export all 12 records'],
  [0, '', 'Export 12 filtered records'],
  ['all', 't11', 'Export 1 filtered record'],
])('with the filter %j and the search "%s" the button reads "%s"', async (status, query, text) => {
  const list = openList(travellers(12))
  list.status.value = status
  await type(list, query)
  vi.advanceTimersByTime(250)
  expect(list.exportText.value).toBe(text)
})

/** A scrolling element whose content is still too short for the first few drawing frames. */
function growingScroller(framesToGrow: number) {
  const element = document.createElement('div')
  let offset = 0
  let attempts = 0
  Object.defineProperty(element, 'scrollTop', {
    get: () => offset,
    set: (value: number) => {
      attempts += 1
      // While the content is too short, a browser cuts the offset to what can be scrolled; here
      // that is 100.
      offset = attempts > framesToGrow ? value : Math.min(value, 100)
    },
  })
  return { element, attempts: () => attempts }
}

test('a list comes back as it was left', async () => {
  const left = openList(travellers(300))
  const before = growingScroller(0)
  left.bindScroller(before.element)
  left.status.value = 'open'
  await type(left, 't')
  vi.advanceTimersByTime(250)
  left.growWindow()
  before.element.scrollTop = 5000
  left.remember()

  const back = openList(travellers(300))
  const memory = back.recall()
  expect([back.applied.value, back.status.value, back.windowed.value.length]).toEqual([
    't',
    'open',
    200,
  ])
  // Three attempts are cut to 100 and the fourth reaches 5000, after which no more may follow.
  const scroller = growingScroller(3)
  back.bindScroller(scroller.element)
  back.restoreScroll(memory)
  vi.advanceTimersByTime(1000)
  expect([scroller.element.scrollTop, scroller.attempts()]).toEqual([5000, 4])

  // This content never grows, so the attempts have to end by themselves, here after 13.
  const short = growingScroller(Number.POSITIVE_INFINITY)
  back.bindScroller(short.element)
  back.restoreScroll(memory)
  vi.advanceTimersByTime(1000)
  expect(short.attempts()).toBe(13)

  // What one user left must not come back for another.
  actAs({ id: 77 })
  expect(openList(travellers(300)).recall()).toBeNull()
})
