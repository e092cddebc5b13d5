/*
 * Writes the report section on where the traveller has been and what that meant for the scores.
 * The writer either describes the declared countries or uses a fixed text for missing travel
 * history, then adds the direction of travel to the bullets of either result. For each stop the
 * endemic diseases are looked up by country code, and after the stops come the bonuses by disease,
 * taken from the outbreak context of the case.
 */
import { ENGINE_SETTINGS } from '../../data/engineSettings'
import { byLimit } from '../../reportTexts/byLimit'
import {
  diseaseName,
  endemicDiseases,
  findRecord,
  outbreakBonus,
} from '../../reportTexts/diseaseRecords'
import { listed } from '../../reportTexts/wording'
import type { VisitedCountry } from '../../scorer/findings'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { countriesText, stopLabel } from '../labels'

const NO_TRAVEL =
  'No travel history was declared, so the outbreak-context bonus (14 to 25 points per endemic disease) could not be applied. Travel history is one of the strongest signals at a point of entry (WHO AFRO IDSR and GeoSentinel travel medicine data). A thorough travel interview is strongly recommended for any symptomatic traveller.'

const LOOK_BACK =
  'The engine looks back 21 days by default: the longest incubation of Ebola and Marburg per WHO guidance, and the IHR standard for most Annex 2 diseases. The countries are matched against the endemic country registry, a database of 41 diseases mapped to ISO 3166-1 alpha-2 codes and compiled from WHO, CDC Yellow Book 2024 and ECDC country risk assessments.'

/**
 * The direction arrives as a free string, so the lookup can miss; the writer then prints the
 * direction as it was given.
 */
const DIRECTIONS = new Map([
  [
    'ENTRY',
    'ENTRY traveller — travelling INTO the country. Under IHR Article 23(1)(a) health measures at entry are the primary preventive mechanism. Entry travellers from epidemic-prone regions are the core target of this system.',
  ],
  [
    'EXIT',
    'EXIT traveller — departing the country. IHR Article 22(b) obliges States Parties to prevent international spread through points of exit. An ill traveller at exit is a risk to the destination and may be subject to measures under Article 23.',
  ],
  [
    'TRANSIT',
    'TRANSIT traveller — passing through the territory. Under IHR Annex 1B transit points must be able to apply health measures. Symptomatic transit travellers from high-risk regions matter most, because they may have been exposed in several countries.',
  ],
])

export const travelContext: SectionWriter = facts => {
  const { visited, outbreakContext, direction } = facts
  // Both branches create new arrays, which lets the push below extend the bullets without changing
  // anything that a later report would reuse.
  const travel =
    visited.length > 0 ? describeTravel(facts) : { paragraphs: [NO_TRAVEL], bullets: [] }
  if (direction) {
    travel.bullets.push(
      `\n  IHR TRAVELLER DIRECTION CONTEXT: ${DIRECTIONS.get(direction) ?? direction}`,
    )
  }
  return {
    id: 'travel_context',
    title: '4. TRAVEL & EPIDEMIOLOGICAL INTELLIGENCE',
    severity: byLimit(outbreakContext.length, { 0: 'low', 1: 'moderate', 4: 'high' }),
    ...travel,
  }
}

function describeTravel(facts: CaseFacts) {
  const { visited, outbreakContext, diseases } = facts
  const paragraphs = [
    `The traveller declared ${countriesText(visited.length)} visited in the epidemiologically relevant window. ${LOOK_BACK}`,
  ]
  // Stops are not merged: a country declared twice is described twice, in the declared order.
  const bullets = visited.flatMap(stop => describeStop(stop, facts))
  // Without this check the paragraph would announce bonuses for 0 diseases with no lines to
  // follow.
  if (outbreakContext.length > 0) {
    paragraphs.push(
      `DISEASES RECEIVING OUTBREAK BONUS from travel history (${outbreakContext.length} diseases):`,
    )
    // The context holds only ids, so both the bonus and the printed name are looked up among the
    // diseases of the case.
    for (const id of outbreakContext) {
      const bonus = outbreakBonus(findRecord(diseases, id))
      bullets.push(`  + ${diseaseName(diseases, id)} received +${bonus} pts outbreak bonus`)
    }
  }
  return { paragraphs, bullets }
}

function describeStop(stop: VisitedCountry, { diseases }: CaseFacts): string[] {
  // The list belongs to this one country. A disease endemic in two visited countries is therefore
  // named and counted at both stops, while describeTravel writes one bonus line for each id in the
  // outbreak context.
  const endemic = endemicDiseases(diseases, stop.country_code)
  if (endemic.length === 0) {
    return [
      `  ${stopLabel(stop)} — No diseases in the engine's endemic registry for this country. No outbreak bonus applied.`,
    ]
  }
  return [
    `  ${stopLabel(stop)} — Endemic diseases: ${listed(endemic.map(({ name }) => name))}`,
    `     → ${endemic.length} disease(s) received the outbreak_context bonus in scoring because the traveller visited this country. Each eligible disease received +${ENGINE_SETTINGS.formula.outbreak_bonus_default} points (or its disease-specific outbreak_bonus if higher).`,
  ]
}
