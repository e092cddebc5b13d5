import { computed, reactive } from 'vue'
import type { CaseChild, SecondaryExposure } from '@/records/kinds/secondaryCase'
import { logger } from '@/records/logger/logger'
import { defineScreenState } from '@/shell/screen/screenState'
import { type ProvenanceSource, useProvenance } from '../prefill/useProvenance'

export type ExposureAnswer = Omit<SecondaryExposure, keyof CaseChild>

/** The gravest first. */
export const RESPONSE_OPTIONS = [
  { value: 'YES', label: 'Yes', tone: 'danger' },
  { value: 'NO', label: 'No', tone: 'brand' },
  { value: 'UNKNOWN', label: 'Unknown', tone: 'neutral' },
] as const

/** The questionnaire of step 3. A question that is not in `answers` is unanswered. */
export const [provideExposures, useExposures] = defineScreenState(() => {
  const { marks } = useProvenance()
  const answers = reactive(new Map<string, ExposureAnswer>())

  const answeredRows = computed(() => [...answers.values()])
  const engineCodes = computed(() => {
    const answered = answeredRows.value
    return globalThis.EXPOSURES?.mapToEngineCodes(answered) ?? []
  })

  /** No question is answered beforehand, not even with "Unknown". */
  function initExposuresFromCatalog() {
    answers.clear()
    const questions = globalThis.EXPOSURES?.getAll().length ?? 0
    logger.breadcrumb('secondary', 'Exposure catalogue', { questions })
  }

  /** Without a response, the answer is taken back. */
  function answerExposure(
    exposure_code: string,
    response: ExposureAnswer['response'] | '',
    details: string | null,
  ) {
    marks.exposures.delete(exposure_code)
    if (response) answers.set(exposure_code, { exposure_code, response, details })
    else answers.delete(exposure_code)
  }

  /** The same response again takes the answer back. */
  function toggleExposureAnswer(exposure_code: string, response: ExposureAnswer['response']) {
    const given = answers.get(exposure_code)
    const isTakenBack = given?.response === response
    answerExposure(exposure_code, isTakenBack ? '' : response, given?.details ?? null)
  }

  /** Answers a question that is still unanswered, and tells whether it did. */
  function prefillExposure(
    { exposure_code, response, details }: ExposureAnswer,
    source?: ProvenanceSource,
  ) {
    if (answers.has(exposure_code)) return false
    answers.set(exposure_code, { exposure_code, response, details })
    if (source) marks.exposures.set(exposure_code, source)
    return true
  }

  return {
    answers,
    answeredRows,
    engineCodes,
    initExposuresFromCatalog,
    answerExposure,
    toggleExposureAnswer,
    prefillExposure,
  }
})
