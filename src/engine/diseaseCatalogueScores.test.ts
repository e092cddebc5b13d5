// @vitest-environment node
import { expect, test } from 'vitest'
import { pointsFor } from './diseaseRecord'
import { answerFor, codes, engine, FORM_SIGNS } from './intelligence/testingEngine'
import { baseScorer } from './scorer/baseScorer'

/** The points of the catalogue alone, before any layer weighs how well they are supported. */
const scoreDiseases = baseScorer(engine)

/** The score of each disease by id, for findings given as codes with blanks between them. */
function scoresOf(present: string) {
  // Each disease is scored in an engine that holds no other, because the scorer returns a
  // shortened list in which a low score would be missing. A disease that gets no row even when
  // alone counts as 0, so a 0 here does not tell a missing row from a row with no points.
  const rows = engine.diseases.map(record => {
    const only = { ...engine, diseases: [record] }
    const [row] = baseScorer(only)(codes(present)).top_diagnoses
    return [record.id, row?.final_score ?? 0] as const
  })
  return new Map<string, number>(rows)
}

test('without findings a disease scores for its gate alone', () => {
  const scores = [...scoresOf('').values()]
  // Both counts run over the whole catalogue, so they change with its content: one more disease
  // that scores 12 without findings makes this 40.
  expect(scores.filter(score => score === 12)).toHaveLength(39)
  expect(scores.filter(score => score === 0)).toHaveLength(17)
  // The list stops after five rows although 39 diseases have 12 points. The comparison also fixes
  // the order of the rows.
  expect(scoreDiseases([]).top_diagnoses.map(row => row.disease_id)).toEqual([
    'influenza_new_subtype_zoonotic',
    'polio',
    'cholera',
    'yellow_fever',
    'ebola_virus_disease',
  ])
})

test('fever with a stiff neck is meningitis, far ahead of the rest', () => {
  const { top_diagnoses: top } = scoreDiseases(['fever', 'stiff_neck'])
  // The percentage is a share of the points of all diseases, not of the five shown. Meningitis has
  // 70 of 772, which gives 9.1; measured against the 172 points of these five rows it would be
  // 40.7.
  expect(top.map(row => [row.disease_id, row.final_score, row.probability_like_percent])).toEqual([
    ['meningococcal_meningitis', 70, 9.1],
    ['polio', 28, 3.6],
    ['malaria_severe', 26, 3.4],
    ['smallpox', 24, 3.1],
    ['sars', 24, 3.1],
  ])
  // The sum has to come from `scoresOf`, since the five rows above lack the other diseases that
  // share in the percentages.
  const total = [...scoresOf('fever stiff_neck').values()].reduce((sum, score) => sum + score, 0)
  expect(total).toBe(772)
})

test('a cough alone counts for influenza and COVID-19 and not for severe infection', () => {
  const scores = scoresOf('cough')
  // An id that the catalogue lacks gives undefined, not 0, so a misspelt `sari` would fail here
  // instead of passing as a disease without points.
  expect(['influenza_seasonal', 'covid_19', 'sari'].map(id => scores.get(id))).toEqual([26, 26, 0])
})

// The columns are the expected disease, its signs and its exposures, with blanks between codes.
// Only the first place is checked, so weights may change as long as the order at the top holds.
// Related rows guard each other: with `mosquito_exposure`, fever, chills and headache must lead to
// uncomplicated malaria, but fever, seizures and altered consciousness to the severe form.
test.each([
  ['smallpox', 'fever back_pain rash_vesicular_pustular rash_face_first rash_palms_soles', ''],
  ['sars', 'fever dry_cough shortness_of_breath muscle_pain', 'laboratory_exposure'],
  [
    'influenza_new_subtype_zoonotic',
    'fever cough difficulty_breathing',
    'poultry_or_live_bird_exposure',
  ],
  ['polio', 'paralysis_acute_flaccid fever limb_pain', 'unvaccinated_or_unknown_vaccination'],
  ['cholera', 'watery_diarrhea severe_dehydration vomiting', 'unsafe_water'],
  ['yellow_fever', 'fever jaundice headache vomiting', 'mosquito_exposure'],
  [
    'ebola_virus_disease',
    'fever severe_fatigue vomiting diarrhea bleeding',
    'contact_dead_body funeral_or_burial_exposure',
  ],
  [
    'marburg_virus_disease',
    'fever severe_headache severe_fatigue vomiting watery_diarrhea bleeding',
    'animal_bite_or_wildlife_contact',
  ],
  ['lassa_fever', 'fever sore_throat facial_swelling hearing_loss bleeding', 'rodent_exposure'],
  ['cchf', 'fever back_pain bruising_or_ecchymosis bleeding', 'tick_bite'],
  [
    'rift_valley_fever',
    'fever photophobia jaundice bleeding',
    'flood_livestock_exposure mosquito_exposure',
  ],
  ['meningococcal_meningitis', 'fever severe_headache stiff_neck photophobia', ''],
  ['measles', 'fever cough coryza conjunctivitis rash_maculopapular', ''],
  ['rubella', 'low_grade_fever rash_maculopapular retroauricular_lymph_nodes', ''],
  ['pneumonic_plague', 'fever cough bloody_sputum chest_pain', 'flea_or_rodent_exposure'],
  ['bubonic_plague', 'fever chills painful_swollen_lymph_nodes', 'flea_or_rodent_exposure'],
  ['dengue', 'fever headache pain_behind_eyes muscle_pain', 'mosquito_exposure'],
  [
    'dengue_severe',
    'fever abdominal_pain persistent_vomiting bleeding_gums_or_nose cold_pale_skin',
    'mosquito_exposure',
  ],
  ['malaria_uncomplicated', 'fever chills headache', 'mosquito_exposure'],
  ['malaria_severe', 'fever altered_consciousness seizures', 'mosquito_exposure'],
  ['covid_19', 'cough fatigue loss_of_taste_smell', ''],
  ['typhoid_fever', 'fever gradual_onset_fever headache abdominal_pain', 'unsafe_water'],
  ['rabies', 'hydrophobia encephalitis_signs', 'animal_bite_or_wildlife_contact'],
  ['anthrax_cutaneous', 'skin_eschar', 'flood_livestock_exposure'],
  [
    'anthrax_pulmonary',
    'fever chest_pain difficulty_breathing cold_pale_skin',
    'laboratory_exposure',
  ],
  [
    'brucellosis',
    'undulant_fever night_sweats joint_pain back_pain',
    'livestock_raw_dairy_abattoir',
  ],
  ['shigellosis_dysentery', 'fever diarrhea bloody_diarrhea abdominal_pain', ''],
  ['influenza_seasonal', 'fever cough headache muscle_pain', ''],
  ['chikungunya', 'fever severe_joint_pain joint_pain', 'mosquito_exposure'],
  ['zika', 'low_grade_fever rash_maculopapular conjunctivitis joint_pain', 'mosquito_exposure'],
  [
    'epidemic_typhus',
    'high_fever severe_headache altered_consciousness rash_maculopapular',
    'crowded_closed_setting',
  ],
  ['sari', 'fever cough difficulty_breathing rapid_breathing', ''],
  ['dracunculiasis', 'painful_rash limb_pain', 'unsafe_water'],
  ['lymphatic_filariasis', 'swollen_lymph_nodes limb_pain', 'residence_in_outbreak_area'],
  ['neonatal_tetanus', 'seizures anorexia', 'unvaccinated_or_unknown_vaccination'],
  ['onchocerciasis', 'rash_maculopapular photophobia', 'fresh_water_contact'],
  ['yaws', 'rash_maculopapular mucosal_lesions rash_palms_soles', ''],
  ['dog_bite_rabies_exposure', 'bleeding painful_rash', 'animal_bite_or_wildlife_contact'],
  ['foodborne_illness', 'vomiting nausea diarrhea', 'contaminated_food_or_water'],
  ['schistosomiasis_urinary', 'dark_urine', 'fresh_water_contact'],
  ['schistosomiasis_intestinal', 'abdominal_pain bloody_diarrhea', 'fresh_water_contact'],
  ['severe_pneumonia_under5', 'cough rapid_breathing anorexia low_energy', ''],
  ['ascariasis', 'abdominal_pain anorexia', 'unsafe_water'],
  ['ancylostomiasis', 'fatigue low_energy cold_pale_skin', 'unsafe_water'],
  ['trachoma', 'conjunctivitis photophobia', ''],
  ['trypanosomiasis', 'headache swollen_lymph_nodes altered_consciousness', ''],
])('%s leads when its textbook signs are present', (disease, present, exposures) => {
  expect(answerFor(present, { exposures }).top_disease_id).toBe(disease)
})

test('an officer can record what it takes to declare any disease but a maternal death', () => {
  // These codes stand in no `engine_codes` list of the exposure questions, so points for them
  // cannot help an officer. The list is kept by hand: a code that a question starts to supply has
  // to leave it.
  const neverAsked = codes(
    'contact_with_paralysis_case fresh_water_contact raw_meat_or_unpasteurised_dairy',
  )
  const undeclarable = engine.diseases.filter(({ gates, symptom_weights, exposure_weights }) => {
    const hasRequiredSign = gates?.required_any.some(id => FORM_SIGNS.includes(id))
    // A single sign must carry 14 points by itself; two signs of 13 do not add up to a strong one.
    // A sign without a weight reads as 0.
    const hasStrongSign = FORM_SIGNS.some(id => pointsFor(symptom_weights, id) >= 14)
    // The fallback to an empty table is needed because events have no exposure weights, and this
    // line runs for them too, before the check on `gates` below drops them.
    const hasStrongExposure = Object.entries(exposure_weights ?? {}).some(
      ([id, points]) => points >= 14 && !neverAsked.includes(id),
    )
    // Records without gates are events, which a flag raises and no symptom does, so they never
    // count as undeclarable. A disease needs a required sign that the form offers, plus either a
    // strong sign or a strong exposure.
    return gates && !(hasRequiredSign && (hasStrongSign || hasStrongExposure))
  })
  expect(undeclarable.map(record => record.id)).toEqual(['maternal_death'])
})

test('no one or two signs of a living traveller put a death among the first three', () => {
  const deaths = ['maternal_death', 'perinatal_death', 'under_five_death']
  // Pairing a sign with itself leaves one entry in the set, which is how single signs get tested.
  // Three signs would give nine entries: three single signs and each of the three pairs in both
  // orders.
  const pairs = FORM_SIGNS.flatMap(one => FORM_SIGNS.map(other => [...new Set([one, other])]))
  const misleading = pairs.filter(pair =>
    scoreDiseases(pair)
      .top_diagnoses.slice(0, 3)
      .some(row => deaths.includes(row.disease_id)),
  )
  // Comparing the list itself, not its length, makes a failure print the combinations that put a
  // death too high.
  expect(misleading).toEqual([])
})
