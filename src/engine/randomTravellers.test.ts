// @vitest-environment node
import { expect, test } from 'vitest'
import { randomFrom } from '@/records/testingRandom'
import {
  answerForRecorded,
  codes,
  engine,
  FORM_SIGNS,
  type Recorded,
  shownIds,
} from './intelligence/testingEngine'
import type { EnhancedScoreResult } from './scorer/types'

/** Another seed sends other travellers: `SEED=7 npx vitest run randomTravellers`. */
const SEED = Number(process.env.SEED ?? 1)
const TRAVELLERS = 4000

/** Dysentery stands on no form, but it opens the scorer's bleeding gate and not the guard rails'. */
const SIGNS = [...FORM_SIGNS.filter(sign => !sign.endsWith('fever')), 'bloody_diarrhea']
const COUNTRIES = codes('CD NG KE QV MG IN TH BR CN TR US FR')
/**
 * Fever comes from these readings, since the signs named as fever are left out above. They lie on
 * both sides of the 37.5 limit used below: 37 is not febrile, 37.6 is.
 */
const TEMPERATURES = [36.6, 37, 37.6, 38.4, 38.8, 39.5, 40.6]
const QUESTIONS = globalThis.EXPOSURES?.getAll().map(({ code }) => code) ?? []

/**
 * One generator feeds all draws in turn. An added or reordered draw therefore changes the
 * travellers that follow, even with the same seed.
 */
const random = randomFrom(SEED)
const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]
/**
 * Draws between none and `most` items: for 5 the factor is 6, which rounds down to 0 to 5. Repeats
 * collapse in the set, so fewer may remain.
 */
const upTo = (most: number, items: readonly string[]) => {
  const drawn = Array.from({ length: Math.floor(random() * (most + 1)) }, () => oneOf(items))
  return [...new Set(drawn)].join(' ')
}

interface Traveller extends Recorded {
  signs: string
}

/**
 * Computed once while the module loads and shared by all the tests below, so a condition must not
 * alter an answer or a traveller.
 */
const cases = Array.from({ length: TRAVELLERS }, () => {
  const traveller: Traveller = {
    signs: upTo(5, SIGNS),
    celsius: oneOf(TEMPERATURES),
    answers: upTo(2, QUESTIONS),
    visited: upTo(2, COUNTRIES),
    isFullyExamined: random() < 0.3,
  }
  return { traveller, answer: answerForRecorded(traveller.signs, traveller) }
})

type Condition = (answer: EnhancedScoreResult, traveller: Traveller) => boolean

/**
 * A traveller without a reading counts as 0 degrees and so as not febrile.
 */
const isFebrile: Condition = (_, { celsius = 0 }) => celsius >= 37.5
const fired =
  (...rules: string[]): Condition =>
  ({ ihr_risk }) =>
    rules.some(rule => ihr_risk.triggered_rules.includes(rule))
const showsOneOf =
  (diseases: readonly string[]): Condition =>
  answer =>
    shownIds(answer).some(id => diseases.includes(id))

// Each row is a rule of the form "if given, then": travellers who do not meet the first condition
// say nothing about the second.
test.each<[string, given: Condition, then: Condition]>([
  [
    'an alert for an international emergency shows its disease',
    fired('IDSR_PHEIC_TOP3'),
    showsOneOf(engine.IDSR_PHEIC_DISEASES),
  ],
  [
    'an alert for a haemorrhagic fever shows one',
    fired('IDSR_AHF_HIGH', 'IDSR_AHF_POSSIBLE', 'IDSR_HEMORRHAGE_EMERGENCY'),
    showsOneOf(engine.engine.formula.calibration.vhf_core),
  ],
  [
    'the floor flag comes only with the floor row, and that only alone',
    () => true,
    ({ global_flags, top_diagnoses }) =>
      global_flags.includes('FLOOR_CASE_APPLIED')
        ? top_diagnoses.length === 1 && top_diagnoses.every(row => row._is_floor_case)
        : top_diagnoses.every(row => !row._is_floor_case),
  ],
  [
    'a febrile traveller is never a non-case',
    isFebrile,
    ({ is_non_case, non_case, top_diagnoses }) =>
      !is_non_case && !non_case.isNonCase && top_diagnoses.length > 0,
  ],
  [
    'fever with bleeding or pustules is a high risk at least',
    (answer, traveller) =>
      isFebrile(answer, traveller) && /bleeding|purpuric|pustular/.test(traveller.signs),
    ({ suggested_risk_level }) => ['HIGH', 'CRITICAL'].includes(suggested_risk_level),
  ],
  [
    'a probable first disease is a medium risk at least',
    ({ top_diagnoses: [first] }) => (first?.final_score ?? 0) >= 35,
    ({ suggested_risk_level }) => suggested_risk_level !== 'LOW',
  ],
  [
    'fever after contact calls for isolation',
    fired('FEVER_AFTER_CONTACT'),
    ({ global_flags }) => global_flags.includes('NEEDS_IMMEDIATE_ISOLATION'),
  ],
  [
    'at most three diseases are shown, each once',
    () => true,
    answer =>
      shownIds(answer).length <= 3 && new Set(shownIds(answer)).size === shownIds(answer).length,
  ],
])(`%s (seed ${SEED})`, (_what, given, then) => {
  const concerned = cases.filter(({ answer, traveller }) => given(answer, traveller))
  const failing = concerned.filter(({ answer, traveller }) => !then(answer, traveller))
  // Guards against a rule that passes because hardly anyone met its condition.
  expect(concerned.length).toBeGreaterThan(20)
  // Three examples keep the message short, yet a single failure is enough to fail the test. The
  // travellers are printed instead of the answers, so that a case can be rebuilt.
  expect(failing.slice(0, 3).map(({ traveller }) => traveller)).toEqual([])
})
