/*
 * Puts the alerts on vital signs into words and adds the critical flags and the call for emergency
 * triage. The alerts, flags and triage decision come from the clinical validation; here each alert
 * is only joined with a fixed text on what such a reading can mean. No reading is compared with a
 * threshold in this code.
 */
import { listed } from '../../reportTexts/wording'
import type { VitalKey } from '../../scorer/types'
import type { SectionWriter } from '../reportFacts'

const METHOD =
  'The readings are interpreted against the WHO emergency thresholds and those of WHO AFRO IDSR. Vital signs feed the IHR risk level (computeIHRRiskLevel): critical values can raise the routing level, whatever the diseases score.'

interface Interpretation {
  sign: string
  significance: string
}

/**
 * The record type demands a text for each vital sign that the scorer knows.
 */
const INTERPRETATIONS: Record<VitalKey, Interpretation> = {
  temperature: {
    sign: 'Temperature',
    significance:
      'Fever of 38.5°C or more is the WHO AFRO IDSR threshold for notifiable febrile illness. From 40°C on, febrile seizures and multi-organ failure are a risk. A low temperature can be a sign of sepsis.',
  },
  pulse: {
    sign: 'Pulse rate',
    significance:
      'Tachycardia in a febrile traveller may mean sepsis, severe malaria or the shock phase of VHF. A slow pulse can be a sign of heart disease or of a drug.',
  },
  respiratory: {
    sign: 'Respiratory rate',
    significance:
      'A rate of 30/min or more is a WHO SARI emergency criterion and a risk of respiratory failure.',
  },
  spo2: {
    sign: 'Oxygen saturation',
    significance:
      'SpO2 below 90% needs oxygen at once and meets the WHO EMERGENCY triage criteria.',
  },
  bp: {
    sign: 'Blood pressure',
    significance:
      'A systolic pressure below 90 mmHg is shock: sepsis, severe haemorrhage or late-phase VHF.',
  },
}

/**
 * A map over plain strings, because the keys of the alerts arrive as strings. It lets an unknown
 * key come back as undefined, where the typed record would claim a hit.
 */
const interpretations = new Map<string, Interpretation>(Object.entries(INTERPRETATIONS))

const EMERGENCY_TRIAGE =
  'EMERGENCY TRIAGE REQUIRED: Vital signs or symptom patterns meet the WHO emergency triage threshold. The traveller must not be released without an emergency medical assessment.'

export const vitalSigns: SectionWriter = ({ validation }) => {
  const { vital_alerts = {}, critical_flags = [], needs_emergency_triage } = validation
  const readings = Object.entries(vital_alerts).map(([key, { msg }]) => readingText(key, msg))
  // Seizures are an emergency that neither a vital sign nor a flag tells of.
  if (readings.length === 0 && critical_flags.length === 0 && !needs_emergency_triage) return null
  // A section that exists is high at least; the need for triage makes it critical, even without a
  // single reading. The empty strings among the bullets set the blocks apart as blank lines.
  return {
    id: 'vital_signs',
    title: 'VITAL SIGNS CLINICAL INTERPRETATION',
    level: needs_emergency_triage ? 'critical' : 'high',
    body: METHOD,
    bullets: [
      ...readings,
      ...(critical_flags.length > 0
        ? ['', `CRITICAL CLINICAL FLAGS: ${listed(critical_flags)}`]
        : []),
      ...(needs_emergency_triage ? ['', EMERGENCY_TRIAGE] : []),
    ],
  }
}

/**
 * The message is followed directly by the next sentence, so it should bring its own full stop. A
 * key without an interpretation is shown raw with its message, so that no alert is lost.
 */
function readingText(key: string, message: string): string {
  const known = interpretations.get(key)
  return known
    ? `${known.sign}: ${message} Clinical significance: ${known.significance}`
    : `${key}: ${message}`
}
