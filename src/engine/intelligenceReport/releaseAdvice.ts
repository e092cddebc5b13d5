/*
 * Chooses what is advised for a traveller classified as a non-case. There are three fixed answers,
 * each with a short action and a full recommendation, so that both wordings of a decision stay
 * together. Nothing here checks that the traveller is a non-case: the caller must have settled
 * that.
 */
import type { ReportFacts } from './reportFacts'

interface ReleaseAdvice {
  action: string
  recommendation: string
}

const STANDARD_RELEASE: ReleaseAdvice = {
  action: 'Standard release — document',
  recommendation:
    'RECOMMENDATION: Standard precautionary release. Document this assessment. No IHR notification is required. The officer keeps the clinical authority to override this classification when findings outside the digital assessment suggest otherwise.',
}

const EMERGENCY_ASSESSMENT: ReleaseAdvice = {
  action: 'Emergency medical assessment before release',
  recommendation:
    'RECOMMENDATION: Emergency medical assessment before release. No symptom was recorded, but the vital signs meet the emergency triage threshold. Document this assessment. The officer keeps the clinical authority to override this classification.',
}

const SUSPECTED_DISEASE: ReleaseAdvice = {
  action: 'Clinical assessment before release',
  recommendation:
    "RECOMMENDATION: Clinical assessment before release. No symptom was recorded, but the officer's suspicion requires a notification. Document this assessment and the reasons for the suspicion.",
}

/** Whether a traveller who is not a case may go on. */
export function releaseAdvice({ validation, suspicion }: ReportFacts): ReleaseAdvice {
  // The vital signs come first: with both an emergency and a suspicion, the emergency advice is
  // given and the suspicion does not alter it.
  if (validation.needs_emergency_triage) return EMERGENCY_ASSESSMENT
  return suspicion ? SUSPECTED_DISEASE : STANDARD_RELEASE
}
