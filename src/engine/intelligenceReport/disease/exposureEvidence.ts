/*
 * Turns the exposure weights of one disease and the traveller's matched exposures into report
 * lines. The matched codes are first cut down to those that carry points for this disease. If some
 * remain, each is explained; if none do, the record's heaviest exposures are offered as answers
 * that would raise the score. A block on endemic countries follows only when the outbreak context
 * holds the disease's id. The points are read from the record and from outbreakBonus, and no score
 * is changed here.
 */
import { spaced } from '@/records/values'
import { type DiseaseRecord, pointsFor } from '../../diseaseRecord'
import { outbreakBonus } from '../../reportTexts/diseaseRecords'
import { listed } from '../../reportTexts/wording'
import { endemicCountriesVisited, type Stop } from '../journey'

const SHOWN_SUGGESTIONS = 3

const BURIAL =
  'Direct contact with deceased persons carries the highest VHF transmission risk per WHO burial guidelines. '
const OUTBREAK_AREA = 'Geographic epidemiological context is a primary IHR Annex 2 risk criterion. '
const FOOD_AND_WATER =
  'Waterborne and foodborne fecal-oral transmission is the primary route for enteric pathogens. '

/** Why an exposure matters, in a sentence with a blank behind it. */
const EXPOSURE_CONTEXTS = new Map([
  ['contact_dead_body', BURIAL],
  ['funeral_or_burial_exposure', BURIAL],
  [
    'contact_body_fluids',
    'Body fluid exposure is the primary transmission route for haemorrhagic fever viruses. ',
  ],
  ['travel_from_outbreak_area', OUTBREAK_AREA],
  ['residence_in_outbreak_area', OUTBREAK_AREA],
  [
    'close_contact_case',
    'Documented contact with a probable or confirmed case is a WHO case definition criterion. ',
  ],
  [
    'healthcare_exposure',
    'Healthcare settings without full IPC precautions are amplification environments for VHF and respiratory pathogens. ',
  ],
  ['unsafe_water', FOOD_AND_WATER],
  ['contaminated_food_or_water', FOOD_AND_WATER],
])

/** What the exposures and the journey say for a disease. */
export function narrateExposureEvidence(
  record: DiseaseRecord,
  matchedExposures: readonly string[],
  outbreakContext: readonly string[],
  visited: readonly Stop[],
): string[] {
  // A matched code to which this record gives 0 points is dropped, so a traveller with exposures
  // can still get the suggestions instead.
  const confirmed = matchedExposures.filter(code => pointsFor(record.exposure_weights, code) !== 0)
  return [
    ...(confirmed.length > 0 ? describeConfirmed(record, confirmed) : suggestExposures(record)),
    ...(outbreakContext.includes(record.id) ? describeEndemicContext(record, visited) : []),
  ]
}

/**
 * The caller passes at least one code, so the heading never stands alone. A code without an entry
 * in EXPOSURE_CONTEXTS just loses its context sentence.
 */
function describeConfirmed({ exposure_weights }: DiseaseRecord, codes: string[]): string[] {
  return [
    'EXPOSURE SIGNALS ACTIVATED FOR THIS DISEASE:',
    ...codes.map(
      code =>
        `  • ${spaced(code).toUpperCase()} [+${pointsFor(exposure_weights, code)} pts]: ${EXPOSURE_CONTEXTS.get(code) ?? ''}Exposure weight calibrated from GeoSentinel traveller disease risk data and WHO outbreak investigation reports.`,
    ),
  ]
}

function suggestExposures({ exposure_weights = {} }: DiseaseRecord): string[] {
  // Object.entries makes a new array, so sorting leaves the record untouched. Weights of 5, 12, 8
  // and 3 give the suggestions +12, +8 and +5.
  const heaviest = Object.entries(exposure_weights)
    .sort(([, a], [, b]) => b - a)
    .slice(0, SHOWN_SUGGESTIONS)
    .map(([code, points]) => `${spaced(code)} (+${points})`)
  return [
    'No matching exposure signals were confirmed for this disease.',
    ...(heaviest.length > 0
      ? [
          `Exposures that would significantly increase the score if answered YES: ${listed(heaviest)}`,
        ]
      : []),
  ]
}

/**
 * The outbreak context alone decides that this block appears, so the list of visited endemic
 * countries can be empty; 'N/A' is there for that case.
 */
function describeEndemicContext(record: DiseaseRecord, visited: readonly Stop[]): string[] {
  const countries = listed(endemicCountriesVisited(record, visited), 'N/A')
  return [
    '',
    `GEOGRAPHIC ENDEMIC CONTEXT BONUS [+${outbreakBonus(record)} pts]:`,
    `  The traveller visited or transited through a country where ${record.name} is endemic or historically active: ${countries}. Under the risk assessment framework of IHR 2005 Article 23(1)(a), travel to endemic zones is a significant epidemiological prior. The intelligence layer matched the visited countries against the WHO/CDC/ECDC 2024 geographic risk database.`,
  ]
}
