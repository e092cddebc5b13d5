/*
 * Mounts the small widgets around records and lists and compares the text, attributes and events
 * they give for their props. The clock is frozen at `NOW` for each test, so that ages come out the
 * same on every run. Texts of neighbouring elements are expected without a space between them, as
 * `text()` joins them.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import ListEmpty from '../lists/ListEmpty.vue'
import ListGroups from '../lists/ListGroups.vue'
import AuditLine from './AuditLine.vue'
import CompletenessMeter from './forms/CompletenessMeter.vue'
import FormFailure from './forms/FormFailure.vue'
import SyncDot from './SyncDot.vue'

const NOW = new Date('2026-03-05T12:00:00Z')

beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

// An absent status counts as synced, but an explicit null as waiting. Case does not matter, and
// `attention` wins over a synced status.
test.each([
  [{ status: 'synced' }, 'On the server'],
  [{}, 'On the server'],
  [{ status: null }, 'Waiting to sync'],
  [{ status: 'UNSYNCED' }, 'Waiting to sync'],
  [{ status: 'Rejected' }, 'Needs attention'],
  [{ status: 'SYNCED', attention: true }, 'Needs attention'],
])('a record with %j shows "%s"', (props, label) => {
  expect(mount(SyncDot, { props }).attributes('aria-label')).toBe(label)
})

// The status may come as text or number. An empty one gives the general heading and no HTTP line.
test.each([
  ['422', 'The server rejected this record', 'HTTP 422'],
  [409, 'Already exists', 'HTTP 409'],
  [502, 'The server could not save it', 'HTTP 502'],
  [401, 'Not saved', 'HTTP 401'],
  ['', 'Not saved', ''],
])('a save refused with status "%s" says "%s"', (status, heading, line) => {
  const block = mount(FormFailure, { props: { status, message: 'No name.' } })
  expect(block.find('strong').text()).toBe(heading)
  expect(block.text()).toContain(`${line}No name.Your entries are kept.`)
})

// Minutes before `NOW`: 0.4 rounds to 0, and -10 lies in the future. 47 hours still count as
// hours, since days begin at 48.
test.each([
  [0.4, 'just now'],
  [-10, 'just now'],
  [59, '59 min ago'],
  [90, '2 h ago'],
  [47 * 60, '47 h ago'],
  [50 * 60, '2 d ago'],
])('an edit %s minutes ago reads "%s"', (minutes, age) => {
  const updatedAt = new Date(NOW.getTime() - minutes * 60_000).toISOString()
  const line = mount(AuditLine, { props: { updatedAt, updatedBy: 'Amina K' } })
  expect(line.text()).toBe(`Edited by Amina K · ${age}`)
})

test('a creation is told by its date, as the server’s clock wrote it', () => {
  const date = { day: '2-digit', month: 'short', year: 'numeric' } as const
  // Formatted with the same call as the widget, so the test holds in any locale. The server's
  // 12:00 without a zone is 10:00 UTC here.
  const shown = new Date('2026-01-23T10:00:00Z').toLocaleDateString(undefined, date)
  // 41 days before `NOW`, past the 30-day limit, so the edit shows its date as well.
  const props = { createdAt: '2026-01-23 12:00:00', updatedAt: '2026-01-23 12:00:00' }
  expect(mount(AuditLine, { props }).text()).toBe(`Edited · ${shown}  ·  Created · ${shown}`)
  // A text that is no time counts as a missing one and leaves the line empty.
  expect(mount(AuditLine, { props: { createdAt: 'soon' } }).text()).toBe('')
})

// A total of 0 gives 0 instead of a division by zero, 9 of 8 is capped at 100, and 1 of 3 is
// rounded to 33. The label keeps the counts as given.
test.each([
  [5, 0, '0'],
  [9, 8, '100'],
  [1, 3, '33'],
])('%i of %i done', (done, total, percent) => {
  const meter = mount(CompletenessMeter, { props: { done, total, unit: 'steps' } })
  expect(meter.attributes()).toMatchObject({
    'aria-label': `${done} of ${total} steps complete`,
    'data-percent': percent,
  })
})

test('an empty list says why it is empty and offers a way out', async () => {
  const slots = { default: '<button>Start screening</button>' }
  expect(mount(ListEmpty, { slots }).text()).toBe('No records yetStart screening')
  // With a filter the way out is clearing it, so the button from the slot is not shown.
  const filtered = mount(ListEmpty, { props: { filtered: true, query: 'okello' }, slots })
  expect(filtered.text()).toBe(
    'Nothing matchesNo record matches "okello" with these filters.Clear filters',
  )
  await filtered.find('button').trigger('click')
  expect(filtered.emitted('clear')).toHaveLength(1)
})

test('a grouped list draws its days and asks for more rows by hand or near its end', async () => {
  let reachEnd = () => {}
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      /**
       * Keeps the list's callback, so that the test can report the end of the list as in view
       * whenever it likes. `disconnect` swaps it for a no-op, as a disconnected observer reports
       * nothing.
       */
      constructor(tell: (entries: { isIntersecting: boolean }[]) => void) {
        reachEnd = () => tell([{ isIntersecting: true }])
      }
      observe() {}
      disconnect() {
        reachEnd = () => {}
      }
    },
  )
  const groups = [{ key: 'a', label: 'Today', items: [{ id: 1 }, { id: 2 }] }]
  const list = mount(ListGroups<{ id: number }>, {
    props: { groups, hasMore: true, receded: row => row.id === 2 },
    slots: { default: ({ row }: { row: { id: number } }) => `Row ${row.id}` },
  })
  // "Today2" is the label of the day followed by its count of rows.
  expect(list.findAll('li').map(item => item.text())).toEqual([
    'Today2',
    'Row 1',
    'Row 2',
    'Show more',
  ])
  expect(list.find('.receded').text()).toBe('Row 2')
  reachEnd()
  await list.find('button').trigger('click')
  // One request came from the observer, one from the button.
  expect(list.emitted('more')).toHaveLength(2)

  await list.setProps({ hasMore: false })
  // Runs what waits for the next animation frame under the fake timers, before the end is reached
  // again.
  vi.advanceTimersToNextFrame()
  reachEnd()
  expect(list.emitted('more')).toHaveLength(2)
  vi.unstubAllGlobals()
})
