/*
 * Checks the one-line texts about a traveller: identity, earlier visits and the summaries of the
 * steps. The first two tables lay a few fields over a blank form or a bare record, so a row shows
 * just what its text depends on. The summaries start from a filled traveller on an open desk
 * instead, and whatever a row does not set comes from there.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { initCountries } from '@/reference/countries'
import { loadDictionary } from '@/shell/language/dictionaries'
import { setLang } from '@/shell/language/translate'
import { type CaptureForm, captureFormDefaults } from '../../form/captureForm'
import type { JourneyDetails } from '../../journey/journeyDetails'
import type { ReturningTraveller } from '../../knownTravellers/returningTraveller'
import type { CaptureStep } from '../../steps'
import { type Desk, fillTraveller, openDesk } from '../../testing'
import { STEP_SUMMARIES } from './stepSummaries'
import { earlierVisitsText, identityDetail, lastVisitText } from './travellerTexts'

// Runs before the tests, since the country options are computed from a global list and then kept
// until the language changes.
initCountries()

// The age of 0 has to be told, as only null leaves it out. The last row has no document number, so
// the kind of document is not named either.
it.each<[Partial<CaptureForm>, string]>([
  [{ gender: 'MALE' }, 'Male'],
  [
    {
      gender: 'FEMALE',
      _passport_doc_type: 'PASSPORT',
      _passport_doc_number: 'A123',
      _passport_nationality: 'CD',
      _passport_age_years: 0,
    },
    'Female · Passport · A123 · DR Congo · 0 yrs',
  ],
  [{ _passport_doc_type: 'NATIONAL_ID', _passport_doc_number: 'B9' }, 'ID · B9'],
  [{ _passport_doc_type: 'OTHER', _passport_nationality: 'FR' }, 'France'],
])('tells the identity %j as %j', (fields, text) => {
  expect(identityDetail({ ...captureFormDefaults(), ...fields })).toBe(text)
})

const STRANGER: ReturningTraveller = {
  visit_count: 1,
  last_seen_at: null,
  last_poe_code: null,
  email: null,
  phone_number: null,
  address_text: null,
  active_followup: null,
}

// The second row builds its time from local parts, so it reads 14:07 in whatever time zone the
// test runs. In the third an open follow-up takes the place of the last visit.
it.each<[Partial<ReturningTraveller>, string, string]>([
  [{}, 'Seen before · 1 screening', ''],
  [
    {
      visit_count: 3,
      last_seen_at: new Date(2026, 2, 5, 14, 7).toISOString(),
      last_poe_code: 'Hill Post',
    },
    'Seen before · 3 screenings',
    'Last 05 Mar 2026, 14:07 · Hill Post',
  ],
  [
    { last_seen_at: '2026-03-05 14:07:00', active_followup: { window_end: '2026-03-26' } },
    'Seen before · 1 screening',
    'Follow-up open until 2026-03-26',
  ],
])('tells earlier visits %j as %j and %j', (fields, visits, last) => {
  const traveller = { ...STRANGER, ...fields }
  expect([earlierVisitsText(traveller), lastVisitText(traveller)]).toEqual([visits, last])
})

let desk: Desk
beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  desk = await openDesk()
  // Vitest calls the returned function after each test.
  return () => desk.close()
})

it.each<[CaptureStep, Partial<CaptureForm & JourneyDetails>, string]>([
  ['who', { gender: 'FEMALE', name: ' ANNA BELL ' }, 'ANNA BELL · Female'],
  [
    'journey',
    { origin: 'CD', visited: ['TZ', 'ZM'], conveyanceType: 'AIR', conveyanceId: 'KQ 706' },
    '21-day follow-up · DR Congo · +2 · Flight KQ 706',
  ],
  ['journey', { origin: 'UNKNOWN', conveyanceType: 'FOOT' }, 'Not known · On foot'],
  ['contact', { email: 'a@x.org', noContact: false }, 'a@x.org · Hill Road 5'],
  ['contact', { email: 'a@x.org', noContact: true }, 'No email or phone · Hill Road 5'],
  ['health', { temp: '36.8', symptoms: 0 }, '36.8 °C · No symptoms'],
  ['health', { symptoms: 1 }, 'Symptomatic'],
])('sums up the step %s with %j as %j', (step, fields, text) => {
  fillTraveller(desk)
  // A row may mix fields of the form and of the journey, so it is laid over both, and the summary
  // reads each field where it belongs.
  Object.assign(desk.state.form, fields)
  Object.assign(desk.state.journey, fields)
  expect(STEP_SUMMARIES[step](desk.state, desk.derived)).toBe(text)
})

it('tells an unknown origin in the language of the screen', async () => {
  fillTraveller(desk)
  desk.state.journey.origin = 'UNKNOWN'
  // Registered before the language changes, so that English comes back even when a later line
  // fails.
  onTestFinished(() => setLang('en'))
  setLang('fr')
  await loadDictionary('fr')
  expect(STEP_SUMMARIES.journey(desk.state, desk.derived)).toBe('Inconnu · À pied')
})
