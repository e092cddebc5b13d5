// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { baseScorer } from './baseScorer'
import type { ScoringOptions } from './findings'
import type { ScoreBreakdown } from './types'

const catalogue = createDiseaseCatalogue()

/**
 * Codes are written as one string with spaces between them, next to the scoring options, so that a
 * case fits on one line of a table.
 */
interface Findings extends ScoringOptions {
  present?: string
  absent?: string
  exposures?: string
}

/**
 * Splitting an empty string gives one empty code, which would be counted as a finding; the filter
 * makes it an empty list.
 */
const codes = (text = '') => text.split(' ').filter(Boolean)

/**
 * The rest pattern keeps the three code strings out of the options that the scorer receives.
 */
const score = ({ present, absent, exposures, ...options }: Findings) =>
  baseScorer(catalogue)(codes(present), codes(absent), codes(exposures), options)

/** The row of one disease, wherever it ranks. */
function rowOf(id: string, findings: Findings) {
  // With one record in the catalogue its row is sure to be in the top list, which otherwise holds
  // five. The percentage of such a row means little, since the total is then taken over a single
  // row.
  const diseases = catalogue.diseases.filter(record => record.id === id)
  const { present, absent, exposures, ...options } = findings
  const score = baseScorer({ ...catalogue, diseases })
  const [row] = score(codes(present), codes(absent), codes(exposures), options).top_diagnoses
  // A mistyped id fails here by name, not later as a missing property.
  if (!row) throw new Error(`no record of ${id}`)
  return row
}

test('without findings nothing is reported, and the data are called insufficient', () => {
  const result = score({})
  // The baseline is very low because there are fewer than two signs and no exposure. The total
  // counts events as well as diseases, so a record added to the catalogue changes the 56.
  expect(result).toMatchObject({
    all_reportable: [],
    overrides_fired: [],
    global_flags: ['INSUFFICIENT_DATA'],
    input_summary: {
      symptoms_count: 0,
      absent_count: 0,
      exposures_count: 0,
      outbreak_context: [],
      confidence_baseline: 'very_low',
      total_scored: 56,
    },
  })
  // The shares are taken of the total over all rows, not of the five shown: five times 2.6 makes
  // only 13 percent.
  expect(result.top_diagnoses.map(row => row.probability_like_percent)).toEqual(Array(5).fill(2.6))
})

test('a meningitis triad forces its alert level on every disease and raises its flags', () => {
  // Two signs are already enough to keep the insufficient data flag away.
  const result = score({ present: 'fever stiff_neck' })
  expect(result.overrides_fired).toEqual(['override_meningitis_triad'])
  // Compared as a whole list, so an extra flag or another order fails too.
  expect(result.global_flags).toEqual([
    'MENINGITIS_PROTOCOL_ACTIVATED',
    'NEEDS_EMERGENCY_REFERRAL',
    'NEEDS_IHR_NOTIFICATION',
    'NEEDS_PUBLIC_HEALTH_NOTIFICATION',
  ])
  // The level is forced on rows that have nothing to do with meningitis as well, whatever they
  // score.
  expect(result.top_diagnoses.map(row => row.alert_level)).toEqual(Array(5).fill('critical'))
  // These three parts come to 70 points. The other parts are left unchecked, as `toMatchObject`
  // ignores what is not listed.
  expect(result.top_diagnoses[0]).toMatchObject({
    confidence_band: 'very_high',
    matched_hallmarks: ['fever', 'stiff_neck'],
    score_breakdown: { gate_score: 12, symptom_score: 38, override_boost: 20 },
  })
  // Both lists hold the same row object, so the percentage written to a top row is seen in the
  // reportable list too.
  expect(result.all_reportable[0]).toBe(result.top_diagnoses[0])
})

test('a forced alert level also lowers that of graver diseases', () => {
  // A forced level replaces the disease's own instead of setting a minimum. Smallpox is critical
  // without findings, and the rash, which should make it likelier, forces high.
  expect(rowOf('smallpox', {}).alert_level).toBe('critical')
  expect(rowOf('smallpox', { present: 'rash_vesicular_pustular' }).alert_level).toBe('high')
})

describe('parts of a score', () => {
  const outbreak = (id: string) => ({ outbreak_context: [id] })
  // The cast lets text through, since a recorded figure may come as text. The text 0 is the day of
  // onset and earns the bonus; an empty text is no answer, though JavaScript would convert it to
  // 0.
  const onset = (days: unknown) => ({ clinical_context: { days_since_onset: days as number } })

  // Each row checks one part of the score. The pairs of days fix the edges: the cholera bonus
  // holds on day 5 and is gone on day 6, the malaria one is missing on day 6 and there on day 7.
  // The status `constructor` is a name that every plain object inherits, so it must not be taken
  // for an entry in the table of modifiers.
  test.each<[string, Findings, Partial<ScoreBreakdown>]>([
    // Gates: an absent sign excludes, a missing one weakens unless the list is advisory.
    ['polio', { absent: 'paralysis_acute_flaccid' }, { gate_score: -60 }],
    ['measles', { present: 'fever rash_maculopapular' }, { gate_score: -18 }],
    ['measles', { present: 'fever rash_maculopapular cough' }, { gate_score: 12 }],
    ['smallpox', { present: 'rash_vesicular_pustular' }, { gate_score: -18 }],
    ['cholera', {}, { gate_score: 12 }],
    // An absent hallmark costs its own penalty, and once more when it is expected in everyone.
    ['meningococcal_meningitis', { absent: 'stiff_neck' }, { absent_hallmark_penalty: -24 }],
    ['ebola_virus_disease', { absent: 'vomiting' }, { absent_hallmark_penalty: 0 }],
    // A contradicting sign counts in full when present, half when absent, and not at all below 5.
    ['ebola_virus_disease', { present: 'loss_of_taste_smell' }, { contradiction_penalty: -6 }],
    ['ebola_virus_disease', { absent: 'loss_of_taste_smell' }, { contradiction_penalty: -3 }],
    ['ebola_virus_disease', { absent: 'coryza' }, { contradiction_penalty: 0 }],
    ['polio', { present: 'fever fever' }, { symptom_score: 16 }],
    ['cholera', { exposures: 'unsafe_water tick_bite' }, { exposure_score: 18 }],
    ['cholera', outbreak('cholera'), { outbreak_bonus: 18 }],
    ['cholera', outbreak('measles'), { outbreak_bonus: 0 }],
    ['maternal_death', outbreak('maternal_death'), { outbreak_bonus: 15 }],
    [
      'yellow_fever',
      { vaccination_history: { yellow_fever: 'documented_valid' } },
      { vaccination_modifier: -14 },
    ],
    [
      'yellow_fever',
      { vaccination_history: { yellow_fever: 'constructor', measles: 'documented_valid' } },
      { vaccination_modifier: 0 },
    ],
    ['cholera', onset(5), { onset_modifier: 6 }],
    ['cholera', onset('0'), { onset_modifier: 6 }],
    ['cholera', onset(6), { onset_modifier: 0 }],
    ['cholera', onset(''), { onset_modifier: 0 }],
    ['malaria_uncomplicated', onset(7), { onset_modifier: 5 }],
    ['malaria_uncomplicated', onset(6), { onset_modifier: 0 }],
    ['rabies', { present: 'hydrophobia' }, { override_boost: 50 }],
    ['measles', { present: 'mucosal_lesions' }, { override_boost: -10 }],
  ])('%s with %o', (id, findings, parts) => {
    expect(rowOf(id, findings).score_breakdown).toMatchObject(parts)
  })

  test('add up to the score, held between 0 and 100', () => {
    // The failed gate takes off 60 points, and the result stops at 0 instead of going negative.
    expect(rowOf('polio', { absent: 'paralysis_acute_flaccid' }).final_score).toBe(0)
    const present = 'rice_water_diarrhea watery_diarrhea severe_dehydration vomiting'
    expect(rowOf('cholera', { present }).final_score).toBe(100)
  })
})

describe('haemorrhagic fevers', () => {
  test('are held down without bleeding, however strong the exposure', () => {
    const present = 'fever vomiting diarrhea severe_fatigue'
    // The gate takes 62 points off what would have been 80. The 18 left are below the 20 from
    // which `IDSR_AHF_POSSIBLE` fires, so the suppressed row does not escalate the case by that
    // rule.
    const row = rowOf('ebola_virus_disease', { present, exposures: 'contact_body_fluids' })
    expect(row).toMatchObject({
      final_score: 18,
      raw_score: 18,
      confidence_band: 'minimal',
      _suppressed: true,
      score_breakdown: { vhf_bleeding_gate: -62, vhf_gate_reason: 'no_bleeding' },
    })
  })

  test('lead when fever, bleeding and exposure meet, and start their protocol', () => {
    const result = score({ present: 'fever bleeding', exposures: 'contact_body_fluids' })
    expect(result.top_diagnoses.slice(0, 2)).toMatchObject([
      { disease_id: 'cchf', final_score: 94, score_breakdown: { override_boost: 32 } },
      { disease_id: 'ebola_virus_disease', final_score: 90 },
    ])
    // The first two flags are the pair that `IDSR_HEMORRHAGE_EMERGENCY` needs together.
    expect(result.global_flags).toEqual([
      'VHF_PROTOCOL_ACTIVATED',
      'NEEDS_IMMEDIATE_ISOLATION',
      'NEEDS_IHR_NOTIFICATION',
      'NEEDS_PUBLIC_HEALTH_NOTIFICATION',
    ])
  })
})

test('an event ranks by its flag alone', () => {
  // Events are scored from the clinical context and never see the signs. These signs force a
  // critical level on diseases, yet the event without its flag stays low.
  expect(rowOf('cluster_of_deaths', { present: 'fever stiff_neck' })).toMatchObject({
    final_score: 0,
    confidence_band: 'minimal',
    alert_level: 'low',
    ihr_category: 'IDSR_EVENT',
  })
  // No sign is given, and the flag alone brings 50 points. The array must match in length, so no
  // other row may be reportable.
  const result = score({ clinical_context: { cluster_deaths_in_community: true } })
  expect(result.all_reportable).toMatchObject([
    {
      disease_id: 'cluster_of_deaths',
      final_score: 50,
      confidence_band: 'moderate',
      alert_level: 'critical',
      score_breakdown: { event_flag_present: true, event_score: 50 },
    },
  ])
})

test('pregnancy raises a flag beside a disease that endangers it', () => {
  const present = 'fever chills headache'
  const pregnant = score({ present, clinical_context: { pregnant: true } })
  expect(pregnant.global_flags).toContain('PREGNANCY_RISK_FLAG')
  // The same signs without the pregnancy serve as the control: the flag must come from the
  // context, not from the fever.
  expect(score({ present }).global_flags).not.toContain('PREGNANCY_RISK_FLAG')
})
