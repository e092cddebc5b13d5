import type { RecordedOutcome } from './lifecycle/caseFile/caseFile'
import type { CaseOutcome } from './lifecycle/writeBodies'

export const LAB_STATUS_LABELS = {
  PENDING: 'Pending',
  POSITIVE: 'Positive',
  NEGATIVE: 'Negative',
  INCONCLUSIVE: 'Inconclusive',
  INSUFFICIENT_SAMPLE: 'Insufficient sample',
  NOT_TESTED: 'Not tested',
}

export const PH_ACTION_LABELS = {
  STANDARD_SURVEILLANCE: 'Standard surveillance',
  ENHANCED_SURVEILLANCE: 'Enhanced surveillance',
  OUTBREAK_INVESTIGATION: 'Outbreak investigation',
  OUTBREAK_RESPONSE: 'Outbreak response',
  IHR_NOTIFIED: 'IHR notified',
}

export function blankOutcome(): CaseOutcome {
  return {
    case_classification: 'SUSPECTED',
    case_classification_reason: '',
    lab_status: '',
    lab_disease_code: '',
    lab_test_method: '',
    clinical_outcome: '',
    ph_action: '',
    outbreak_status: 'NONE',
    ihr_notified: false,
    ihr_reference: '',
    notes: '',
  }
}

/** Whether there is a test whose disease and method can be named. */
export const isTested = ({ lab_status }: CaseOutcome) =>
  lab_status !== '' && lab_status !== 'NOT_TESTED'

/** What an outcome says. Who made it is no part of that. */
export function statedFields(recorded: RecordedOutcome) {
  const isStated = ([field, value]: [string, unknown]) =>
    field !== 'source' && value !== '' && value !== null
  return Object.fromEntries(Object.entries(recorded ?? {}).filter(isStated))
}

/** The fields that the officer has changed since the form was filled. */
export function editedFields(outcome: CaseOutcome, filled: CaseOutcome) {
  const before = new Map<string, unknown>(Object.entries(filled))
  const isEdited = ([field, value]: [string, unknown]) => value !== before.get(field)
  return Object.fromEntries(Object.entries(outcome).filter(isEdited))
}
