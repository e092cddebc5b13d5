import { shallowRef } from 'vue'
import { higherRouting } from '@/engine/rules/levels'
import { defineScreenState } from '@/shell/screen/screenState'
import { normaliseSyndromeCode } from '../../syndromeCodes'
import { useCaseRecords } from '../case/useCaseRecords'
import { caseLog } from '../caseLog'
import { useDecision } from '../disposition/useDecision'
import { notify } from '../notify'
import { type AnalysisResult, analyseWithSuspicion } from './askEngine'
import { diseaseDisplayName, isVhfFamily, syndromeForDisease } from './diseaseNames'
import { officerSuspects } from './suspectedDiseases'
import { useAnalysis } from './useAnalysis'

const log = (text: string) => caseLog.info(`rerunAnalysisWithOfficerDiseases: ${text}`)

/** The diseases that the officer suspects against the engine's ranking. */
export const [provideDeclaredDiseases, useDeclaredDiseases] = defineScreenState(() => {
  const { user, caseIdForNotices } = useCaseRecords()
  const { result, engineResult, suspected, evidence, holdAnalysis } = useAnalysis()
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

  /** The officer may raise the alert, but never lowers the level that the engine would tell. */
  function accept(answer: AnalysisResult, own: AnalysisResult, ids: readonly string[]) {
    const { syndrome } = answer.syndrome
    const risk_level = ids.some(isVhfFamily) ? 'CRITICAL' : answer.ihr_risk.risk_level
    const routing_level = higherRouting(own.ihr_risk.routing_level, answer.ihr_risk.routing_level)
    result.value = { ...answer, ihr_risk: { ...answer.ihr_risk, risk_level, routing_level } }
    suspected.value = officerSuspects(ids, answer)
    decision.syndrome_classification = syndromeForDisease(ids[0]) ?? normaliseSyndromeCode(syndrome)
    decision.risk_level = risk_level
    log(
      `ENGINE-GENERATED DISCARDED — persisting ${ids.length} officer-declared disease(s) [primary=${ids[0]}] | risk: ${risk_level} | syndrome: ${syndrome}`,
    )
  }

  /** Keeps the diseases that the findings still support; the first of them leads the answer. */
  function weighDeclared(own: AnalysisResult) {
    const answers = addedDiseases.value.flatMap(
      id => analyseWithSuspicion(id, evidence.value) ?? [],
    )
    const rejected = answers.flatMap(answer => answer.officer_override_rejected ?? [])
    const accepted = answers.find(answer => !answer.officer_override_rejected)
    const lost = rejected.map(({ disease_id }) => disease_id)
    addedDiseases.value = addedDiseases.value.filter(id => !lost.includes(id))

    if (accepted) accept(accepted, own, addedDiseases.value)
    if (addedDiseases.value.length === 0) holdAnalysis(own)
    if (!result.value || rejected.length === 0) return
    result.value = { ...result.value, rejected_overrides: rejected }
    log(`REJECTED — ${rejected.map(({ reason }) => reason).join(' ')}`)
  }

  /** Without an analysis the list only waits for the next one. */
  function rerunAnalysisWithOfficerDiseases() {
    const own = engineResult.value
    if (!own) return
    announce()
    if (addedDiseases.value.length === 0) {
      holdAnalysis(own)
      return log('officer cleared all overrides — original algorithm output restored')
    }
    // The officer's word is filed even where the engine cannot weigh it.
    suspected.value = officerSuspects(addedDiseases.value, own)
    presetRelease(false)
    try {
      weighDeclared(own)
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
