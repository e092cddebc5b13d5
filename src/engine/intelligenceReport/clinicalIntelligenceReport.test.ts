// @vitest-environment node
import { expect, test } from 'vitest'
import {
  allBut,
  answerFor,
  codes,
  diagnosis,
  engine,
  FORM_SIGNS,
} from '../intelligence/testingEngine'
import type { ReportedAnswer } from '../reportTexts/reportedAnswer'
import type { ClinicalIntelligenceContext } from './types'

/**
 * Taken off the engine as a bare function, so these tests also need buildClinicalReport to work
 * without `this`.
 */
const report = engine.buildClinicalReport

/**
 * Builds a whole new report on each call and picks one section by its id. The result is undefined
 * when the report has no such section, hence the `?.` in the tests. The joined `text` lets a
 * pattern reach across several bullets.
 */
function sectionOf(id: string, answer?: ReportedAnswer, context?: ClinicalIntelligenceContext) {
  const section = report(answer, context).sections.find(candidate => candidate.id === id)
  return section && { ...section, text: section.bullets.join('\n') }
}

/**
 * The ids come in report order, so comparing them checks both which sections were written and
 * their sequence.
 */
const sectionIds = (answer?: ReportedAnswer, context?: ClinicalIntelligenceContext) =>
  report(answer, context).sections.map(({ id }) => id)

// The country is `CD` in the answer but `cd` in the context. The travel line keeps the officer's
// spelling and still finds the endemic diseases, so the lookup must not depend on case.
test('writes up a bleeding traveller from an Ebola area from the summary to the last line', () => {
  const present = 'fever headache muscle_pain vomiting bleeding'
  const answer = answerFor(present, { exposures: 'contact_dead_body', visited: 'CD' })
  const written = report(answer, {
    poe_code: 'KV-AIR-1',
    district_code: 'KV-D3',
    officer_name: 'A. Moyo',
    present_symptoms: codes(present),
    visited_countries: ['cd', { country_code: 'FR', travel_role: 'TRANSIT' }],
    exposures_yes: ['Contact with a dead body'],
  })
  // The thirteen digits are the clock in milliseconds, and the five characters after them come
  // from randomCharacters.
  expect(written.report_id).toMatch(/^RPT-\d{13}-[0-9A-Z]{5}$/)
  expect(written.summary).toEqual({
    headline: 'Ebola Virus Disease (EVD) [very_high confidence, score 100/100]',
    top_diagnosis: 'ebola_virus_disease',
    confidence: 'very_high',
    ihr_required: true,
    routing: 'NATIONAL',
    alert_level: 'CRITICAL',
    action_required: 'IMMEDIATE ISOLATION',
  })
  // Eleven section writers give thirteen sections here, because the one for diseases returns a
  // section for each of three ranked rows.
  expect(written.sections.map(({ id, level }) => `${id}: ${level}`)).toEqual([
    'executive_summary: critical',
    'ihr_notification: critical',
    'triage_overrides: critical',
    'syndrome_classification: critical',
    'disease_1: critical',
    'disease_2: medium',
    'disease_3: low',
    'vital_signs: high',
    'travel_analysis: high',
    'exposure_profile: medium',
    'recommended_actions: critical',
    'data_quality: high',
    'algorithm_transparency: info',
  ])
  // The checks on the head start at index 1. The last element is empty because the text ends with
  // a line break.
  const lines = written.plain_text.split('\n')
  expect(lines.slice(1, 6)).toEqual([
    'WHO POE DISEASE INTELLIGENCE REPORT',
    `Generated: ${written.generated_at}`,
    'POE: KV-AIR-1, KV-D3 | Officer: A. Moyo',
    '═'.repeat(72),
    '',
  ])
  expect(lines.slice(-3)).toEqual(['END OF REPORT', '═'.repeat(72), ''])
  expect(lines).toContain('  • FR (TRANSIT)')
  expect(written.plain_text).toContain('\n  • cd (VISITED) → Endemic diseases: Polio')
  // Catches an optional value that slipped into a template string without a default.
  expect(written.plain_text).not.toMatch(/undefined|null|NaN|\[object/)
})

// The first two cases leave out the answer or fill it with nulls. An empty `poe_code` must fall
// back to the same wording as a missing one. JSON.parse returns `any`, which lets the text "true"
// past the type of `is_non_case`.
test.each([
  ['no arguments', undefined, undefined],
  ['nulls', { top_diagnoses: null, ihr_risk: null }, { visited_countries: null, poe_code: '' }],
  // Only a true says that the traveller is no case.
  ['a verdict as text', JSON.parse('{ "is_non_case": "true" }'), {}],
])('is complete for a case without facts: %s', (_, answer, context) => {
  // Only four sections remain: writers with nothing to tell return nothing, and the report must
  // not show empty headings for them.
  const written = report(answer, context)
  expect(written).toMatchObject({ alert_level: 'LOW', summary: { headline: 'Insufficient data' } })
  expect(written.plain_text).toContain('\nPOE: Point of Entry | Officer: N/A\n')
  expect(written.sections.map(({ id }) => id)).toEqual([
    'executive_summary',
    'syndrome_classification',
    'data_quality',
    'algorithm_transparency',
  ])
})

// The answer still carries a cholera row, yet no disease section may appear, since diseaseAnalyses
// returns nothing for a non-case. The second override id has no description and must get the
// general sentence instead of being dropped.
test('tells of a non-case only what was found', () => {
  const answer: ReportedAnswer = {
    is_non_case: true,
    top_diagnoses: [diagnosis('cholera', 30)],
    overrides_fired: ['override_rabies_pathognomonic', 'override_new'],
    clinical_validation: { vital_alerts: { bp: { level: 'HIGH', msg: 'Low.' } } },
  }
  expect(sectionIds(answer)).toEqual([
    'executive_summary',
    'triage_overrides',
    'vital_signs',
    'data_quality',
    'algorithm_transparency',
  ])
  expect(sectionOf('triage_overrides', answer)?.bullets).toEqual([
    expect.stringMatching(/^RABIES — .+\nTrigger: .+\nClinical basis: .+\nAuthority: .+$/),
    'override_new: Override rule fired — see engine documentation for details.',
  ])
})

// Each row holds the findings, the action expected in the summary and a text expected in the first
// section. All three keep the alert level NON_CASE; only the action changes, so a finding without
// symptoms must not be lost behind the release.
test.each([
  ['is well', {}, 'Standard release — document', 'Standard precautionary release'],
  [
    'is short of oxygen',
    { vitals: { temperature_c: 36.8, oxygen_saturation: 82 } },
    'Emergency medical assessment before release',
    'Emergency medical assessment',
  ],
  [
    'is suspected by the officer',
    { options: { officer_declared_suspicion: 'ebola_virus_disease' } },
    'Clinical assessment before release',
    'The officer suspects Ebola Virus Disease (EVD)',
  ],
])('releases a traveller without symptoms only who %s', (_, findings, action, text) => {
  // The empty string stands for no signs at all, because `codes` filters out the blank that
  // splitting leaves.
  const { summary, sections } = report(answerFor('', findings))
  expect(summary).toMatchObject({ alert_level: 'NON_CASE', action_required: action })
  expect(sections[0]?.body).toContain(text)
})

// The syndrome is filled in on purpose: ANALYSIS_ERROR must keep it out of the report, as a
// classification from a failed run would look like a result.
test('a failed analysis does not read like a lack of findings', () => {
  const failed: ReportedAnswer = {
    global_flags: ['ANALYSIS_ERROR'],
    syndrome: { syndrome: 'OTHER', confidence: 'LOW' },
  }
  const { summary, sections } = report(failed)
  expect(summary.headline).toContain('analysis failed')
  expect(sections[0]?.body).toBe(summary.headline)
  expect(sectionIds(failed)).not.toContain('syndrome_classification')
})

// Both answers come from the same signs and exposure and differ only in `options`, so the sentence
// about the officer can come only from the declaration.
test('a disease that the officer declared is told from one that the engine found', () => {
  const findings = { exposures: 'contact_with_rash_case' }
  const present = 'fever rash_maculopapular joint_pain'
  const options = { officer_declared_suspicion: 'rubella', officer_override: true }
  const declared = sectionOf('executive_summary', answerFor(present, { ...findings, options }))
  expect(declared?.body).toContain('PRIMARY SUSPECTED DIAGNOSIS: RUBELLA')
  expect(declared?.body).toContain('The officer declared Rubella.')
  expect(sectionOf('executive_summary', answerFor(present, findings))?.body).not.toContain(
    'The officer',
  )
})

// No vitals are passed, so the critical level has to come from the sign itself.
test('seizures alone ask for emergency triage', () => {
  expect(sectionOf('vital_signs', answerFor('seizures'))).toMatchObject({
    level: 'critical',
    text: expect.stringContaining('EMERGENCY TRIAGE REQUIRED'),
  })
})

// The flags are handed over with cholera first and isolation second, so the expected order cannot
// simply be the order of the input. Notification comes before the cholera protocol, and laboratory
// tests close the list.
test('puts isolation first, then the actions of the disease, of the flags and the tests', () => {
  const row = diagnosis('cholera', 50, {
    immediate_actions: ['Act.'],
    recommended_tests: ['Stool'],
  })
  const section = sectionOf('recommended_actions', {
    top_diagnoses: [row],
    global_flags: [
      'CHOLERA_PROTOCOL_ACTIVATED',
      'NEEDS_IMMEDIATE_ISOLATION',
      'NEEDS_IHR_NOTIFICATION',
    ],
  })
  expect(section?.bullets).toEqual([
    expect.stringMatching(/^IMMEDIATE ISOLATION/),
    'Act.',
    expect.stringMatching(/^NOTIFY IHR/),
    expect.stringMatching(/^CHOLERA PROTOCOL/),
    expect.stringMatching(/^DOCUMENT ALL/),
    'LAB: Stool',
  ])
})

// The figures rest on a total of 83 symptoms: 24 assessed leave 59 unknown, and 24 / 83 gives 29%.
// One more gives 30%, which lifts the grade and lowers the level to info. With 90 assessed the
// unknown count stops at 0 instead of going negative, while the percentage runs on to 108.
test.each([
  [24, 'high', '~59', 'LOW DATA COMPLETENESS: Only ~29%'],
  [25, 'info', '~58', 'MODERATE DATA: ~30%'],
  [50, 'info', '~33', 'GOOD DATA COVERAGE: ~60%'],
  [90, 'info', '~0', 'GOOD DATA COVERAGE: ~108%'],
])('grades %i assessed symptoms', (assessed, level, unknown, grade) => {
  const input_summary = { symptoms_count: 5, absent_count: assessed - 5 }
  const section = sectionOf('data_quality', { input_summary })
  expect(section?.level).toBe(level)
  expect(section?.text).toContain(`UNKNOWN: ${unknown} (`)
  expect(section?.text).toContain(`\n\n${grade}`)
})

// A stop with an empty code and one of a single blank both count as no stop, so the travel line
// must read as if the list were empty.
test('counts the denied symptoms of a healthy traveller, but no stop without a country', () => {
  const absent = 'fever cough'
  const section = sectionOf('data_quality', answerFor('', { absent }), {
    absent_symptoms: codes(absent),
    visited_countries: [{ country_code: '' }, ' '],
  })
  expect(section?.text).toContain('Symptoms confirmed ABSENT: 2')
  expect(section?.text).toContain('Travel history recorded: None recorded')
})

// The form has 38 signs, so all but fever makes 37 denied ones. They all stay in the count,
// although some of them are not held against malaria.
test('tells which denied symptoms were not held against malaria, and narrates no penalty for them', () => {
  const absent = allBut('fever', FORM_SIGNS)
  const context = { present_symptoms: ['fever'], absent_symptoms: codes(absent) }
  const answer = answerFor('fever', { absent, visited: 'NG' })
  expect(sectionOf('data_quality', answer, context)?.text).toMatch(
    /Symptoms confirmed ABSENT: 37\n {2}NOT COUNTED against Malaria \(Uncomplicated\).*: high fever, chills, /,
  )
  // The disease section must use the same reduced list of denied signs. Otherwise it would explain
  // penalties that the data quality section says were not applied.
  const malaria = sectionOf('disease_1', answer, context)
  expect(malaria?.title).toContain('MALARIA')
  expect(malaria?.text).not.toMatch(/PENALTIES|EXCLUSION/)
  expect(engine.generateClinicalReport(answer).printable_text).toContain(
    'NOT COUNTED against Malaria',
  )
})
