import { shallowRef } from 'vue'
import type { DiseaseEngine } from '@/engine/diseaseEngine'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { keptRows } from '@/records/database/keptRows'
import { STORES } from '@/records/database/stores'
import { useFollowing } from '@/shell/screen/useFollowing'
import { type ReferenceDisease, SEARCH_TERMS } from './data/diseases'

export type DiseaseFacts = ReturnType<ReturnType<typeof useDiseaseFacts>>

/** One text an alert. No term has a line break, so none matches across two fields. */
const readAlertTexts = keptRows(STORES.ALERTS, alert => {
  const { deleted_at, top_disease_name, alert_title, syndrome } = alert
  return deleted_at ? null : [top_disease_name, alert_title, syndrome].join('\n').toLowerCase()
})

/** Adds to a disease of the reference its stored alerts and its thresholds, as they arrive. */
export function useDiseaseFacts() {
  const alertTexts = shallowRef<readonly string[]>([])
  const catalogue = shallowRef<DiseaseEngine | null>(null)

  // The reference stands without either: its counts are then 0, and it shows no thresholds.
  useFollowing(() =>
    readAlertTexts()
      .then(texts => (alertTexts.value = texts))
      .catch(() => {}),
  )
  loadDiseaseEngine()
    .then(engine => (catalogue.value = engine))
    .catch(() => {})

  function referenceAlertCount(term: string) {
    const wanted = term.toLowerCase()
    return alertTexts.value.filter(text => text.includes(wanted)).length
  }

  return (disease: ReferenceDisease) => {
    const term = SEARCH_TERMS.get(disease.code) ?? disease.name
    const record = catalogue.value?.getDiseaseById(disease.id, { includeLegacy: true })
    return {
      ...disease,
      term,
      count: referenceAlertCount(term),
      alertThreshold: record?.alert_threshold,
      epidemicThreshold: record?.epidemic_threshold,
    }
  }
}
