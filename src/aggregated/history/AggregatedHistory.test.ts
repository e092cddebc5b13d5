/*
 * Runs the history screen against a test server and the phone's own store, and checks how the two
 * sets of reports become one list. A test puts rows in with `onServer` and `onPhone`, then opens
 * the screen and waits for the expected text. Days are counted back from 11 March 2025, so a
 * higher number means an older report. Failures and delays are set on the server, and the clock is
 * moved on by hand where waiting matters.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { STORES } from '@/records/database/stores'
import { keepRecord } from '@/records/sync/testing'
import { addDays } from '@/records/time/calendar'
import { appears, find, openScreen, press, setOnline, shown } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { insertRow } from '../../../app-server/state'
import { FORM_PATH, HISTORY_PATH, HUB_PATH } from '../paths'
import { expectDrafts, publishTemplate, startReporting, valueIn } from '../testing'

let server: AppServer

beforeEach(() => {
  server = startReporting()
})
afterEach(() => vi.useRealTimers())

/**
 * Makes a period of a single day: 2 gives 9 March 2025, and 300 gives 15 May 2024.
 */
const dayBack = (days: number) => {
  const day = addDays('2025-03-11', -days)
  return { period_start: `${day} 00:00:00`, period_end: `${day} 23:59:59` }
}
/**
 * `fields` comes last and can override the user or the period. The inserted row is returned, so a
 * test can still change it.
 */
const onServer = (days: number, fields: object = {}) =>
  insertRow(server.state, 'aggregated_submissions', {
    submitted_by_user_id: 5,
    ...dayBack(days),
    ...fields,
  })
const onPhone = (days: number, key: string, fields: object = {}) =>
  keepRecord(STORES.AGGREGATED_SUBMISSIONS, key, { ...dayBack(days), ...fields })
/**
 * Compares the whole list, so a surplus row or a wrong order fails as well.
 */
const expectRows = (rows: string[]) => vi.waitFor(() => expect(shown('li')).toEqual(rows))

it('lists each report once, and marks only those that the server lacks', async () => {
  // With no time of receipt the row must still carry no mark: being listed by the server is
  // enough.
  onServer(0, { total_screened: '1200' }).server_received_at = ''
  onServer(2, { client_uuid: 'both' })
  // The report of user 6, the draft and the report of another post must all be missing from the
  // expected rows.
  onServer(3, { submitted_by_user_id: 6 })
  await onPhone(1, 'unsent', { total_screened: 8 })
  // The phone's figures win for a report that both sides have, hence 9 screened, while the
  // server's listing takes away the waiting mark.
  await onPhone(2, 'both', { total_screened: 9 })
  await onPhone(4, 'parked', { needs_attention: true })
  await onPhone(5, 'draft', { sync_status: 'DRAFT' })
  await onPhone(6, 'of another post', { poe_code: 'Elsewhere' })
  await openScreen(HISTORY_PATH, 'data')
  await expectRows([
    '11 Mar · Report 1,200 screened',
    '10 Mar · Report 8 screened Waiting to upload',
    '9 Mar · Report 9 screened',
    '7 Mar · Report 0 screened Not accepted — needs attention',
  ])
})

it('says why a report was refused, and opens its period for the correction', async () => {
  const { id } = publishTemplate(server, 'Daily')
  const fields = { template_id: id, total_male: 5, last_sync_error: 'This period is closed.' }
  await onPhone(300, 'parked', { ...fields, needs_attention: true })
  await openScreen(HISTORY_PATH, 'data')
  await appears('15 May · Report')
  await press(/^15 May/)
  await appears('needs attention This period is closed.')
  // Without its template on the phone the row is just called Report and offers no correction.
  // Opening the hub next brings the template there.
  expect(find('Correct and submit again')).toBeUndefined()

  await openScreen(HUB_PATH, 'data')
  await appears('Report for')
  const router = await openScreen(HISTORY_PATH, 'data')
  await appears('15 May · Daily')
  const begun = { template_id: id, draft_values: { total_male: 9 } }
  // A draft for another day, touched later, must neither be overwritten nor supply its 9 to the
  // correction, which starts from the refused 5.
  await onPhone(1, 'begun later', { ...begun, sync_status: 'DRAFT', updated_at: '2025-03-13' })
  await press(/^15 May/, 'Correct and submit again')
  await expectDrafts(begun, { template_id: id, draft_values: { total_male: 5 } })
  const form = `${FORM_PATH}/${id}/2024-05-15/2024-05-15`
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(form))
  await openScreen(form)
  await vi.waitFor(() => expect(valueIn('From')).toBe('2024-05-15'))
})

it('loads older reports, which may have no key but their id', async () => {
  // With 50 reports to a page, 52 leave two for the second page.
  for (let days = 0; days < 52; days += 1) onServer(days)
  await openScreen(HISTORY_PATH, 'data')
  await appears('Load older reports')
  // The delay keeps the second page under way while the network goes and comes back below.
  server.fail('/aggregated', { delayMs: 600 })
  await press('Load older reports')
  await vi.waitFor(() => expect(server.requests.at(-1)?.path).toContain('page=2'))
  // What follows by itself does not break it off.
  setOnline(false)
  await flushPromises()
  setOnline(true)
  await flushPromises()
  await vi.advanceTimersByTimeAsync(1000)
  await vi.waitFor(() => expect(shown('li')).toHaveLength(52))
  expect(find('Load older reports')).toBeUndefined()
})

it.each([
  ['Offline · Showing the reports saved on this phone.', () => setOnline(false)],
  [
    'The server answered 500 · Fault 500 · Showing',
    () => server.fail('/aggregated', { status: 500 }),
  ],
  [
    'The server answered 200 · Showing',
    () => server.fail('/aggregated', { status: 200, body: { success: true, data: [] } }),
  ],
])('falls back on the phone with: %s', async (note, breakSomething) => {
  await onPhone(0, 'sent', { sync_status: 'SYNCED' })
  breakSomething()
  await openScreen(HISTORY_PATH, 'data')
  await appears(note)
  await expectRows(['11 Mar · Report 0 screened'])
})

it('shows the phone’s reports after 8 s, and the server’s when they come', async () => {
  onServer(0)
  await onPhone(1, 'unsent')
  // The answer comes after 20 s, so the 8 s and 12 s steps below stop first at the fallback and
  // then at the arrival.
  server.fail('/aggregated', { answerMs: 20_000 }, Number.POSITIVE_INFINITY)
  await openScreen(HISTORY_PATH, 'data')
  await vi.advanceTimersByTimeAsync(8000)
  await appears('The server did not answer · Showing the reports saved on this phone.')
  await expectRows(['10 Mar · Report 0 screened Waiting to upload'])
  await vi.advanceTimersByTimeAsync(12_000)
  await expectRows(['11 Mar · Report 0 screened', '10 Mar · Report 0 screened Waiting to upload'])
  // The note must go once the server's list is in.
  expect(shown('[role=status]')).toEqual([])

  await press('Refresh')
  await vi.advanceTimersByTimeAsync(8000)
  await vi.waitFor(() => expect(find('Refresh')).toHaveProperty('disabled', false))
  // A list that once came from the server stays whole when a later refresh is slow; falling back
  // on the phone would leave one row.
  expect(shown('li')).toHaveLength(2)
})

// Without a template the lines come from the stored values, with the key's underscore shown as a
// space. Without such values the standard totals stand in, with a dash for a missing one.
it.each([
  [[{ column_key: 'bite_marks', data_type: 'BOOLEAN', value_numeric: 1 }], 'bite marks Yes Note'],
  [[], 'Total screened 4 Male — Female — With symptoms — No symptoms — Note'],
])('shows a report whose template is gone', async (template_values, lines) => {
  onServer(0, {
    template_values,
    total_screened: 4,
    notes: 'Rain',
    submitted_by_name: 'Grace Phiri',
  })
  await openScreen(HISTORY_PATH, 'data')
  await press(/^11 Mar/)
  await appears(
    `${lines} Rain Sent Submitted by Grace Phiri Submitted on 12 Mar, 10:00 Upload Received`,
  )
})
