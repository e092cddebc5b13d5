/*
 * Words and marks the findings of a case: a symptom gets an icon and a tone, and a travel row gets
 * a short text for its stay.
 */
import { tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import { upperKey } from '@/shell/wording'
import type { CaseSymptom, CaseTravelRow } from '../../lifecycle/caseFile/clinicalRecord'
import { wallDateText } from '../texts'

/**
 * The first match wins, so order matters: a name with both FEVER and RASH gets the thermometer.
 * The patterns are in capitals because they are tested against an `upperKey`.
 */
const GLYPHS: [RegExp, IconName][] = [
  [/FEVER|TEMP/, 'thermometer'],
  [/COUGH/, 'stethoscope'],
  [/DIARRH/, 'drop'],
  [/VOMIT/, 'pill'],
  [/RASH/, 'sparkle'],
  [/BLEED|HEMOR/, 'target'],
  [/HEAD|PAIN/, 'bolt'],
  [/FATIG|WEAK/, 'bed'],
  [/JAUND/, 'eye'],
]

export function symptomGlyph({ symptom_code, symptom_name }: CaseSymptom) {
  const name = upperKey(symptom_code || symptom_name)
  return GLYPHS.find(([words]) => words.test(name))?.[1] ?? 'pulse'
}

/**
 * The critical flag outranks the severity; an unknown severity reads as info.
 */
export function flagSeverityClass({ severity, is_critical }: CaseSymptom): Tone {
  if (is_critical || upperKey(severity) === 'SEVERE') return 'danger'
  return upperKey(severity) === 'MODERATE' ? 'warning' : 'info'
}

/** How long, else from when to when; empty when neither is known. */
export function stayText({ days_in_country, arrival_date, departure_date }: CaseTravelRow) {
  if (days_in_country) return tf('{n}d', { n: days_in_country })
  if (!arrival_date && !departure_date) return ''
  // One missing end shows as "?", so an open stay still tells its known date.
  return [arrival_date, departure_date].map(date => (date ? wallDateText(date) : '?')).join(' – ')
}
