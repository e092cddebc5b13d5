/*
 * Derives the flags that tell what has to be done about a case, from the fired overrides, the
 * ranked rows and the case facts. Override flags come first, then those for notification,
 * pregnancy and scant data, and repeats are dropped at the end. The rows are expected best first,
 * since notification looks at the leading three only.
 */
import type { ClinicalContext } from './findings'
import type { GlobalFlag, ScoredDiagnosis } from './types'

/**
 * Inclusive: a row at 25 is reportable, one at 24 is not.
 */
export const REPORTABLE_MIN_SCORE = 25

/** The flags that fired triage overrides raise, in the order in which they are raised. */
const OVERRIDE_GLOBAL_FLAGS: { rules: string[]; flags: GlobalFlag[] }[] = [
  {
    rules: ['override_vhf_red_flag', 'override_any_haemorrhage_fever_no_exposure'],
    flags: ['VHF_PROTOCOL_ACTIVATED', 'NEEDS_IMMEDIATE_ISOLATION', 'NEEDS_IHR_NOTIFICATION'],
  },
  {
    rules: ['override_acute_flaccid_paralysis'],
    flags: ['AFP_SURVEILLANCE_ACTIVATED', 'NEEDS_IHR_NOTIFICATION'],
  },
  {
    rules: ['override_watery_diarrhea_dehydration'],
    flags: ['CHOLERA_PROTOCOL_ACTIVATED'],
  },
  {
    rules: ['override_rabies_pathognomonic'],
    flags: ['RABIES_PROTOCOL_ACTIVATED', 'NEEDS_EMERGENCY_REFERRAL'],
  },
  {
    rules: ['override_smallpox_pustular_centrifugal'],
    flags: [
      'BIOTERRORISM_PROTOCOL_ACTIVATED',
      'NEEDS_IMMEDIATE_ISOLATION',
      'NEEDS_IHR_NOTIFICATION',
    ],
  },
  {
    rules: ['override_skin_eschar'],
    flags: ['BIOTERRORISM_ASSESSMENT_REQUIRED'],
  },
  {
    rules: ['override_meningitis_triad'],
    flags: ['MENINGITIS_PROTOCOL_ACTIVATED', 'NEEDS_EMERGENCY_REFERRAL'],
  },
]

const NOTIFIABLE_TIERS: ReadonlySet<string> = new Set(['tier_1_ihr_critical', 'tier_2_ihr_annex2'])

const PREGNANCY_RISK_DISEASES: ReadonlySet<string> = new Set([
  'zika',
  'rift_valley_fever',
  'rubella',
  'malaria_severe',
  'malaria_uncomplicated',
])

/**
 * Whether there are too few findings is judged by the caller; here it only becomes a flag.
 */
interface FlagEvidence {
  topRows: readonly ScoredDiagnosis[]
  firedOverrides: readonly string[]
  context: ClinicalContext
  hasTooFewFindings: boolean
}

const isReportable = (row: ScoredDiagnosis) => row.final_score >= REPORTABLE_MIN_SCORE

/** Whether a disease that the IHR makes notifiable is among the first three. */
export function ranksNotifiableDisease(topRows: readonly ScoredDiagnosis[]): boolean {
  // The cut comes before the test, so a notifiable disease in fourth place does not count, even if
  // none of the first three is reportable.
  return topRows
    .slice(0, 3)
    .some(row => isReportable(row) && NOTIFIABLE_TIERS.has(row.priority_tier))
}

/** What the findings demand beyond the ranking, each flag once, in the order raised. */
export function deriveGlobalFlags(evidence: FlagEvidence): GlobalFlag[] {
  const { topRows, firedOverrides, context, hasTooFewFindings } = evidence
  // Goes through the table and not through the fired overrides, so the table sets the order, and
  // two fired rules of one entry raise its flags once. `flatMap` makes a new array, so the pushes
  // below leave the table untouched.
  const flags = OVERRIDE_GLOBAL_FLAGS.filter(({ rules }) =>
    rules.some(rule => firedOverrides.includes(rule)),
  ).flatMap(({ flags }) => flags)

  if (ranksNotifiableDisease(topRows)) {
    flags.push('NEEDS_IHR_NOTIFICATION', 'NEEDS_PUBLIC_HEALTH_NOTIFICATION')
  }
  // Looks at all the rows given, not just the first three, and an unknown pregnancy raises
  // nothing.
  if (
    context.pregnant === true &&
    topRows.some(row => isReportable(row) && PREGNANCY_RISK_DISEASES.has(row.disease_id))
  ) {
    flags.push('PREGNANCY_RISK_FLAG')
  }
  if (hasTooFewFindings) flags.push('INSUFFICIENT_DATA')
  // A set keeps the first place of each flag. When a haemorrhagic fever override and a notifiable
  // disease both ask for IHR notification, the flag stays where the override put it.
  return [...new Set(flags)]
}
