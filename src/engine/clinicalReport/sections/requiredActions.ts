/*
 * Builds the report section that lists what staff must do next, from immediate protective steps
 * down to laboratory tests. The exported writer settles one risk level first and hands it to the
 * helpers that depend on it. Flags of the case pick blocks from a fixed table, while the record of
 * the leading disease supplies its own entry point action, clinical actions and tests. The helpers
 * share no state, and one with nothing to say returns an empty list, so spreading them in turn
 * yields the final bullets. Their order is the order of urgency that the section's text promises.
 */
import type { RiskLevel } from '@/records/kinds/codes'
import type { ReportedFlag } from '../../reportTexts/reportedAnswer'
import type { IHRTier } from '../../scorer/types'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { diagnosisName } from '../labels'
import type { SectionSeverity } from '../types'

/**
 * Only the two upper levels stand here. MEDIUM and LOW find no entry and fall back to 'moderate',
 * so this section never shows as 'low' or 'ok'.
 */
const SEVERITIES: Partial<Record<RiskLevel, SectionSeverity>> = {
  CRITICAL: 'critical',
  HIGH: 'high',
}

/** What a flag of the case asks for before anything else. */
const EMERGENCY_ACTIONS: { flags: ReportedFlag[]; bullets: string[] }[] = [
  {
    flags: ['VHF_PROTOCOL_ACTIVATED', 'NEEDS_IMMEDIATE_ISOLATION'],
    bullets: [
      '  IMMEDIATE — FULL PPE AND ISOLATION:',
      '     Isolate the traveller in a single room at once. Staff wear full PPE: N95 or PAPR respirator, face shield, disposable gown, double gloves and boot covers. The traveller must NOT return to the general screening area.',
      '     IHR basis: Article 23(1)(a) (health measures for travellers, including medical examination) and Article 43 (additional measures justified by a specific risk).',
    ],
  },
  {
    flags: ['AFP_SURVEILLANCE_ACTIVATED'],
    bullets: [
      '  IMMEDIATE — AFP SURVEILLANCE PROTOCOL:',
      '     Call the District Surveillance Officer at once. WHO GPEI requires 2 stool specimens at least 24 hours apart within 14 days of paralysis onset. A single confirmed wild poliovirus case is a PHEIC.',
    ],
  },
  {
    flags: ['BIOTERRORISM_PROTOCOL_ACTIVATED', 'BIOTERRORISM_ASSESSMENT_REQUIRED'],
    bullets: [
      '  MAXIMUM SECURITY — BIOTERRORISM ASSESSMENT:',
      '     Activate the national health security emergency protocol. Notify the national IHR focal point, the national surveillance authority and law enforcement. Share no case details with unauthorised staff. Keep all travel documents and belongings as possible evidence.',
    ],
  },
]

/**
 * The Record over IHRTier makes a new tier fail to compile until it gets a duty here.
 */
const TIER_DUTIES: Record<IHRTier, string> = {
  TIER_1_ALWAYS_NOTIFIABLE:
    'Tier 1 — WHO notification within 24 hours. Use the IHR Event Information System (EIS). The National IHR Focal Point must be notified immediately.',
  TIER_2_ANNEX2:
    'Tier 2 — Apply the four-question Annex 2 decision instrument. If ≥2 questions are YES, notify the National IHR Focal Point within 24 hours.',
}

/**
 * CRITICAL and HIGH share this one array, so an edit changes the defaults of both levels.
 */
const URGENT_ACTIONS = [
  'Transfer to designated health facility with isolation capacity',
  'Collect clinical specimens before antibiotics/antivirals if possible',
  'Document all close contacts on the conveyance and at the POE',
  'Initiate contact tracing per IDSR protocol',
]

/** For a case whose leading disease brings no actions of its own. */
const DEFAULT_ACTIONS: Record<RiskLevel, string[]> = {
  CRITICAL: URGENT_ACTIONS,
  HIGH: URGENT_ACTIONS,
  MEDIUM: [
    'Refer to health facility for clinical assessment and laboratory testing',
    'Provide traveller with health information card and follow-up instructions',
    'Record traveller contact details for potential follow-up',
  ],
  LOW: [
    'Health advice provided to traveller',
    'Advise to seek medical attention if symptoms worsen within 48–72 hours',
    'Provide emergency contact number for POE health facility',
  ],
}

const ORDER_OF_ACTIONS =
  'The actions are ordered by urgency and derive from the WHO AFRO IDSR 2021 action protocols, IHR 2005 Articles 18 and 23 and the WHO fact sheets of the disease.'

/**
 * Carries its own indentation because laboratoryTests adds it as it stands, without the arrow that
 * goes before each test.
 */
const LABORATORY_CONFIRMS =
  '     Laboratory confirmation is required to elevate classification from SUSPECTED to CONFIRMED. Clinical probability scoring supports triage decisions — it does not replace laboratory diagnosis.'

export const requiredActions: SectionWriter = facts => {
  // A missing risk level counts as MEDIUM throughout the section: severity 'moderate', the MEDIUM
  // default actions and, where no tier is set, 48 hours for reporting.
  const risk = facts.ihrRisk.risk_level ?? 'MEDIUM'
  return {
    id: 'required_actions',
    title: '8. REQUIRED ACTIONS & CLINICAL URGENCY',
    severity: SEVERITIES[risk] ?? 'moderate',
    paragraphs: [
      `The following actions are indicated based on the clinical assessment, IHR risk level (${risk}), and the specific disease signal. ${ORDER_OF_ACTIONS}`,
    ],
    bullets: [
      ...EMERGENCY_ACTIONS.flatMap(({ flags, bullets }) =>
        flags.some(flag => facts.flags.includes(flag)) ? bullets : [],
      ),
      ...entryPointAction(facts),
      ...notification(facts, risk),
      ...clinicalActions(facts, risk),
      ...laboratoryTests(facts),
    ],
  }
}

function entryPointAction({ topRow, topRecord }: CaseFacts): string[] {
  const action = topRecord?.who_case_definition?.poe_action
  // The row gives the name in the heading and the record gives the text, so both are needed. With
  // either missing, or with an empty action, heading and text are dropped together.
  if (!topRow || !action) return []
  return [`  DISEASE-SPECIFIC POE ACTION (${diagnosisName(topRow)}):`, `     ${action}`]
}

function notification({ ihrRisk, routing }: CaseFacts, risk: RiskLevel): string[] {
  // This switch outranks the tier: a case with a tier but no required alert gets no notification
  // lines.
  if (!ihrRisk.ihr_alert_required) return []
  // Reaches the text only when there is no tier, since the tier duties state their own times. HIGH
  // gets 48 hours like the levels below it.
  const hours = risk === 'CRITICAL' ? 24 : 48
  const duty = ihrRisk.ihr_tier
    ? TIER_DUTIES[ihrRisk.ihr_tier]
    : `Standard public health notification — report through the national IDSR system within ${hours} hours.`
  return ['\n  IHR NOTIFICATION REQUIRED:', `     Route to: ${routing}`, `     ${duty}`]
}

function clinicalActions({ topRecord }: CaseFacts, risk: RiskLevel): string[] {
  // A missing record and a record without actions both end as an empty list, which selects the
  // defaults. Own actions replace the defaults and are not mixed with them: one own action at HIGH
  // gives one arrow line, not five.
  const actions = topRecord?.immediate_actions ?? []
  return [
    '\n  CLINICAL ACTIONS:',
    ...(actions.length > 0 ? actions : DEFAULT_ACTIONS[risk]).map(action => `     → ${action}`),
  ]
}

function laboratoryTests({ topRow, topRecord }: CaseFacts): string[] {
  // Covers a missing record, a missing list and an empty list, so the heading and the closing note
  // on confirmation never stand without a test.
  if (!topRow || !topRecord?.recommended_tests?.length) return []
  return [
    `\n  RECOMMENDED LABORATORY TESTS (${diagnosisName(topRow)}):`,
    ...topRecord.recommended_tests.map(test => `     → ${test}`),
    LABORATORY_CONFIRMS,
  ]
}
