/*
 * Checks how applyCalibration corrects the scores, ranking and flags that a scorer hands it. Most
 * cases put one hand-made row through a stub scorer, which isolates a single rule from the real
 * scoring. The first table looks at the point adjustments, the second at the final score and
 * confidence band once the caps have worked. The last two tests cover conflicting signs, through
 * the real engine, and the new ranking of a whole list.
 */
import { expect, test } from 'vitest'
import type { CalibrationAdjustments, DiseaseScoreResult, ScoredDiagnosis } from '../scorer/types'
import { applyCalibration } from './calibration'
import { NO_POINTS } from './noPoints'
import { codes, diagnosis, engine } from './testingEngine'

/**
 * The text fields hold codes separated by spaces, and a field left out stands for none. Without
 * `days` the onset is unknown, which is not the same as day 0.
 */
interface CalibrationCase {
  row: ScoredDiagnosis
  present?: string
  absent?: string
  exposures?: string
  fired?: string
  days?: number
}

/** Calibrates one row as if the scorer had ranked it alone. */
function calibrate({ row, present, absent, exposures, fired, days }: CalibrationCase) {
  const inner: DiseaseScoreResult = {
    top_diagnoses: [row],
    all_reportable: [row],
    overrides_fired: codes(fired),
    global_flags: [],
    input_summary: { symptoms_count: 0, confidence_baseline: 'sufficient' },
  }
  // The stub ignores its arguments, so the signs, exposures and days given here reach the
  // calibration only and cannot change the starting score.
  applyCalibration(engine, () => inner)(codes(present), codes(absent), codes(exposures), {
    clinical_context: { days_since_onset: days },
  })
  // The same object that went in is returned: the tests rely on the calibration writing its
  // results into the row.
  return row
}

const RED_FLAG = 'override_vhf_red_flag'
const ANY_BLEEDING = 'override_any_haemorrhage_fever_no_exposure'

/**
 * The boost is the only entry set in the breakdown. NO_POINTS is spread into a new object so that
 * the shared constant stays unchanged between cases.
 */
const boosted = (disease: string, override_boost: number) =>
  diagnosis(disease, 60, { score_breakdown: { ...NO_POINTS, override_boost } })

// Adjustments are differences, not resulting points. An outbreak bonus of 15 with -12 leaves 3, a
// syndrome bonus of 8 with -6 leaves 2, and boosts of 14 and 18 keep 6 and 7.
test.each<[string, CalibrationCase, Partial<CalibrationAdjustments>]>([
  [
    'bleeding gums alone are no sign of Ebola',
    {
      row: diagnosis('ebola_virus_disease', 60, { syndrome_matched: 'VHF' }),
      present: 'fever bleeding_gums_or_nose',
    },
    {
      nonspecific_hemorrhage: -8,
      syndrome_support_suppressed: true,
      supports: expect.objectContaining({ syndrome_hi_spec: 0 }),
      notes: ['non_specific_hemorrhage_derate', 'vhf_plausibility_cap'],
    },
  ],
  [
    'after contact with body fluids they are',
    {
      row: diagnosis('ebola_virus_disease', 60, { syndrome_matched: 'VHF' }),
      present: 'fever bleeding_gums_or_nose',
      exposures: 'contact_body_fluids',
    },
    { nonspecific_hemorrhage: 0, supports: expect.objectContaining({ syndrome_hi_spec: 1 }) },
  ],
  [
    'an outbreak that nothing else supports counts 3 points',
    { row: diagnosis('dengue', 40, { score_breakdown: { ...NO_POINTS, outbreak_bonus: 15 } }) },
    { outbreak_plausibility: -12, notes: ['outbreak_bonus_unsupported_capped'] },
  ],
  [
    'an unspecific syndrome counts 2 points',
    {
      row: diagnosis('dengue', 40, {
        syndrome_matched: 'OTHER',
        score_breakdown: { ...NO_POINTS, syndrome_bonus: 8 },
      }),
    },
    { syndrome_other: -6, notes: ['syndrome_other_low_specificity'] },
  ],
  [
    'a boost for any bleeding is damped',
    { row: boosted('cchf', 14), fired: ANY_BLEEDING },
    { override_boost_scale_delta: -8 },
  ],
  [
    'rounded to the nearest point',
    { row: boosted('cchf', 18), fired: ANY_BLEEDING },
    { override_boost_scale_delta: -11 },
  ],
  [
    'but not beside a red flag',
    { row: boosted('cchf', 14), fired: `${RED_FLAG} ${ANY_BLEEDING}` },
    { override_boost_scale_delta: 0 },
  ],
])('%s', (_rule, calibrationCase, adjustments) => {
  // toMatchObject compares only the fields named in the table, so a case stays silent about
  // adjustments it does not list.
  expect(calibrate(calibrationCase).calibration_adjustments).toMatchObject(adjustments)
})

/**
 * The hallmarks are set on the row directly, as if the scorer had matched them; they are not
 * passed as present signs.
 */
const withSupports = (disease: string, score: number, hallmarks: string) =>
  diagnosis(disease, score, { matched_hallmarks: codes(hallmarks) })

// Each row gives the case, the final score, the band and some adjustments. Caps work in sequence:
// Ebola starts at 60, the plausibility cap brings it to 39, and the promotion cap, which notes
// that 39, brings it to 19. Malaria shows a plain deduction, 90 - 30 = 60. Measles at 70 is held
// at 54 with two supports, since fever and cough do not count, and keeps its 70 once an onset of
// 12 days adds a third.
test.each<[string, CalibrationCase, number, string, Partial<CalibrationAdjustments>]>([
  [
    'malaria without its heavy signs',
    {
      row: diagnosis('malaria_uncomplicated', 90),
      absent: 'fever high_fever chills headache',
    },
    60,
    'high',
    { absent_symptom_extra: -30 },
  ],
  [
    'dengue with an onset outside its incubation window',
    { row: diagnosis('dengue', 30), days: 60 },
    24,
    'minimal',
    { incubation_cap_applied: true, incubation_cap_before: 30 },
  ],
  [
    'the same with a score below the limit',
    { row: diagnosis('dengue', 20), days: 60 },
    20,
    'minimal',
    { incubation_cap_applied: false, incubation_cap_before: 20 },
  ],
  [
    'dengue with an unknown onset',
    { row: diagnosis('dengue', 30) },
    30,
    'low',
    { incubation_cap_before: null, supports: expect.objectContaining({ incubation_ok: 0 }) },
  ],
  [
    'Ebola without bleeding, contact or outbreak, and without support',
    { row: diagnosis('ebola_virus_disease', 60) },
    19,
    'minimal',
    {
      vhf_plausibility_cap_before: 60,
      promotion_cap_before: 39,
      promotion_cap_applied: 'unsupported',
    },
  ],
  [
    'polio with two supports',
    { row: withSupports('polio', 70, 'paralysis_acute_flaccid stiff_neck') },
    19,
    'minimal',
    { promotion_cap_applied: 'strict_tier1_insufficient', promotion_cap_before: 70 },
  ],
  [
    'measles with two supports, common signs not counted',
    { row: withSupports('measles', 70, 'fever cough conjunctivitis rash_face_first') },
    54,
    'moderate',
    { promotion_cap_applied: 'moderate', promotion_cap_before: 70 },
  ],
  [
    'measles with a third support',
    { row: withSupports('measles', 70, 'conjunctivitis rash_face_first'), days: 12 },
    70,
    'very_high',
    { promotion_cap_applied: null, promotion_cap_before: null },
  ],
])('%s is held at %i', (_who, calibrationCase, score, band, adjustments) => {
  // The band is checked together with the score because it has to follow the capped value, not the
  // one the scorer gave.
  const row = calibrate(calibrationCase)
  expect(row).toMatchObject({ final_score: score, confidence_band: band })
  expect(row.calibration_adjustments).toMatchObject(adjustments)
})

test('a sign marked both present and absent counts as neither', () => {
  // `cough` stands in both lists and is taken out of both, which leaves one present sign and no
  // absent one. This call goes through the real engine, so it also shows that calibration is wired
  // into scoreDiseases.
  const result = engine.scoreDiseases(['fever', 'cough'], ['cough'])
  expect(result.calibration).toEqual({ version: '3.2.0', unknown_conflicts_removed: ['cough'] })
  expect(result.input_summary).toMatchObject({ symptoms_count: 1, absent_count: 0 })
})

test('the diseases are ranked and shared out anew, and alarms without a disease behind them go', () => {
  const rows = [
    diagnosis('smallpox', 60),
    diagnosis('dengue', 50),
    diagnosis('malaria_severe', 30),
    diagnosis('zika', 20),
    diagnosis('sari', 0),
  ]
  // Both lists share the same row objects, so a score corrected in one is corrected in the other.
  // Only the present signs are passed, and the other arguments may be left out.
  const result = applyCalibration(engine, () => ({
    top_diagnoses: rows,
    all_reportable: rows.slice(0, 3),
    overrides_fired: ['override_smallpox_pustular_centrifugal'],
    global_flags: ['NEEDS_IMMEDIATE_ISOLATION', 'NEEDS_IHR_NOTIFICATION', 'INSUFFICIENT_DATA'],
    input_summary: { symptoms_count: 0, confidence_baseline: 'sufficient' },
  }))([])
  const scores = result.top_diagnoses.map(row => [row.disease_id, row.final_score])
  // Smallpox enters first with 60, is held at 19 without support and falls to fourth place, which
  // only a new sort after the caps can show.
  expect(scores).toEqual([
    ['dengue', 50],
    ['malaria_severe', 30],
    ['zika', 20],
    ['smallpox', 19],
    ['sari', 0],
  ])
  // Shares are taken from the corrected scores, which add up to 50 + 30 + 20 + 19 + 0 = 119.
  // Dengue gets 50 / 119 = 42 percent and smallpox 19 / 119, rounded to 16.
  expect(result.top_diagnoses.map(row => row.probability_like_percent)).toEqual([
    42, 25.2, 16.8, 16, 0,
  ])
  // Smallpox leaves the reportable list after its fall. Zika does not move up into it, although it
  // now ranks above smallpox, because the scorer had not listed it there.
  expect(result.all_reportable.map(row => row.disease_id)).toEqual(['dengue', 'malaria_severe'])
  // The isolation flag goes along with smallpox, even though its override is still listed as
  // fired. The notification flag stays while reportable diseases remain, and the remark on scarce
  // data is kept too.
  expect(result.global_flags).toEqual(['NEEDS_IHR_NOTIFICATION', 'INSUFFICIENT_DATA'])
})
