// @vitest-environment node
import { expect, it } from 'vitest'
import { emptyIdentityDraft, type IdentityDraft } from '@/recognition/identityDraft'
import { applyOfficerFamily, familyOfDraft } from './documentFamily'

/**
 * Starts from an empty draft, so a row names only the fields that matter to it.
 */
const draftOf = (given: Partial<IdentityDraft>) => ({ ...emptyIdentityDraft(), ...given })

// The label refines the category and can even overrule it: a national id called "Card with e-Visa"
// is filed as a visa, yet "Passport with visa" remains a passport. A label that tells nothing
// more, such as "Permit", leaves the general family.
it.each([
  ['passport', 'Diplomatic passport', 'diplomatic_passport'],
  ['passport', 'Passport with visa', 'passport'],
  ['national_id', 'Card with e-Visa', 'electronic_visa'],
  ['refugee_document', 'Refugee travel document', 'refugee_travel'],
  ['health_certificate', 'SMART Health Card', 'digital_vaccination'],
  ['health_certificate', 'Digital test certificate', 'test_certificate'],
  ['health_certificate', 'Yellow fever', 'icvp'],
  ['travel_document', 'Arrival card', 'entry_exit'],
  ['travel_document', 'Permit', 'travel_document'],
  ['other', 'E-ticket receipt', 'itinerary'],
  ['driving_licence', 'Licence', 'driving_licence'],
] as const)('files a %s called "%s" as %s', (category, docLabel, family) => {
  expect(familyOfDraft(draftOf({ category, docLabel }))).toBe(family)
})

// A draft read from the MRZ keeps its category against "none" and unknown families. Choosing
// "none" clears a typed document number, but a typed surname keeps the draft manual.
it.each<[Partial<IdentityDraft>, string, Partial<IdentityDraft>]>([
  [{ source: 'mrz', category: 'passport' }, 'none', { category: 'passport' }],
  [{ source: 'mrz', category: 'passport' }, 'unheard-of', { category: 'passport' }],
  [{ source: 'manual', documentNumber: 'A1' }, 'none', { source: 'none', documentNumber: null }],
  [{ source: 'manual', surname: 'DOE' }, 'none', { source: 'manual', category: 'none' }],
  [{}, 'visa_sticker', { source: 'manual', confidence: 'manual', category: 'visa' }],
])('makes of %o, chosen as %s, %o', (given, family, expected) => {
  const draft = draftOf(given)
  // Changes the draft in place, so the draft itself is compared.
  applyOfficerFamily(draft, family)
  expect(draft).toMatchObject(expected)
})
