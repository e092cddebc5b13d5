import { isRecord } from '@/records/guards'
import { isBlank } from '@/records/lists'
import type { JsonObject } from '@/records/server/requestJson'
import { caseStage } from '@/records/serverCase'
import { celsiusOf } from '@/records/temperature'
import { isFlagSet, looseText, readCount, upperCode } from '@/records/values'
import { shortDisposition, shortSyndrome } from '../codes'

/** What the score and the pattern alerts read of a case. */
export type AssessedCase = JsonObject & Record<'symptoms' | 'exposures', JsonObject[]>

export type Findings = ReturnType<typeof findingsOf>

const EXPOSURE_WEIGHTS = new Map([
  ['KNOWN_CASE_CONTACT', 8],
  ['SICK_PERSON_CONTACT', 6],
  ['LAB_EXPOSURE', 6],
  ['FUNERAL_BURIAL', 5],
  ['MASS_GATHERING', 2],
])
const DEFAULT_EXPOSURE_WEIGHT = 3
const HIGH_TIER_WEIGHT = 5

/** The case form's codes for these exposures. */
const EXPOSURE_ALIASES = new Map([
  ['CONTACT_DEAD_BODY', 'FUNERAL_BURIAL'],
  ['CONTACT_PERSON_INFECTIOUS', 'SICK_PERSON_CONTACT'],
  ['LABORATORY_EXPOSURE', 'LAB_EXPOSURE'],
  ['MASS_GATHERING_PILGRIMAGE', 'MASS_GATHERING'],
])

/** A group matches when a present symptom's code contains one of its words. */
const PATTERN_SYMPTOM_GROUPS = {
  respiratory:
    /COUGH|SORE_THROAT|RUNNY_NOSE|CORYZA|DIFFICULTY_BREATHING|SHORTNESS_OF_BREATH|CHEST_PAIN/,
  gastrointestinal: /DIARRHEA|VOMITING|NAUSEA|ABDOMINAL_PAIN|BLOODY_STOOL/,
  neurological:
    /HEADACHE|CONFUSION|SEIZURES|NECK_STIFFNESS|STIFF_NECK|PHOTOPHOBIA|ALTERED_CONSCIOUSNESS/,
  haemorrhagic: /BLEEDING|BLOODY_STOOL|PETECHIAE|PETECHIAL|BRUISING/,
  skin: /RASH|SKIN_LESIONS|ITCHING/,
}

/** None for a reading that no living person has. */
function caseTemperatureC({ temperature_value, temperature_unit }: JsonObject) {
  const celsius = celsiusOf({ temperature_value, temperature_unit })
  return celsius !== null && celsius >= 25 && celsius <= 45 ? celsius : null
}

const FEVERISH_C = 37.5
const NORMAL_VITALS = [
  ['oxygen_saturation', 95, Number.POSITIVE_INFINITY],
  ['pulse_rate', 60, 100],
  ['respiratory_rate', 12, 20],
  ['bp_systolic', 110, Number.POSITIVE_INFINITY],
] as const

/** What is missing or no number is NaN, so that it is neither low nor high. */
const measured = (value: unknown) => readCount(value) ?? Number.NaN

/** What was not measured counts as normal; what is no number does not. */
function hasNormalVitals(held: JsonObject, celsius: number) {
  const isNormal = ([field, least, most]: (typeof NORMAL_VITALS)[number]) =>
    isBlank(held[field]) || (measured(held[field]) >= least && measured(held[field]) <= most)
  return !(celsius < 36 || celsius >= FEVERISH_C) && NORMAL_VITALS.every(isNormal)
}

/**
 * Whether the case can tell that somebody is well: symptoms, exposures and the temperature were
 * asked for, nothing stayed unknown, and the screening that referred them found no illness either.
 */
function isCheckedThrough({ symptoms, exposures, ...held }: AssessedCase, celsius: number) {
  const { primary_screening: screening } = held
  return (
    caseStage(held) !== 'closedUnscreened' &&
    Number.isFinite(celsius) &&
    symptoms.some(({ is_present }) => !isBlank(is_present)) &&
    exposures.length > 0 &&
    exposures.every(({ response }) => response === 'NO') &&
    isRecord(screening) &&
    !isFlagSet(screening.symptoms_present) &&
    !((celsiusOf(screening) ?? 0) >= FEVERISH_C)
  )
}

function presentSymptomCodes({ symptoms }: AssessedCase) {
  return symptoms
    .filter(symptom => isFlagSet(symptom.is_present))
    .map(symptom => upperCode(symptom.symptom_code))
}

function answered(exposures: JsonObject[], response: string) {
  return exposures
    .filter(exposure => exposure.response === response)
    .map(({ exposure_code }) => {
      const recorded = looseText(exposure_code)
      const code = EXPOSURE_ALIASES.get(recorded) ?? recorded
      return { recorded, code, weight: EXPOSURE_WEIGHTS.get(code) ?? DEFAULT_EXPOSURE_WEIGHT }
    })
}

/** The case in the terms of the rules. */
export function findingsOf(held: AssessedCase) {
  const celsius = caseTemperatureC(held) ?? Number.NaN
  const presentCodes = presentSymptomCodes(held)
  const matchesSymptomGroup = (group: RegExp) => presentCodes.some(code => group.test(code))
  const yes = answered(held.exposures, 'YES')
  const unknown = answered(held.exposures, 'UNKNOWN')
  const has = (answers: typeof yes, code: string) => answers.some(answer => answer.code === code)

  return {
    celsius,
    fever: celsius >= 38,
    spo2: measured(held.oxygen_saturation),
    pulse: measured(held.pulse_rate),
    breaths: measured(held.respiratory_rate),
    systolic: measured(held.bp_systolic),
    normalVitals: hasNormalVitals(held, celsius),
    checkedThrough: isCheckedThrough(held, celsius),
    emergency: Boolean(held.emergency_signs_present),

    symptoms: presentCodes.length,
    respiratory: matchesSymptomGroup(PATTERN_SYMPTOM_GROUPS.respiratory),
    gastrointestinal: matchesSymptomGroup(PATTERN_SYMPTOM_GROUPS.gastrointestinal),
    neurological: matchesSymptomGroup(PATTERN_SYMPTOM_GROUPS.neurological),
    haemorrhagic: matchesSymptomGroup(PATTERN_SYMPTOM_GROUPS.haemorrhagic),
    skin: matchesSymptomGroup(PATTERN_SYMPTOM_GROUPS.skin),

    asked: held.exposures.length,
    yes,
    unknown,
    highTier: yes.filter(({ weight }) => weight >= HIGH_TIER_WEIGHT),
    knownContact: has(yes, 'KNOWN_CASE_CONTACT'),
    sickContact: has(yes, 'SICK_PERSON_CONTACT'),
    funeral: has(yes, 'FUNERAL_BURIAL'),
    lab: has(yes, 'LAB_EXPOSURE'),
    unconfirmedContact: has(unknown, 'KNOWN_CASE_CONTACT'),
    unconfirmedFuneral: has(unknown, 'FUNERAL_BURIAL'),

    syndrome: shortSyndrome(held.syndrome_classification),
    disposition: shortDisposition(held.final_disposition),
    status: looseText(held.case_status),
    critical: held.risk_level === 'CRITICAL',
    followedUp: Boolean(held.followup_required),
  }
}
