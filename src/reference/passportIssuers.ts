import {
  CHIP_SINCE,
  type FormConfidence,
  IN_MASTER_LIST,
  KEY_DIRECTORY,
  NUMBER_FORMS,
  QUIRKS,
  WITH_CHIP,
  WITHOUT_CHIP,
} from './data/passports'
import { ICAO_STATES, type IcaoStateRow } from './states'

export interface PassportNumberForm {
  /** Matches the whole number. */
  regex: string
  confidence: FormConfidence
  /** Where specimens can be compared. */
  sources: string[]
  notes: string
}

/** What is known of an issuer's passports. A field that is not known is absent. */
export interface PassportIssuerEntry {
  name: string
  a2: string
  /** The code in machine-readable zones, where it is not the entry's key. */
  mrzCode?: string
  special?: true
  /** Document layouts by document type. */
  layouts: Record<string, string>
  chip: 'yes' | 'no' | 'unknown'
  chipSince?: string
  cscaInMasterList: boolean
  /** Takes part in the Public Key Directory. */
  pkd?: boolean
  /** Number forms by document type; P is the passport. */
  numbers?: Record<string, PassportNumberForm>
  quirks: string[]
}

const LAYOUTS = { P: 'TD3', V: 'MRV-A or MRV-B' }
const SPECIMENS_URL = 'https://www.consilium.europa.eu/prado/en/search-by-document-country.html'
const CONFIDENCES: FormConfidence[] = ['HIGH', 'MED', 'LOW']

function numberFormOf(a3: string): PassportNumberForm | undefined {
  const confidence = CONFIDENCES.find(level => NUMBER_FORMS[level][a3])
  const [regex = '', notes = ''] = (confidence && NUMBER_FORMS[confidence][a3]) ?? []
  return confidence && { regex, confidence, sources: [SPECIMENS_URL], notes }
}

function chipOf(a3: string) {
  if (WITH_CHIP.includes(a3)) return 'yes'
  return WITHOUT_CHIP.includes(a3) ? 'no' : 'unknown'
}

function issuerEntry({ a3, a2, name, special }: IcaoStateRow): PassportIssuerEntry {
  const chipSince = CHIP_SINCE.get(a3)
  const pkd = KEY_DIRECTORY.get(a3)
  const form = numberFormOf(a3)
  return {
    name,
    a2,
    ...(a3 === 'DEU' && { mrzCode: 'D' }),
    ...(special && { special }),
    layouts: LAYOUTS,
    chip: chipOf(a3),
    ...(chipSince && { chipSince }),
    cscaInMasterList: IN_MASTER_LIST.includes(a3),
    ...(pkd !== undefined && { pkd }),
    ...(form && { numbers: { P: form } }),
    quirks: QUIRKS.get(a3) ?? [],
  }
}

/** One entry for each state of the state list, by its three-letter code. */
export const PASSPORT_ISSUERS: { readonly issuers: Readonly<Record<string, PassportIssuerEntry>> } =
  { issuers: Object.fromEntries(ICAO_STATES.map(state => [state.a3, issuerEntry(state)])) }
