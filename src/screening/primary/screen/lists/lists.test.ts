import { IonicVue } from '@ionic/vue'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { serverToday } from '@/records/calendar'
import { keepRecord } from '@/records/sync/testing'
import { sqlTimestampNow } from '@/records/timestamps'
import { provideCapture } from '../../capture'
import { type Desk, openDesk } from '../../testing'
import RecordSheet from './RecordSheet.vue'
import RecordsPane from './RecordsPane.vue'
import ReferralsPane from './ReferralsPane.vue'

enableAutoUnmount(afterEach)

let desk: Desk

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  desk = await openDesk()
  return () => desk.close()
})

/** One of the panes as the capture view draws it, with the sheets in the page that they open. */
function openPane(pane: typeof RecordsPane | typeof ReferralsPane) {
  const setup = () => {
    provideCapture(desk)
    return () => [h(pane), h(RecordSheet)]
  }
  const plugins: [typeof IonicVue, object][] = [[IonicVue, { animated: false }]]
  mount({ setup }, { attachTo: document.body, global: { plugins } })
}

const buttons = () => [...document.querySelectorAll('button')]
const rows = () => buttons().filter(button => button.matches('.row'))
const tags = (row?: Element) =>
  [...(row?.querySelectorAll('.tag') ?? [])].map(tag => tag.textContent?.trim())
const sheet = () => document.querySelector('ion-modal.show-modal')

/** Presses what reads or is called `name`. */
function press(name: string) {
  const isMeant = (button: Element) =>
    button.textContent?.trim() === name || button.getAttribute('aria-label')?.startsWith(name)
  const button = buttons().find(isMeant)
  if (!button) throw new Error(`No button ${name}`)
  button.click()
}

async function pressAndLoad(name: string) {
  press(name)
  await nextTick()
  await vi.waitFor(() => expect(document.querySelector('.loading-dots')).toBeNull())
}

async function closeSheet() {
  press('Close')
  await vi.waitFor(() => expect(sheet()).toBeNull())
}

function keepScreening(uuid: string, fields: object = {}) {
  const captured_at = sqlTimestampNow()
  return keepRecord('primary_screenings', uuid, { captured_at, symptoms_present: 0, ...fields })
}

it('pages through the records of the day and filters them', async () => {
  for (let n = 0; n < 50; n++) await keepScreening(`clear-${n}`, { sync_status: 'SYNCED' })
  await keepScreening('ill', { symptoms_present: 1, traveler_direction: 'TRANSIT' })
  openPane(RecordsPane)
  const position = () => document.querySelector('nav span')?.textContent
  const isDisabled = (name: string) =>
    buttons().find(({ textContent }) => textContent?.trim() === name)?.disabled

  await pressAndLoad('Refresh')
  expect([position(), isDisabled('Prev'), isDisabled('Next')]).toEqual(['1 / 2', true, false])
  await pressAndLoad('Next')
  expect([rows().length, isDisabled('Prev'), isDisabled('Next')]).toEqual([1, false, true])

  await pressAndLoad('Clear')
  expect([rows().length, position()]).toEqual([50, undefined])
  await pressAndLoad('All')
  await pressAndLoad('Pending')
  expect(rows().map(tags)).toEqual([['Referred', 'Pending']])
  await pressAndLoad('Pending')
  await pressAndLoad('All directions')
  expect(document.body.textContent).toContain('No records for Today')
  await pressAndLoad('Arriving')
  await pressAndLoad('Leaving')
  expect(rows()).toHaveLength(1)
  await pressAndLoad('In transit')
  expect(desk.state.recordTotal).toBe(51)
})

it('takes a period or a day that has been', async () => {
  openPane(RecordsPane)
  press('Filter: Today')
  await vi.waitFor(() => expect(sheet()).not.toBeNull())
  const input = sheet()?.querySelector('input')
  if (!input) throw new Error('No date input')
  expect(input.max).toBe(serverToday())

  const pick = (day: string) => {
    input.value = day
    for (const name of ['input', 'change']) input.dispatchEvent(new Event(name))
    return desk.state.periodLabel
  }
  // As a keyboard writes 2026 into the year.
  expect(['0002-03-05', '2999-01-01', '2026-03-05'].map(pick)).toEqual([
    'Today',
    'Today',
    '2026-03-05',
  ])
  await vi.waitFor(() => expect(sheet()).toBeNull())
  expect(document.body.textContent).toContain('No records for 2026-03-05')
})

it('shows a record in full, from where it can be voided once', async () => {
  const ill = { symptoms_present: 1, traveler_full_name: 'ANNA BELL' }
  await keepScreening('ill', ill)
  openPane(RecordsPane)
  await pressAndLoad('Refresh')
  press('ANNA BELL')
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Symptomatic — Referral Created'))
  press('Void this record')
  expect(desk.state).toMatchObject({ voidSheetOpen: true, openRecord: null })
  expect(desk.state.voidTarget?.client_uuid).toBe('ill')

  await vi.waitFor(() => expect(sheet()).toBeNull())
  await keepScreening('ill', { ...ill, record_status: 'VOIDED', void_reason: 'Test record' })
  await pressAndLoad('Refresh')
  expect(tags(rows()[0])).toEqual(['Voided', 'Pending'])
  press('ANNA BELL')
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Test record'))
  expect(tags(sheet() ?? undefined)).toEqual(['VOIDED'])
  expect(sheet()?.textContent).not.toContain('Void this record')
  await closeSheet()
  expect(desk.state.openRecord).toBeNull()
})

it('leads from an open referral to secondary screening, also without its screening', async () => {
  const referral = {
    status: 'OPEN',
    created_at: '2026-03-05 08:00:00',
    primary_screening_id: 'gone',
  }
  await keepScreening('ill', {
    traveler_full_name: 'ANNA BELL',
    gender: 'FEMALE',
    quick_symptoms_json: '["fever","joint_pain"]',
  })
  await keepRecord('notifications', 'critical', { ...referral, priority: 'CRITICAL' })
  await keepRecord('notifications', 'seen', {
    ...referral,
    status: 'CLOSED',
    priority: 'NORMAL',
    primary_screening_id: 'ill',
  })
  openPane(ReferralsPane)
  await pressAndLoad('Refresh')
  expect(rows().map(row => row.getAttribute('aria-label'))).toEqual([
    'Traveller, Critical, Waiting',
  ])

  await pressAndLoad('All')
  expect(rows().map(tags)).toEqual([['Critical', 'Waiting'], ['Seen']])
  expect(rows()[1]?.textContent).toContain('Female · Fever · Joint pain')
  press('ANNA BELL')
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Routine priority · Seen'))
  expect(sheet()?.textContent).not.toContain('Start secondary screening')
  await closeSheet()

  press('Traveller')
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Critical priority · Waiting'))
  press('Start secondary screening')
  await vi.waitFor(() => {
    expect(desk.router.currentRoute.value.path).toBe('/secondary-screening/critical')
    expect(sheet()).toBeNull()
  })
})
