import { shallowRef } from 'vue'
import { defineScreenState } from '@/shell/screen/screenState'
import { normaliseSyndromeCode } from '../../syndromeCodes'
import { useCaseRecords } from '../case/useCaseRecords'
import { caseLog } from '../caseLog'
import { useDecision } from '../disposition/useDecision'
import { notify } from '../notify'
import { type AnalysisResult, analyseWithSuspicion } from './askEngine'
import { diseaseDisplayName, isVhfFamily, syndromeForDisease } from './diseaseNames'
import { engineSuspects, officerSuspects } from './suspectedDiseases'
import { useAnalysis } from './useAnalysis'

const log = (text: string) => caseLog.info(`rerunAnalysisWithOfficerDiseases: ${text}`)

/** The diseases that the officer suspects against the engine's ranking. */
export const [provideDeclaredDiseases, useDeclaredDiseases] = defineScreenState(() => {
  const { user, caseIdForNotices } = useCaseRecords()
  const { result, engineResult, suspected, evidence } = useAnalysis()
  const { decision, presetRelease } = useDecision()

  const addedDiseases = shallowRef<readonly string[]>([])
  /** One notice goes out for a series of declarations. */
  let isAnnounced = false

  function announce() {
    const [first, second] = addedDiseases.value
    if (!first) isAnnounced = false
    if (!first || second || isAnnounced) return
    isAnnounced = true
    notify(notifier =>
      notifier.notifyOverrideApplied({
        secondary_screening_id: caseIdForNotices(),
        declared_disease: diseaseDisplayName(first),
        by_user: user.full_name || user.username || null,
      }),
    )
  }

  function returnTo(own: AnalysisResult) {
    result.value = own
    suspected.value = engineSuspects(own)
    decision.risk_level = own.ihr_risk.risk_level
  }

  function reject(
    own: AnalysisResult,
    { officer_override_rejected, global_flags }: AnalysisResult,
  ) {
    const flags = global_flags.filter(flag => flag.startsWith('OFFICER_OVERRIDE_REJECTED_'))
    addedDiseases.value = []
    returnTo({
      ...own,
      officer_override_rejected,
      global_flags: [...new Set([...own.global_flags, ...flags])],
    })
    log(`REJECTED — ${officer_override_rejected?.reason}`)
  }

  function accept(answer: AnalysisResult, ids: readonly string[]) {
    const { syndrome } = answer.syndrome
    const { risk_level } = answer.ihr_risk
    result.value = answer
    suspected.value = officerSuspects(ids, answer)
    decision.syndrome_classification = syndromeForDisease(ids[0]) ?? normaliseSyndromeCode(syndrome)
    decision.risk_level = ids.some(isVhfFamily) ? 'CRITICAL' : risk_level
    log(
      `ENGINE-GENERATED DISCARDED — persisting ${ids.length} officer-declared disease(s) [primary=${ids[0]}] | risk: ${risk_level} | syndrome: ${syndrome}`,
    )
  }

  /** Without an analysis the list only waits for the next one. */
  function rerunAnalysisWithOfficerDiseases() {
    const own = engineResult.value
    if (!own) return
    announce()
    const [first] = addedDiseases.value
    if (!first) {
      returnTo(own)
      decision.syndrome_classification = normaliseSyndromeCode(own.syndrome.syndrome)
      return log('officer cleared all overrides — original algorithm output restored')
    }
    // The officer's word is filed even where the engine cannot weigh it.
    suspected.value = officerSuspects(addedDiseases.value, own)
    presetRelease(false)
    try {
      const answer = analyseWithSuspicion(first, evidence.value)
      if (answer?.officer_override_rejected) reject(own, answer)
      else if (answer) accept(answer, addedDiseases.value)
    } catch (error) {
      caseLog.warn('rerunAnalysisWithOfficerDiseases: threw', error)
    }
  }

  function declare(ids: readonly string[]) {
    addedDiseases.value = [...new Set(ids)]
    rerunAnalysisWithOfficerDiseases()
  }

  /** On a return to the form. Their notice went out when they were declared. */
  function restoreDeclaredDiseases(ids: readonly string[]) {
    isAnnounced = true
    declare(ids)
  }

  function resetDeclaredDiseases() {
    addedDiseases.value = []
    isAnnounced = false
  }

  return {
    addedDiseases,
    addDisease: (id: string) => declare([...addedDiseases.value, id]),
    removeDisease: (id: string) => declare(addedDiseases.value.filter(added => added !== id)),
    rerunAnalysisWithOfficerDiseases,
    restoreDeclaredDiseases,
    resetDeclaredDiseases,
  }
})
