// @vitest-environment node
import { expect, test } from 'vitest'
import type { ScoredDiseaseRecord } from '../../diseaseRecord'
import { diagnosis, engine } from '../../intelligence/testingEngine'
import type { ReportedAnswer } from '../../reportTexts/reportedAnswer'
import { describeConfidenceBand } from './confidenceBand'
import { narrateExposureEvidence } from './exposureEvidence'
import { narrateGates } from './gates'
import { narrateIncubation } from './incubation'
import { narrateSymptomEvidence } from './symptomEvidence'

/** A disease of the catalogue with knowledge of its own. */
function disease(knowledge: Partial<ScoredDiseaseRecord>): ScoredDiseaseRecord {
  // Real catalogue data fills the fields that a test does not set. The fixed name and country keep
  // the expected texts independent of the catalogue, and `knowledge` is spread last so that it
  // wins.
  const record = engine.diseases.find(({ id }) => id === 'cholera')
  // Besides catching a missing record, the check on `category` narrows the type to a scored
  // disease.
  if (record?.category !== 'disease') throw new Error('The catalogue has no cholera.')
  return { ...record, name: 'Cholera', endemic_countries: ['CD'], ...knowledge }
}

/**
 * Builds the report without a context, so only what the rows carry and the catalogue can appear in
 * these sections.
 */
const analyses = (...top_diagnoses: NonNullable<ReportedAnswer['top_diagnoses']>) =>
  engine.buildClinicalReport({ top_diagnoses }).sections.filter(({ id }) => /^disease_/.test(id))

test('heads each disease with rank, score and band, and compares the first two', () => {
  const [first, second] = analyses(
    diagnosis('cholera', 72, { confidence_band: 'very_high', matched_hallmarks: ['vomiting'] }),
    diagnosis('rabies', 52, { confidence_band: 'minimal' }),
  )
  expect(first).toMatchObject({
    title: '#1 RANK 1: CHOLERA [Score: 72/100, VERY_HIGH]',
    level: 'critical',
  })
  // The comparison closes the bullets of the first disease, and its margin is 72 - 52 = 20.
  expect(first?.bullets.slice(-3)).toEqual([
    'WHY #1 OVER #2 (Rabies, score=52):',
    expect.stringContaining('  Score margin: +20 pts. This is a substantial margin'),
    '  Primary discriminating factors: vomiting',
  ])
  expect(second?.level).toBe('low')
  expect(second?.bullets.join()).not.toContain('WHY #1')
})

// Cholera stands second in the list, so its section is `disease_2` even though nothing is written
// for the first row. The comparison belongs to rank 1 and disappears with it.
test('an illness without a record uses up its rank', () => {
  const ids = ['acute_febrile_illness', 'cholera', 'cluster_of_deaths']
  const sections = analyses(...ids.map(id => diagnosis(id, 22)))
  expect(sections.map(({ id }) => id)).toEqual(['disease_2', 'disease_3'])
  expect(sections.flatMap(({ bullets }) => bullets).join()).not.toMatch(/WHY #1|undefined|NaN/)
})

// `constructor` would find an inherited function if the texts were looked up in a plain object.
test.each([undefined, 'unheard_of', 'constructor'])('the band %s gets the plain sentence', band => {
  expect(describeConfidenceBand(band, null)).toBe('Score within normal parameters.')
})

test('a fatality rate of 30% presses for haste', () => {
  expect(describeConfidenceBand('low', 30)).toContain(' NOTE: This disease carries')
  expect(describeConfidenceBand('low', 29)).not.toContain('NOTE')
})

// The sign of the score picks the wording: +12 explains a pass and -18 a failure. A pass with no
// required signs gets a general sentence.
test.each([
  [12, [], 'GATE PASSED (+12 pts): Minimum clinical criteria satisfied. The gate pass bonus'],
  [12, ['fever'], 'GATE PASSED (+12 pts): Required symptoms met: fever The gate pass bonus'],
  [-18, ['fever', 'stiff_neck'], 'requires at least one of: fever, stiff neck. Scoring'],
])('explains a gate score of %i with %o required', (score, required_any, text) => {
  const record = disease({ gates: { required_any, hard_fail_if_absent: [] } })
  expect(narrateGates(record, ['fever'], [], score)).toEqual([expect.stringContaining(text)])
  // A gate score of 0 changed nothing, so nothing is told.
  expect(narrateGates(record, ['fever'], [], 0)).toEqual([])
})

// Fever is on the same list but was not denied, only left unassessed, so the text may name the
// stiff neck alone.
test('an absent sign that the disease cannot lack excludes it', () => {
  const gates = { required_any: [], hard_fail_if_absent: ['stiff_neck', 'fever'] }
  expect(narrateGates(disease({ gates }), [], ['stiff_neck'], -60)).toEqual([
    expect.stringMatching(/^HARD GATE EXCLUSION: The hallmark symptom "stiff neck" was/),
  ])
})

test('weighs the symptoms for and against a disease, heaviest first', () => {
  const record = disease({
    hallmarks: ['vomiting', 'fever'],
    symptom_weights: { cough: 9, vomiting: 30, fever: 14 },
    negative_weights: { coryza: -4, rash: -8 },
    absent_hallmark_penalties: { muscle_cramps: -20 },
  })
  // The order is mixed on purpose: vomiting at 30 must overtake cough at 9, and rash at -8 must
  // overtake coryza at -4. Fever has a weight too but is not present, so it earns no line.
  // Jaundice is denied but means nothing to this disease.
  const present = ['cough', 'coryza', 'vomiting', 'rash']
  const lines = narrateSymptomEvidence(record, present, ['fever', 'muscle_cramps', 'jaundice'])
  // Keeps each line up to its first colon. An empty line has none, so the index is -1 and the
  // slice stays empty. Fever, a hallmark without a penalty of its own, is shown with -12. This
  // last part is not sorted by weight, as -12 stands before -20.
  expect(lines.map(line => line.slice(0, line.indexOf(':') + 1))).toEqual([
    'POSITIVE SYMPTOM CONTRIBUTIONS:',
    '  • VOMITING [HALLMARK, +30 pts]:',
    '  • COUGH [+9 pts]:',
    '',
    'CONTRADICTION PENALTIES (symptoms arguing AGAINST this diagnosis):',
    '  • RASH [-8 pts]:',
    '  • CORYZA [-4 pts]:',
    '',
    'ABSENT HALLMARK PENALTIES (expected key symptoms confirmed absent):',
    '  • FEVER ABSENT [-12 pts]:',
    '  • MUSCLE CRAMPS ABSENT [-20 pts]:',
  ])
  expect(lines[1]).toContain('Near-pathognomonic for Cholera')
})

test('names the exposures that speak for a disease, or would', () => {
  const exposure_weights = { unsafe_water: 8, contact_dead_body: 20, tick_bite: 2, flood: 12 }
  const record = disease({ exposure_weights, outbreak_bonus: 0 })
  // `tick` must not match `tick_bite`: codes are compared whole.
  expect(narrateExposureEvidence(record, ['tick', 'contact_dead_body'], [], [])).toEqual([
    'EXPOSURE SIGNALS ACTIVATED FOR THIS DISEASE:',
    expect.stringMatching(/^ {2}• CONTACT DEAD BODY \[\+20 pts\]: Direct contact with deceased/),
  ])
  const visited = [
    { code: 'cd', role: 'VISITED' },
    { code: 'FR', role: 'TRANSIT' },
  ]
  // Without a match the text suggests exposures to ask about by falling weight, and `tick_bite`
  // with its 2 points is left out. An `outbreak_bonus` of 0 is told as +15. Only `cd` is named,
  // since FR is not an endemic country of this record.
  expect(narrateExposureEvidence(record, [], ['cholera'], visited)).toEqual([
    'No matching exposure signals were confirmed for this disease.',
    expect.stringMatching(/: contact dead body \(\+20\), flood \(\+12\), unsafe water \(\+8\)$/),
    '',
    'GEOGRAPHIC ENDEMIC CONTEXT BONUS [+15 pts]:',
    expect.stringContaining('historically active: cd. '),
  ])
})

// The word "days" is added to a bare range such as 4-10 but not to "4 weeks", which has its own
// unit. An empty text falls back to the range.
test.each([
  [{ min: 2, max: 21, typical: '4-10' }, '2–21 days (typical: 4-10 days). '],
  [{ min: 28, max: 70, typical: '4 weeks' }, '28–70 days (typical: 4 weeks). '],
  [{ min: 1, max: 4, typical: '' }, '1–4 days (typical: 1–4 days). '],
])('tells the incubation %o', (incubation_days, text) => {
  expect(narrateIncubation(disease({ incubation_days }), [])).toEqual([
    'INCUBATION WINDOW COMPATIBILITY:',
    `  Cholera has an incubation period of ${text}`,
  ])
})

test('tells no incubation that begins at 0', () => {
  const incubation_days = { min: 0, max: 5, typical: '2' }
  expect(narrateIncubation(disease({ incubation_days }), [])).toEqual([])
})
