/*
 * Rebuilds the shared form state from a referral and, where there is one, its stored case. Each
 * filling starts by emptying the form, then either resumes the stored case or begins a new one. On
 * both ways `followStoredAnswers` runs before the prefills, and a closed record gets fewer of them
 * or none.
 */
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { analyseEvidence } from '../analysis/askEngine'
import { useAnalysis } from '../analysis/useAnalysis'
import { useDeclaredDiseases } from '../analysis/useDeclaredDiseases'
import { useDecision } from '../disposition/useDecision'
import { RESPONSE_OPTIONS, useExposures } from '../exposures/useExposures'
import { useIdentity } from '../identity/useIdentity'
import { codeAmong } from '../options'
import { usePrefills } from '../prefill/usePrefills'
import { useProvenance } from '../prefill/useProvenance'
import { useSymptoms } from '../symptoms/useSymptoms'
import type { CaseRows } from './caseRows'
import { readNameDraft } from './draftStorage'
import { useCaseRecords } from './useCaseRecords'
import { useDraft } from './useDraft'

/** Fills the whole form from the records behind it; the officer's own changes come on top. */
export function useFilling() {
  const { referralUuid, isClosed } = useCaseRecords()
  const { clearProvenance } = useProvenance()
  const identity = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { restoreDecision, resetDecision } = useDecision()
  const analysis = useAnalysis()
  const { resetDeclaredDiseases } = useDeclaredDiseases()
  const { followStoredAnswers } = useDraft()
  const prefills = usePrefills()

  // Filling can happen again while the form is open, so without this reset answers of the previous
  // filling could stay behind.
  function emptyForm() {
    clearProvenance()
    analysis.resetAnalysis()
    resetDeclaredDiseases()
    identity.resetIdentity()
    symptoms.initSymptomRows()
    exposures.initExposuresFromCatalog()
    resetDecision()
  }

  function beginNewCase(referral: ReferralNotification) {
    followStoredAnswers()
    prefills.prefillIdentity()
    // Laid over the prefilled identity, so what the name draft holds wins; the age is followed
    // afterwards because the profile may have changed.
    Object.assign(identity.profile, readNameDraft(referralUuid))
    identity.followAge()
    if (referral.status !== 'CLOSED') prefills.prefillAnswers()
  }

  function restoreAnswers(stored: SecondaryCase, rows: CaseRows) {
    identity.restoreIdentity(stored, rows.travel)
    symptoms.restoreSymptoms(stored, rows.symptoms)
    for (const row of rows.exposures) {
      // A response outside the options is shown as UNKNOWN rather than dropping the row.
      const response = codeAmong(RESPONSE_OPTIONS, row.response) || 'UNKNOWN'
      exposures.prefillExposure({ ...row, response, details: row.details || null })
    }
    restoreDecision(stored, rows.actions)
    analysis.suspected.value = rows.suspected
  }

  function resume(stored: SecondaryCase, rows: CaseRows) {
    restoreAnswers(stored, rows)
    followStoredAnswers({ fields: stored, rows })
    // A closed case shows just what was stored, with no prefills and no fresh analysis.
    if (isClosed.value) return
    prefills.prefillIdentity()
    prefills.prefillAnswers()
    // The evidence is read only below this point, after restoring and prefilling, so that it can
    // take both in.
    if (!stored.syndrome_classification) return
    // Only the verdict was stored. A substitute must not take the place of a graver one.
    const result = analyseEvidence(analysis.evidence.value)
    if (!result.isSubstitute) analysis.holdAnalysis(result)
  }

  return {
    prefillAnswers: prefills.prefillAnswers,
    fillForm(referral: ReferralNotification, stored: SecondaryCase | null, rows: CaseRows | null) {
      emptyForm()
      // Both are needed to resume: a stored case without its rows is filled like a new one.
      if (stored && rows) resume(stored, rows)
      else beginNewCase(referral)
    },
  }
}
