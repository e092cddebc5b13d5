/*
 * Writes section 2, which sorts the symptoms confirmed present and absent by body system and adds
 * a reading of the vital signs. The paragraphs carry the counts and the fixed explanations, the
 * bullets the findings themselves. Both are built up side by side, with the symptoms before the
 * vital signs. The section never returns null: without symptoms it explains the non-case criteria
 * instead.
 */
import { byLimit } from '../../reportTexts/byLimit'
import { uncountedSignsNote } from '../../reportTexts/uncountedSigns'
import type { SectionWriter } from '../caseFacts'
import { symptomLabels } from '../labels'
import { narrateVitalSigns } from '../vitalSigns'

/** Signs by body system; one sign may belong to two. */
const DOMAINS: { name: string; signs: readonly string[] }[] = [
  {
    name: 'Febrile',
    signs: [
      'fever',
      'high_fever',
      'very_high_fever',
      'low_grade_fever',
      'sudden_onset_fever',
      'gradual_onset_fever',
      'undulant_fever',
      'paradoxical_bradycardia',
      'chills',
      'night_sweats',
    ],
  },
  {
    name: 'Respiratory',
    signs: [
      'cough',
      'dry_cough',
      'bloody_sputum',
      'sore_throat',
      'coryza',
      'shortness_of_breath',
      'difficulty_breathing',
      'rapid_breathing',
      'chest_pain',
      'retrosternal_pain',
    ],
  },
  {
    name: 'Gastrointestinal',
    signs: [
      'nausea',
      'vomiting',
      'persistent_vomiting',
      'hiccups',
      'diarrhea',
      'watery_diarrhea',
      'rice_water_diarrhea',
      'bloody_diarrhea',
      'severe_dehydration',
      'muscle_cramps',
      'abdominal_pain',
    ],
  },
  {
    name: 'Haemorrhagic',
    signs: [
      'bleeding',
      'bleeding_gums_or_nose',
      'petechial_or_purpuric_rash',
      'bruising_or_ecchymosis',
      'blood_in_vomit',
      'hematuria',
      'bloody_sputum',
    ],
  },
  {
    name: 'Neurological',
    signs: [
      'headache',
      'severe_headache',
      'stiff_neck',
      'altered_consciousness',
      'seizures',
      'photophobia',
      'paralysis_acute_flaccid',
      'hydrophobia',
      'encephalitis_signs',
    ],
  },
  {
    name: 'Dermatological/Jaundice',
    signs: [
      'rash_maculopapular',
      'rash_vesicular_pustular',
      'rash_face_first',
      'painful_rash',
      'mucosal_lesions',
      'genital_lesions',
      'skin_eschar',
      'jaundice',
      'dark_urine',
    ],
  },
  {
    name: 'Systemic/Constitutional',
    signs: [
      'fatigue',
      'severe_fatigue',
      'malaise',
      'weakness',
      'anorexia',
      'muscle_pain',
      'joint_pain',
      'severe_joint_pain',
      'back_pain',
      'calf_muscle_pain',
    ],
  },
]

const UNKNOWN_SYMPTOMS =
  'The remaining symptoms of the WHO AFRO IDSR surveillance checklist were recorded as UNKNOWN: they speak neither for nor against any disease, which keeps the score conservative where data are missing.'

const NO_SYMPTOMS =
  'No symptom was confirmed present. Under the non-case criteria of this system, which follow the least invasive measure of IHR Article 23(1)(a), a traveller without a confirmed symptom does not meet the threshold for secondary clinical investigation, unless the officer sees signs of illness that the checklist does not capture.'

/**
 * The 12 points and the 0.80 are written out here and not read from the scorer, so a change of the
 * penalty there must be repeated in this text.
 */
const ABSENT_SYMPTOMS =
  'Symptoms confirmed absent matter: the engine takes 12 points (−12) from a disease for each mandatory hallmark symptom (sensitivity of 0.80 or more) that is confirmed absent. Ruling a symptom out can therefore remove a disease from the differential more decisively than leaving the symptom unmentioned.'

export const clinicalPresentation: SectionWriter = facts => {
  const { present, absent, vitals, validation, inputSummary, diseases } = facts
  // The counts cover the whole lists, including a symptom that belongs to none of the domains and
  // so gets no line below.
  const paragraphs = [
    `The clinical presentation was assessed across ${present.length + absent.length} symptom data points (${present.length} confirmed present, ${absent.length} confirmed absent). ${UNKNOWN_SYMPTOMS}`,
  ]
  const bullets: string[] = []

  // Without a present symptom the absent ones are not listed either; they appear only in the count
  // above.
  if (present.length === 0) {
    paragraphs.push(NO_SYMPTOMS)
  } else {
    // A sign in two domains is listed under both: bloody_sputum alone gives a Respiratory and a
    // Haemorrhagic line. The lines can therefore name more signs than the count states.
    const presentLines = linesByDomain(present)
    const absentLines = linesByDomain(absent)
    // The lines may be empty although symptoms are present, namely when none of them belongs to a
    // domain; the heading would then announce nothing.
    if (presentLines.length > 0) paragraphs.push('Symptom profile by clinical domain:')
    if (absentLines.length > 0) paragraphs.push(ABSENT_SYMPTOMS)
    // Absent signs are marked at both ends of the line, so that a line read on its own is not
    // taken for a finding.
    bullets.push(
      ...presentLines.map(line => `  Present: ${line}`),
      ...absentLines.map(line => `  Absent: ${line} [ABSENT]`),
    )
  }

  // Spread because the note comes as a list, which adds no paragraph when it is empty.
  paragraphs.push(...uncountedSignsNote(inputSummary, diseases))

  // The need for emergency triage outranks the number of symptoms: a single present symptom is
  // critical when the flag is set. Otherwise the count decides, with limits at 0 and 4.
  return {
    id: 'clinical_presentation',
    title: '2. CLINICAL PRESENTATION ANALYSIS',
    severity: validation.needs_emergency_triage
      ? 'critical'
      : byLimit(present.length, { 0: 'moderate', 4: 'high' }),
    paragraphs: [...paragraphs, 'VITAL SIGNS INTERPRETATION:'],
    bullets: [...bullets, ...narrateVitalSigns(vitals).map(line => `  » ${line}`)],
  }
}

/**
 * One line for each domain with a match, in the order of DOMAINS; within a line the signs keep the
 * order in which they were reported. Fever and cough give a Febrile line and then a Respiratory
 * one, whichever was reported first.
 */
function linesByDomain(symptoms: readonly string[]): string[] {
  return DOMAINS.flatMap(({ name, signs }) => {
    // No text for an empty list is passed on, because any such text would be truthy and bring a
    // line for each domain without signs.
    const labels = symptomLabels(symptoms.filter(symptom => signs.includes(symptom)))
    return labels ? [`${name}: ${labels}`] : []
  })
}
