// @translated
import type { Tone } from '@/shell/theme/tone'

/**
 * One symptom that the form can ask about. The code ties it to the chips of the primary screening
 * and to the reference texts, both of which look it up by exact spelling.
 */
export interface FormSymptom {
  /**
   * Occurs once across all groups, so it identifies a symptom without its group. A renamed code
   * has to change in PRIMARY_CHIP_SYMPTOMS and in SYMPTOM_REFERENCE_TEXTS too; the type is a plain
   * string, so the compiler reports no mismatch.
   */
  code: string
  /**
   * Wording for the screen, which can differ from the code in spelling and in terms: 'diarrhea'
   * reads 'Diarrhoea' and 'coryza' reads 'Runny Nose / Coryza'. Never derive one from the other.
   */
  label: string
  /**
   * Either true or absent; writing false does not compile. A plain truth test is enough, as
   * undefined counts as no. Seven symptoms have it: fever, cough, vomiting, diarrhoea and the
   * maculopapular, vesicular and face-first rashes.
   */
  asksOnset?: true
}

/**
 * A heading of the form with the symptoms below it. Grouping is for display: neither the chips nor
 * the reference texts refer to a group.
 */
export interface SymptomGroup {
  /**
   * Identifies the group and lives apart from the symptom codes and the chips, even where the
   * words agree. 'gastrointestinal' is both a group and a chip, but the chip stands for four of
   * the group's five symptoms and leaves out 'severe_dehydration'.
   */
  key: string
  /**
   * Spelled for the reader, unlike the key: 'hemorrhagic' is shown as 'Haemorrhagic Signs'.
   */
  label: string
  /**
   * Not unique, so it cannot stand for the group: 'warning' is used for both the fever and the
   * jaundice group, and 'info' for both the respiratory and the neurological one.
   */
  tone: Tone
  /**
   * The order of the array is the order given for the group. Readonly covers the list and not the
   * fields of its entries, which are shared by everything that reads this table.
   */
  symptoms: readonly FormSymptom[]
}

/**
 * Holds 37 symptoms in 8 groups. A symptom must stand in one group only, or a selection kept by
 * code would show up in two places at once. All the codes but 'photophobia' have an entry in
 * SYMPTOM_REFERENCE_TEXTS; for that one findSymptomReference gives null, so whoever shows the
 * reference has to cope with its absence. The reverse does not hold: the reference also describes
 * codes that no group offers, such as 'high_fever' and 'watery_diarrhea'.
 */
export const SYMPTOM_GROUPS: readonly SymptomGroup[] = [
  {
    key: 'fever_systemic',
    label: 'Fever & Systemic',
    tone: 'warning',
    symptoms: [
      { code: 'fever', label: 'Fever', asksOnset: true },
      { code: 'chills', label: 'Chills / Rigors' },
      { code: 'fatigue', label: 'Fatigue' },
      { code: 'weakness', label: 'Weakness / Malaise' },
    ],
  },
  {
    key: 'respiratory',
    label: 'Respiratory',
    tone: 'info',
    symptoms: [
      { code: 'cough', label: 'Cough', asksOnset: true },
      { code: 'difficulty_breathing', label: 'Difficulty Breathing' },
      { code: 'sore_throat', label: 'Sore Throat' },
      { code: 'coryza', label: 'Runny Nose / Coryza' },
    ],
  },
  {
    key: 'gastrointestinal',
    label: 'Gastrointestinal',
    tone: 'success',
    symptoms: [
      { code: 'nausea', label: 'Nausea' },
      { code: 'vomiting', label: 'Vomiting', asksOnset: true },
      { code: 'diarrhea', label: 'Diarrhoea', asksOnset: true },
      { code: 'abdominal_pain', label: 'Abdominal Pain' },
      { code: 'severe_dehydration', label: 'Severe Dehydration' },
    ],
  },
  {
    key: 'jaundice_hepatic',
    label: 'Jaundice & Hepatic',
    tone: 'warning',
    symptoms: [
      { code: 'jaundice', label: 'Jaundice (Yellow Eyes/Skin)' },
      { code: 'dark_urine', label: 'Dark / Tea-coloured Urine' },
      { code: 'anorexia', label: 'Loss of Appetite' },
    ],
  },
  {
    key: 'rash_skin',
    label: 'Rash & Skin',
    tone: 'brand',
    symptoms: [
      { code: 'rash_maculopapular', label: 'Maculopapular Rash', asksOnset: true },
      { code: 'rash_vesicular_pustular', label: 'Vesicular / Pustular Rash', asksOnset: true },
      { code: 'rash_face_first', label: 'Rash Starting on Face', asksOnset: true },
      { code: 'petechial_or_purpuric_rash', label: 'Petechial / Purpuric' },
      { code: 'painful_rash', label: 'Painful Rash' },
      { code: 'skin_eschar', label: 'Skin Eschar (Black Sore)' },
      { code: 'mucosal_lesions', label: 'Mouth / Mucosal Lesions' },
    ],
  },
  {
    key: 'hemorrhagic',
    label: 'Haemorrhagic Signs',
    tone: 'danger',
    symptoms: [{ code: 'bleeding', label: 'Bleeding' }],
  },
  {
    key: 'neurological',
    label: 'Neurological',
    tone: 'info',
    symptoms: [
      { code: 'headache', label: 'Headache' },
      { code: 'stiff_neck', label: 'Stiff Neck' },
      { code: 'altered_consciousness', label: 'Altered Consciousness' },
      { code: 'paralysis_acute_flaccid', label: 'Sudden Paralysis (AFP)' },
      { code: 'seizures', label: 'Seizures' },
      { code: 'hydrophobia', label: 'Hydrophobia (fear of water)' },
      { code: 'photophobia', label: 'Photophobia (fear of light)' },
    ],
  },
  {
    key: 'other',
    label: 'Other Signs',
    tone: 'neutral',
    symptoms: [
      { code: 'muscle_pain', label: 'Muscle / Body Pain' },
      { code: 'joint_pain', label: 'Joint Pain' },
      { code: 'swollen_lymph_nodes', label: 'Swollen Lymph Nodes' },
      { code: 'retroauricular_lymph_nodes', label: 'Swollen Neck/Ear Nodes' },
      { code: 'conjunctivitis', label: 'Red Eyes / Conjunctivitis' },
      { code: 'loss_of_taste_smell', label: 'Loss of Taste / Smell' },
    ],
  },
]

/** What a chip of the primary screening stands for; a code that the form lacks marks nothing. */
export const PRIMARY_CHIP_SYMPTOMS: ReadonlyMap<string, readonly string[]> = new Map([
  ['fever', ['fever']],
  ['respiratory', ['cough', 'difficulty_breathing', 'sore_throat', 'runny_nose']],
  ['gastrointestinal', ['vomiting', 'diarrhea', 'abdominal_pain', 'nausea']],
  ['skin_rash', ['rash_maculopapular']],
  ['bleeding', ['bleeding', 'bloody_diarrhea', 'blood_in_vomit']],
  ['weakness_malaise', ['weakness', 'malaise', 'fatigue']],
  ['neurological', ['headache', 'altered_consciousness', 'neck_stiffness', 'seizures']],
  ['general_weakness', ['fatigue', 'malaise', 'muscle_pain']],
  ['pain', ['abdominal_pain', 'muscle_pain', 'joint_pain', 'headache']],
  ['other', []],
  ['cough', ['cough']],
  ['vomiting', ['vomiting']],
  ['diarrhea', ['diarrhea']],
  ['rash', ['rash_maculopapular']],
  ['jaundice', ['jaundice']],
  ['difficulty_breathing', ['difficulty_breathing']],
  ['altered_consciousness', ['altered_consciousness']],
  ['severe_headache', ['headache']],
])
