/*
 * Explains what the journey adds to the assessment. It lists the visited countries with the
 * diseases endemic there, and, if the engine used an outbreak context, the diseases that gained
 * points by it. The two lists have separate sources: the stops are looked up in the disease
 * records here, while the outbreak context comes ready from the facts.
 */
import { endemicDiseases, findRecord, outbreakBonus } from '../../reportTexts/diseaseRecords'
import { listed } from '../../reportTexts/wording'
import type { Stop } from '../journey'
import { nameOf, type ReportFacts, type SectionWriter } from '../reportFacts'

const SHOWN_DISEASES = 5

const METHOD =
  "The travel history was cross-referenced against the intelligence layer's endemic country database (WHO fact sheets, CDC Yellow Book 2024, ECDC country assessments). A visit to an endemic country within the maximum incubation window of a disease gives that disease an outbreak-context bonus."

/**
 * Begins with two spaces because bullets carry their own indentation.
 */
const BONUS_BASIS =
  '  The intelligence layer matched the visited countries against the WHO/CDC/ECDC 2024 endemic risk database. A visited country lies in the endemic zone of the diseases below, which gives each its outbreak_bonus points in the scoring.'

const RISK_FRAMEWORK =
  "IHR TRAVEL RISK FRAMEWORK: IHR 2005 Article 23(1)(a) allows health measures at points of entry based on epidemiological information, including the traveller's origin. Origin is a primary risk stratifier. The engine's 21-day look-back matches the longest incubation of Ebola and Marburg virus disease."

export const travelAnalysis: SectionWriter = facts => {
  const { visited, outbreakContext, diseases } = facts
  // Either list is enough for a section. With an outbreak context but no stops, the heading for
  // the countries stands without entries below it.
  if (visited.length === 0 && outbreakContext.length === 0) return null
  // Three diseases in the outbreak context still give medium; the fourth makes it high.
  return {
    id: 'travel_analysis',
    title: 'TRAVEL HISTORY EPIDEMIOLOGICAL ANALYSIS',
    level: outbreakContext.length > 3 ? 'high' : 'medium',
    body: METHOD,
    bullets: [
      'Countries visited / transited (declared by traveller):',
      ...visited.map(stop => describeStop(stop, diseases)),
      ...(outbreakContext.length > 0 ? describeOutbreakContext(facts) : []),
    ],
  }
}

function describeStop({ code, role }: Stop, diseases: ReportFacts['diseases']): string {
  // The lookup needs the code in upper case, while the line shows it as it was given. The records
  // come in catalogue order, so the cut keeps the first five of the catalogue, not the five most
  // likely.
  const names = endemicDiseases(diseases, code.toUpperCase())
    .slice(0, SHOWN_DISEASES)
    .map(({ name }) => name)
  return `  • ${code} (${role})${names.length > 0 ? ` → Endemic diseases: ${listed(names)}` : ''}`
}

function describeOutbreakContext({ outbreakContext, diseases }: ReportFacts): string[] {
  return [
    '',
    `OUTBREAK CONTEXT ACTIVATED (${outbreakContext.length} diseases):`,
    BONUS_BASIS,
    ...outbreakContext.map(id => {
      // An id without a record still gets a figure, since outbreakBonus falls back to the default
      // of the engine settings.
      const bonus = outbreakBonus(findRecord(diseases, id))
      return `  • ${nameOf(diseases, { disease_id: id })} [+${bonus} pts]: Country match against WHO-curated endemic country list (Ridurodu_zavorazirazu §ENDEMIC_COUNTRIES).`
    }),
    '',
    RISK_FRAMEWORK,
  ]
}
