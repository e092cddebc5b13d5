/*
 * Turns vital signs and reported symptoms into alerts, flags, warnings and one emergency marker.
 * The vital sign bands are walked first and the symptom rules second, and both go through the same
 * `raise` closure, which adds to a single result object. Flags and warnings therefore stand vitals
 * first, then symptoms in the order of the rule table, whatever order the symptoms came in.
 */
import { isWithin, readFigure } from '../rules/figures'
import type { EngineVitals } from './findings'
import type { ClinicalValidation } from './types'
import { VITAL_SIGN_BANDS } from './vitalSignBands'

/**
 * One present sign of `signs` is enough to fire the rule. A rule without `flag` leaves a warning
 * only, and one without `emergency` does not ask for emergency triage.
 */
interface EmergencyRule {
  signs: readonly string[]
  warning: string
  flag?: string
  emergency?: true
}

const SYMPTOM_EMERGENCY_RULES: EmergencyRule[] = [
  {
    signs: ['bleeding', 'bleeding_gums_or_nose'],
    warning: 'Hemorrhagic manifestations — VHF isolation protocol required immediately.',
    flag: 'HEMORRHAGE_PRESENT',
  },
  {
    signs: ['altered_consciousness'],
    warning: 'Altered consciousness — neurological emergency assessment required.',
    flag: 'NEURO_EMERGENCY',
    emergency: true,
  },
  {
    signs: ['seizures'],
    warning: 'Active or recent seizures — emergency assessment required.',
    emergency: true,
  },
  {
    signs: ['hydrophobia'],
    warning: 'RABIES: Hydrophobia is pathognomonic — palliative care only. Notify IHR.',
    flag: 'RABIES_PATHOGNOMONIC',
    emergency: true,
  },
  {
    signs: ['paralysis_acute_flaccid'],
    warning:
      'Acute Flaccid Paralysis detected — AFP surveillance protocol required. Polio exclusion mandatory.',
    flag: 'AFP_DETECTED',
  },
]

/** Holds the vital signs and a few symptoms against what calls for care at once. */
export function validateClinicalData(
  present: readonly string[] = [],
  vitals: EngineVitals = {},
): ClinicalValidation {
  const validation: ClinicalValidation = {
    vital_alerts: {},
    critical_flags: [],
    clinical_warnings: [],
    needs_emergency_triage: false,
  }
  // Takes a partial rule so that a vital sign band can be raised just like a symptom rule. The
  // emergency marker is only ever set here, so a later, milder finding cannot clear it.
  const raise = ({ flag, warning, emergency }: Partial<EmergencyRule>) => {
    if (flag) validation.critical_flags.push(flag)
    if (warning) validation.clinical_warnings.push(warning)
    if (emergency) validation.needs_emergency_triage = true
  }

  for (const { key, figure, bands } of VITAL_SIGN_BANDS) {
    // The first band that holds the reading wins, so the order of the bands decides wherever two
    // overlap, and a sign yields one alert at most.
    const band = bands.find(bounds => isWithin(bounds, vitals[figure]))
    if (!band) continue
    const reading = String(readFigure(vitals[figure]))
    validation.vital_alerts[key] = { level: band.level, msg: band.msg.replace('{value}', reading) }
    raise(band)
  }
  for (const rule of SYMPTOM_EMERGENCY_RULES) {
    if (rule.signs.some(sign => present.includes(sign))) raise(rule)
  }
  return validation
}
