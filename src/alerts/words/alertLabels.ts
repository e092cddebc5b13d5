/*
 * Puts the codes of alerts and cases into words and tones for the user. The tables hold English
 * texts by code, and the small functions below look a code up and choose what to show when it is
 * missing or unknown. Their defaults differ: some fall back to a fixed text, some to whatever
 * `labelOrWords` or `codeText` makes of the code. The tier explainer differs from these, since it
 * searches within the written value instead of looking up a whole code.
 */
import type { AlertWriteKind } from '@/records/alertOutbox'
import type { ServerAlertRow } from '@/records/kinds/alert'
import type { CaseEnding } from '@/records/serverCase'
import { untoldDisposition } from '@/screening/secondary/labels'
import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { caseStatusLabel, upperKey } from '@/shell/wording'
import { codeText, labelIn, labelOrWords } from './codeWords'

const RISK_LABELS = {
  CRITICAL: 'Critical',
  HIGH: 'High',
  MEDIUM: 'Medium',
  LOW: 'Low',
}

const ALERT_STATUS_LABELS = {
  OPEN: 'Not yet acknowledged',
  ACKNOWLEDGED: 'Acknowledged',
  CLOSED: 'Closed',
}

/**
 * Names the levels themselves; `WHERE_NOW_LABELS` says in a phrase where an alert is at such a
 * level.
 */
const LEVEL_LABELS = {
  POE: 'Point of entry',
  DISTRICT: 'District',
  PHEOC: 'Province',
  NATIONAL: 'National',
  WHO: 'WHO',
}

const WHERE_NOW_LABELS = {
  POE: 'At the point of entry',
  DISTRICT: 'With the district team',
  PHEOC: 'Sent to the province',
  NATIONAL: 'At national level',
}

const CLOSE_CATEGORY_LABELS = {
  RESOLVED: 'Dealt with',
  FALSE_POSITIVE: 'Raised in error, not a case',
  DUPLICATE: 'Duplicate of another alert',
  LOST_TO_FOLLOWUP: 'Traveller could not be traced',
  TRANSFERRED_OUT_OF_COUNTRY: 'Traveller left the country',
  DECEASED: 'Traveller died',
  OTHER: 'Other reason',
}

/**
 * Both the full words and the single letters are keys, so either form of the code gets the same
 * label.
 */
const TRAVELLER_SEX_LABELS = {
  MALE: 'Male',
  FEMALE: 'Female',
  M: 'Male',
  F: 'Female',
  OTHER: 'Other',
}

const TASK_STATUS_LABELS = {
  PENDING: 'Not started',
  IN_PROGRESS: 'In progress',
  COMPLETED: 'Done',
  BLOCKED: 'Held up',
  NOT_APPLICABLE: 'Not needed',
}

const NOTICE_TYPE_LABELS = {
  ALERT_CASE_FILE: 'Alert notice with the case details',
  ALERT_CLOSED: 'Notice that the alert was closed',
  ESCALATION: 'Notice that the alert was passed up',
  PHEIC_ADVISORY: 'Advisory on an international emergency',
  SECONDARY_SCREENING_OPENED: 'Notice that secondary screening started',
  ALERT_BREACH: 'Notice that a response target was missed',
  ALERT_ACKNOWLEDGED: 'Notice that the alert was acknowledged',
}

/**
 * DETECT and NOTIFY both measure the acknowledgement, one against the first target and one against
 * the latest time allowed; RESPOND measures the closing.
 */
export const BREACH_PHASE_LABELS = {
  DETECT: 'Acknowledging (first target)',
  NOTIFY: 'Acknowledging (latest time allowed)',
  RESPOND: 'Closing',
}

export const BOTTLENECK_CATEGORY_LABELS = {
  CAPACITY: 'Not enough staff',
  TRAINING: 'Training',
  COMMS: 'Communication',
  LAB: 'Laboratory',
  LEADERSHIP: 'Leadership',
  COORDINATION: 'Coordination',
  LEGAL: 'Law or rules',
  SUPPLIES: 'Supplies',
  OTHER: 'Another reason',
}

/**
 * The `Record` type demands a text for each kind of write, which is why `alertWriteLabel` needs no
 * fallback. The texts stay in English here and are translated at each call.
 */
const WRITE_LABELS: Record<AlertWriteKind, string> = {
  acknowledge: 'Acknowledge',
  close: 'Close case',
  reopen: 'Reopen alert',
  reassign: 'Reassign owner',
  escalate: 'Escalate',
  pheic: 'Declare PHEIC',
  'followup.add': 'Add follow-up',
  'followup.update': 'Change follow-up',
  'blocker.resolve': 'Resolve blocker',
  'outcome.record': 'Record outcome',
  'comment.post': 'Add comment',
  'evidence.add': 'Attach evidence',
  'breach.log': 'Log SLA breach',
}

/**
 * A map with `unknown` keys can be asked about any value without a cast. The match is exact:
 * "critical" in small letters finds nothing and ends as neutral.
 */
const RISK_TONES = new Map<unknown, Tone>([
  ['CRITICAL', 'danger'],
  ['HIGH', 'warning'],
  ['MEDIUM', 'info'],
  ['LOW', 'success'],
])

const STATUS_TONES = new Map<unknown, Tone>([
  ['OPEN', 'warning'],
  ['ACKNOWLEDGED', 'info'],
  ['CLOSED', 'success'],
])

export const alertRiskTone = (risk: unknown) => RISK_TONES.get(risk) ?? 'neutral'
export const alertStatusTone = (status: unknown) => STATUS_TONES.get(status) ?? 'neutral'

/**
 * An unknown risk is worded as Medium, yet `alertRiskTone` gives it neutral and not the info tone
 * of MEDIUM.
 */
export const alertRiskLabel = (risk: unknown) => labelIn(RISK_LABELS, risk) || t('Medium')
/**
 * An unknown status reads as not yet acknowledged, so it does not pass for an alert that has been
 * dealt with.
 */
export const alertStatusLabel = (status: unknown) =>
  labelIn(ALERT_STATUS_LABELS, status) || t('Not yet acknowledged')
export const alertLevelLabel = (level: unknown) => labelIn(LEVEL_LABELS, level) || t('District')
/**
 * Adds no fixed text of its own, unlike the task and notice labels below, so callers must be ready
 * for an empty result.
 */
export const closeCategoryLabel = (code: unknown) => labelOrWords(CLOSE_CATEGORY_LABELS, code)
export const travellerSexLabel = (sex: unknown) =>
  labelIn(TRAVELLER_SEX_LABELS, sex) || t('Not recorded')
export const taskStatusLabel = (status: unknown) =>
  labelOrWords(TASK_STATUS_LABELS, status) || t('Not started')
export const noticeTypeLabel = (code: unknown) =>
  labelOrWords(NOTICE_TYPE_LABELS, code) || t('Notice')
export const alertWriteLabel = (kind: AlertWriteKind) => t(WRITE_LABELS[kind])
export const breachPhaseLabel = (phase: unknown) => labelOrWords(BREACH_PHASE_LABELS, phase)
export const bottleneckCategoryLabel = (code: unknown) =>
  labelOrWords(BOTTLENECK_CATEGORY_LABELS, code)

/** How the case ended; a chosen outcome that the code does not tell goes before the code's words. */
export const outcomeText = (ending: CaseEnding) =>
  t(untoldDisposition(ending)) || codeText(ending.final_disposition)

/** A case's status in its words where there are any, else the code's. */
export function caseStatusText(status: unknown) {
  // The label comes back untranslated and goes through `t` here.
  const label = caseStatusLabel(status)
  return label ? t(label) : codeText(status)
}

/**
 * The level that the alert was routed to goes before the level that owns it now. The default also
 * covers a missing alert.
 */
export function alertWhereNow(alert: ServerAlertRow | null | undefined) {
  const level = alert?.routed_to_level || alert?.current_owner_level
  return labelIn(WHERE_NOW_LABELS, level) || t('With the district team')
}

/**
 * OFFICER is the one value told apart; any other, a missing one included, reads as raised by the
 * rules.
 */
export function alertOriginLabel(generatedFrom: unknown) {
  return upperKey(generatedFrom) === 'OFFICER'
    ? t('Raised by an officer')
    : t('Raised by the screening rules')
}

/**
 * A null `tier` comes with an empty `label` and `means`, so test `tier` before showing the texts.
 */
export interface TierExplainer {
  tier: 1 | 2 | null
  label: string
  means: string
}

/** What the tier that is written on an alert obliges the country to do. */
export function ihrTierExplainer(alert: ServerAlertRow | null | undefined): TierExplainer {
  // A missing alert or tier becomes an empty string, which matches neither test. `includes` also
  // accepts a longer value around the tier, such as "TIER_1_X", and a value that holds both tiers
  // counts as tier 1 because that is tested first.
  const written = String(alert?.ihr_tier ?? '')
  if (written.includes('TIER_1')) {
    return {
      tier: 1,
      label: t('Must always be reported to the World Health Organization'),
      means: t('One case is enough. The national focal point makes the report.'),
    }
  }
  if (written.includes('TIER_2')) {
    return {
      tier: 2,
      label: t('Needs an assessment before it is reported'),
      means: t(
        'The national team answers four questions. If two answers are yes, it is reported to the World Health Organization within 24 hours.',
      ),
    }
  }
  // No known tier is written on the alert, so nothing is claimed; `ihrTierPill` turns this into an
  // empty text.
  return { tier: null, label: '', means: '' }
}
