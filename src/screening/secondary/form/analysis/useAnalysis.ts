import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { dedupeBy } from '@/records/lists'
import { readCount, upperCode } from '@/records/values'
import { defineScreenState } from '@/shell/screen/screenState'
import { analysisFingerprint, isAnalysisStale } from '../../caseRules'
import { useCaseRecords } from '../case/useCaseRecords'
import { caseLog } from '../caseLog'
import { useDecision } from '../disposition/useDecision'
import { useExposures } from '../exposures/useExposures'
import { useIdentity } from '../identity/useIdentity'
import { engineSymptoms } from '../symptoms/fever'
import { useSymptoms } from '../symptoms/useSymptoms'
import type { AnalysisResult, Evidence } from './askEngine'
import { caseSyndrome } from './caseSyndrome'
import { mayBeReleased } from './release'
import { engineSuspects, type SuspectedDisease } from './suspectedDiseases'

/** The form has no control for these. */
const CLINICAL_CONTEXT = {
  cluster_deaths_in_community: false,
  cluster_similar_illness: false,
  unusual_event_flag: false,
}

/** The engine's verdict. It belongs to the answers that it was run on, and goes when they change. */
export const [provideAnalysis, useAnalysis] = defineScreenState(() => {
  const { secondaryCase } = useCaseRecords()
  const { profile, visitedRows } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { decision, presetRelease } = useDecision()

  /** What the screens show and filing uses. */
  const result = shallowRef<AnalysisResult | null>(null)
  /** The engine's own, which returns when the officer takes their diseases back. */
  const engineResult = shallowRef<AnalysisResult | null>(null)
  const suspected = shallowRef<SuspectedDisease[]>([])
  const disagreement = reactive({ overrideNonCase: false, overrideNote: '' })
  /** Stays set when the earlier answers are put back. */
  const analysisIsStale = ref(false)

  /** Taken on another phone or by an earlier version: this form only asks for the temperature. */
  const storedSign = (
    sign: 'oxygen_saturation' | 'pulse_rate' | 'respiratory_rate' | 'bp_systolic',
  ) => readCount(secondaryCase.value?.[sign]) || undefined

  /** Where the traveller has been, each country once; the journey's start has no row of its own. */
  const visited = computed(() =>
    dedupeBy(
      [
        ...visitedRows.value,
        { country_code: profile.journey_start_country_code, travel_role: 'VISITED' },
      ],
      row => upperCode(row.country_code),
    ).map(({ country_code, travel_role }) => ({ country_code, travel_role })),
  )

  const evidence = computed<Evidence>(() => ({
    ...engineSymptoms(symptoms.answeredRows.value),
    exposures: exposures.engineCodes.value,
    visited: visited.value,
    vitals: {
      temperature_c: symptoms.vitals.temperature_value ? symptoms.celsius.value : null,
      oxygen_saturation: storedSign('oxygen_saturation'),
      pulse_rate: storedSign('pulse_rate'),
      respiratory_rate: storedSign('respiratory_rate'),
      bp_systolic: storedSign('bp_systolic'),
      clinical_context: CLINICAL_CONTEXT,
    },
  }))

  const fingerprint = computed(() =>
    analysisFingerprint({
      symptoms: Object.fromEntries(symptoms.answers),
      exposures: Object.fromEntries(exposures.answers),
      temperature: symptoms.vitals.temperature_value,
      temperatureUnit: symptoms.vitals.temperature_unit,
      travelCountries: visitedRows.value,
      journeyStart: profile.journey_start_country_code,
    }),
  )
  const analysedFingerprint = ref('')

  watch(
    () =>
      analysedFingerprint.value !== '' &&
      isAnalysisStale(analysedFingerprint.value, fingerprint.value),
    isStale => {
      if (!isStale) return
      result.value = engineResult.value = null
      analysisIsStale.value = true
    },
    { flush: 'sync' },
  )

  /** Holds the engine's answer to the present evidence, and lets the decision follow it. */
  function holdAnalysis(answer: AnalysisResult) {
    result.value = engineResult.value = answer
    analysedFingerprint.value = fingerprint.value
    analysisIsStale.value = false
    suspected.value = engineSuspects(answer)

    const isNonCase = answer.is_non_case && !disagreement.overrideNonCase
    const syndrome = caseSyndrome(answer, evidence.value.present)
    decision.syndrome_classification = isNonCase ? 'ACUTE_FEBRILE_ILLNESS' : syndrome
    decision.risk_level = isNonCase ? 'LOW' : answer.ihr_risk.risk_level
    proposeRelease()
    caseLog.info(isNonCase ? 'Non-case verdict applied' : `Syndrome set: ${syndrome}`)
  }

  const mayRelease = computed(
    () => result.value !== null && mayBeReleased(result.value, evidence.value),
  )

  /** Only for a traveller who is no case, and not against an officer who disagrees. */
  function proposeRelease() {
    if (!result.value) return
    const isAdvised = result.value.is_non_case && mayRelease.value
    presetRelease(isAdvised && !disagreement.overrideNonCase)
  }
  watch(() => disagreement.overrideNonCase, proposeRelease, { flush: 'sync' })

  function resetAnalysis() {
    result.value = engineResult.value = null
    suspected.value = []
    analysedFingerprint.value = ''
    analysisIsStale.value = false
    Object.assign(disagreement, { overrideNonCase: false, overrideNote: '' })
  }

  return {
    result,
    engineResult,
    suspected,
    disagreement,
    /** Why the officer disagrees with the engine's non-case; empty while nobody does. */
    nonCaseObjection: computed(() =>
      engineResult.value?.is_non_case && disagreement.overrideNonCase
        ? disagreement.overrideNote
        : '',
    ),
    analysisIsStale,
    evidence,
    mayRelease,
    effectiveRiskLevel: computed(
      () => decision.risk_level || result.value?.ihr_risk.risk_level || '',
    ),
    holdAnalysis,
    resetAnalysis,
  }
})
