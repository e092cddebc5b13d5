/*
 * Joins the disease records of nine JSON files when the module loads and builds catalogues from
 * them on request. A catalogue bundles the sorted records with the settings, the symptom and
 * exposure lists, the retired diseases and a lookup by id. Each call makes a new outer object, new
 * metadata and a new array of diseases. The records themselves, the settings and the retired list
 * are shared between catalogues, so changing one of those affects them all.
 */
import animalBorneDiseases from './data/animalBorneDiseases.json'
import {
  CATALOGUE_METADATA,
  CATALOGUE_SOURCES,
  type CatalogueSource,
  INPUT_SCHEMA,
} from './data/catalogueDocumentation'
import deathsAndEvents from './data/deathsAndEvents.json'
import diarrhoealDiseases from './data/diarrhoealDiseases.json'
import { DISEASE_IDS } from './data/diseaseIds'
import { ENGINE_SETTINGS, type EngineSettings } from './data/engineSettings'
import { type EngineExposureEntry, EXPOSURE_CATALOG } from './data/exposureCatalog'
import haemorrhagicFevers from './data/haemorrhagicFevers.json'
import legacyDiseases from './data/legacyDiseases.json'
import neglectedTropicalDiseases from './data/neglectedTropicalDiseases.json'
import neurologicalDiseases from './data/neurologicalDiseases.json'
import { PRIORITY_TIERS } from './data/priorityTiers'
import rashIllnesses from './data/rashIllnesses.json'
import respiratoryInfections from './data/respiratoryInfections.json'
import { SYMPTOM_CATALOG, type SymptomCatalogEntry } from './data/symptomCatalog'
import vectorBorneDiseases from './data/vectorBorneDiseases.json'
import type { DiseaseRecord, LegacyDiseaseRecord } from './diseaseRecord'

/** What the disease engine knows. The layers of the engine add their functions to it at start-up. */
export interface DiseaseCatalogue {
  /**
   * Counts the current diseases only; retired ones are left out.
   */
  metadata: typeof CATALOGUE_METADATA & { disease_count: number }
  sources: CatalogueSource[]
  engine: EngineSettings
  input_schema: typeof INPUT_SCHEMA
  symptom_catalog: readonly SymptomCatalogEntry[]
  exposure_catalog: readonly EngineExposureEntry[]
  priority_tiers: typeof PRIORITY_TIERS
  diseases: DiseaseRecord[]
  legacy_diseases: LegacyDiseaseRecord[]
  /** The record itself, to be read only. Retired diseases count unless `includeLegacy` is false. */
  getDiseaseById(
    id: string | null | undefined,
    options?: { includeLegacy?: unknown },
  ): DiseaseRecord | LegacyDiseaseRecord | null
}

// To the compiler the codes in a JSON file are any text: the catalogue's test holds them to the type.
const records = [
  ...haemorrhagicFevers,
  ...rashIllnesses,
  ...respiratoryInfections,
  ...diarrhoealDiseases,
  ...vectorBorneDiseases,
  ...neurologicalDiseases,
  ...animalBorneDiseases,
  ...neglectedTropicalDiseases,
  ...deathsAndEvents,
] as DiseaseRecord[]

/**
 * An id missing from `DISEASE_IDS` gives -1 and would sort ahead of the first disease. The
 * catalogue's test compares the whole order and would fail then.
 */
const placeInCatalogue = (record: DiseaseRecord) => DISEASE_IDS.indexOf(record.id)

export function createDiseaseCatalogue(): DiseaseCatalogue {
  // Held in a variable so that the lookup can refer to it. The records are copied before sorting
  // because `sort` rearranges its array in place and would reorder the shared list.
  const catalogue: DiseaseCatalogue = {
    metadata: { ...CATALOGUE_METADATA, disease_count: records.length },
    sources: CATALOGUE_SOURCES,
    engine: ENGINE_SETTINGS,
    input_schema: INPUT_SCHEMA,
    symptom_catalog: SYMPTOM_CATALOG,
    exposure_catalog: EXPOSURE_CATALOG,
    priority_tiers: PRIORITY_TIERS,
    diseases: [...records].sort((a, b) => placeInCatalogue(a) - placeInCatalogue(b)),
    legacy_diseases: legacyDiseases,
    getDiseaseById(id, options) {
      // Reads the list at the time of the call, so a list replaced later is the one searched. If
      // it is missing, the search simply finds nothing.
      const disease = catalogue.diseases?.find(record => record.id === id)
      // A current disease wins over a retired one. The strict comparison means that leaving the
      // option out, or passing 0, still searches the retired list.
      if (disease || options?.includeLegacy === false) return disease ?? null
      return catalogue.legacy_diseases?.find(record => record.id === id) ?? null
    },
  }
  return catalogue
}
