// @vitest-environment node
import { expect, test } from 'vitest'
import { pointsFor } from './diseaseRecord'
import {
  allBut,
  answerFor,
  answerForRecorded,
  codes,
  engine,
  FORM_SIGNS,
  type Recorded,
  shownIds,
} from './intelligence/testingEngine'
import type { ScoredDiagnosis } from './scorer/types'

/** Whether the findings that a row names account for all the points that it got for findings. */
function isExplained({ disease_id, score_breakdown, ...row }: ScoredDiagnosis): boolean {
  // Looks the weights up again in the engine's own record, so the score is checked against the
  // data and not against itself.
  const record = engine.diseases.find(({ id }) => id === disease_id)
  // A record without weights passes undefined, which the default turns into an empty table. The
  // sum starts at 0, so a row without findings of one kind must have a score of 0 for it.
  const total = (weights = {}, findings: readonly string[]) =>
    findings.reduce((points, code) => points + pointsFor(weights, code), 0)
  // Equality works both ways: points that no named finding brings fail, and so does a named
  // finding whose points are not in the score. If two matched signs weigh 10 and 8, the symptom
  // score has to be 18. Other parts of the breakdown are not compared.
  return (
    total(record?.symptom_weights, row.matched_symptoms) === score_breakdown.symptom_score &&
    total(record?.exposure_weights, row.matched_exposures) === score_breakdown.exposure_score
  )
}

/**
 * What a row of the first table adds to its signs; an empty object means that neither exposures
 * nor a country are given.
 */
interface Journey {
  /**
   * Codes of the engine in lower case, several of them separated by a blank.
   */
  exposures?: string
  visited?: string
}

const MOSQUITOES = 'mosquito_exposure'

/** Each with the signs that its explanation must name. */
const PICTURES: [disease: string, present: string, Journey, because: string][] = [
  // Five pairs that are hard to tell apart, and the sign that tells them.
  [
    'malaria_uncomplicated',
    'fever chills headache muscle_pain',
    { exposures: MOSQUITOES, visited: 'CD' },
    'fever chills mosquito_exposure',
  ],
  [
    'ebola_virus_disease',
    'fever fatigue headache muscle_pain vomiting diarrhea abdominal_pain bleeding',
    { exposures: 'contact_dead_body funeral_or_burial_exposure', visited: 'CD' },
    'fever bleeding contact_dead_body',
  ],
  [
    'measles',
    'fever cough coryza conjunctivitis rash_maculopapular',
    {},
    'rash_maculopapular conjunctivitis',
  ],
  [
    'rubella',
    'fever rash_maculopapular retroauricular_lymph_nodes joint_pain',
    {},
    'rash_maculopapular retroauricular_lymph_nodes',
  ],
  [
    'cholera',
    'diarrhea vomiting severe_dehydration',
    { exposures: 'unsafe_water' },
    'severe_dehydration unsafe_water',
  ],
  [
    'foodborne_illness',
    'nausea vomiting diarrhea abdominal_pain',
    { exposures: 'contaminated_food_or_water' },
    'vomiting contaminated_food_or_water',
  ],
  [
    'meningococcal_meningitis',
    'fever headache stiff_neck photophobia altered_consciousness',
    { visited: 'NE' },
    'fever stiff_neck',
  ],
  [
    'malaria_severe',
    'fever chills altered_consciousness seizures',
    { exposures: MOSQUITOES, visited: 'CD' },
    'altered_consciousness seizures',
  ],
  ['influenza_seasonal', 'fever chills cough headache muscle_pain', {}, 'fever cough'],
  ['covid_19', 'fever cough fatigue loss_of_taste_smell', {}, 'loss_of_taste_smell'],

  ['meningococcal_meningitis', 'fever stiff_neck petechial_or_purpuric_rash', {}, 'stiff_neck'],
  ['polio', 'paralysis_acute_flaccid fever muscle_pain', {}, 'paralysis_acute_flaccid'],
  [
    'rabies',
    'hydrophobia altered_consciousness',
    { exposures: 'animal_bite_or_wildlife_contact' },
    'hydrophobia animal_bite_or_wildlife_contact',
  ],
  [
    'smallpox',
    'fever headache rash_vesicular_pustular rash_face_first',
    {},
    'rash_vesicular_pustular rash_face_first',
  ],
  ['anthrax_cutaneous', 'skin_eschar', { exposures: 'flood_livestock_exposure' }, 'skin_eschar'],
  [
    'yellow_fever',
    'fever headache muscle_pain vomiting jaundice',
    { exposures: MOSQUITOES, visited: 'BR' },
    'jaundice',
  ],
  [
    'cchf',
    'fever headache muscle_pain bleeding',
    { exposures: 'tick_bite', visited: 'TR' },
    'bleeding tick_bite',
  ],
  [
    'rift_valley_fever',
    'fever jaundice bleeding',
    { exposures: 'flood_livestock_exposure', visited: 'KE' },
    'jaundice flood_livestock_exposure',
  ],
  [
    'pneumonic_plague',
    'fever cough difficulty_breathing bloody_sputum',
    { exposures: 'flea_or_rodent_exposure', visited: 'MG' },
    'bloody_sputum flea_or_rodent_exposure',
  ],
  [
    'bubonic_plague',
    'fever chills headache swollen_lymph_nodes',
    { exposures: 'flea_or_rodent_exposure', visited: 'MG' },
    'swollen_lymph_nodes flea_or_rodent_exposure',
  ],
  [
    'influenza_new_subtype_zoonotic',
    'fever cough difficulty_breathing',
    { exposures: 'poultry_or_live_bird_exposure', visited: 'VN' },
    'cough poultry_or_live_bird_exposure',
  ],
  ['sari', 'fever cough difficulty_breathing', {}, 'difficulty_breathing'],
  [
    'dengue',
    'fever headache muscle_pain vomiting',
    { exposures: MOSQUITOES, visited: 'TH' },
    'headache muscle_pain',
  ],
  [
    'dengue_severe',
    'fever abdominal_pain vomiting bleeding',
    { exposures: MOSQUITOES, visited: 'TH' },
    'abdominal_pain bleeding',
  ],
  [
    'chikungunya',
    'fever headache muscle_pain joint_pain',
    { exposures: MOSQUITOES, visited: 'KE' },
    'joint_pain',
  ],
  [
    'zika',
    'rash_maculopapular conjunctivitis joint_pain',
    { exposures: MOSQUITOES, visited: 'BR' },
    'rash_maculopapular conjunctivitis',
  ],
  [
    'typhoid_fever',
    'fever headache abdominal_pain anorexia',
    { exposures: 'contaminated_food_or_water', visited: 'IN' },
    'abdominal_pain contaminated_food_or_water',
  ],
  ['shigellosis_dysentery', 'fever diarrhea bloody_diarrhea abdominal_pain', {}, 'bloody_diarrhea'],
  [
    'brucellosis',
    'fever fatigue weakness joint_pain',
    { exposures: 'livestock_raw_dairy_abattoir' },
    'livestock_raw_dairy_abattoir',
  ],
  [
    'trypanosomiasis',
    'fever headache swollen_lymph_nodes altered_consciousness',
    {},
    'swollen_lymph_nodes altered_consciousness',
  ],
]

// The four values of a row arrive as separate arguments, and the title prints them in the same
// order.
test.each(PICTURES)(
  '%s is shown for %s %o, because of %s',
  (disease, present, journey, because) => {
    // The thermometer answers for both kinds of fever.
    for (const asked of [['fever', 'high_fever'], FORM_SIGNS]) {
      // Worked out anew in each round, since the signs asked about differ: first just the two
      // fever codes, then FORM_SIGNS. The expected disease has to hold its place and its reasons
      // in both.
      const absent = allBut(present, asked)
      const { top_diagnoses } = answerFor(present, { ...journey, absent })
      // A disease that is not shown gives undefined here, which leaves the list of names empty. As
      // every picture gives at least one reason, the next expectation then fails, so no separate
      // check is needed that the row exists.
      const row = top_diagnoses.find(({ disease_id }) => disease_id === disease)
      // Signs and exposures are put together because a picture names its reasons in one text, as
      // in 'fever bleeding contact_dead_body'.
      const named = [...(row?.matched_symptoms ?? []), ...(row?.matched_exposures ?? [])]
      // The named reasons must be among the findings; further findings do no harm.
      expect(named).toEqual(expect.arrayContaining(codes(because)))
      // Applies to every diagnosis shown, not just the expected one. Comparing the unexplained
      // rows with an empty list prints the offending ones on failure.
      expect(top_diagnoses.filter(shown => !isExplained(shown))).toEqual([])
    }
  },
)

/**
 * These are codes of recorded answers, spelled differently from the engine's exposure codes in the
 * table above: VECTOR_MOSQUITO there is an answer, mosquito_exposure a code of the engine. The two
 * kinds cannot be swapped between the tables.
 */
const CONTACT = 'CONTACT_PERSON_INFECTIOUS'
const OUTBREAK = 'GEOGRAPHIC_OUTBREAK_EXPOSURE'
const LIVESTOCK = 'ANIMAL_LIVESTOCK_DOMESTIC'
const BITE = 'ANIMAL_BITE_SCRATCH'
/**
 * Two signs in one text, so rows can add more behind it: with chills, headache and weakness it
 * makes five.
 */
const BREATHLESS = 'cough difficulty_breathing'

// Here the cases are given as they are recorded: no row lists fever among its signs, a measured
// temperature stands in celsius instead. Rows without celsius leave the temperature open, which
// differs from a normal reading such as 36.8.
test.each<[disease: string, signs: string, Recorded]>([
  // Case definitions.
  ['sars', BREATHLESS, { answers: CONTACT }],
  ['sars', BREATHLESS, { answers: OUTBREAK, visited: 'CN' }],
  ['sars', 'cough', { answers: `${CONTACT} ${OUTBREAK}`, visited: 'CN' }],
  ['pneumonic_plague', BREATHLESS, { visited: 'CD' }],
  ['pneumonic_plague', `${BREATHLESS} chills headache weakness`, { celsius: 39.4, visited: 'MG' }],
  ['bubonic_plague', 'swollen_lymph_nodes', { celsius: 39.4 }],
  [
    'bubonic_plague',
    'swollen_lymph_nodes chills headache weakness',
    { celsius: 39.4, visited: 'US' },
  ],
  ['epidemic_typhus', 'headache chills muscle_pain rash_maculopapular', { celsius: 39.8 }],
  [
    'epidemic_typhus',
    'headache chills muscle_pain cough nausea rash_maculopapular',
    { celsius: 39.8, visited: 'BI' },
  ],
  [
    'influenza_new_subtype_zoonotic',
    'cough',
    { answers: `${LIVESTOCK} ${OUTBREAK}`, visited: 'EG' },
  ],
  [
    'anthrax_pulmonary',
    `${BREATHLESS} fatigue`,
    { celsius: 39, answers: LIVESTOCK, visited: 'TR' },
  ],
  // Grave diseases keep the places that they have earned.
  ['meningococcal_meningitis', 'headache vomiting petechial_or_purpuric_rash', { visited: 'NG' }],
  ['cholera', 'diarrhea vomiting', { celsius: 36.8, answers: 'UNSAFE_FOOD_WATER', visited: 'ZW' }],
  // Reserved places.
  ['dog_bite_rabies_exposure', 'headache', { celsius: 36.8, answers: BITE, visited: 'IN' }],
  ['dog_bite_rabies_exposure', 'vomiting', { answers: BITE, visited: 'IN' }],
  ['malaria_uncomplicated', '', { visited: 'NG' }],
  [
    'yellow_fever',
    'headache rash_maculopapular nausea vomiting dark_urine',
    { answers: `VECTOR_MOSQUITO ${OUTBREAK} UNVACCINATED`, visited: 'BR' },
  ],
])('%s is shown for %s %o, however thorough the examination', (disease, signs, recorded) => {
  // Each case runs twice: first with the unnamed signs left open, then with a full examination
  // that rules them out. Ruled-out signs may lower a disease but must not push it off the list.
  for (const isFullyExamined of [false, true]) {
    // The flag comes after the spread, so it decides even if a row were to set it. Only a place
    // among the shown diseases is asked for, not a certain rank.
    expect(shownIds(answerForRecorded(signs, { ...recorded, isFullyExamined }))).toContain(disease)
  }
})

// Cases in which the full examination would leave no disease at all, so one is brought back. The
// two malaria rows differ only in the country: with no sign at all, a visit to NG makes the risk
// MEDIUM, and without it the risk stays LOW.
test.each<[disease: string, signs: string, Recorded, risk: string]>([
  ['cholera', 'diarrhea severe_dehydration', { celsius: 36.8 }, 'MEDIUM'],
  ['yellow_fever', 'jaundice', { celsius: 39, visited: 'BR' }, 'MEDIUM'],
  ['sari', 'difficulty_breathing weakness', { celsius: 39.5, visited: 'NG' }, 'MEDIUM'],
  ['covid_19', 'loss_of_taste_smell', { celsius: 36.6 }, 'MEDIUM'],
  ['malaria_uncomplicated', '', { visited: 'NG' }, 'MEDIUM'],
  ['malaria_uncomplicated', '', {}, 'LOW'],
])(
  '%s comes back for %s %o when all else is ruled out, without a tier',
  (disease, signs, recorded, risk) => {
    // Only the fields named here are compared, but uncounted_for has to hold exactly this one
    // disease and ihr_tier has to be null, not absent. The routing stays at DISTRICT for MEDIUM
    // and LOW alike.
    expect(answerForRecorded(signs, { ...recorded, isFullyExamined: true })).toMatchObject({
      top_disease_id: disease,
      input_summary: { uncounted_for: [disease] },
      ihr_risk: { risk_level: risk, routing_level: 'DISTRICT', ihr_tier: null },
    })
  },
)

// The temperatures lie just under 39, on it and above it, so the answer may not tip at that
// degree.
test.each([38.9, 39, 40])('a breathless traveller from NG is no low risk at %s °C', celsius => {
  // Nothing is said of a full examination, so the case rests on two signs, the temperature and the
  // country.
  const { ihr_risk } = answerForRecorded('difficulty_breathing muscle_pain', {
    celsius,
    visited: 'NG',
  })
  // Stricter than the title: a higher level than MEDIUM would fail as well.
  expect(ihr_risk.risk_level).toBe('MEDIUM')
})

// The counterpart of the cases above that come back: here cough alone still supports a disease
// after the full examination, so none has to be brought back.
test('ruled-out signs count against every disease while one is left', () => {
  const { input_summary } = answerForRecorded('cough', { isFullyExamined: true })
  // The field is missing in this case, not an empty list, so code that reads it has to allow for
  // undefined.
  expect(input_summary.uncounted_for).toBeUndefined()
})
