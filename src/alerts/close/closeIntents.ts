/*
 * Turns an officer's account of how an alert ended into the two things a close sends: a proposed
 * case outcome and the close arguments. The chosen key of CLOSE_INTENTS selects the category and a
 * set of outcome fields, which are laid over defaults read from the case file and over what was
 * recorded before. Nothing passed in is changed, so a proposal can be worked out again whenever
 * the case file changes.
 */
import type { AlertCloseCategory } from '@/records/kinds/alert'
import { tKnown } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import { upperKey } from '@/shell/wording'
import { blankOutcome, statedFields } from '../caseOutcome'
import type { AlertCaseFile, RecordedOutcome } from '../lifecycle/caseFile/caseFile'
import type { CaseOutcome, CloseArguments } from '../lifecycle/writeBodies'
import { codeText } from '../words/codeWords'

interface Intent {
  title: string
  /** The line under the title; a recovery names the case's disease instead. */
  line?: string
  icon: IconName
  tone: Tone
  /**
   * What closePayloadForIntent sends. It need not match the key: CUSTOM sends OTHER.
   */
  category: AlertCloseCategory
}

/** What the officer says happened, in the order in which it is offered. */
export const CLOSE_INTENTS = {
  RESOLVED_RECOVERED: {
    title: 'Resolved — recovered',
    line: undefined,
    icon: 'heart',
    tone: 'success',
    category: 'RESOLVED',
  },
  FALSE_POSITIVE: {
    title: 'False positive',
    line: 'Not a real case → discarded · standard surveillance',
    icon: 'blocked',
    tone: 'neutral',
    category: 'FALSE_POSITIVE',
  },
  LOST_TO_FOLLOWUP: {
    title: 'Lost to follow-up',
    line: 'Traveller could not be re-contacted',
    icon: 'search',
    tone: 'warning',
    category: 'LOST_TO_FOLLOWUP',
  },
  DECEASED: {
    title: 'Deceased',
    line: 'Triggers an outbreak investigation',
    icon: 'flag',
    tone: 'danger',
    category: 'DECEASED',
  },
  TRANSFERRED: {
    title: 'Transferred out of country',
    line: 'Continuing care abroad',
    icon: 'plane',
    tone: 'info',
    category: 'TRANSFERRED_OUT_OF_COUNTRY',
  },
  DUPLICATE: {
    title: 'Duplicate',
    line: 'Of another alert',
    icon: 'copy',
    tone: 'neutral',
    category: 'DUPLICATE',
  },
  CUSTOM: {
    title: 'Custom',
    line: "I'll fill out details myself",
    icon: 'edit',
    tone: 'neutral',
    category: 'OTHER',
  },
} as const satisfies Record<string, Intent>

/**
 * A new key in the table also needs an entry in byIntent below, whose Record type demands them
 * all.
 */
export type CloseIntent = keyof typeof CLOSE_INTENTS

/** They go to the server in English, in whichever language they are shown. */
const REASONS = {
  LAB_CONFIRMED: 'Lab-confirmed; case responded to treatment and recovered.',
  RESOLVED_RECOVERED: 'Clinically managed; resolved without lab confirmation.',
  FALSE_POSITIVE: 'Officer review concluded the alert was not a true case.',
  LOST_TO_FOLLOWUP: 'Traveller could not be re-contacted within follow-up window.',
  DECEASED: 'Traveller died during the response window.',
  TRANSFERRED: 'Case transferred out of country for continued care.',
  DUPLICATE: 'Duplicate of another alert; outcome tracked on the canonical record.',
}

/** The first of those with the highest confidence. */
export function topSuspectedDisease(caseFile: AlertCaseFile | null) {
  // Copied first, because sort works in place and would reorder the case file's own list.
  const diseases = [...(caseFile?.suspected_diseases ?? [])]
  // A missing confidence counts as 0, and an empty list gives undefined.
  return diseases.sort((a, b) => (b.confidence ?? 0) - (a.confidence ?? 0))[0]
}

/** A disease of the case in words; a code that somebody typed stays as it is. */
export function diseaseText(caseFile: AlertCaseFile | null, code: string) {
  // Compared exactly, so a typed code that differs only in case finds no disease.
  const disease = caseFile?.suspected_diseases.find(({ disease_code }) => disease_code === code)
  return disease ? tKnown(disease.disease_name) || codeText(code) : code
}

/** One positive sample outweighs any number of negative ones. */
function sampleLabResult({ samples }: AlertCaseFile) {
  // The status stands in for a sample that has no result yet.
  const results = samples.map(sample => upperKey(sample.result || sample.sample_status))
  if (results.some(result => result.includes('POS'))) return 'POSITIVE'
  // Part of the word is enough, so a laboratory's "neg." is still read as NEGATIVE.
  if (results.some(result => result.includes('NEG'))) return 'NEGATIVE'
  // Samples that say neither are still awaited; an empty list means that none was taken.
  return samples.length > 0 ? 'PENDING' : 'NOT_TESTED'
}

/** An officer's classification stands. One that a guided close worked out may be out of date. */
function isClassified(recorded: RecordedOutcome) {
  const { case_classification = '', source } = recorded ?? {}
  // Of the wizard's own outcomes only CONFIRMED survives; a DISCARDED from an earlier guided close
  // gives way to the new intent.
  if (source === 'WIZARD') return case_classification === 'CONFIRMED'
  // SUSPECTED is what a blank form starts with, so it does not show that anybody decided.
  return case_classification !== '' && case_classification !== 'SUSPECTED'
}

/**
 * INCONCLUSIVE and INSUFFICIENT_SAMPLE are not among these, so a recorded one is not replaced by
 * what the samples say.
 */
const isUntested = (lab_status: string) => lab_status === 'PENDING' || lab_status === 'NOT_TESTED'

/** The outcome that the wizard proposes: what was recorded, with what the intent says of it. */
export function inferCaseOutcome(
  intent: CloseIntent,
  caseFile: AlertCaseFile | null,
  recorded: RecordedOutcome = caseFile?.case_outcome ?? null,
): CaseOutcome {
  const alert = caseFile?.alert
  const isTier1 = upperKey(alert?.ihr_tier).includes('TIER_1')
  const isHighRisk = alert?.risk_level === 'CRITICAL' || alert?.risk_level === 'HIGH'
  const surveillance = isHighRisk ? 'ENHANCED_SURVEILLANCE' : 'STANDARD_SURVEILLANCE'
  const top = topSuspectedDisease(caseFile)
  const sampled = caseFile ? sampleLabResult(caseFile) : 'NOT_TESTED'
  // Later spreads win: guesses from the case file replace the blanks, and recorded fields replace
  // the guesses. A recorded '' is dropped beforehand and cannot wipe a guess, but false counts as
  // stated, so a recorded ihr_notified of false beats tier 1.
  const start: CaseOutcome = {
    ...blankOutcome(),
    lab_status: sampled,
    lab_disease_code: top?.disease_code ?? '',
    ph_action: isTier1 ? 'IHR_NOTIFIED' : surveillance,
    ihr_notified: isTier1,
    ...statedFields(recorded),
    source: 'WIZARD',
  }
  // A recorded PENDING becomes NEGATIVE once a sample reads "neg.".
  if (isUntested(start.lab_status) && !isUntested(sampled)) start.lab_status = sampled
  // Read after the correction above, so that a positive sample can confirm a case still recorded
  // as pending.
  const isConfirmed = start.lab_status === 'POSITIVE'
  const unconfirmed = top ? 'PROBABLE' : 'SUSPECTED'

  // Fields that an intent leaves out keep their value from start: DUPLICATE, for one, does not
  // touch the clinical outcome.
  const byIntent: Record<CloseIntent, Partial<CaseOutcome>> = {
    RESOLVED_RECOVERED: {
      case_classification: isConfirmed ? 'CONFIRMED' : unconfirmed,
      clinical_outcome: 'RECOVERED',
      case_classification_reason: isConfirmed ? REASONS.LAB_CONFIRMED : REASONS.RESOLVED_RECOVERED,
    },
    FALSE_POSITIVE: {
      case_classification: 'DISCARDED',
      clinical_outcome: 'RECOVERED',
      ph_action: 'STANDARD_SURVEILLANCE',
      case_classification_reason: REASONS.FALSE_POSITIVE,
    },
    LOST_TO_FOLLOWUP: {
      case_classification: 'LOST_TO_FOLLOWUP',
      clinical_outcome: 'LOST_TO_FOLLOWUP',
      case_classification_reason: REASONS.LOST_TO_FOLLOWUP,
    },
    DECEASED: {
      case_classification: isConfirmed ? 'CONFIRMED' : unconfirmed,
      clinical_outcome: 'DECEASED',
      ph_action: 'OUTBREAK_INVESTIGATION',
      case_classification_reason: REASONS.DECEASED,
    },
    TRANSFERRED: {
      case_classification: isConfirmed ? 'CONFIRMED' : 'SUSPECTED',
      clinical_outcome: 'TRANSFERRED',
      case_classification_reason: REASONS.TRANSFERRED,
    },
    DUPLICATE: {
      case_classification: 'UNKNOWN',
      case_classification_reason: REASONS.DUPLICATE,
    },
    CUSTOM: { case_classification: 'SUSPECTED', case_classification_reason: '' },
  }
  // Set aside before the intent overwrites them. A kept classification brings its own reason
  // along, even an empty one, and not the intent's.
  const { case_classification, case_classification_reason } = start
  // A false positive replaces even an officer's classification, since it says that there was no
  // case.
  const isKept = intent !== 'FALSE_POSITIVE' && isClassified(recorded)
  // Only a laboratory confirms a case, so one whose result nobody entered was tested all the same.
  const lacksResult =
    isKept &&
    case_classification === 'CONFIRMED' &&
    !recorded?.lab_status &&
    isUntested(start.lab_status)
  // The order matters: the kept classification must follow the intent's fields to win over them. A
  // confirmed case with neither result nor samples ends with '' where start had NOT_TESTED.
  return {
    ...start,
    ...byIntent[intent],
    ...(isKept && { case_classification, case_classification_reason }),
    ...(lacksResult && { lab_status: '' }),
  }
}

/**
 * Depends on the intent alone; nothing from the case file goes into the note.
 */
export function closePayloadForIntent(intent: CloseIntent): CloseArguments {
  return { close_category: CLOSE_INTENTS[intent].category, close_note: '' }
}
