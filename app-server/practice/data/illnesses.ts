/*
 * Holds the fixed table of illnesses from which practice cases are made; nothing here runs beyond
 * building it. An entry follows its traveller through the program: `examine` turns symptoms,
 * exposures and vitals into findings, `fileCase` turns the suspected diseases, actions and notes
 * into the decision, and `alertOn` reads the alert rule. The random arrivals draw from ten of the
 * eleven entries, leaving out `haemorrhagicFever`. Entries share the action and vitals constants,
 * so a change to one of those reaches several illnesses.
 */
import type { RiskLevel, RoutingLevel } from '@/records/kinds/codes'
import type { CaseVitalSigns } from '@/records/kinds/secondaryCase'

/** What the screener sees of a traveller, what the examination finds, and how the case ends. */
export interface Illness {
  /**
   * Broader than the symptoms and kept apart from them: `examine` and `fileCase` read only
   * `symptoms`, so a change to one list doesn't carry over to the other.
   */
  chips: string[]
  /** Least and most, in °C. */
  temperature: [number, number]
  /**
   * The order matters. The first symptom carries the onset date and the first three become the
   * reasoning behind each suspected disease, so put the most telling ones first. The code `fever`
   * must be spelled just so, because `examine` swaps it for `high_fever` from 39 °C.
   */
  symptoms: string[]
  /**
   * These are answered YES. The three exposures asked of everybody are added by `examine` and
   * answered NO unless they stand here.
   */
  exposures: string[]
  /** Laid over the signs of somebody who is only feverish. */
  vitals?: CaseVitalSigns
  syndrome: string
  /**
   * Goes into both the case and its alert. `CRITICAL` also keeps `usualCourse` from leaving the
   * alert unclosed.
   */
  risk: RiskLevel
  /** Disease ids with their confidence in percent, the most likely first. */
  suspected: [string, number][]
  /** As the server keeps it: in the older codes. */
  disposition: string
  /**
   * `fileCase` marks each one as done and doesn't remove repeats, so a code should stand only once
   * in the combined list.
   */
  actions: string[]
  /**
   * Used twice, as the officer's notes on the case and as the details of the alert.
   */
  notes: string
  /**
   * Without it the case is filed and no alert is raised. The title is made from the code,
   * `CASE_LOW` becoming "CASE LOW". At level `POE` the officer who opened the case handles the
   * alert, at other levels the responder of the post's crew; a missing tier is stored as null.
   */
  alert?: { code: string; level: RoutingLevel; tier?: string }
}

/**
 * A released traveller still gets an action code, so the case's list of actions isn't empty.
 */
const RELEASE = ['NO_ACTION_REQUIRED']
/**
 * Malaria and dog bite hold this very array, while typhoid spreads it into a new one; changing it
 * in place would alter both of the former.
 */
const REFER = ['CASE_INVESTIGATION', 'REFERRAL_HEALTH_FACILITY']
/**
 * The common part for the five gravest illnesses. The transferred ones add the referral to a
 * health facility, and the isolated ones add contact tracing.
 */
const ISOLATE = [
  'CASE_INVESTIGATION',
  'ISOLATION_PRECAUTIONS',
  'SPECIMEN_COLLECTION',
  'IHR_NOTIFICATION_INITIATED',
]
/**
 * Replaces the `NON_URGENT` and `WELL` that `examine` starts from, and leaves the measured signs
 * as drawn. A typhoid patient at 38.5 thus still has a pulse of 86 to 104: 68 to 86, plus 18 for
 * the fever.
 */
const URGENT: CaseVitalSigns = { triage_category: 'URGENT', general_appearance: 'UNWELL' }
/**
 * The one place that sets emergency signs to 1; cases with other vitals keep the 0 from their
 * opening.
 */
const EMERGENCY: CaseVitalSigns = {
  triage_category: 'EMERGENCY',
  general_appearance: 'SEVERELY_ILL',
  emergency_signs_present: 1,
}

/**
 * `satisfies` checks each entry against `Illness` yet keeps the exact keys, so a misspelt illness
 * name fails to compile where it is used. Signs fixed in `vitals` are final: cholera keeps its
 * pulse of 118, with nothing added for fever. A temperature range that crosses 39, as malaria's 38
 * to 39.3 does, lets the same illness be recorded with either `fever` or `high_fever`.
 */
export const ILLNESSES = {
  cold: {
    chips: ['respiratory'],
    temperature: [36.6, 37.3],
    symptoms: ['cough', 'coryza', 'sore_throat'],
    exposures: [],
    syndrome: 'ACUTE_RESPIRATORY_SYNDROME',
    risk: 'LOW',
    suspected: [['influenza_seasonal', 34]],
    disposition: 'RELEASED',
    actions: RELEASE,
    notes: 'Mild cough for three days, chest clear. Mask and advice given.',
  },
  influenza: {
    chips: ['fever', 'respiratory'],
    temperature: [37.8, 38.6],
    symptoms: ['fever', 'cough', 'headache', 'muscle_pain'],
    exposures: ['MASS_GATHERING_PILGRIMAGE'],
    syndrome: 'ACUTE_RESPIRATORY_SYNDROME',
    risk: 'MEDIUM',
    suspected: [
      ['influenza_seasonal', 58],
      ['covid_19', 31],
    ],
    disposition: 'RELEASED',
    actions: ['CASE_INVESTIGATION'],
    notes: 'Ill since a wedding last weekend. Told to stay at home and to call if breathless.',
  },
  upsetStomach: {
    chips: ['gastrointestinal'],
    temperature: [36.7, 37.6],
    symptoms: ['nausea', 'vomiting', 'abdominal_pain'],
    exposures: ['UNSAFE_FOOD_WATER'],
    syndrome: 'FOODBORNE_ILLNESS',
    risk: 'LOW',
    suspected: [['foodborne_illness', 47]],
    disposition: 'DELAYED',
    actions: ['CASE_INVESTIGATION'],
    notes: 'Vomited twice after a roadside meal. Rested and drank at the post; better afterwards.',
  },
  malaria: {
    chips: ['fever', 'pain', 'weakness_malaise'],
    temperature: [38, 39.3],
    symptoms: ['fever', 'chills', 'headache', 'joint_pain'],
    exposures: ['VECTOR_MOSQUITO'],
    vitals: { general_appearance: 'UNWELL' },
    syndrome: 'ACUTE_VECTOR_BORNE',
    risk: 'MEDIUM',
    suspected: [
      ['malaria_uncomplicated', 66],
      ['dengue', 19],
      ['typhoid_fever', 11],
    ],
    disposition: 'REFERRED',
    actions: REFER,
    notes: 'Fever with rigors every evening. Sent to the clinic for a malaria test.',
  },
  dogBite: {
    chips: ['pain', 'other'],
    temperature: [36.5, 37.1],
    symptoms: ['muscle_pain'],
    exposures: ['ANIMAL_BITE_SCRATCH'],
    syndrome: 'ZOONOTIC_EXPOSURE_ILLNESS',
    risk: 'LOW',
    suspected: [['dog_bite_rabies_exposure', 72]],
    disposition: 'REFERRED',
    actions: REFER,
    notes: 'Bitten on the calf by a stray dog two days ago. Wound washed; sent for vaccination.',
    alert: { code: 'CASE_LOW', level: 'POE' },
  },
  typhoid: {
    chips: ['fever', 'gastrointestinal'],
    temperature: [38.2, 39.1],
    symptoms: ['fever', 'abdominal_pain', 'headache', 'anorexia'],
    exposures: ['UNSAFE_FOOD_WATER'],
    vitals: URGENT,
    syndrome: 'ACUTE_FEBRILE_ILLNESS',
    risk: 'MEDIUM',
    suspected: [
      ['typhoid_fever', 54],
      ['malaria_uncomplicated', 28],
    ],
    disposition: 'REFERRED',
    actions: [...REFER, 'SPECIMEN_COLLECTION'],
    notes: 'Fever rising for a week, tender abdomen. Drinks from a shallow well.',
    alert: { code: 'CASE_MEDIUM', level: 'DISTRICT' },
  },
  measles: {
    chips: ['fever', 'skin_rash'],
    temperature: [38.1, 39.2],
    symptoms: ['fever', 'rash_maculopapular', 'rash_face_first', 'conjunctivitis', 'cough'],
    exposures: ['CONTACT_RASH_CASE', 'UNVACCINATED'],
    vitals: URGENT,
    syndrome: 'RASH_ILLNESS_FEVER',
    risk: 'HIGH',
    suspected: [
      ['measles', 78],
      ['rubella', 17],
    ],
    disposition: 'ISOLATED',
    actions: [...ISOLATE, 'CONTACT_TRACING_INITIATED'],
    notes: 'Rash began behind the ears two days ago. Never vaccinated. Passenger list requested.',
    alert: { code: 'HIGH_RISK_RASH_ILLNESS_FEVER', level: 'DISTRICT' },
  },
  cholera: {
    chips: ['gastrointestinal', 'general_weakness'],
    temperature: [36.4, 37.4],
    symptoms: ['diarrhea', 'vomiting', 'severe_dehydration', 'weakness'],
    exposures: ['UNSAFE_FOOD_WATER', 'GEOGRAPHIC_OUTBREAK_EXPOSURE'],
    vitals: { ...URGENT, pulse_rate: 118, bp_systolic: 94, bp_diastolic: 60 },
    syndrome: 'ACUTE_WATERY_DIARRHOEA',
    risk: 'HIGH',
    suspected: [
      ['cholera', 81],
      ['foodborne_illness', 12],
    ],
    disposition: 'TRANSFERRED',
    actions: [...ISOLATE, 'REFERRAL_HEALTH_FACILITY'],
    notes: 'Profuse watery stools since the night, sunken eyes. Rehydration begun at the post.',
    alert: { code: 'HIGH_RISK_ACUTE_WATERY_DIARRHOEA', level: 'PHEOC', tier: 'TIER_2_ANNEX2' },
  },
  pneumonia: {
    chips: ['fever', 'respiratory'],
    temperature: [38.8, 39.8],
    symptoms: ['fever', 'cough', 'difficulty_breathing', 'fatigue'],
    exposures: ['ANIMAL_LIVESTOCK_DOMESTIC', 'CONTACT_PERSON_INFECTIOUS'],
    vitals: { ...URGENT, pulse_rate: 116, respiratory_rate: 32, oxygen_saturation: 89 },
    syndrome: 'SEVERE_ACUTE_RESPIRATORY_INFECTION',
    risk: 'HIGH',
    suspected: [
      ['sari', 69],
      ['covid_19', 18],
      ['influenza_seasonal', 9],
    ],
    disposition: 'TRANSFERRED',
    actions: [...ISOLATE, 'REFERRAL_HEALTH_FACILITY'],
    notes: 'Breathless at rest; a brother has the same cough. Oxygen given, ambulance called.',
    alert: { code: 'IDSR_SARI_HYPOXIA', level: 'PHEOC', tier: 'TIER_2_ANNEX2' },
  },
  meningitis: {
    chips: ['fever', 'pain'],
    temperature: [39, 40.1],
    symptoms: ['fever', 'headache', 'stiff_neck', 'photophobia', 'altered_consciousness'],
    exposures: ['MASS_GATHERING_PILGRIMAGE'],
    vitals: { ...EMERGENCY, pulse_rate: 132, respiratory_rate: 26 },
    syndrome: 'MENINGITIS_ENCEPHALITIS',
    risk: 'CRITICAL',
    suspected: [
      ['meningococcal_meningitis', 84],
      ['malaria_severe', 13],
    ],
    disposition: 'TRANSFERRED',
    actions: [...ISOLATE, 'REFERRAL_HEALTH_FACILITY', 'CONTACT_TRACING_INITIATED'],
    notes: 'Drowsy, cannot bend the neck. Taken to the district hospital at once.',
    alert: { code: 'CRITICAL_VITALS', level: 'PHEOC' },
  },
  haemorrhagicFever: {
    chips: ['fever', 'bleeding'],
    temperature: [38.7, 39.7],
    symptoms: ['fever', 'bleeding', 'vomiting', 'weakness', 'muscle_pain'],
    exposures: ['CONTACT_DEAD_BODY', 'GEOGRAPHIC_OUTBREAK_EXPOSURE'],
    vitals: { ...EMERGENCY, pulse_rate: 124, bp_systolic: 88, bp_diastolic: 56 },
    syndrome: 'ACUTE_HAEMORRHAGIC_FEVER',
    risk: 'CRITICAL',
    suspected: [
      ['ebola_virus_disease', 71],
      ['marburg_virus_disease', 18],
      ['malaria_severe', 7],
    ],
    disposition: 'ISOLATED',
    actions: [...ISOLATE, 'CONTACT_TRACING_INITIATED'],
    notes:
      'Bleeding gums; helped at a burial ten days ago. In the isolation room, staff protected.',
    alert: { code: 'IDSR_AHF_HIGH', level: 'NATIONAL', tier: 'TIER_1_ALWAYS_NOTIFIABLE' },
  },
} satisfies Record<string, Illness>
