// @vitest-environment node
import { expect, test } from 'vitest'
import {
  allBut,
  answerFor,
  answerForRecorded,
  codes,
  FORM_SIGNS,
  type Recorded,
  shownIds,
} from './intelligence/testingEngine'

/**
 * A code in the form that the `answers` field takes. The exposure catalogue has no such id: its
 * own is `mosquito_exposure`, which the test built on `answerFor` passes as `exposures` instead.
 */
const MOSQUITO = 'VECTOR_MOSQUITO'

/** What must come first, and what must be shown beside it. */
const DIFFERENTIALS: [first: string, others: string, signs: string, Recorded][] = [
  ['malaria_uncomplicated', '', '', { visited: 'NG' }],
  ['malaria_uncomplicated', 'dengue', 'headache muscle_pain', { visited: 'QU', answers: MOSQUITO }],
  [
    'malaria_uncomplicated',
    'typhoid_fever',
    'abdominal_pain vomiting weakness',
    { celsius: 39.2, visited: 'TZ' },
  ],
  ['malaria_severe', '', 'seizures', { celsius: 39.8, visited: 'CD' }],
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
    'malaria_uncomplicated',
    'meningococcal_meningitis',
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
    'malaria_uncomplicated',
    'diarrhea bleeding abdominal_pain',
    { celsius: 39, visited: 'CD', answers: 'UNSAFE_FOOD_WATER' },
  ],
  [
    'dengue',
    'chikungunya',
    'headache muscle_pain rash_maculopapular',
    { visited: 'BR', answers: MOSQUITO },
  ],
  [
    'chikungunya',
    'dengue',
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
    'cchf',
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
]

// The four parts of a row fill the title in order: the leader, its companions, the signs and the
// recorded circumstances. Signs and companions are codes parted by spaces, so one string can hold
// several.
test.each(DIFFERENTIALS)('%s leads, before %s, for %s %o', (first, others, signs, recorded) => {
  const shown = shownIds(answerForRecorded(signs, recorded))
  // An empty result fails here as well, because its first element is undefined.
  expect(shown[0]).toBe(first)
  // `arrayContaining` ignores order and tolerates further diseases. The companions must be shown,
  // but their rank among the rest is left open.
  expect(shown).toEqual(expect.arrayContaining(codes(others)))
})

test.each([
  ['hydrophobia', 'rabies'],
  ['paralysis_acute_flaccid', 'polio'],
  ['skin_eschar', 'anthrax_cutaneous'],
  ['severe_dehydration diarrhea', 'cholera'],
  ['fever stiff_neck', 'meningococcal_meningitis'],
  ['fever rash_vesicular_pustular rash_face_first', 'smallpox'],
])('no other sign, present or ruled out, hides that %s may be %s', (signs, disease) => {
  // One journey serves each row and each added sign, so a disease that drops out does so because
  // of the signs alone.
  const journey = { exposures: 'mosquito_exposure', visited: 'CD' }
  // True if the disease stands anywhere among the top diagnoses, not only first. Without a second
  // argument no sign is recorded as absent, which differs from ruling it out: only signs confirmed
  // absent can draw the penalty for a missing hallmark.
  const isShown = (present: string, absent = '') =>
    answerFor(present, { ...journey, absent }).top_diagnoses.some(row => row.disease_id === disease)
  // Adds one form sign at a time to the row's signs and asks twice: once with the remaining signs
  // left open, once with them ruled out. For `hydrophobia` and an added `cough`, rabies must be
  // shown in both answers. Losing it in either one puts `cough` on the list.
  const hiding = FORM_SIGNS.filter(other => {
    const present = `${signs} ${other}`
    return !isShown(present) || !isShown(present, allBut(present, FORM_SIGNS))
  })
  // Comparing a list instead of a boolean makes a failure name the signs that hid the disease.
  expect(hiding).toEqual([])
})

test('malaria gives way only to the graver diseases of a breathless or bleeding traveller', () => {
  const journey = { answers: MOSQUITO, visited: 'CD' }
  // Codes ending in `fever`, such as `high_fever`, are not tried as the single sign. Any other
  // sign is kept if malaria is missing from at least one of the two runs, with and without a full
  // examination.
  const hiding = FORM_SIGNS.filter(sign => !sign.endsWith('fever')).filter(sign =>
    [false, true].some(isFullyExamined => {
      // The prefix test below accepts `malaria_uncomplicated` and `malaria_severe` alike, so
      // either one counts as malaria being shown.
      const shown = shownIds(answerForRecorded(sign, { ...journey, isFullyExamined }))
      return !shown.some(id => id.startsWith('malaria'))
    }),
  )
  // The list is exact in both directions: a further sign that displaces malaria fails the test,
  // and so does one of these three ceasing to. `filter` keeps the order of `FORM_SIGNS`, so
  // reordering that list also changes the result.
  expect(hiding).toEqual(['difficulty_breathing', 'petechial_or_purpuric_rash', 'bleeding'])
})

test.each(['CD', 'IN', 'KE', 'NG', 'QV', 'TH'])(
  'after a stay in %s a cough with fever is influenza or COVID-19 first',
  visited => {
    // Fever is present while high fever is ruled out, which describes a moderate temperature. The
    // other signs stay unrecorded.
    const { top_disease_id } = answerFor('fever cough', { visited, absent: 'high_fever' })
    // Either of the two may lead, so small changes of weight between them do not break the test. A
    // missing leader does.
    expect(['influenza_seasonal', 'covid_19']).toContain(top_disease_id)
  },
)
