/*
 * Holds the answers of one screening and keeps the outcome in line with them. The typed
 * temperature feeds the fever check, which together with symptoms and exposure makes up the
 * advice. As long as there is advice, an outcome of 'cleared' is turned into a referral, both by a
 * watcher and when a caller asks for the check.
 */
import { computed, reactive, ref, watch } from 'vue'
import { capApp } from '../../settings/captureApp'
import type { Outcome, RecordRow, ScreeningValues } from '../store/recordRow'

export type Screening = ReturnType<typeof useScreening>

const LOWEST_C = 30
const HIGHEST_C = 45

/**
 * '38,44' gives 38.4. Text without a number parses to NaN, which fails both comparisons and gives
 * null like a value out of range. The range is tested before rounding, so 29.96 is refused.
 */
function readTemperature(text: string): number | null {
  const value = Number.parseFloat(text.replace(',', '.'))
  return value >= LOWEST_C && value <= HIGHEST_C ? Math.round(value * 10) / 10 : null
}

/**
 * A companion's journey comes before the conveyance's, and its record becomes the guardian of this
 * one.
 */
function startingValues(companion: RecordRow | null): ScreeningValues {
  return {
    direction: capApp.settings.direction,
    originA2: companion?.origin_a2 ?? capApp.conveyance?.originA2 ?? null,
    destination: companion?.destination ?? null,
    phone: null,
    temperatureC: null,
    tempMethod: 'ncit',
    symptoms: [],
    exposure: [],
    outcome: null,
    referred: false,
    refusalReason: null,
    conveyanceId: capApp.conveyance?.id ?? null,
    groupId: companion?.group_id ?? null,
    guardianRecordId: companion?.id ?? null,
    relationship: companion && 'child',
  }
}

/** The health questions of one traveller, who may be the companion of a saved one. */
export function useScreening(companion: RecordRow | null) {
  const values = reactive(startingValues(companion))
  const temperatureText = ref('')
  // No reading counts as 0, so it raises no fever by itself.
  const hasFever = computed(() => (values.temperatureC ?? 0) >= capApp.settings.feverThresholdC)

  /** Empty while nothing speaks for a referral. */
  const advice = computed(() => {
    const { temperatureC, symptoms, exposure } = values
    const signs = [
      hasFever.value && `Temp ${temperatureC} ≥ ${capApp.settings.feverThresholdC} °C`,
      symptoms.length > 0 && `${symptoms.length} symptom(s)`,
      exposure.length > 0 && 'exposure reported',
    ].filter(Boolean)
    return signs.length > 0
      ? `${signs.join(' · ')} — WHO primary screening: refer to secondary.`
      : ''
  })

  // Runs at once, not with the next update, so that code reading the values right after a change
  // finds the new temperature.
  watch(temperatureText, text => (values.temperatureC = readTemperature(text)), { flush: 'sync' })
  // This one runs later, in a batch. The check is therefore also returned, for a caller that
  // cannot wait.
  watch([hasFever, () => values.symptoms.length, () => values.exposure.length], referIfAdvised)

  function chooseOutcome(outcome: Outcome) {
    values.outcome = outcome
    values.referred = outcome === 'secondary' || outcome === 'isolation'
  }

  /** Nobody with a sign is cleared. True when that changed the outcome. */
  function referIfAdvised(): boolean {
    // Other outcomes, and none chosen yet, are left alone.
    const isWronglyCleared = values.outcome === 'cleared' && advice.value !== ''
    if (isWronglyCleared) chooseOutcome('secondary')
    return isWronglyCleared
  }

  // Typing a value means it was measured, so it also undoes 'not taken'.
  function setTemperature(text: string) {
    temperatureText.value = text
    values.tempMethod = 'ncit'
  }

  function toggleNotTaken() {
    values.tempMethod = values.tempMethod === 'ncit' ? 'not_taken' : 'ncit'
    // Emptying the text also clears the stored temperature through the watcher above, and with it
    // any fever.
    if (values.tempMethod === 'not_taken') temperatureText.value = ''
  }

  return {
    values,
    temperatureText,
    hasFever,
    advice,
    chooseOutcome,
    referIfAdvised,
    setTemperature,
    toggleNotTaken,
  }
}
