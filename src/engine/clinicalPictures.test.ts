import { expect, test } from 'vitest'
import { pointsFor } from './diseaseRecord'
import { allBut, answerFor, codes, engine, FORM_SIGNS } from './intelligence/testingEngine'
import type { ScoredDiagnosis } from './scorer/types'

/** Whether the findings that a row names account for all the points that it got for findings. */
function isExplained({ disease_id, score_breakdown, ...row }: ScoredDiagnosis): boolean {
  const record = engine.diseases.find(({ id }) => id === disease_id)
  const total = (weights = {}, findings: readonly string[]) =>
    findings.reduce((points, code) => points + pointsFor(weights, code), 0)
  return (
    total(record?.symptom_weights, row.matched_symptoms) === score_breakdown.symptom_score &&
    total(record?.exposure_weights, row.matched_exposures) === score_breakdown.exposure_score
  )
}

interface Journey {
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
    'fever headache muscle_pain vomiting bleeding',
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

test.each(PICTURES)(
  '%s is shown for %s %o, because of %s',
  (disease, present, journey, because) => {
    // The thermometer answers for both kinds of fever.
    for (const asked of [['fever', 'high_fever'], FORM_SIGNS]) {
      const absent = allBut(present, asked)
      const { top_diagnoses } = answerFor(present, { ...journey, absent })
      const row = top_diagnoses.find(({ disease_id }) => disease_id === disease)
      const named = [...(row?.matched_symptoms ?? []), ...(row?.matched_exposures ?? [])]
      expect(named).toEqual(expect.arrayContaining(codes(because)))
      expect(top_diagnoses.filter(shown => !isExplained(shown))).toEqual([])
    }
  },
)

/** Signs, a temperature and the answers of the questionnaire, as an officer records them. */
interface Recorded {
  celsius?: number
  answers?: string
  visited?: string
}

function answerForRecorded(signs: string, { celsius = 38.4, answers, visited }: Recorded) {
  const fevers = ['fever', 'high_fever']
  const present = fevers.slice(0, celsius >= 39 ? 2 : celsius >= 37.5 ? 1 : 0)
  const confirmed = codes(answers).map(exposure_code => ({ exposure_code, response: 'YES' }))
  return answerFor([...present, signs].join(' '), {
    absent: fevers.filter(sign => !present.includes(sign)).join(' '),
    exposures: globalThis.EXPOSURES?.mapToEngineCodes(confirmed).join(' '),
    visited,
    vitals: { temperature_c: celsius },
  })
}

const MOSQUITO = 'VECTOR_MOSQUITO'

/** What must come first, and what must be shown beside it. */
const DIFFERENTIALS: [first: string, others: string, signs: string, Recorded][] = [
  ['malaria_uncomplicated', '', '', { visited: 'CD' }],
  ['malaria_uncomplicated', 'dengue', 'headache muscle_pain', { visited: 'QU', answers: MOSQUITO }],
  [
    'malaria_uncomplicated',
    'typhoid_fever',
    'abdominal_pain vomiting weakness',
    { celsius: 39.2, visited: 'TZ' },
  ],
  ['malaria_severe', 'malaria_uncomplicated', 'seizures', { celsius: 39.8, visited: 'CD' }],
  [
    'malaria_severe',
    '',
    'seizures vomiting chills rash_maculopapular',
    { celsius: 39.8, visited: 'CD' },
  ],
  [
    'malaria_severe',
    'meningococcal_meningitis',
    'altered_consciousness rash_maculopapular headache',
    { celsius: 39.8, visited: 'CD' },
  ],
  ['meningococcal_meningitis', 'malaria_severe', 'photophobia altered_consciousness headache', {}],
  ['meningococcal_meningitis', '', 'photophobia headache vomiting', { celsius: 39.5 }],
  [
    'meningococcal_meningitis',
    '',
    'petechial_or_purpuric_rash altered_consciousness',
    { celsius: 39.5 },
  ],
  [
    'meningococcal_meningitis',
    '',
    'stiff_neck petechial_or_purpuric_rash headache',
    { celsius: 39.5, visited: 'TH', answers: MOSQUITO },
  ],
  [
    'meningococcal_meningitis',
    'malaria_uncomplicated',
    'stiff_neck headache vomiting chills',
    { celsius: 39.5, visited: 'CD', answers: MOSQUITO },
  ],
  [
    'meningococcal_meningitis',
    'malaria_severe',
    'stiff_neck altered_consciousness seizures vomiting',
    { celsius: 39.5, visited: 'CD' },
  ],
  ['ebola_virus_disease', '', 'bleeding vomiting diarrhea', { visited: 'CD' }],
  [
    'lassa_fever',
    '',
    'sore_throat bleeding vomiting',
    { visited: 'NG', answers: 'RODENT_EXPOSURE' },
  ],
  [
    'marburg_virus_disease',
    '',
    'bleeding headache vomiting muscle_pain',
    { visited: 'AO', answers: 'ANIMAL_EXPOSURE_WILDLIFE' },
  ],
  [
    'ebola_virus_disease',
    'shigellosis_dysentery malaria_uncomplicated',
    'diarrhea bleeding abdominal_pain',
    { celsius: 39, visited: 'CD', answers: 'UNSAFE_FOOD_WATER' },
  ],
  [
    'dengue',
    'zika',
    'headache muscle_pain rash_maculopapular',
    { visited: 'BR', answers: MOSQUITO },
  ],
  [
    'dengue',
    'chikungunya',
    'headache muscle_pain joint_pain rash_maculopapular',
    { celsius: 39.5, visited: 'TH', answers: MOSQUITO },
  ],
  ['dengue', 'epidemic_typhus', 'headache rash_maculopapular muscle_pain', { celsius: 39.8 }],
  ['measles', 'malaria_uncomplicated', 'cough rash_maculopapular', { visited: 'CD' }],
  [
    'measles',
    '',
    'rash_maculopapular',
    { celsius: 39.4, answers: 'UNVACCINATED CONTACT_PERSON_INFECTIOUS' },
  ],
  ['polio', '', 'paralysis_acute_flaccid', { celsius: 38.8, visited: 'PK' }],
  ['polio', 'malaria_uncomplicated', 'paralysis_acute_flaccid headache', { visited: 'NG' }],
  [
    'foodborne_illness',
    'cholera',
    'diarrhea vomiting',
    { celsius: 36.5, visited: 'ZW', answers: 'UNSAFE_FOOD_WATER' },
  ],
  ['foodborne_illness', '', 'diarrhea', { celsius: 36.5 }],
  ['cholera', 'awd_non_cholera', 'severe_dehydration diarrhea', { celsius: 36.5 }],
  [
    'pneumonic_plague',
    'ebola_virus_disease',
    'cough difficulty_breathing bleeding',
    { celsius: 39.5, visited: 'MG' },
  ],
  [
    'influenza_new_subtype_zoonotic',
    'influenza_seasonal',
    'cough muscle_pain conjunctivitis',
    { celsius: 39, visited: 'EG', answers: 'ANIMAL_LIVESTOCK_DOMESTIC' },
  ],
  ['sari', '', 'difficulty_breathing', { celsius: 39 }],
  ['influenza_seasonal', 'malaria_uncomplicated', 'cough coryza', { visited: 'CD' }],
  ['covid_19', 'influenza_seasonal', 'coryza sore_throat', { celsius: 36.6 }],
  [
    'malaria_severe',
    'rabies',
    'altered_consciousness',
    { visited: 'IN', answers: 'ANIMAL_BITE_SCRATCH' },
  ],
  ['malaria_uncomplicated', '', '', { visited: 'NG' }],
  // Nothing in the catalogue explains these.
  ['acute_febrile_illness', '', '', {}],
  ['acute_febrile_illness', '', 'muscle_pain', { celsius: 36.7 }],
]

test.each(DIFFERENTIALS)('%s leads, before %s, for %s %o', (first, others, signs, recorded) => {
  const { top_diagnoses } = answerForRecorded(signs, recorded)
  const shown = top_diagnoses.map(row => row.disease_id)
  expect(shown[0]).toBe(first)
  expect(shown).toEqual(expect.arrayContaining(codes(others)))
})

test.each([
  ['hydrophobia', 'rabies'],
  ['paralysis_acute_flaccid', 'polio'],
  ['skin_eschar', 'anthrax_cutaneous'],
  ['severe_dehydration diarrhea', 'cholera'],
  ['fever stiff_neck', 'meningococcal_meningitis'],
  ['fever rash_vesicular_pustular rash_face_first', 'smallpox'],
  ['fever', 'malaria'],
])('no other sign, present or ruled out, hides that %s may be %s', (signs, disease) => {
  const journey = { exposures: 'mosquito_exposure', visited: 'CD' }
  const isShown = (present: string, absent = '') =>
    answerFor(present, { ...journey, absent }).top_diagnoses.some(row =>
      row.disease_id.startsWith(disease),
    )
  const hiding = FORM_SIGNS.filter(other => {
    const present = `${signs} ${other}`
    return !isShown(present) || !isShown(present, allBut(present, FORM_SIGNS))
  })
  expect(hiding).toEqual([])
})

test.each(['CD', 'IN', 'KE', 'NG', 'QV', 'TH'])(
  'after a stay in %s a cough with fever is influenza or COVID-19 first',
  visited => {
    const { top_disease_id } = answerFor('fever cough', { visited, absent: 'high_fever' })
    expect(['influenza_seasonal', 'covid_19']).toContain(top_disease_id)
  },
)
