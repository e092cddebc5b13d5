/*
 * Runs the hub screen as a user would, from typing figures to the report's arrival at the server,
 * with refusals, lost writes and changing templates on the way. A test publishes templates on the
 * test server, opens the hub and then types and presses by label. A submitted report first lies on
 * the phone; `flushAll` sends it, so a test can look at the state before and after. Drafts, stored
 * reports and the server's rows are checked beside the text, and `nextPoll` or a new system time
 * brings on what the hub does by itself.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { STORES } from '@/records/database/stores'
import { flushAll } from '@/records/sync'
import { keepRecord } from '@/records/sync/testing'
import {
  appears,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { addColumn } from '../../../app-server/rows/aggregated'
import { rowsOf } from '../../../app-server/state'
import { FORM_PATH, HISTORY_PATH, HUB_PATH } from '../paths'
import { cachedTemplates } from '../templateCache'
import {
  expectDrafts,
  LOST,
  publishTemplate,
  refuseNextReport,
  refuseWrites,
  startReporting,
  storedReports,
  valueIn,
} from '../testing'

const PUBLISHED = '/aggregated-templates/published'
/**
 * The label names the period, so pressing it also proves that the hub stands at the week of 3 to 9
 * March.
 */
const SUBMIT = 'Submit report for 3–9 Mar'
let server: AppServer

beforeEach(() => {
  server = startReporting()
})
afterEach(() => vi.useRealTimers())

/**
 * By default waits for the last full week before the test's date, for a user with the role `data`.
 */
async function openHub(text = 'Report for Mon 3 – Sun 9 Mar', who = 'data') {
  await openScreen(HUB_PATH, who)
  await appears(text)
}

/**
 * Moves the clock by 30 s, enough for the hub to ask the server again by itself.
 */
const nextPoll = () => vi.advanceTimersByTimeAsync(30_000)

it('takes a report without a network, and says when the server has it', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  setOnline(false)
  // Opened a second time without a network, the hub has to get the form from the phone.
  await openHub('Offline — using the form saved on this phone.')
  expect(find('Choose another report')).toBeUndefined()
  await type('Male', '3')
  // Two taps make 2, which with the 3 typed above gives the total of 5 below.
  await press('One more: Female', 'One more: Female')
  await type('Note', ' Quiet week ')
  expect(valueIn('Total screened')).toBe('5')
  await expectDrafts({ draft_values: { total_male: 3, total_female: 2 } })

  await press(SUBMIT)
  await appears('Submitted for 3–9 Mar 5 travellers · Waiting to upload')
  // Without arguments it expects no draft at all: submitting has used it up.
  await expectDrafts()
  setOnline(true)
  await flushAll()
  await appears('5 travellers · Received')
  // Nobody was entered with symptoms, so all 5 count as without, and the note has lost its outer
  // spaces.
  expect(rowsOf(server.state, 'aggregated_submissions')).toMatchObject([
    {
      total_screened: 5,
      total_asymptomatic: 5,
      notes: 'Quiet week',
      poe_code: 'Northgate Land Post',
    },
  ])

  // The week of 3 March has its report now, so a fresh hub offers the one before it.
  await openHub('Report for Mon 24 Feb – Sun 2 Mar')
  await press('Change')
  expect(find('Mon 3 – Sun 9 Mar Submitted')).toBeDefined()
})

it('tells of a report that the server has refused, and sends the corrected one in its place', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  await type('Male', '3')
  // Set before the press, but felt only at `flushAll`: until then the report counts as waiting.
  refuseNextReport(server)
  await press(SUBMIT)
  await appears('Waiting to upload')
  await flushAll()
  const refused =
    'Report for 3–9 Mar 3 travellers · Not accepted — needs attention This period is closed.'
  await appears(refused)
  // A refused report holds the hub at its week when opened again, where an accepted one would let
  // it move on.
  await openHub(refused)
  await press('Change')
  expect(find('Mon 3 – Sun 9 Mar Not accepted — needs attention')).toBeDefined()

  await press('Correct and submit again')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('3'))
  await type('Male', '4')
  await openHub('Not accepted — needs attention This period is closed. Total screened')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('4'))
  // Until it is submitted, the correction lives in a draft, and the refused report keeps its 3.
  expect(await storedReports()).toMatchObject([{ total_male: 3 }])
  await press(SUBMIT)
  await appears('Submitted for 3–9 Mar 4 travellers')
  await flushAll()
  await appears('4 travellers · Received')
  // One entry with 4 shows that the correction took the refused report's place and was not added
  // beside it.
  expect(await storedReports()).toMatchObject([{ total_male: 4 }])
  expect(rowsOf(server.state, 'aggregated_submissions')).toMatchObject([{ total_male: 4 }])
})

it('corrects a refused report of nobody, and keeps a correction to zero', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  refuseNextReport(server)
  // A report of nobody takes two presses: the first raises the question, the second confirms it.
  await press(SUBMIT, 'Yes, submit 0')
  await appears('Waiting to upload')
  await flushAll()
  await press('Correct and submit again')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('0'))
  await type('Male', '5')
  refuseNextReport(server)
  await press(SUBMIT)
  await appears('5 travellers · Waiting to upload')
  await flushAll()
  await press('Correct and submit again')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('5'))
  await type('Male', '0')
  // The corrected 0 must come back from the draft. Were a zero taken for an empty draft, the
  // refused 5 would show again.
  await openHub('This period is closed.')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('0'))
})

it('says that a draft is lost when the phone cannot store it', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  const writes = refuseWrites()
  await type('Male', '3')
  await appears(LOST)
  // With writes working again, the next keystroke saves the draft and the warning goes.
  writes.mockRestore()
  await type('Male', '4')
  await vi.waitFor(() => expect(textOf()).not.toContain(LOST))
})

it('refuses wrong figures, asks about an empty report and tells of a failed write', async () => {
  publishTemplate(server, 'Weekly', { column_key: 'stock', data_type: 'SELECT', is_required: 1 })
  await openHub()
  await type('With symptoms', '2')
  // Typing alone marks nothing; the check shows its result at the press, where 2 with symptoms
  // exceed a total of 0.
  expect(shown('.field__error')).toEqual([])
  await press(SUBMIT)
  expect(shown('.field__error')).toEqual(['Cannot be more than the total screened'])
  await appears('Not sent yet · Check the fields marked in red.')

  await type('With symptoms', '0')
  const writes = refuseWrites()
  await press(SUBMIT, 'Yes, submit 0')
  await appears('Could not save the report · Quota exceeded · Try again.')
  writes.mockRestore()
  // Going back stores nothing, nor did the failed write above, so after the second confirmation
  // exactly one report exists.
  await press(SUBMIT, 'Go back', SUBMIT, 'Yes, submit 0')
  await appears('0 travellers')
  expect(await storedReports()).toHaveLength(1)
})

it('stores no second report for a period that another tab has submitted', async () => {
  const template = publishTemplate(server, 'Weekly')
  await openHub()
  await type('Male', '3')
  // Written straight to the store after the hub was opened, so the period still looked free when
  // the figure was typed.
  await keepRecord(STORES.AGGREGATED_SUBMISSIONS, 'of the other tab', {
    template_id: template.id,
    period_start: '2025-03-03 00:00:00',
    period_end: '2025-03-09 23:59:59',
    total_screened: 212,
  })
  await press(SUBMIT)
  await told('A report for 3–9 Mar is already saved on this phone.')
  // The hub shows the other tab's 212 and not the 3 typed here.
  await appears('Submitted for 3–9 Mar 212 travellers')
  expect(await storedReports()).toHaveLength(1)
  // A toast that outlives its test holds up the next change of screens.
  await vi.advanceTimersByTimeAsync(5000)
})

it('carries no figure from a template that is retired under the hand to another', async () => {
  const [first, second] = [publishTemplate(server, 'First'), publishTemplate(server, 'Second')]
  await openHub('Which report?')
  await press('First')
  await type('Male', '4')
  // A new column on the same template joins the form at the next poll: the typed 4 stays and the
  // new field starts at 0.
  addColumn(server.state, first, { column_key: 'cough', column_label: 'Cough' })
  await nextPoll()
  await appears('Cough')
  expect([valueIn('Male'), valueIn('Cough')]).toEqual(['4', '0'])

  // Retired on the server while the hub still shows it, so the 9 typed next belongs to the first
  // template.
  first.status = 'RETIRED'
  await type('Male', '9')
  await press('Refresh')
  await appears('Second')
  expect(valueIn('Male')).toBe('0')
  // Only the second template is left, so the hub opens it without asking, and its zero must be
  // confirmed.
  await press(SUBMIT, 'Yes, submit 0')
  await appears('Submitted for')
  expect(await storedReports()).toMatchObject([{ template_id: second.id, total_male: 0 }])
  // The first template's figure is not lost either: it stays in a draft under its own template.
  await expectDrafts({ template_id: first.id, draft_values: { total_male: 9 } })
})

it('keeps the report that is being typed when another one is published', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  await type('Male', '31')
  // A second template would normally raise the question which report to use; with figures typed,
  // the hub offers a button for it instead.
  publishTemplate(server, 'Cholera week')
  await nextPoll()
  await appears('Choose another report')
  expect(valueIn('Male')).toBe('31')
  await press('Choose another report')
  await appears('Which report?')
})

it('keeps a draft for each period, saved at once on leaving, and remembers the report', async () => {
  publishTemplate(server, 'First')
  publishTemplate(server, 'Second')
  await openHub('Which report?')
  await press('Second')
  await type('Male', '3')
  await press('Change', /^Mon 24 Feb/)
  // Another week starts from zero and has a draft of its own.
  expect(valueIn('Male')).toBe('0')
  await type('Male', '7')
  // Leaves right after typing, so the 7 is kept only if leaving itself saves the draft.
  await goTo(HISTORY_PATH)
  // Opens at the default week without asking which report, which shows that the choice of the
  // second template was remembered.
  await openHub()
  await vi.waitFor(() => expect(valueIn('Male')).toBe('3'))
  await expectDrafts({ draft_values: { total_male: 7 } }, { draft_values: { total_male: 3 } })
  await press('Choose another report')
  // Asking for another report drops the remembered choice, so the next opening asks again.
  await openHub('Which report?')
})

it('keeps the draft of a post from a visitor without one, in hub and form', async () => {
  const { id } = publishTemplate(server, 'Weekly')
  await openHub()
  await type('Male', '212')
  for (const [visitor, figure] of [
    ['district', '5'],
    ['national', '7'],
  ] as const) {
    await openHub(undefined, visitor)
    // The visitor starts from zero and must not see the 212 of the post's own user.
    expect(valueIn('Male')).toBe('0')
    await type('Male', figure)
    await openScreen(`${FORM_PATH}/${id}`)
    await press('Next')
    // The full form picks up the figure typed in the hub, as both work on the same draft.
    expect(valueIn('Total male')).toBe(figure)
    await openHub()
    await vi.waitFor(() => expect(valueIn('Male')).toBe('212'))
  }
  await openHub(undefined, 'district')
  await vi.waitFor(() => expect(valueIn('Male')).toBe('5'))
  await press(SUBMIT)
  await appears('Submitted for 3–9 Mar 5 travellers')
  // Submitting removes the district user's draft alone; the other two users keep theirs.
  await expectDrafts({ draft_values: { total_male: 212 } }, { draft_values: { total_male: 7 } })
})

it('moves on when the chosen period is no longer among the six', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  // The sixth and oldest week on offer on 11 March, counting back from 3 March.
  await press('Change', /^Mon 27 Jan/)
  // Months count from 0, so this is 17 March, one minute into a Monday. The six weeks then reach
  // back to 3 February only, and the chosen one has dropped out.
  vi.setSystemTime(new Date(2025, 2, 17, 0, 1))
  await nextPoll()
  await appears('Report for Mon 10 – Sun 16 Mar')
})

it('offers the next report once it is due, in place of one that is sent', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  await type('Male', '3')
  await press(SUBMIT)
  await appears('Submitted for 3–9 Mar 3 travellers')
  // A poll within the same week leaves the confirmation standing; it gives way once a new week is
  // due.
  await nextPoll()
  await appears('Submitted for 3–9 Mar 3 travellers')

  vi.setSystemTime(new Date(2025, 2, 17, 0, 1))
  await nextPoll()
  await appears('Report for Mon 10 – Sun 16 Mar')
  await type('Male', '4')
  // The week of 17 March is due by now, but the 4 already typed keeps the hub at the week of 10
  // March.
  vi.setSystemTime(new Date(2025, 2, 24, 0, 1))
  await nextPoll()
  await appears('Report for Mon 10 – Sun 16 Mar')
  expect(valueIn('Male')).toBe('4')
})

it('is usable while the server keeps it waiting', async () => {
  publishTemplate(server, 'Weekly')
  await openHub()
  // The server holds its answer for 60 s, yet the hub must open from the phone's copy at once and
  // tell of the silence after 30 s.
  server.fail(PUBLISHED, { delayMs: 60_000 })
  await openHub()
  await vi.advanceTimersByTimeAsync(30_000)
  await appears('The server did not answer · Using the copy saved on this phone at 10:00.')
})

// The last case differs from the others: the server answers well, but the phone cannot store what
// it sent.
it.each([
  ['The server answered 500 · Fault 500', () => server.fail(PUBLISHED, { status: 500 })],
  ['The server answered 200', () => server.fail(PUBLISHED, { status: 200, body: '<html>' })],
  [
    'The server answered 200',
    () => server.fail(PUBLISHED, { status: 200, body: { success: true, data: [7] } }),
  ],
  ['Quota exceeded', refuseWrites],
])('keeps the templates of the phone after: %s', async (reason, breakSomething) => {
  const template = publishTemplate(server, 'Weekly')
  await openHub()
  // Renamed so that the refresh has something new to bring, which must not get through.
  template.template_name = 'Weekly count'
  breakSomething()
  await press('Refresh')
  await appears(`Could not refresh the report form · ${reason} · Using the copy`)
  expect(await cachedTemplates()).toHaveLength(1)
})

it('says why there is no form', async () => {
  const template = publishTemplate(server, 'Weekly')
  // Offline before the hub was ever opened, so there is no copy on the phone to fall back on.
  setOnline(false)
  await openHub('This phone is offline and has not downloaded the report form yet')
  setOnline(true)
  // Coming back online is enough to load the form; nothing is pressed.
  await appears(SUBMIT)
  template.status = 'RETIRED'
  await nextPoll()
  await appears('No report form yet')
  // A retired template also leaves the phone, so it cannot come back from the cache when offline.
  expect(await cachedTemplates()).toEqual([])
  expect(textOf()).not.toContain('Manage templates')
})
