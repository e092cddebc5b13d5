// @vitest-environment node
import { expect, test } from 'vitest'
import { findSymptomReference, SYMPTOM_REFERENCE_TEXTS } from './symptomReference'

// Checks one hit beside the two misses, so a lookup that gave null for every code would not pass.
test('a code without an entry finds nothing', () => {
  // The entry for jaundice cites four sources, so its text must contain the separator that cite
  // puts between them. If the entry were gone, the optional chaining would give undefined and the
  // assertion would fail.
  expect(findSymptomReference('jaundice')?.who_source).toContain('; ')
  // The two codes miss for different reasons. 'photophobia' is a symptom of the form that has no
  // entry, while 'constructor' is a name that every plain object inherits: a bare index would
  // return a function for it, and only the own-property check in the lookup turns it into null.
  expect(['photophobia', 'constructor'].map(findSymptomReference)).toEqual([null, null])
})

// Guards the rule that the texts leave treatment to the clinician. The whole table is turned into
// one string, so nested lists, optional fields and entries added later are covered without naming
// them.
test('no entry gives a dose', () => {
  // Looks for a digit, at most one space and a unit of dose that ends at a word boundary, in
  // either case. '500 mg' or '5ml' would fail the test. '38.0 °C', 'about 1 cm' and '21 days'
  // pass, as no listed unit follows the digit; the boundary also lets through a longer word that
  // merely begins with g, as in '5 groups'.
  expect(JSON.stringify(SYMPTOM_REFERENCE_TEXTS)).not.toMatch(/\d ?(mg|g|ml|mcg|µg|IU)\b/i)
})
