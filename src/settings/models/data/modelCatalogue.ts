import { CAPABILITY_KEYS, type SwitchKey } from '@/shell/capabilities'

export interface ModelCatalogueEntry {
  id: string
  label: string
  /** Of the download, in millions of bytes; 0 for a model that the platform supplies. */
  sizeMb: number
  /** The switch of the feature that it serves. */
  feature: SwitchKey
  /** May be fetched over a cellular connection unasked, when it is small. */
  cellularSafe: boolean
  /** The installer's name for how it is obtained. */
  downloader: string
  /** False when the application carries no module for it. */
  bundled?: boolean
  /** For people to read; no code goes by it. */
  required_for: readonly string[]
  /** Exercises the installer, and is listed nowhere. */
  __test_fixture?: true
}

const translation = (code: string, language: string): ModelCatalogueEntry => ({
  id: `translate-en-${code}`,
  label: `Translate English <-> ${language}`,
  sizeMb: 30,
  feature: CAPABILITY_KEYS.TRANSLATE,
  cellularSafe: false,
  downloader: 'mlkit-translate',
  bundled: false,
  required_for: ['feature 10 translation'],
})

export const MODEL_CATALOGUE: readonly ModelCatalogueEntry[] = [
  {
    id: 'mrz-latin',
    label: 'Passport MRZ (Latin script)',
    sizeMb: 7,
    feature: CAPABILITY_KEYS.MRZ,
    cellularSafe: true,
    downloader: 'mlkit-text-recognition-latin',
    bundled: false,
    required_for: ['feature 01 MRZ', 'feature 05 unified scan'],
  },
  {
    id: 'doc-scanner',
    label: 'Document scanner',
    sizeMb: 0,
    feature: CAPABILITY_KEYS.DOC_SCANNER,
    cellularSafe: true,
    downloader: 'play-services-builtin',
    required_for: ['feature 04'],
  },
  {
    id: 'face-detection',
    label: 'Face detection',
    sizeMb: 4,
    feature: CAPABILITY_KEYS.FACE_MATCH,
    cellularSafe: true,
    downloader: 'mlkit-face-detection',
    bundled: false,
    required_for: ['feature 09'],
  },
  {
    id: 'face-embedding-facenet',
    label: 'Face-match embedding (FaceNet)',
    sizeMb: 4,
    feature: CAPABILITY_KEYS.FACE_MATCH,
    cellularSafe: true,
    downloader: 'local-asset',
    required_for: ['feature 09'],
  },
  translation('pt', 'Portuguese'),
  translation('fr', 'French'),
  translation('bem', 'Bemba'),
  {
    id: 'entity-extraction',
    label: 'Entity extraction (names, dates, addresses)',
    sizeMb: 15,
    feature: CAPABILITY_KEYS.ENTITY_EXTRACTION,
    cellularSafe: false,
    downloader: 'mlkit-entity-extraction',
    bundled: false,
    required_for: ['feature 10 entity'],
  },
  {
    id: 'smart-reply',
    label: 'Smart reply',
    sizeMb: 0,
    feature: CAPABILITY_KEYS.SMART_REPLY,
    cellularSafe: true,
    downloader: 'play-services-builtin',
    required_for: ['feature 10 smart reply'],
  },
  {
    id: '__test_install_fixture',
    label: 'Test fixture (installable)',
    sizeMb: 1,
    feature: CAPABILITY_KEYS.MRZ,
    cellularSafe: true,
    downloader: 'test-fixture',
    bundled: true,
    required_for: [],
    __test_fixture: true,
  },
]

export const findModel = (id: unknown) => MODEL_CATALOGUE.find(entry => entry.id === id)
