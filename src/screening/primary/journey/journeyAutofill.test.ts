/*
 * Tests how a new journey gets its answers from the traveller before, from a boarding pass and
 * from a returning traveller's record. The first way runs through localStorage: save stores a
 * journey with rememberJourney, and nextTraveller reads it with journeyBefore and hands it to
 * fillFromPastJourney. Storage is cleared before each test and the clock is faked, so that wait
 * can move a stored journey past its age limits.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { toScreeningIntake } from '../documents/screeningIntake'
import {
  fillContactFromReturning,
  fillFromBoardingPass,
  fillFromPastJourney,
} from './journeyAutofill'
import { emptyJourney, type JourneyDetails, UNKNOWN_ORIGIN } from './journeyDetails'
import { journeyFields } from './journeyFields'
import { journeyBefore, readRecentJourney, rememberJourney } from './recentJourney'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

const arrival: JourneyDetails = {
  ...emptyJourney(),
  origin: 'FR',
  visitedNone: true,
  conveyanceType: 'AIR',
  conveyanceId: 'AF 12',
  address: '12 MAIN ROAD',
}

function save(journey: Partial<JourneyDetails> = {}) {
  rememberJourney(journeyFields({ ...arrival, ...journey }, 'ENTRY'))
}

/**
 * The order in the returned object matters: fillFromPastJourney changes next in place, so next
 * must be spread after the call for the filled answers to show.
 */
function nextTraveller(journey: Partial<JourneyDetails> = {}) {
  const next = { ...emptyJourney(), ...journey }
  const past = journeyBefore('ENTRY')
  return { filled: past ? fillFromPastJourney(next, past) : [], ...next }
}

/**
 * Moves the clock without running timers; a negative value sets it back.
 */
const wait = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})

describe('the journey of the traveller before', () => {
  test('is carried over for an hour', () => {
    save()
    wait(59 * MINUTE_MS)
    expect(nextTraveller()).toMatchObject({
      filled: ['origin', 'conveyance'],
      origin: 'FR',
      conveyanceType: 'AIR',
      conveyanceId: 'AF 12',
    })
    // With the 59 minutes before, the journey is now exactly an hour old, which is already too
    // old.
    wait(MINUTE_MS)
    expect(nextTraveller().filled).toEqual([])
    // This puts the clock an hour before the save: a journey dated in the future is not carried
    // over either.
    wait(-2 * HOUR_MS)
    expect(nextTraveller().filled).toEqual([])
  })

  test('never replaces an answer, nor another way of arriving', () => {
    save()
    const typed = { origin: 'DE', conveyanceType: 'AIR', conveyanceId: 'LH 1' } as const
    expect(nextTraveller(typed)).toMatchObject({ filled: [], ...typed })
    // A stored AIR does not fit a suggested LAND, which gives way only to FOOT, so the origin
    // alone is filled.
    expect(nextTraveller({ conveyanceType: 'LAND' }).filled).toEqual(['origin'])
  })

  test('is on foot after one who walked, and the flight before is only offered', () => {
    save()
    // This journey is laid over arrival and so still holds 'AF 12', which must not reach the next
    // traveller along with FOOT.
    save({ origin: UNKNOWN_ORIGIN, conveyanceType: 'FOOT' })
    expect(nextTraveller()).toMatchObject({ origin: '', conveyanceType: 'FOOT', conveyanceId: '' })
    expect(readRecentJourney().conveyance).toEqual({ type: 'AIR', id: 'AF 12' })
  })

  test('offers the last three addresses for twelve hours', () => {
    // The last two differ only in case and count as one address, kept in its latest spelling and
    // placed first. The empty address saved next adds nothing.
    for (const address of ['One', 'Two', '12 MAIN ROAD', '12 Main Road']) save({ address })
    save({ address: '' })
    expect(readRecentJourney().addresses).toEqual(['12 Main Road', 'Two', 'One'])
    wait(11 * HOUR_MS)
    save({ address: 'Four' })
    expect(readRecentJourney().addresses).toEqual(['Four', '12 Main Road', 'Two'])
    // The older addresses are now exactly twelve hours old and drop out, while 'Four' is one hour
    // old and stays.
    wait(HOUR_MS)
    expect(readRecentJourney().addresses).toEqual(['Four'])
  })

  // Values of the wrong shape must count as nothing stored, just like broken JSON, and must not
  // keep the next save from working.
  test.each(['[]', 'null', '{', '{"origin":1,"addresses":[1,{"at":1}]}'])(
    'is forgotten when the storage holds %s',
    stored => {
      localStorage.setItem('ps.recent.v1', stored)
      expect(nextTraveller().filled).toEqual([])
      expect(readRecentJourney()).toEqual({ conveyance: null, addresses: [] })
      save()
      expect(nextTraveller().filled).toEqual(['origin', 'conveyance'])
    },
  )
})

test('a boarding pass fills the flight and where it came from', () => {
  const rawPayload = 'M1DOE/JANE MRS        EABC123 ADDJNBET 0308 123Y012A0045 100'
  const intake = toScreeningIntake({ category: 'boarding_pass', rawPayload })
  if (!intake.ok || intake.kind !== 'bcbp') throw new Error('No boarding pass')
  const pass = intake.payload

  // LAND gives way although it is set, because only a filled conveyanceId protects the conveyance
  // from a boarding pass.
  const journey: JourneyDetails = { ...emptyJourney(), conveyanceType: 'LAND' }
  expect(fillFromBoardingPass(journey, pass)).toEqual(['conveyance', 'origin'])
  expect(journey).toMatchObject({ conveyanceType: 'AIR', conveyanceId: 'ET 308', origin: 'ET' })

  // A copy, because the fill writes into the journey it is given and arrival serves the other
  // tests too.
  const typed: JourneyDetails = { ...arrival }
  expect(fillFromBoardingPass(typed, pass)).toEqual([])
  expect(typed).toEqual(arrival)
})

test('a returning traveller brings the contact details that are still empty', () => {
  const traveller = {
    visit_count: 2,
    last_seen_at: null,
    last_poe_code: null,
    email: 'Ann@Example.org',
    phone_number: '+441234567',
    address_text: null,
    active_followup: null,
  }
  const journey = emptyJourney()
  expect(fillContactFromReturning(journey, traveller)).toEqual(['email', 'phone'])
  expect(journey).toMatchObject({ email: 'ann@example.org', phone: '+441234567' })
  // The first call has already filled both answers, so the different address is not taken.
  expect(fillContactFromReturning(journey, { ...traveller, email: 'other@x.org' })).toEqual([])
  const unreachable = { ...emptyJourney(), noContact: true }
  expect(fillContactFromReturning(unreachable, traveller)).toEqual([])
  // 'ann@' lacks a domain and '12' has fewer than seven digits, so both are dropped and the
  // answers stay open.
  const unusable = { ...traveller, email: 'ann@', phone_number: '12' }
  expect(fillContactFromReturning(emptyJourney(), unusable)).toEqual([])
})
