// @vitest-environment node
import { expect, test } from 'vitest'
import { NO_POINTS } from '../../intelligence/noPoints'
import { codes, diagnosis } from '../../intelligence/testingEngine'
import { sectionOf } from '../testingReport'
import { narrateVitalSigns } from '../vitalSigns'

// The values sit on the edges of the ranges: 38.5 is febrile and 38.4 low-grade, 35.0 is normal
// and 34.9 hypothermia. Pulse 100, respiratory rate 24 and systolic pressure 90 are the last
// values that pass without a remark, so only the missing temperature is mentioned.
test.each([
  [{ temperature_c: 38.5 }, ['Temperature 38.5°C — meets WHO febrile illness threshold.']],
  [{ temperature_c: 38.4 }, ['Temperature 38.4°C — low-grade fever.']],
  [{ temperature_c: 35 }, ['Temperature 35.0°C — within normal range.']],
  [{ temperature_c: 34.9 }, ['Temperature 34.9°C — HYPOTHERMIA.']],
  [{ pulse_rate: 100, respiratory_rate: 24, bp_systolic: 90 }, ['Temperature not recorded.']],
  [
    { oxygen_saturation: 88, pulse_rate: 49, respiratory_rate: 30, bp_systolic: 79 },
    [
      'Temperature not recorded.',
      'SpO₂ 88% — severe hypoxia below WHO emergency threshold of 90%.',
      'Pulse 49 bpm — bradycardia.',
      'Respiratory rate 30/min — meets WHO emergency threshold (≥30 = severe respiratory distress).',
      'BP 79 mmHg systolic — SEVERE HYPOTENSION.',
    ],
  ],
])('reads the vital signs %o', (vitals, openings) => {
  const lines = narrateVitalSigns(vitals)
  // Each line is cut to the length of its expected opening, so the advice after it may change
  // freely. A surplus line has no opening, stays whole and makes the comparison fail.
  expect(lines.map((line, index) => line.slice(0, openings[index]?.length))).toEqual(openings)
})

test('groups symptoms by body system, but only when one is present', () => {
  const absentSymptoms = codes('stiff_neck')
  const ill = sectionOf(
    'clinical_presentation',
    {},
    {
      presentSymptoms: codes('cough bloody_sputum'),
      absentSymptoms,
    },
  )
  // Coughing up blood belongs to two body systems and is listed under both. Present symptoms come
  // before absent ones; the slice leaves out what follows them.
  expect(ill?.bullets.slice(0, 3)).toEqual([
    '  Present: Respiratory: Cough, Coughing up blood',
    '  Present: Haemorrhagic: Coughing up blood',
    '  Absent: Neurological: Stiff neck [ABSENT]',
  ])
  // Absent symptoms alone produce no groups at all, which leaves the vital signs as the only
  // bullet.
  const well = sectionOf('clinical_presentation', {}, { absentSymptoms })
  expect(well?.bullets).toEqual([expect.stringContaining('Temperature not recorded.')])
})

test('explains the points, the gate and the hallmarks of the leading disease', () => {
  // The parts named here add up to 12 + 18 − 10 = 20, not 46. The section must print the final
  // score as it was given and not compute it from the breakdown.
  const cholera = diagnosis('cholera', 46, {
    matched_hallmarks: ['watery_diarrhea'],
    score_breakdown: { ...NO_POINTS, gate_score: 12, outbreak_bonus: 18, override_boost: -10 },
  })
  const section = sectionOf(
    'scoring_methodology',
    { top_diagnoses: [cholera], overrides_fired: ['override_new'] },
    { presentSymptoms: ['watery_diarrhea'] },
  )
  expect(section?.severity).toBe('high')
  // Only the presence of these lines is checked, not their order or what stands between them. The
  // bar has 20 cells, so 46 points fill 9 of them.
  expect(section?.bullets).toEqual(
    expect.arrayContaining([
      '  Outbreak bonus:          +18  pts  (travel to endemic country confirmed — Cholera endemic in visited region)',
      '  Override boost:          -10  pts  (triage override rule(s) fired: override_new)',
      '  FINAL SCORE:             46/100   [█████████░░░░░░░░░░░ 46/100]',
      '  → MET by: Watery diarrhoea',
      '  [OVERRIDE NEW] override new',
    ]),
  )
  // The weight comes from the disease record, so the pattern asks only for some positive number
  // and survives a new calibration.
  expect(section?.text).toMatch(/Present: Watery diarrhoea — weight: \+[1-9]\d* pts/)
})

test('an illness without a record has points, but neither gate nor hallmarks', () => {
  const illness = diagnosis('acute_febrile_illness', 22)
  // The paragraphs on the gate and the hallmarks need a disease record, so only the one on the
  // points remains.
  const section = sectionOf('scoring_methodology', { top_diagnoses: [illness] })
  expect(section?.paragraphs).toHaveLength(1)
  expect(section?.text).toContain(
    '  Gate score:              +0  pts  (SOFT FAIL — required symptom group not met → −18)',
  )
})

// The gaps probe the limits of the wording: 21 is just above the upper limit of 20, 12 lies in the
// middle band, 8 is the top of the lowest band, and 1 must use the singular.
test.each([
  [21, 'by 21 points. This gap is clinically significant'],
  [12, 'by 12 points. This gap is meaningful but not conclusive.'],
  [8, 'by only 8 points.'],
  [1, 'by only 1 point.'],
])('tells what a gap of %i points means', (gap, meaning) => {
  const rows = [diagnosis('dengue', 50), diagnosis('chikungunya', 50 - gap)]
  expect(sectionOf('differential_diagnosis', { top_diagnoses: rows })?.text).toContain(
    `    → Ranked below Dengue ${meaning}`,
  )
})

test('a disease with a low score is ranked and excluded', () => {
  // Twelve points are enough for second place in the list but lie below the exclusion limit of 15,
  // so cholera appears in both halves.
  const answer = { top_diagnoses: [diagnosis('dengue', 50), diagnosis('cholera', 12)] }
  // One present symptom is needed for exclusions to be sought at all, and fever does not meet the
  // group that cholera requires.
  const section = sectionOf('differential_diagnosis', answer, { presentSymptoms: ['fever'] })
  expect(section?.text).toContain('RANK 2: Cholera — Score 12/100 (LOW)')
  expect(section?.text).toMatch(/Cholera — EXCLUDED: Required symptoms \(.+\) not present/)
  expect(section?.text).toContain('Components: minimal score from baseline')
})
