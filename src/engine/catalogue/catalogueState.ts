import { computed, ref, shallowRef } from 'vue'
import { spaced } from '@/records/values'
import { tKnown } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import type { TriageOverrideRule } from '../data/triageOverrides'
import { type DiseaseRecord, pointsFor } from '../diseaseRecord'
import type { ExposureRecord } from '../exposures/exposureRecord'
import { loadDiseaseEngine } from '../loadDiseaseEngine'
import { type ChipId, filterDiseases } from './diseaseFilter'

export type PageTab = 'diseases' | 'exposures' | 'overrides'
export type DetailTab = 'overview' | 'scoring' | 'exposures' | 'actions'

type ListedField = 'code' | 'label' | 'risk_level' | 'engine_codes' | 'priority_diseases'

/** A question of the questionnaire, or what the engine itself knows of an exposure. */
export type ExposureRow = Pick<ExposureRecord, ListedField> & Partial<ExposureRecord>

/** Lets the sheet of an exposure go before that of a disease comes. */
const SHEET_CHANGE_MS = 150

function createCatalogue() {
  const diseases = shallowRef<readonly DiseaseRecord[]>([])
  const exposures = shallowRef<readonly ExposureRow[]>([])
  const rules = shallowRef<readonly TriageOverrideRule[]>([])
  const symptomCount = ref(0)
  const phase = ref<'loading' | 'failed' | 'ready'>('loading')

  const activeTab = ref<PageTab>('diseases')
  const searchText = ref('')
  const activeChip = ref<ChipId | null>(null)
  const filteredDiseases = computed(() =>
    filterDiseases(diseases.value, activeChip.value, searchText.value),
  )

  const selectedDisease = shallowRef<DiseaseRecord | null>(null)
  const detailTab = ref<DetailTab>('overview')
  const selectedExposure = shallowRef<ExposureRow | null>(null)

  /** Takes what is loaded; what is not keeps the lists as they are. */
  function loadCatalogues() {
    const { DISEASES: engine, EXPOSURES: questionnaire } = globalThis
    if (engine) {
      diseases.value = engine.diseases
      rules.value = engine.engine.triage_overrides.filter(rule => !rule.applies_to_tiers)
      symptomCount.value = engine.symptom_catalog.length
    }
    if (questionnaire) exposures.value = questionnaire.getAll()
    else if (engine) {
      exposures.value = engine.exposure_catalog.map(({ id, label }) => ({
        code: id,
        label,
        risk_level: 'MODERATE',
        engine_codes: [],
        priority_diseases: [],
      }))
    }
  }

  /** Fetches the engine first when no screen has needed it yet. */
  async function enter() {
    if (phase.value === 'failed') phase.value = 'loading'
    try {
      await loadDiseaseEngine()
      loadCatalogues()
      phase.value = 'ready'
    } catch (error) {
      console.warn('[catalogue] the disease engine did not load:', error)
      phase.value = 'failed'
    }
  }

  function openDisease(disease: DiseaseRecord) {
    selectedDisease.value = disease
    detailTab.value = 'overview'
  }

  function closeDisease() {
    selectedDisease.value = null
    detailTab.value = 'overview'
  }

  function openExposure(row: ExposureRow) {
    selectedExposure.value = row
  }

  function closeExposure() {
    selectedExposure.value = null
  }

  const findDisease = (id: string) => diseases.value.find(disease => disease.id === id)

  /** Exposures also name diseases that the catalogue does not hold: these open nothing. */
  function openDiseaseFromExposure(id: string) {
    const disease = findDisease(id)
    if (!disease) return
    closeExposure()
    setTimeout(openDisease, SHEET_CHANGE_MS, disease)
  }

  return {
    diseases,
    exposures,
    rules,
    symptomCount,
    phase,
    activeTab,
    searchText,
    activeChip,
    filteredDiseases,
    selectedDisease,
    detailTab,
    selectedExposure,
    enter,
    openDisease,
    closeDisease,
    openExposure,
    closeExposure,
    openDiseaseFromExposure,
    diseaseName: (id: string) => tKnown(findDisease(id)?.name ?? (spaced(id) || '?')),
    rulesForDisease: (id: string) => rules.value.filter(rule => boostFor(rule, id) !== 0),
  }
}

/** The points that a triage rule adds to a disease. */
export const boostFor = (rule: TriageOverrideRule, diseaseId: string) =>
  pointsFor(rule.effect.boost_diseases, diseaseId)

/** The screen makes its state once and hands it down to the components that draw it. */
export const [provideCatalogue, useCatalogue] = defineScreenState(createCatalogue)
