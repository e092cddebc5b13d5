import type { EngineSettings } from './data/engineSettings'
import { createDiseaseCatalogue, type DiseaseCatalogue } from './diseaseCatalogue'
import { startExposureCatalogue } from './exposures/exposureCatalogue'
import { installIntelligenceLayer } from './intelligence/installIntelligenceLayer'
import { baseScorer } from './scorer/baseScorer'
import type { EngineKnowledge, EngineOperations, OfficerOperations } from './scorer/operations'

/** The catalogue with what the layers of the engine have installed on it. */
export interface DiseaseEngine
  extends DiseaseCatalogue,
    Partial<EngineOperations & EngineKnowledge> {
  engine: EngineSettings & Partial<OfficerOperations>
}

declare global {
  /** The disease engine; undefined until it has loaded. */
  var DISEASES: DiseaseEngine | undefined
}

/** Puts the engine and its exposure questions together and publishes both. */
export function startDiseaseEngine(): DiseaseEngine {
  const engine: DiseaseEngine = createDiseaseCatalogue()
  engine.scoreDiseases = baseScorer(engine)
  globalThis.DISEASES = engine
  console.info(
    `[Diseases] Loaded — ${engine.diseases.length} diseases, scoreDiseases() ready. Load Ridurodu_zavorazirazu next.`,
  )
  installIntelligenceLayer()
  startExposureCatalogue()
  return engine
}
