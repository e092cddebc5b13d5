/*
 * Drives the report form as an officer would, from its dates through figures and notes to the
 * review and the upload, against a simulated server and the phone's real store functions. Tests
 * put reports, drafts and screenings into the store first, then read the outcome from the screen
 * and from the store. Much of it concerns drafts, which the form and the hub share by period. The
 * last table tests outlierHint directly, without a screen.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { dbDelete } from '@/records/database/operations'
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
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { FORM_PATH, HUB_PATH } from '../paths'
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
import { outlierHint } from './outlierHint'

const WEEK = { period_start: '2025-03-03 00:00:00', period_end: '2025-03-09 23:59:59' }
let server: AppServer
let template: ReturnType<typeof publishTemplate>

beforeEach(() => {
  server = startReporting()
  template = publishTemplate(
    server,
    'Weekly',
    { column_key: 'chlorine', column_label: 'Chlorine', data_type: 'DECIMAL', max_value: '5.00' },
    { column_key: 'stock', column_label: 'Stock', data_type: 'SELECT', is_required: 1 },
  )
})
afterEach(() => vi.useRealTimers())

async function openForm() {
  await openScreen(`${FORM_PATH}/${template.id}`, 'data')
  await appears('Tell us what period')
}

async function openFigures() {
  await press('Next')
  await appears('Enter the numbers for each field.')
}

/**
 * The given fields are spread last, so a test can replace the week or any other default.
 */
const keepReport = (key: string, fields: object) =>
  keepRecord(STORES.AGGREGATED_SUBMISSIONS, key, { template_id: template.id, ...WEEK, ...fields })

// The week of 3–9 March already has a report, so the form opens on the one before. The typed total
// of 40 gives way to male plus female, 30 + 0. Against the single earlier value 2, 30 is more than
// four times as much, hence the warning.
it('reviews the totals that it stores, and stores one report for two taps', async () => {
  await keepReport('earlier', { total_male: 2 })
  await openForm()
  expect(valueIn('From')).toBe('2025-02-24')
  await openFigures()
  await type('Total screened *', '40')
  await type('Total male *', '30')
  await appears('Male + female 30 ≠ total 40')
  await press('Next', 'Next')
  expect(shown('.values > div')).toEqual([
    'Total screened 30',
    'Total male 30 +28 vs last period (2) · unusual — check before submitting',
    'Total asymptomatic 30',
  ])
  // Clicked twice without waiting between, so the second tap arrives while the first is still
  // being handled.
  find('Submit report')?.click()
  find('Submit report')?.click()
  await appears('Submitted for 24 Feb – 2 Mar 30 travellers · Waiting to upload')
  expect((await storedReports()).filter(report => report.total_screened === 30)).toHaveLength(1)

  await press('Submit another')
  // Both later weeks now have a report, which makes 17 February the first open one, and no draft
  // is left behind.
  await vi.waitFor(() => expect(valueIn('From')).toBe('2025-02-17'))
  await expectDrafts()
})

// The refusal is arranged before submitting but only takes effect at flushAll, when the report is
// sent. Correcting it reopens the same period with its figures, and in the end one report is
// stored, so the correction takes the place of the refused one.
it('follows its report to the server, and corrects one that is refused', async () => {
  await openForm()
  await openFigures()
  await type('Total male *', '30')
  refuseNextReport(server)
  await press('Next', 'Next', 'Submit report')
  await appears('Submitted for 3–9 Mar 30 travellers · Waiting to upload')
  await flushAll()
  await appears('Report for 3–9 Mar 30 travellers · Not accepted — needs attention')
  await press('Correct and submit again')
  await vi.waitFor(() => expect(valueIn('From')).toBe('2025-03-03'))
  await openFigures()
  expect(valueIn('Total male')).toBe('30')
  await type('Total male *', '31')
  await press('Next', 'Next', 'Submit report')
  await appears('Submitted for 3–9 Mar 31 travellers')
  await flushAll()
  await appears('31 travellers · Received')
  expect(await storedReports()).toMatchObject([{ total_male: 31 }])
  await expectDrafts()
})

it('calls a draft saved only while the last change is stored', async () => {
  // The caption stays in the page while invisible, so only a visible one counts as a claim that
  // the draft is saved.
  const saved = () => shown('.caption:not(.invisible)').find(text => text.startsWith('Draft'))
  await openForm()
  await openFigures()
  await type('Total male *', '3')
  await appears('Draft saved 10:00 on this phone')
  const writes = refuseWrites()
  await type('Total male *', '55')
  // Right after typing the save is still pending, which alone must withdraw the claim; below it
  // stays withdrawn because the write failed.
  expect(saved()).toBeUndefined()
  await appears(LOST)
  expect(saved()).toBeUndefined()
  writes.mockRestore()
  await type('Total male *', '56')
  await vi.waitFor(() => expect(saved()).toBeDefined())
  expect(textOf()).not.toContain(LOST)
})

// The typed 40 does not count, since male and female are both 0 and the total follows from them.
it('asks about a total that only was typed, and refuses a period that has a report', async () => {
  await openForm()
  await openFigures()
  await type('Total screened *', '40')
  await press('Next', 'Next', 'Submit report')
  await appears('No travellers in this period?')
  // Stored while the question is open, so the period has to be checked again on confirming. A
  // report of another post on this phone blocks it too.
  await keepReport('of another post', { poe_code: 'Elsewhere' })
  await press('Yes, submit 0')
  await appears('A report for 3–9 Mar is already saved on this phone.')
  expect(await storedReports()).toHaveLength(1)
})

it('stays on a step until its fields are sound', async () => {
  await openForm()
  await type('From *', '')
  // A date after today is reported at once, whereas an empty one is called required only after
  // Next.
  await type('To *', '2025-03-13')
  await press('Next')
  expect(shown('.field__error')).toEqual(['Required', 'Cannot be after today'])
  await type('From *', '2025-03-05')
  await type('To *', '2025-03-04')
  expect(shown('.field__error')).toEqual(['Must be on or after the start date'])
  await type('From *', '2025-02-02')
  // Both ends count: 2 to 28 February is 27 days, and 4 in March make 31.
  await appears('31 days is longer than usual for a weekly report.')

  await openFigures()
  await type('Total male *', '')
  await type('Total female *', '-1')
  await type('Chlorine', '5.5')
  await press('Next')
  expect(shown('.field__error')).toEqual(['Required', 'Cannot be negative', 'Maximum 5.00'])
  // Pressing the chips puts the faulty figures right. A message from a field's own check would
  // otherwise hide the checks that follow.
  for (const button of document.querySelectorAll<HTMLElement>('.chip')) button.click()
  await type('Total male *', '3.5')
  await type('Total symptomatic *', '50')
  await press('Next')
  // These two come from the second round of checks, which is reached only when every field passes
  // by itself.
  expect(shown('.field__error')).toEqual([
    'Whole numbers only',
    'Cannot be more than the total screened',
  ])
  for (const button of document.querySelectorAll<HTMLElement>('.chip')) button.click()
  await press('Next')
  await appears('0 / 255')
})

// The stored draft has an older form and key, so showing it writes it anew under the key of its
// period. While writes fail, the draft must remain under its old period rather than vanish between
// the two.
it('moves its draft with the period, but not when the write fails', async () => {
  await keepReport('old', { is_local_draft: true, draft_values: { total_male: 6 }, notes: 'Begun' })
  await openForm()
  const keyUntil = (end: string) => `draft-${template.id}-2025-03-03-${end}`
  await expectDrafts({ client_uuid: keyUntil('2025-03-09'), sync_status: 'DRAFT', notes: 'Begun' })

  const writes = refuseWrites()
  await type('To *', '2025-03-08')
  await press('Next', 'Back')
  await expectDrafts({ client_uuid: keyUntil('2025-03-09') })
  writes.mockRestore()
  await type('To *', '2025-03-07')
  // Leaving the form is enough to take the new dates; Next is not pressed.
  await goTo(HUB_PATH)
  await expectDrafts({ client_uuid: keyUntil('2025-03-07'), draft_values: { total_male: 6 } })
})

describe('a draft of the hub', () => {
  const ofHub = (total_male: number) => ({ sync_status: 'DRAFT', draft_values: { total_male } })
  // The key is the one the form derives for this week, so both screens work on the same record.
  const keepHubDraft = (total_male: number, fields = {}) =>
    keepReport(`draft-${template.id}-2025-03-03-2025-03-09`, { ...ofHub(total_male), ...fields })

  it('stays with what the form added when that reports another period, which begins blank', async () => {
    await keepHubDraft(212)
    await openForm()
    await openFigures()
    expect(valueIn('Total male')).toBe('212')
    await type('Total male *', '213')

    await press('Back')
    await type('From *', '2025-02-01')
    await type('To *', '2025-02-28')
    await openFigures()
    // The hub's 213 must not travel to February: the form clears itself before it takes the new
    // period.
    expect(valueIn('Total male')).toBe('0')
    await type('Total male *', '7')
    await press('Next', 'Next', 'Submit report')
    await appears('Submitted for Feb 2025 7 travellers')
    await expectDrafts(ofHub(213))
  })

  it('is shown when the dates come to its period, before the phone’s screenings are filled in', async () => {
    await keepHubDraft(212, { notes: 'Market days' })
    const before = { period_start: '2025-02-24 00:00:00', period_end: '2025-03-02 23:59:59' }
    const keyBefore = `draft-${template.id}-2025-02-24-2025-03-02`
    await keepReport(keyBefore, { ...ofHub(77), ...before, updated_at: '2025-03-12 11:00:00' })
    await openForm()
    expect(valueIn('From')).toBe('2025-02-24')
    await type('From *', '2025-03-03')
    await type('To *', '2025-03-09')
    // Pressed without Next, so the new dates are taken here. The hub's draft has to be shown
    // before the counts go in, or its notes would be lost from the final draft.
    await press('Fill in from screenings on this phone only')
    await appears('Filled in from 0 screenings')
    await openFigures()
    await type('Total male *', '214')
    await goTo(HUB_PATH)
    await expectDrafts(ofHub(77), { ...ofHub(214), notes: 'Market days' })
  })

  it('is taken over when it was changed while the form stood open', async () => {
    await keepHubDraft(5)
    await openForm()
    await openFigures()
    await goTo(HUB_PATH)
    await keepHubDraft(77)
    await goTo(`${FORM_PATH}/${template.id}`)
    // On return the stored draft differs from the one the form remembers, so the stored 77
    // replaces the 5.
    await vi.waitFor(() => expect(valueIn('Total male')).toBe('77'))

    await type('Total female *', '3')
    await goTo(HUB_PATH)
    await goTo(`${FORM_PATH}/${template.id}`)
    await press('Next', 'Next', 'Submit report')
    // The sum of the hub's 77 men and the 3 women added in the form.
    await appears('Submitted for 3–9 Mar 80 travellers')
  })
})

it('begins anew when the hub has submitted its report meanwhile', async () => {
  await openForm()
  await openFigures()
  await type('Total male *', '5')
  await goTo(HUB_PATH)
  const key = `draft-${template.id}-2025-03-03-2025-03-09`
  await expectDrafts({ client_uuid: key })
  // Storing a report and deleting the draft leaves the store as a submission from the hub would.
  // The form finds its draft gone and starts on the next open week, without carrying the 5 along.
  await keepReport('of the hub', { total_male: 5 })
  await dbDelete(STORES.AGGREGATED_SUBMISSIONS, key)
  await goTo(`${FORM_PATH}/${template.id}`)
  await vi.waitFor(() => expect(valueIn('From')).toBe('2025-02-24'))
  await openFigures()
  expect(valueIn('Total male')).toBe('0')
})

it('counts the screenings of its own post', async () => {
  const screening = {
    record_status: 'COMPLETED',
    captured_at: '2025-03-05 08:00:00',
    gender: 'MALE',
  }
  await keepRecord(STORES.PRIMARY_SCREENINGS, 'here', screening)
  // Same period and gender but another post, so the count must stay at 1.
  await keepRecord(STORES.PRIMARY_SCREENINGS, 'there', { ...screening, poe_code: 'Elsewhere' })
  await openForm()
  await press('Fill in from screenings on this phone only')
  await appears('Filled in from 1 screening saved on this phone. They may include some')
  await openFigures()
  expect(valueIn('Total male')).toBe('1')
})

// Both counts are 1 at first. Typing 5 makes the female figure the officer's own, so the change of
// period resets only the male one to 0.
it('takes what it has counted for one period off the figures of the next, but nothing typed', async () => {
  const screening = { record_status: 'COMPLETED', captured_at: '2025-03-05 08:00:00' }
  await keepRecord(STORES.PRIMARY_SCREENINGS, 'man', { ...screening, gender: 'MALE' })
  await keepRecord(STORES.PRIMARY_SCREENINGS, 'woman', { ...screening, gender: 'FEMALE' })
  await openForm()
  await press('Fill in from screenings on this phone only')
  await appears('Filled in from 2 screenings')
  await openFigures()
  await type('Total female *', '5')
  await press('Back')
  await type('From *', '2025-02-24')
  await type('To *', '2025-03-02')
  expect(textOf()).not.toContain('Filled in from')
  await openFigures()
  expect([valueIn('Total male'), valueIn('Total female')]).toEqual(['0', '5'])
})

it('works from the copy on the phone', async () => {
  await openForm()
  // The first opening has left a copy of the template on the phone, which the second must manage
  // with.
  setOnline(false)
  await openForm()
})

it.each([
  ['no id', 'data', () => 'abc'],
  ['no network and no copy', 'data', () => setOnline(false)],
  ['a retired template', 'data', () => void Object.assign(template, { status: 'RETIRED' })],
  ['a draft', 'national', () => void Object.assign(template, { status: 'DRAFT' })],
])('returns to the hub for %s', async (_, who, arrange) => {
  // Only the first case returns an id of its own; the others change the surroundings and fall back
  // to the real template.
  const router = await openScreen(`${FORM_PATH}/${arrange() ?? template.id}`, who)
  await appears('Report form not available')
  // Lets the message stand for its time before the form goes back to the hub.
  await vi.advanceTimersByTimeAsync(1200)
  expect(router.currentRoute.value.path).toBe(HUB_PATH)
})

// For 11, 12 and 10 the mean is 11 and three deviations are about 2.4, so 30 is far outside. For
// 40 and 1 there are too few values, and 9 lies below a quarter of the newest, 40.
it.each([
  [[11, 12, 10], 30, 'danger', '+19 vs last period (11) · unusual — check before submitting'],
  [[11, 12, 10], 11, 'neutral', '0 vs last period (11)'],
  [[0.1, 0.1, 0.1], 0.3, 'success', '+0.2 vs last period (0.1)'],
  [[0], 20, 'success', '+20 vs last period (0)'],
  [[0], 21, 'danger', '+21 vs last period (0) · unusual — check before submitting'],
  [[40, 1], 9, 'danger', '-31 vs last period (40) · unusual — check before submitting'],
])('after %j judges %d', (earlier, value, tone, text) => {
  const reports = earlier.map(value_numeric => ({
    template_values: [{ column_key: 'cough', value_numeric }],
  }))
  expect(outlierHint(reports, 'cough', value)).toMatchObject({ tone, text })
})
