/*
 * Runs the engine on the form's present evidence, holds its answer in the shared analysis state
 * and has it weighed again with the officer's diseases. The warning and the logged report come
 * last and read the shared result, so they tell what the screens now show and not the engine's
 * first answer.
 */
import { hapticCritical, hapticWarning } from '@/shell/plugins/haptics'
import { useCaseRecords } from '../case/useCaseRecords'
import { caseLog } from '../caseLog'
import { useExposures } from '../exposures/useExposures'
import { useIdentity } from '../identity/useIdentity'
import { notify } from '../notify'
import { type AnalysisResult, analyseEvidence } from './askEngine'
import { diseaseDisplayName } from './diseaseNames'
import { useAnalysis } from './useAnalysis'
import { useDeclaredDiseases } from './useDeclaredDiseases'

/** The analysis that the officer asks for: the engine's, then with their own diseases on top. */
export function useAnalysisRun() {
  const { primary, secondaryCase, caseIdForNotices } = useCaseRecords()
  const { profile } = useIdentity()
  const exposures = useExposures()
  const { result, evidence, disagreement, holdAnalysis } = useAnalysis()
  const { addedDiseases, rerunAnalysisWithOfficerDiseases } = useDeclaredDiseases()

  function warnOfRisk({ ihr_risk, clinical_validation, top_diagnoses }: AnalysisResult) {
    const { risk_level, ihr_alert_required } = ihr_risk
    // Vibration and notice follow different rules: a LOW risk with `ihr_alert_required` gives the
    // critical vibration, yet the next check returns before a notice is sent.
    if (risk_level === 'CRITICAL' || ihr_alert_required) hapticCritical()
    else if (risk_level === 'HIGH' || clinical_validation.needs_emergency_triage) hapticWarning()
    if (risk_level !== 'HIGH' && risk_level !== 'CRITICAL') return
    const [top] = top_diagnoses
    // A notice shows on the locked phone, so it does not name the traveller.
    notify(notifier =>
      notifier.notifyHighRiskScreening({
        secondary_screening_id: caseIdForNotices(),
        traveler_label: null,
        risk_level,
        suspected_disease: top ? diseaseDisplayName(top.disease_id) : null,
      }),
    )
  }

  function logClinicalReport(answer: AnalysisResult) {
    const { vitals, present, absent, visited } = evidence.value
    // The report is only logged, and its verdict changes nothing on the form. An error in it is
    // caught here, so it cannot break off a run whose answer is already held.
    try {
      const report = globalThis.DISEASES?.generateClinicalReport?.(answer, {
        vitals,
        presentSymptoms: present,
        absentSymptoms: absent,
        visitedCountries: visited,
        exposures: exposures.answeredRows.value,
        travelerDirection: primary.value?.traveler_direction,
        poeCode: secondaryCase.value?.poe_code ?? '',
        travelerGender:
          profile.traveler_gender || secondaryCase.value?.traveler_gender || 'UNKNOWN',
        travelerAge: profile.traveler_age_years,
        officerOverride: { ...disagreement, addedDiseases: addedDiseases.value },
      })
      if (report) caseLog.ok(`generateClinicalReport: OK — verdict=${report.verdict}`)
    } catch (error) {
      caseLog.warn('generateClinicalReport threw', error)
    }
  }

  return function runAnalysis() {
    const own = analyseEvidence(evidence.value)
    holdAnalysis(own)
    // Must follow `holdAnalysis`, which sets the `engineResult` that the rerun starts from:
    // without one the rerun returns at once. In the other order, the engine's own suspects would
    // also overwrite the officer's.
    if (addedDiseases.value.length > 0) rerunAnalysisWithOfficerDiseases()
    warnOfRisk(result.value ?? own)
    logClinicalReport(result.value ?? own)
  }
}
