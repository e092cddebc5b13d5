// @vitest-environment node
import { expect, test } from 'vitest'
import { answerFor, codes, diagnosis, engine } from '../intelligence/testingEngine'
import { sectionOf } from './testingReport'

const report = engine.generateClinicalReport

// The scores sit in pairs on both sides of each limit (19 and 20, 39 and 40, 59 and 60), so a
// comparison that slips from "at least" to "more than" fails here.
test.each([
  [19, 'LOW_PROBABILITY', '#1565C0', 'low'],
  [20, 'MODERATE_CONCERN', '#F57F17', 'moderate'],
  [39, 'MODERATE_CONCERN', '#F57F17', 'moderate'],
  [40, 'HIGH_PROBABILITY', '#E65100', 'high'],
  [59, 'HIGH_PROBABILITY', '#E65100', 'high'],
  [60, 'CRITICAL_EMERGENCY', '#B71C1C', 'critical'],
])('a leading score of %i is %s', (score, verdict, risk_color, severity) => {
  const written = report({ top_diagnoses: [diagnosis('cholera', score)] })
  // An array in toMatchObject must match in length too, so the empty objects pin the number of
  // sections at eight while leaving their content open: two of the ten writers return null for
  // this case.
  expect(written).toMatchObject({
    verdict,
    risk_color,
    sections: [{ severity }, {}, {}, {}, {}, {}, {}, {}],
  })
})

test('an emergency protocol makes even a non-case an emergency', () => {
  const written = report({
    is_non_case: true,
    global_flags: ['VHF_PROTOCOL_ACTIVATED'],
    top_diagnoses: [diagnosis('cholera', 30), diagnosis('malaria_severe', 20)],
  })
  // The protocol flag lifts verdict and colour, yet the non-case wording stays. The text message
  // returns early for a non-case, while the summary still names the leading disease because it
  // looks only at the top row.
  expect(written).toMatchObject({
    verdict: 'CRITICAL_EMERGENCY',
    risk_color: '#B71C1C',
    headline: expect.stringContaining('non-case classification'),
    sms_alert: 'POE ALERT: Non-case. No infectious indicators. ',
    summary_brief: expect.stringContaining('Top clinical signal: Cholera (score 30/100'),
  })
  expect(written.sections[0]?.severity).toBe('ok')
  // Number.parseInt stops at the dot, so "2. CLINICAL PRESENTATION ANALYSIS" gives 2. The gaps at
  // 3, 7 and 10 belong to writers that returned null; the remaining sections keep their numbers.
  expect(written.sections.map(({ title }) => Number.parseInt(title, 10))).toEqual([
    1, 2, 4, 5, 6, 8, 9,
  ])
  const flags = ['VHF_PROTOCOL_ACTIVATED', 'BIOTERRORISM_PROTOCOL_ACTIVATED'] as const
  // With both protocols active the bioterrorism colour wins over the red #B71C1C that the VHF flag
  // gave above.
  expect(report({ global_flags: flags }).risk_color).toBe('#4A148C')
})

// Both rows must give the same report, so null has to be treated like undefined. The empty poeCode
// also guards the || in readCaseFacts, since ?? would let the empty string through.
test.each([
  ['no arguments', undefined, undefined],
  [
    'nulls',
    { top_diagnoses: null, ihr_risk: null },
    { vitals: null, travelerGender: null, poeCode: '' },
  ],
])('is complete for a case without facts: %s', (_, answer, input) => {
  const written = report(answer, input)
  // DISTRICT, UNK, Unknown and 0 are the fallbacks for routing, risk level, disease name and
  // score. The notification is empty because no alert is required.
  expect(written).toMatchObject({
    verdict: 'LOW_PROBABILITY',
    summary_brief:
      'Insufficient symptom-disease correlation. Scores below threshold for any reportable disease. Monitor and reassess. No disease reached a reportable threshold. No IHR notification required at this time. Data quality: 0 symptoms assessed, 0 countries documented, 0 risk exposures confirmed.',
    sms_alert: 'POE ALERT: Unknown suspected. Score: 0/100. Risk: UNK. Route: DISTRICT. ',
    ihr_notification_text: '',
  })
  expect(written.sections.map(({ title }) => Number.parseInt(title, 10))).toEqual([
    1, 2, 4, 5, 6, 8, 9,
  ])
  expect(written.sections[0]?.bullets[0]).toBe(
    'Traveller: Unknown gender, age unknown, traveller screened at Unknown POE',
  )
})

test('a failed analysis does not read like a low score', () => {
  // Without the flag, an empty list of diagnoses reads as "Scores below threshold", which would
  // pass off a breakdown as a reassuring result.
  const written = report({ top_diagnoses: [], global_flags: ['ANALYSIS_ERROR'] })
  expect(written.headline).toContain('analysis failed')
  expect(written.sections[0]?.paragraphs[0]).toBe(written.headline)
  expect(written.summary_brief).not.toContain('Scores below threshold')
})

test('a stop without a country is no travel history', () => {
  // A travel role alone does not make a stop: the entry without a country code must vanish from
  // the count, the summary line, the bullets and the data quality score alike.
  const input = { visitedCountries: [{ country_code: '', travel_role: 'VISITED' }] }
  expect(report({}, input).summary_brief).toContain('0 countries documented')
  expect(sectionOf('executive_summary', {}, input)?.text).toContain('(last 21 days): None declared')
  expect(sectionOf('travel_context', {}, input)?.bullets).toEqual([])
  expect(sectionOf('confidence_limitations', {}, input)?.text).toContain('WEAK (0/100)')
})

test('a text message ends at 160 characters', () => {
  // Six characters repeated 40 times make 240, so the name alone exceeds the limit and the cut
  // falls inside it, before score, risk and route.
  const name = 'Fever '.repeat(40)
  const { sms_alert } = report({ top_diagnoses: [diagnosis('dengue', 50, { name })] })
  expect(sms_alert).toBe(`POE ALERT: ${name}`.slice(0, 160))
})

test('a bleeding traveller from an Ebola area is notified, isolated and explained', () => {
  // The same codes feed the engine and the report input, so the analysed symptoms and the reported
  // ones cannot drift apart.
  const present = 'fever headache muscle_pain vomiting bleeding'
  const answer = answerFor(present, { exposures: 'contact_dead_body', visited: 'CD' })
  // CD comes without a role and must read VISITED; FR is not in the table of country names and
  // must appear as its code.
  const written = report(answer, {
    presentSymptoms: codes(present),
    visitedCountries: [{ country_code: 'CD' }, { country_code: 'FR', travel_role: 'TRANSIT' }],
    poeCode: 'KV-AIR-1',
    travelerGender: 'FEMALE',
    travelerAge: 34,
    travelerDirection: 'ENTRY',
  })
  expect(written.verdict).toBe('CRITICAL_EMERGENCY')

  const notification = written.ihr_notification_text.split('\n')
  expect(notification).toHaveLength(10)
  // Index 0 holds the title, so this slice covers the time stamp and the point of entry.
  expect(notification.slice(1, 3)).toEqual([
    `Date/Time: ${written.generated_at}`,
    'Point of Entry: KV-AIR-1',
  ])
  expect(notification[5]).toBe(
    'Epidemiological basis: Travel history — Democratic Republic of Congo, FR',
  )

  const printed = written.printable_text.split('\n')
  expect(printed[2]).toBe(`Generated: ${written.generated_at} | POE: KV-AIR-1`)
  // arrayContaining compares whole lines but ignores their order and any others, so the padding of
  // the score table is checked to the space.
  expect(printed).toEqual(
    expect.arrayContaining([
      'Traveller: Female, 34-year-old, traveller screened at KV-AIR-1 — ENTRY direction',
      'Countries visited (last 21 days): Democratic Republic of Congo (VISITED), FR (TRANSIT)',
      'IHR RISK LEVEL: CRITICAL → Route to NATIONAL',
      'TRIAGE OVERRIDES ACTIVATED: override vhf red flag, override any haemorrhage fever no exposure',
      '  Gate score:              +12  pts  (PASS — required symptoms present)',
      '  IMMEDIATE — FULL PPE AND ISOLATION:',
      '  DISEASE-SPECIFIC POE ACTION (Ebola Virus Disease (EVD)):',
    ]),
  )
  // Catches a missing fact that slipped into a template string as text.
  expect(written.printable_text).not.toMatch(/undefined|null|NaN|\[object/)
})
