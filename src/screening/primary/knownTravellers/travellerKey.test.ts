// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { findRecentRepeat, isRepeatOf, type TravellerCrossing } from './repeatDetection'
import { sameDocumentHolder, type TravellerIdentity, travellerKeyOf } from './travellerKey'

/**
 * "Doe, John" becomes DOE JOHN in the keys and MALE becomes M. It holds no document, birth date or
 * contact; the tests lay those over it as they need them.
 */
const john = { traveler_full_name: 'Doe, John', gender: 'MALE' }

// The rows go down the order of preference: document, then the name with birth date, with email,
// with phone. A value that is refused lets the next one decide: P20 does not pass as a document,
// 30 February is no date, and an email of 185 + 6 = 191 characters gives way to the phone. The
// last two rows end without a key, although a name, a date or some digits are there.
test.each<[TravellerIdentity, string | null]>([
  [
    { travel_document_number: 'P-204 817', traveler_nationality_country_code: 'fr' },
    'DOC|P204817|FR',
  ],
  [{ travel_document_number: 'p204817', traveler_nationality_country_code: 'FRA' }, 'DOC|P204817|'],
  [
    { ...john, travel_document_number: 'P20', traveler_dob: '1990-02-14' },
    'NDB|DOE JOHN|1990-02-14|M',
  ],
  [
    { traveler_full_name: 'Zoë Ångström', traveler_dob: '1990-02-14' },
    'NDB|ANGSTROM ZOE|1990-02-14|X',
  ],
  [{ ...john, traveler_dob: '1990-02-30', email: 'JOHN@X.ORG ' }, 'NEM|DOE JOHN|john@x.org'],
  [
    { ...john, email: `${'j'.repeat(185)}@x.org`, phone_number: '+44 1234 567' },
    'NPH|DOE JOHN|441234567',
  ],
  [{ ...john, traveler_dob: '1899-12-31', phone_number: '123456' }, null],
  [{ traveler_full_name: 'Al', traveler_dob: '1990-02-14' }, null],
])('%o has the key %s', (record, key) => {
  expect(travellerKeyOf(record)).toBe(key)
})

test('a document is matched to its holder when one record lacks the nationality', () => {
  const stored = { ...john, travel_document_number: 'P204817', traveler_dob: '1990-02-14' }
  const french = { traveler_nationality_country_code: 'FR' }
  // Carries the nationality that the stored record lacks, but no birth date, so only the name can
  // confirm the holder.
  const byName = { travel_document_number: 'p-204817', traveler_full_name: 'JOHN DOE', ...french }
  const byBirth = { ...byName, traveler_full_name: 'J. Doe', traveler_dob: '1990-02-14' }

  expect(sameDocumentHolder(byName, stored)).toBe(true)
  expect(sameDocumentHolder(byBirth, stored)).toBe(true)
  // The number alone is not enough: with another spelling of the name and no birth date, nothing
  // confirms the holder.
  expect(sameDocumentHolder({ ...byBirth, traveler_dob: null }, stored)).toBe(false)
  // Once both sides have a nationality the answer is false, even for FR and FR, because the keys
  // then decide.
  expect(sameDocumentHolder(byName, { ...stored, ...french })).toBe(false)
  // Two missing documents must not count as equal, or all travellers without one would be the same
  // holder.
  expect(sameDocumentHolder(john, john)).toBe(false)
  expect(sameDocumentHolder(null, stored)).toBe(false)
})

describe('a traveller saved twice', () => {
  const saved: TravellerCrossing = {
    ...john,
    traveler_direction: 'ENTRY',
    traveler_dob: '1990-02-14',
  }

  test.each<[string, TravellerCrossing, TravellerCrossing, boolean]>([
    ['the name in another order', {}, { traveler_full_name: 'JOHN DOE', traveler_dob: null }, true],
    ['a name of two letters', { traveler_full_name: 'Al' }, { traveler_full_name: ' AL' }, true],
    ['one letter', { traveler_full_name: 'A' }, { traveler_full_name: 'A' }, false],
    ['a document on one side only', { travel_document_number: 'P204817' }, {}, true],
    [
      'one document under two names',
      { travel_document_number: 'P204817' },
      { travel_document_number: 'p 204817', traveler_full_name: 'J. Doe' },
      true,
    ],
    [
      'two documents of one name',
      { travel_document_number: 'P204817' },
      { travel_document_number: 'P204818' },
      false,
    ],
    [
      'one number of two countries',
      { travel_document_number: 'P204817', traveler_nationality_country_code: 'FR' },
      { travel_document_number: 'P204817', traveler_nationality_country_code: 'DE' },
      false,
    ],
    ['another birth date', {}, { traveler_dob: '1991-02-14' }, false],
    ['the other sex', {}, { gender: 'FEMALE' }, false],
    ['a sex not told', { gender: 'OTHER' }, {}, true],
    ['another direction', {}, { traveler_direction: 'EXIT' }, false],
    ['a voided record', { record_status: 'VOIDED' }, {}, false],
  ])('%s', (_, stored, form, isRepeat) => {
    // The row's fields are spread last, so they override the saved ones, and an explicit null
    // takes the birth date away.
    expect(isRepeatOf({ ...saved, ...stored }, { ...saved, ...form })).toBe(isRepeat)
  })

  test('counts for five minutes, the newest record first', () => {
    const now = 1_000_000_000
    // A negative number of seconds gives a time ahead of now.
    const savedAgo = (seconds: number, more: TravellerCrossing = {}) => {
      return { ...saved, ...more, at: now - seconds * 1000 }
    }
    const find = (...records: ReturnType<typeof savedAgo>[]) =>
      findRecentRepeat(records, saved, { now, timeOf: ({ at }) => at })

    // The limit is inclusive: 300 seconds still count, 301 do not.
    expect(find(savedAgo(301))).toBeNull()
    expect(find(savedAgo(300))).toEqual(savedAgo(300))
    // A record 20 seconds ahead of the clock still counts, and as the newest it wins wherever it
    // stands in the list.
    expect(find(savedAgo(200), savedAgo(-20), savedAgo(100))).toEqual(savedAgo(-20))
    // A newer record that is no repeat is passed over, not taken as the end of the search.
    expect(find(savedAgo(10, { traveler_direction: 'EXIT' }), savedAgo(20))).toEqual(savedAgo(20))
    const first = savedAgo(20, { email: 'first' })
    // Of two records with the same time the earlier in the list is kept; toBe asks for that very
    // object.
    expect(find(first, savedAgo(20))).toBe(first)
    expect(findRecentRepeat(null, saved, { now, timeOf: () => now })).toBeNull()
  })
})
