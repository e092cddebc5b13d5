import { hasAhfContact } from '@/engine/rules/graveContact'
import type { AnalysisResult, Evidence } from './askEngine'
import { immediateActionTexts, isBitten, mustSeePhysician } from './resultTexts'

/** How the catalogue's advice begins for those who must not simply go on. */
const URGENT_ADVICE = /^(?:Refer to hospital|Notify the district health office at once)/

/** Whether the form may propose to let the traveller go, here and among the actions of step 5. */
export function mayBeReleased(result: AnalysisResult, evidence: Evidence): boolean {
  const { present, absent, exposures, vitals } = evidence
  const isExamined = Boolean(vitals.temperature_c) || present.length + absent.length > 0
  return (
    isExamined &&
    !result.clinical_validation.needs_emergency_triage &&
    !result.ihr_notification_required &&
    !isBitten(evidence) &&
    !mustSeePhysician(evidence) &&
    !hasAhfContact(exposures, result.outbreak_context_used) &&
    !immediateActionTexts(result, evidence).some(text => URGENT_ADVICE.test(text))
  )
}
