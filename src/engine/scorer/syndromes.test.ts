// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { baseScorer } from './baseScorer'
import { applySyndromeBonus } from './syndromeBonus'
import { deriveWHOSyndrome } from './whoSyndrome'

/**
 * Without the filter an empty text would give one empty code instead of no findings.
 */
const codes = (text: string) => text.split(' ').filter(Boolean)

// Each row holds the findings, the syndrome, the `rule_id` and the criteria met. Criteria come in
// the order of the rule, not of the input, as the row for AWD shows. OTHER has two sources: rule
// 15 for a plain fever, and no rule at all, with a null id, for findings that none covers.
test.each([
  // The first rule that holds wins: bleeding before all else, a rash before a cough.
  ['fever cough bleeding', 'VHF', 1, 'bleeding'],
  ['stiff_neck fever', 'MENINGITIS', 2, 'fever stiff_neck'],
  ['high_fever photophobia', 'MENINGITIS', 3, 'high_fever photophobia'],
  ['seizures', 'NEUROLOGICAL', 6, 'seizures'],
  ['fever rapid_breathing', 'SARI', 8, 'fever rapid_breathing'],
  ['fever rash_maculopapular cough', 'RASH_FEVER', 11, 'fever rash_maculopapular'],
  ['severe_dehydration vomiting', 'AWD', 13, 'vomiting severe_dehydration'],
  ['severe_dehydration', 'OTHER', null, 'severe_dehydration'],
  ['low_grade_fever cough', 'ILI', 14, 'low_grade_fever cough'],
  ['low_grade_fever', 'OTHER', null, 'low_grade_fever'],
  ['fever', 'OTHER', 15, 'fever'],
  ['', 'NONE', null, ''],
])('%s is %s by rule %s', (present, syndrome, rule, criteria) => {
  expect(deriveWHOSyndrome(codes(present))).toMatchObject({
    syndrome,
    rule_id: rule,
    who_criteria_met: codes(criteria),
  })
})

describe('the syndrome bonus', () => {
  const catalogue = createDiseaseCatalogue()
  const score = baseScorer(catalogue)
  const withBonus = applySyndromeBonus(catalogue, score)

  test('lifts the top diseases of the syndrome, to 100 at most, and ranks them again', () => {
    const present = codes('fever cough rash_maculopapular')
    // Scored apart from the run with the bonus, because that layer writes into the rows it
    // receives.
    const before = score(present).top_diagnoses
    const result = withBonus(present)
    expect(result).toMatchObject({ derived_syndrome: 'RASH_FEVER', syndrome_confidence: 'HIGH' })
    for (const row of result.top_diagnoses) {
      // Looked up by id, since the bonus may have moved the row.
      const base = before.find(({ disease_id }) => disease_id === row.disease_id)
      const bonus = row.syndrome_matched ? 8 : 0
      expect(row.score_breakdown.syndrome_bonus).toBe(bonus)
      // Counts from `raw_score`, which the bonus leaves alone: 40 with a match must give 48, and
      // 95 must give 100.
      expect(row.final_score).toBe(Math.min(100, (base?.raw_score ?? 0) + bonus))
      expect(row.raw_score).toBe(base?.raw_score)
    }
    const scores = result.top_diagnoses.map(row => row.final_score)
    // `toSorted` copies; `sort` would reorder `scores` itself and the check could not fail.
    expect(scores).toEqual(scores.toSorted((a, b) => b - a))
    expect(result.top_diagnoses[0]).toMatchObject({
      disease_id: 'measles',
      syndrome_matched: 'RASH_FEVER',
    })
  })

  test('passes over a haemorrhagic fever that the bleeding gate holds down', () => {
    // With a single record in the catalogue, no other disease can take a place in the ranking.
    const ebola = catalogue.diseases.filter(record => record.id === 'ebola_virus_disease')
    const only = { ...catalogue, diseases: ebola }
    // Bleeding without fever names the syndrome VHF and still leaves the gate closed.
    const present = codes('bleeding severe_fatigue vomiting')
    const { derived_syndrome, top_diagnoses } = applySyndromeBonus(only, baseScorer(only))(present)
    // Checked first, so that the bonus of 0 below cannot be put down to another syndrome.
    expect(derived_syndrome).toBe('VHF')
    // The list must hold exactly this one row, as the match also compares the length.
    expect(top_diagnoses).toMatchObject([
      { final_score: 18, score_breakdown: { syndrome_bonus: 0, vhf_gate_reason: 'no_fever' } },
    ])
  })
})
