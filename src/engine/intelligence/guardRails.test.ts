// @vitest-environment node
import { expect, test, vi } from 'vitest'
import type { EnhancedScoreResult, ScoredDiagnosis } from '../scorer/types'
import { answerWithFloorCases } from './floorDiagnoses'
import { applyExecutiveGuardRails } from './guardRails'
import { answerFor, codes, diagnosis, engine } from './testingEngine'

/** What the guard rails make of an inner answer that ranks these diseases. */
function guard(present: string, rows: ScoredDiagnosis[], inner: Partial<EnhancedScoreResult> = {}) {
  // The floor answer supplies the many required fields. Its flag is cleared, so a
  // FLOOR_CASE_APPLIED seen in a result was set by the guard rails. The inner overrides come last
  // and win.
  const answer = {
    ...answerWithFloorCases([]),
    global_flags: [],
    top_diagnoses: rows,
    all_reportable: rows.filter(row => row.final_score >= 25),
    ...inner,
  }
  // The inner scorer ignores its arguments and hands back the prepared answer, so the tests see
  // the guard rails' work apart from real scoring.
  return applyExecutiveGuardRails(engine, () => answer)(codes(present))
}

/**
 * Joins id and score into one string, so a single comparison covers which rows remain, their order
 * and their points.
 */
const ranking = ({ top_diagnoses }: EnhancedScoreResult) =>
  top_diagnoses.map(row => `${row.disease_id} ${row.final_score}`)

/**
 * These are functions, not shared constants, so that a score lowered in one case cannot carry over
 * into the next.
 */
const ebola = () => diagnosis('ebola_virus_disease', 60)
const marburg = () => diagnosis('marburg_virus_disease', 55)
const dengue = () => diagnosis('dengue', 50)
const measles = () => diagnosis('measles', 45)
const malaria = () => diagnosis('malaria_uncomplicated', 45)
const typhoid = () => diagnosis('typhoid_fever', 30)

// At most three rows are shown, and a row that outscores the one above it is lowered to one point
// less: 30, 45, 45 becomes 30, 29, 28. With measles moved ahead at 45, malaria falls from 50 to
// 44, while typhoid at 30 already fits. Scores are thus bent to the order and not the order to the
// scores, which is how cholera at 19 can stay above dengue, cut from 50 to 18.
test.each<[string, string, ScoredDiagnosis[], string[]]>([
  ['no haemorrhagic fever without bleeding', 'fever headache', [ebola(), dengue()], ['dengue 50']],
  [
    'one place for all acute haemorrhagic fevers',
    'fever headache bleeding_gums_or_nose',
    [ebola(), marburg(), dengue(), malaria(), typhoid()],
    ['ebola_virus_disease 60', 'dengue 50', 'malaria_uncomplicated 45'],
  ],
  [
    'skin diseases first for a rash, their scores above the others',
    'fever headache rash_maculopapular',
    [diagnosis('malaria_uncomplicated', 50), measles(), typhoid()],
    ['measles 45', 'malaria_uncomplicated 44', 'typhoid_fever 30'],
  ],
  [
    'all diseases for a rash that no skin disease explains',
    'fever headache rash_maculopapular',
    [malaria(), typhoid()],
    ['malaria_uncomplicated 45', 'typhoid_fever 30'],
  ],
  [
    'all diseases for a rash in a confused traveller',
    'fever headache rash_maculopapular altered_consciousness',
    [diagnosis('malaria_severe', 50), measles()],
    ['malaria_severe 50', 'measles 45'],
  ],
  [
    'all diseases for a rash with bleeding',
    'fever headache rash_vesicular_pustular bleeding',
    [dengue(), typhoid()],
    ['dengue 50', 'typhoid_fever 30'],
  ],
  [
    'scores that fall from row to row',
    'fever headache cough',
    [diagnosis('dengue', 30), malaria(), measles()],
    ['dengue 30', 'malaria_uncomplicated 29', 'measles 28'],
  ],
  [
    'a top row that a cap holds down before the diseases below it',
    'diarrhea vomiting',
    [diagnosis('foodborne_illness', 40), diagnosis('cholera', 19), dengue(), measles()],
    ['foodborne_illness 40', 'cholera 19', 'dengue 18'],
  ],
  [
    'an unnamed illness when nothing is left',
    'fever cough',
    [ebola()],
    ['upper_respiratory_tract_infection 22'],
  ],
  [
    'no death of a traveller who is alive',
    'fever headache altered_consciousness',
    [diagnosis('perinatal_death', 40), typhoid()],
    ['typhoid_fever 30'],
  ],
])('shows %s', (_what, present, rows, expected) => {
  expect(ranking(guard(present, rows))).toEqual(expected)
})

test('a red flag keeps its disease in sight, whatever else is found', () => {
  // Polio's 19 points put it fourth, outside the three places. The fired override has to lift it
  // over typhoid's 30.
  const rows = [dengue(), malaria(), typhoid(), diagnosis('polio', 19)]
  const paralysis: Partial<EnhancedScoreResult> = {
    overrides_fired: ['override_acute_flaccid_paralysis'],
    global_flags: ['AFP_SURVEILLANCE_ACTIVATED'],
  }
  const answer = guard('fever headache paralysis_acute_flaccid', rows, paralysis)
  expect(ranking(answer)).toEqual(['dengue 50', 'malaria_uncomplicated 45', 'polio 19'])
  expect(answer.global_flags).toEqual(['AFP_SURVEILLANCE_ACTIVATED'])
})

// Malaria starts in fourth place each time. In the first case it displaces dengue, since plague is
// graver despite its 19 points. In the second, polio goes because the traveller has no paralysis,
// so dengue can stay. In the third, dengue leads and the other two are graver, so malaria stays
// out.
test.each<[string, ScoredDiagnosis[], string[]]>([
  [
    'takes the place of a disease that is no graver, wherever it stands',
    [diagnosis('sari', 70), dengue(), diagnosis('pneumonic_plague', 19), malaria()],
    ['sari 70', 'malaria_uncomplicated 45', 'pneumonic_plague 19'],
  ],
  [
    'takes that of a disease without its required sign first',
    [diagnosis('sari', 70), diagnosis('polio', 55), dengue(), malaria()],
    ['sari 70', 'dengue 50', 'malaria_uncomplicated 45'],
  ],
  [
    'takes neither the lead nor the place of a graver disease',
    [dengue(), diagnosis('pneumonic_plague', 48), diagnosis('sars', 19), malaria()],
    ['dengue 50', 'pneumonic_plague 48', 'sars 19'],
  ],
])('malaria that must be tested for %s', (_what, rows, expected) => {
  // The outbreak context naming malaria is what sets these cases apart from a plain ranking.
  const endemic = { outbreak_context_used: ['malaria_uncomplicated'] }
  expect(ranking(guard('fever headache cough', rows, endemic))).toEqual(expected)
})

// One row at a time is ranked under the same three flags. Cholera keeps all of them, typhoid loses
// the cholera protocol, and trichuriasis loses the IHR notice as well. INSUFFICIENT_DATA stays
// throughout, as it hangs on no disease.
test('flags stay only with a disease that justifies them', () => {
  const global_flags: EnhancedScoreResult['global_flags'] = [
    'CHOLERA_PROTOCOL_ACTIVATED',
    'NEEDS_IHR_NOTIFICATION',
    'INSUFFICIENT_DATA',
  ]
  const flagsWith = (row: ScoredDiagnosis) =>
    guard('diarrhea', [row], { global_flags }).global_flags
  expect(flagsWith(diagnosis('cholera', 54))).toEqual(global_flags)
  expect(flagsWith(diagnosis('typhoid_fever', 54))).toEqual([
    'NEEDS_IHR_NOTIFICATION',
    'INSUFFICIENT_DATA',
  ])
  expect(flagsWith(diagnosis('trichuriasis', 54))).toEqual(['INSUFFICIENT_DATA'])
})

test('the floor row and its flag come only when no row remains', () => {
  // Ebola is taken out for want of bleeding, which leaves no row. In the next line malaria is no
  // skin disease, yet it stays for lack of a better one, so no floor is needed.
  expect(guard('fever', [ebola()]).global_flags).toEqual(['FLOOR_CASE_APPLIED'])
  expect(guard('fever rash_maculopapular', [malaria()]).global_flags).toEqual([])
})

test('an ill traveller is scored even if no disease matches, a healthy one is not', () => {
  const ill = answerFor('coryza')
  expect(ill).toMatchObject({
    is_non_case: false,
    non_case: { isNonCase: false },
    calibration_version: '3.2.0',
    executive_guard_rails: { vhf_gate_open: false, skin_only_pool: false },
  })
  // Which diseases appear is left open, because this case runs through the real catalogue; what
  // matters is that the list is not empty.
  expect(ill.top_diagnoses).not.toEqual([])
  expect(ill.global_flags).not.toContain('NO_CURRENT_MATCH')

  // Without any sign, temperature alone decides: 37.5 makes the traveller ill, and 36.8 leaves a
  // non-case with an empty ranking and no floor rows.
  expect(answerFor('', { vitals: { temperature_c: 37.5 } })).toMatchObject({
    is_non_case: false,
    non_case: { isNonCase: false },
  })
  expect(answerFor('', { vitals: { temperature_c: 36.8 } })).toMatchObject({
    is_non_case: true,
    top_diagnoses: [],
    global_flags: ['NON_CASE_VERDICT'],
  })
})

test('an ill traveller gets an answer when scoring fails', () => {
  // Silences the log and counts it at once; the last line of the test needs the failure to be
  // reported exactly once.
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {})
  const broken = {
    ...engine,
    scoreDiseases: () => {
      throw new Error('no table')
    },
  }
  // A non-case verdict for a traveller with diarrhoea forces a new scoring through the engine, and
  // there the error is thrown.
  const nonCase = { ...answerWithFloorCases([]), is_non_case: true, calibration_version: '3.2.0' }
  const answer = applyExecutiveGuardRails(broken, () => nonCase)(['diarrhea'])
  // The inner answer was built from no signs and led with the febrile illness. Gastroenteritis in
  // front proves that the floor rows were rebuilt from the diarrhoea.
  expect(ranking(answer)).toEqual(['acute_gastroenteritis 22', 'acute_febrile_illness 18'])
  // The floor answer sets no calibration version of its own, so this one must have been carried
  // over from the inner answer.
  expect(answer).toMatchObject({
    global_flags: ['FLOOR_CASE_APPLIED'],
    calibration_version: '3.2.0',
    suggested_risk_level: 'LOW',
  })
  expect(debug).toHaveBeenCalledOnce()
})
