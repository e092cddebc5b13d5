/*
 * Drives the primary screening screen through its visible controls to check the lists of records
 * and referrals and the sheets that open from them. Tests begin offline on a newly started phone,
 * put the records they need into its store, open the screen and press by label. Loading and sheets
 * settle asynchronously, so the helpers wait for the page before the next step. The last test goes
 * online, where referrals and their changes come from the server.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { serverToday } from '@/records/time/calendar'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { followReferrals } from '@/screening/secondary/queue/followReferrals'
import { keepReferrals, referElsewhere } from '@/screening/secondary/queue/testing'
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
import type { AppServer } from '../../../../../app-server/appServer'

let server: AppServer
beforeEach(() => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  // Session storage outlives a single test, so what one leaves there would reach the next.
  sessionStorage.clear()
  server = startPhone()
  setOnline(false)
})

async function openPane(tab: RegExp) {
  const router = await openScreen('/PrimaryScreening')
  await pressAndLoad(tab)
  return router
}

/**
 * Limited to labelled rows inside a tab panel, so that rows elsewhere on the screen do not count.
 */
const rows = () => [...document.querySelectorAll('[role=tabpanel] .row[aria-label]')]
/**
 * A missing row gives an empty list, so the test fails on the comparison and not on an exception.
 */
const tags = (row?: Element) =>
  [...(row?.querySelectorAll('.tag') ?? [])].map(tag => tag.textContent?.trim())
const sheet = () => document.querySelector('ion-modal.show-modal')

/**
 * Waits until no loading dots are left, so that the rows read next are those the press has
 * brought.
 */
async function pressAndLoad(name: string | RegExp) {
  await press(name)
  await vi.waitFor(() => expect(document.querySelector('.loading-dots')).toBeNull())
}

/**
 * Waits for the sheet to go, as `sheet` could otherwise still find the one that is closing.
 */
async function closeSheet() {
  await press('Close')
  await vi.waitFor(() => expect(sheet()).toBeNull())
}

/**
 * Captured now, so that it falls within "Today", the period the list opens with. The given fields
 * come last and replace the defaults.
 */
function keepScreening(uuid: string, fields: object = {}) {
  const captured_at = sqlTimestampNow()
  return keepRecord('primary_screenings', uuid, { captured_at, symptoms_present: 0, ...fields })
}

it('pages through the records of the day and filters them', async () => {
  // With the one below this makes 51 records, one more than a page of 50 holds, hence "1 / 2" and
  // a single row on the second page.
  for (let n = 0; n < 50; n++) await keepScreening(`clear-${n}`, { sync_status: 'SYNCED' })
  await keepScreening('ill', { symptoms_present: 1, traveler_direction: 'TRANSIT' })
  await openPane(/^Records/)
  const position = () => document.querySelector('.pager span')?.textContent
  const isDisabled = (name: string) => find(name)?.hasAttribute('disabled')

  await pressAndLoad('Refresh')
  expect([position(), isDisabled('Prev'), isDisabled('Next')]).toEqual(['1 / 2', true, false])
  await pressAndLoad('Next')
  expect([rows().length, isDisabled('Prev'), isDisabled('Next')]).toEqual([1, false, true])

  await pressAndLoad('Clear')
  // The 50 clear records fit on one page, so the pager is gone and its position undefined.
  expect([rows().length, position()]).toEqual([50, undefined])
  await pressAndLoad('All')
  await pressAndLoad('Pending')
  // The other 50 were kept as SYNCED, which leaves this one as the only record still pending.
  expect(rows().map(tags)).toEqual([['Referred', 'Pending']])
  await pressAndLoad('Pending')
  await pressAndLoad('All directions')
  expect(textOf()).toContain('No records for Today')
  await pressAndLoad('Arriving')
  await pressAndLoad('Leaving')
  expect(rows()).toHaveLength(1)
  await pressAndLoad('In transit')
  await appears('51 records')
})

it('takes a period or a day that has been', async () => {
  await openPane(/^Records/)
  await press('Filter: Today')
  await vi.waitFor(() => expect(sheet()).not.toBeNull())
  const input = sheet()?.querySelector('input')
  if (!input) throw new Error('No date input')
  // The input ends at the server's today, but typing can get past that limit, so typed days are
  // tried below.
  expect(input.max).toBe(serverToday())

  // As a keyboard writes 2026 into the year.
  for (const day of ['0002-03-05', '2999-01-01']) await type('Pick date', day)
  // Neither day was taken, as the filter still stands at today.
  expect(find('Filter: Today')).toBeDefined()
  await type('Pick date', '2026-03-05')
  // A day that is accepted closes the sheet without a further press.
  await vi.waitFor(() => expect(sheet()).toBeNull())
  await vi.waitFor(() => expect(textOf()).toContain('No records for 2026-03-05'))
})

it('shows a record in full, from where it can be voided once', async () => {
  await keepScreening('ill', { symptoms_present: 1, traveler_full_name: 'ANNA BELL' })
  await openPane(/^Records/)
  await pressAndLoad('Refresh')
  await press(/^ANNA BELL/)
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Symptomatic — Referral Created'))
  await press('Void this record', 'Test or training record', 'Confirm Void')
  await vi.waitFor(() => expect(sheet()).toBeNull())
  await appears('Voided')
  // A voided record stays in the list, and it is still pending as the phone is offline.
  expect(tags(rows()[0])).toEqual(['Voided', 'Pending'])
  await press(/^ANNA BELL/)
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Test or training record'))
  // The sheet now gives the reason and no longer offers the void, so a record cannot be voided a
  // second time from here.
  expect(tags(sheet() ?? undefined)).toEqual(['VOIDED'])
  expect(sheet()?.textContent).not.toContain('Void this record')
  await closeSheet()
})

it('leads from an open referral to secondary screening, also without its screening', async () => {
  // No screening is kept under the id `gone`, so a referral with it has to be shown from its own
  // fields alone.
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
  const router = await openPane(/^Referrals/)
  await pressAndLoad('Refresh')
  // With no name to be found the row is called "Traveller". The closed referral stays hidden until
  // "All" is pressed.
  expect(rows().map(row => row.getAttribute('aria-label'))).toEqual([
    'Traveller, Critical, Waiting',
  ])

  await pressAndLoad('All')
  expect(rows().map(tags)).toEqual([['Critical', 'Waiting'], ['Seen']])
  // Sex and signs come from the linked screening, as this referral has neither itself.
  expect(rows()[1]?.textContent).toContain('Female · Fever · Joint pain')
  await press(/^ANNA BELL/)
  // The priority NORMAL is worded "Routine", and a closed referral offers no start.
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Routine priority · Seen'))
  expect(sheet()?.textContent).not.toContain('Start secondary screening')
  await closeSheet()

  await press(/^Traveller, /)
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Critical priority · Waiting'))
  await press('Start secondary screening')
  await vi.waitFor(() => {
    // The path ends in the id of the referral, not in that of its screening.
    expect(router.currentRoute.value.path).toBe('/secondary-screening/critical')
    expect(sheet()).toBeNull()
  })
})

it('keeps referrals and counters true to what colleagues make of them', async () => {
  await openScreen('/PrimaryScreening')
  const waiting = () => shown('.counters dd').at(-1)
  // A dash and not 0, because a phone that has been offline since the start cannot tell how many
  // wait.
  expect(waiting()).toBe('—')
  setOnline(true)
  await vi.waitFor(() => expect(waiting()).toBe('0'))
  const ada = referElsewhere(server, 'ADA', 39)
  await openPane(/^Referrals/)
  const names = () => rows().map(row => row.getAttribute('aria-label'))
  // ADA was referred with a temperature of 39 and shows as critical, while BEN below has none and
  // shows as routine.
  await vi.waitFor(() => expect(names()).toEqual(['ADA, Critical, Waiting']))
  expect(rows()[0]?.textContent).toContain('Female · 39.0 °C')

  // Once a colleague has begun with ADA, the next refresh has to drop her from the waiting list
  // and bring in BEN.
  ada.begin()
  const ben = referElsewhere(server, 'BEN')
  await press('Refresh')
  await vi.waitFor(() => expect(names()).toEqual(['BEN, Routine, Waiting']))

  await press(/^BEN/)
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Start secondary screening'))
  // Begun while the sheet is open, which has to follow the change and take back its start button.
  ben.begin()
  await followReferrals()
  await vi.waitFor(() => expect(sheet()?.textContent).toContain('Routine priority · Being seen'))
  expect(sheet()?.textContent).not.toContain('Start secondary screening')
  await goTo('/home')
  await goTo('/PrimaryScreening')
  await appears('No referrals in queue')
  // Both referrals have been begun, so this is a known 0, unlike the dash at first.
  expect(waiting()).toBe('0')
  await vi.waitFor(() => expect(textOf()).not.toContain('Referrals may be missing'))
  setOnline(false)
  await appears('Referrals may be missing')

  // What another screen has brought to the phone shows without the server, too.
  await goTo('/home')
  await keepReferrals({ client_uuid: 'EVE' })
  await goTo('/PrimaryScreening')
  await vi.waitFor(() => expect(names()).toEqual(['EVE, Routine, Waiting']))
})
