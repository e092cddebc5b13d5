/*
 * Drives the primary screening page as an officer would: a test opens it for a user, presses
 * controls by their label and reads back texts, alerts and focus. Before each test session storage
 * is emptied and a phone is started, whose server one test uses to put in a record from elsewhere.
 * Saves and counts arrive later than the press that causes them, so they are waited for before
 * anything that depends on them is read.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { AUTH_KEY, type AuthSession } from '@/records/access/session'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { initCountries } from '@/reference/countries'
import { screenElsewhere } from '@/registers/testing'
import { clearSessionDrafts } from '@/shell/signIn/sessionDrafts'
import {
  actAs,
  appears,
  find,
  goTo,
  holdClock,
  openScreen,
  press,
  pressBackKey,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'

const ADDRESS = '/PrimaryScreening'
/**
 * The second line holds the document number L898902C3 with its check digit 6, the country UTO, the
 * birth date 740812 and the sex F; the paste test expects these values back.
 */
const MRZ = `P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<
L898902C36UTO7408122F1204159ZE184226B<<<<<10`

initCountries()

let server: AppServer

beforeEach(() => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  sessionStorage.clear()
  server = startPhone()
})

/**
 * Undefined when there is no such control, so comparing with true or false also proves that it is
 * there.
 */
const isDisabled = (name: string) => find(name)?.hasAttribute('disabled')
/**
 * Undefined while no step is open, which the tests take as the sign of a closed sheet.
 */
const sheetTitle = () => shown('[aria-labelledby=ps-step-title] h2')[0]

/** The answers that stand in a part of the form, open or not. */
const pressedIn = (part: string) =>
  [...document.querySelectorAll(`#ps-f-${part} [aria-pressed=true]`)].map(tile => textOf(tile))

/** Fills in all that is asked of an arriving traveller without symptoms. */
async function fillIn(name: string) {
  await press('→ Entry', 'Type instead')
  await type('#ps-name', name)
  await press('Female', 'Not known', 'Nowhere else', 'On foot')
}

// Each case changes only part of the session. The missing post is given to two roles on purpose: a
// supervisor is told about the kind of account, a screener about the missing attachment.
it.each<[string, Partial<AuthSession>, RegExp]>([
  ['nobody', { id: '' }, /Not signed in\. Tap the menu/],
  ['an inactive user', { is_active: false }, /Your account is inactive/],
  [
    'another role',
    { role_key: 'POE_SECONDARY' },
    /Role POE_SECONDARY is not permitted .* Ask a colleague at the primary desk/,
  ],
  [
    'a user of more than a post',
    { role_key: 'DISTRICT_SUPERVISOR', poe_code: null },
    /Only accounts of one point of entry can screen travellers\. Ask a colleague/,
  ],
  [
    'a user without a post',
    { poe_code: null },
    /Your account screener \(SCREENER\) is not attached to a Point of Entry/,
  ],
])('tells %s why there is no screening, on every tab', async (_, user, reason) => {
  await openScreen(ADDRESS, user)
  for (const tab of ['Records', 'Referrals', 'Screen']) {
    await press(tab)
    // Comparing the whole list proves that the reason stands there exactly once on each tab.
    expect(shown('[role=alert]')).toEqual([expect.stringMatching(reason)])
  }
})

// The button stops at 9+ and the tab at 99+: 12 passes only the first limit, 150 passes both. The
// counter itself shows the full number.
it.each([
  [12, '9+', 'Referrals 12'],
  [150, '9+', 'Referrals 99+'],
])('counts %i open referrals as %j and %j', async (count, onButton, onTab) => {
  actAs()
  for (let n = 0; n < count; n++) {
    await keepRecord('notifications', `referral-${n}`, { status: 'OPEN' })
  }
  await openScreen(ADDRESS)
  // The counter shows when the referrals have been counted; the button and the tab are read only
  // after that.
  await vi.waitFor(() => expect(shown('.counters dd').at(-1)).toBe(String(count)))
  expect([textOf(find('Queue') ?? document.body), shown('[role=tab]').at(-1)]).toEqual([
    onButton,
    onTab,
  ])
})

it('leads from a refused save to what is missing, one thing after the other', async () => {
  await openScreen(ADDRESS)
  expect(shown('footer button')).toEqual([])
  await press('Type instead')
  expect(shown('footer')).toEqual(['Symptomatic Save · no symptoms'])

  // The refused save starts the list of what is missing. It counts six things here and names the
  // direction first; choosing that leaves the five of the next press.
  await press('Save · no symptoms')
  expect(shown('.unmet')).toEqual(['6 Next Choose the direction of travel All'])
  // The choice of the direction lies under the steps.
  expect(sheetTitle()).toBeUndefined()
  await press('→ Entry', /^5 Next Scan the document/)
  expect([sheetTitle(), document.activeElement?.id]).toEqual(['Traveller', 'ps-name'])
  await type('#ps-name', 'ANNA BELL')
  // Picking an entry from the opened list leads to its step and folds the list, so there is no
  // "Hide" any more.
  await press('All', 'Choose how the traveller arrived')
  expect([sheetTitle(), find('Hide')]).toEqual(['Journey', undefined])

  await press('Step 1', 'Female', 'Not known', 'All', 'Nowhere else')
  expect(shown('.unmet')).toEqual(['1 Next Choose how the traveller arrived'])
  await press('On foot')
  // The line stays on the page without text once nothing is missing, hence an empty string and not
  // an empty list.
  expect(shown('.unmet')).toEqual([''])
})

it('tells on every tab, and beside an open step, that a traveller was not saved', async () => {
  // The failed save is expected to log an error, and `beforeEach` silences only `log` and `debug`.
  vi.spyOn(console, 'error').mockReturnValue()
  await openScreen(ADDRESS)
  await fillIn('ANNA BELL')
  // Put in place only after the form is filled, because from here on every `put` into IndexedDB
  // throws.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new Error('No space left')
  })
  await press('Step 1', 'Save · no symptoms')
  const error = 'Save failed: No space left. NOT saved — retry.'
  await vi.waitFor(() => expect(shown('[role=alert]')).toEqual([error]))
  // While the step is open the alert must lie outside the view; the list above has shown that
  // there is just one.
  expect(document.querySelector('.screen__view [role=alert]')).toBeNull()
  await press('Close', 'Records')
  expect(shown('[role=alert]')).toEqual([error])
  await press('Dismiss')
  expect(shown('[role=alert]')).toEqual([])
})

it('tells for a moment that a traveller was cleared, and is ready for the next', async () => {
  await openScreen(ADDRESS)
  await fillIn('ANNA BELL')
  await press('Save · no symptoms')
  await appears('Saved · cleared')
  // The line about the last traveller waits until the confirmation is left by "Next traveller".
  expect(shown('.saved')).toEqual([])
  await press('Next traveller')
  await vi.waitFor(() => expect(shown('.saved')[0]).toMatch(/^Saved · ANNA BELL · cleared/))
  expect(find(/^Scan document/)).toBeDefined()
})

it('begins a new day by itself, with nothing of the last evening', async () => {
  holdClock(Date.parse('2026-03-10T18:00:00Z'))
  await openScreen(ADDRESS)
  await fillIn('ANNA BELL')
  await press('Step 2')
  await type('Search all countries', 'Rwanda')
  await press('Save · no symptoms', 'Next traveller')
  // On the same day the origin carries over to the next traveller. This makes the empty list at
  // the end of the test mean something.
  expect(pressedIn('origin')).toEqual(['Rwanda'])
  await press('Records')
  const today = () => [shown('.counters dd')[0], shown('[role=tabpanel] .row').length]
  await vi.waitFor(() => expect(today()).toEqual(['1', 1]))

  // The page stays open over the change of date and nothing is pressed: only passing time may
  // bring the counter and the list down to nothing.
  vi.setSystemTime(Date.parse('2026-03-11T07:00:00Z'))
  await vi.waitFor(() => {
    // A turn that falls into the one before is left out.
    vi.advanceTimersByTime(30_000)
    expect(today()).toEqual(['0', 0])
  })
  await press('Screen')
  expect(textOf()).toContain('last shift — tap to confirm')
  expect(pressedIn('origin')).toEqual([])
})

it('tells of a colleague’s traveller what the server’s list has told the phone', async () => {
  // The record exists only on the server at first. Its codes are shown in words later: `ENTRY` as
  // "Arriving", `CD` as "DR Congo".
  screenElsewhere(server, 'ANNA BELL', {
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'CD',
    phone_number: '+260970123456',
    destination_address_text: 'Hill Road 5',
  })
  // Opening this list as another user brings the record to the phone; the primary page then has it
  // to show.
  await openScreen('/secondary-screening/records', 'post')
  await appears('ANNA BELL')
  await openScreen(ADDRESS, 'screener')
  await press('Records', /^ANNA BELL/)
  await appears(/Arriving Travelling from DR Congo .* Phone \+260970123456 .* Hill Road 5/)
})

it('offers to start a follow-up once the traveller has no symptoms', async () => {
  await openScreen(ADDRESS)
  await press('→ Entry', 'Type instead', 'Step 2', 'Kenya')
  // The origin alone does not change the button; the answer "No symptoms" must come first.
  expect(shown('footer')).toEqual(['Symptomatic Save · no symptoms'])
  await press('Step 4', /No symptoms$/)
  expect(shown('footer')).toEqual(['Symptomatic Save · start follow-up'])
})

it('refers a traveller with symptoms, and voids the record once', async () => {
  await openScreen(ADDRESS)
  await fillIn('BEN HILL')
  await press('Symptomatic', 'Pain', 'Step 3', 'No email or phone')
  await type('#ps-tvl-addr', 'Hill Road 5')
  await press('Save and refer')
  await vi.waitFor(() => expect(shown('[role=dialog] dd')).toContain('Pain'))
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Saved · referred')
  await press('Next traveller')
  await vi.waitFor(() => expect(shown('.saved')[0]).toMatch(/^Saved · BEN HILL · referred/))
  expect(find('Start secondary screening')).toBeDefined()

  await press('Void')
  await vi.waitFor(() => expect(find('Confirm Void')).toBeDefined())
  const judged = []
  // Ten spaces are refused without an error, as if nothing were typed; nine characters are refused
  // with one; ten are enough.
  for (const reason of [' '.repeat(10), 'nine char', 'ten chars.']) {
    await type('[aria-label="Void reason"]', reason)
    judged.push([isDisabled('Confirm Void'), shown('#ps-void-length.field__error').length])
  }
  expect(judged).toEqual([
    [true, 0],
    [true, 1],
    [false, 0],
  ])
  await press('Test or training record', 'Confirm Void')
  // With the button gone the record cannot be voided again. The line about the traveller stays,
  // but no longer offers the secondary screening.
  await vi.waitFor(() => expect(find('Void')).toBeUndefined())
  expect(shown('.saved')[0]).toMatch(/^Saved · BEN HILL · referred/)
  expect(find('Start secondary screening')).toBeUndefined()
})

it('asks one step after the other', async () => {
  await openScreen(ADDRESS)
  await press('→ Entry', 'Type instead')
  expect(shown('.titles .caption').at(-1)).toBe('Step 1 of 4')
  // On the first step there is nothing to go back to; every other button in the foot can be used.
  expect(shown('.foot :disabled')).toEqual(['Back'])
  await press('Step 4')
  // Opening a step moves the focus to its title, and "Done" gives it back to the row of that step,
  // so keyboard users keep their place.
  expect([sheetTitle(), document.activeElement?.id]).toEqual(['Health check', 'ps-step-title'])
  await press('Done')
  expect([sheetTitle(), textOf(document.activeElement ?? document.body)]).toEqual([
    undefined,
    '4 Health check',
  ])
  // Leaving takes three steps where arriving takes four, so the total changes with the direction.
  await press('← Exit', '2 Journey')
  expect(shown('.titles .caption').at(-1)).toBe('Step 2 of 3')
})

it('takes an identity out of a pasted text', async () => {
  await openScreen(ADDRESS)
  await press('→ Entry', 'Type instead', 'More ways to enter the name')
  await type('#ps-paste', '12345 ***')
  await press('Read')
  expect(shown('.paste-box [role=alert]')[0]).toMatch(/^Could not find a name/)
  await type('#ps-paste', MRZ)
  // Typing takes the old error away before the new text is read.
  expect(shown('.paste-box [role=alert]')).toEqual([])
  await press('Read')
  expect(shown('.paste-box [role=status]')).toEqual([
    'Anna Maria Eriksson FEMALE · 1974-08-12 · UTO',
  ])
  await press('Use these details')
  expect(sheetTitle()).toBe('Journey')
  await press('Close')
  // The age is matched as any number, since it grows with the date of the run.
  expect(textOf(find(/^Traveller: Anna Maria Eriksson/) ?? document.body)).toMatch(
    /^Anna Maria Eriksson Change Female · Passport · L898902C3 · \d+ yrs Read from text$/,
  )
})

it('judges the temperature and asks which symptoms there are', async () => {
  await openScreen(ADDRESS)
  await press('→ Entry', 'Type instead', 'Step 4')
  const badges = []
  // The lower edge is tried from both sides: 35.0 is still "Normal", while 34.9 gets no badge,
  // just like an empty input.
  for (const reading of ['39.2', '37.6', '35.0', '34.9', '']) {
    await type('[aria-label="Temperature value"]', reading)
    badges.push(shown('#ps-f-temp .tag')[0])
  }
  expect(badges).toEqual(['High fever', 'Elevated', 'Normal', undefined, undefined])

  // The last reading was empty, so the symptoms alone decide the priority.
  await press('! Symptomatic')
  expect(shown('.categories .notice')).toEqual([
    'NORMAL priority Symptoms present — no elevated temperature',
  ])
  // The demand for a symptom appears only after a refused save.
  expect(shown('.categories [role=alert]')).toEqual([])
  await press('Save and refer', 'Step 4')
  expect(shown('.categories [role=alert]')).toEqual(['Mark at least one symptom'])
  await press('Pain')
  expect(shown('.categories [role=alert]')).toEqual([])
})

it('closes an open step by the back key, but not from under another screen', async () => {
  await openScreen(ADDRESS)
  await press('Type instead')
  // The back key pressed on the home screen must not reach the step that was left open; the second
  // press, back on this page, closes it.
  await goTo('/home')
  await pressBackKey()
  await goTo(ADDRESS)
  expect(sheetTitle()).toBe('Traveller')
  await pressBackKey()
  expect(sheetTitle()).toBeUndefined()
})

it('shows nothing of a user to the next one', async () => {
  await openScreen(ADDRESS)
  await fillIn('ANNA BELL')
  // One name is now in the saved line and the next goes on the form, so both places are tested.
  await press('Save · no symptoms', 'Next traveller', 'Type instead')
  await type('#ps-name', 'BEN HILL')
  sessionStorage.removeItem(AUTH_KEY)
  clearSessionDrafts()
  await openScreen(ADDRESS, 'screener')
  expect(textOf()).not.toMatch(/ANNA BELL|BEN HILL/)
  expect(find(/^Scan document/)).toBeDefined()
})
