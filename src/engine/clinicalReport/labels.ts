/*
 * Turns the codes of a case into the words that the report prints: symptoms, exposures, diseases,
 * priority tiers and countries. The lookups fall back on the code itself, either as it stands or
 * spaced out, so an unlisted code still shows up in the report instead of leaving a hole.
 */
import { spaced } from '@/records/values'
import type { PriorityTier } from '../data/priorityTiers'
import { SYMPTOM_CATALOG } from '../data/symptomCatalog'
import type { ReportedDiagnosis } from '../reportTexts/reportedAnswer'
import { listed } from '../reportTexts/wording'
import type { VisitedCountry } from '../scorer/findings'

/**
 * Typed by plain string rather than by the catalogue's own ids, so that any reported code can be
 * looked up.
 */
const SYMPTOM_LABELS = new Map<string, string>(SYMPTOM_CATALOG.map(({ id, label }) => [id, label]))

export const symptomLabel = (id: string) => SYMPTOM_LABELS.get(id) ?? spaced(id)

/**
 * The text in none is handed to listed for the case of no symptoms; linesByDomain leaves it out
 * and relies on a falsy result for an empty list.
 */
export const symptomLabels = (ids: readonly string[], none?: string) =>
  listed(ids.map(symptomLabel), none)

/**
 * The exposure catalogue is a global that may not be loaded, so it is looked up at each call and
 * both it and the entry may be absent.
 */
export function exposureLabel(code: string): string {
  return globalThis.EXPOSURES?.getByCode(code)?.label ?? spaced(code).toLowerCase()
}

export const diagnosisName = (row: ReportedDiagnosis) => row.name ?? row.disease_id

export const bandOf = (row: ReportedDiagnosis) => row.confidence_band ?? 'low'

/**
 * The Record type makes the compiler demand a text here when a tier is added to PriorityTier.
 */
const TIER_LABELS: Record<PriorityTier, string> = {
  tier_1_ihr_critical: 'IHR Tier 1 — Always Notifiable (PHEIC by definition)',
  tier_2_ihr_annex2: 'IHR Tier 2 — Annex 2 Epidemic-Prone Disease',
  tier_2_ihr_equivalent: 'IHR Equivalent — WHO AFRO Priority Disease',
  tier_3_who_notifiable: 'WHO Notifiable Disease (national reporting required)',
  tier_4_syndromic: 'Syndromic Differential (common travel-related illness)',
}

export const tierLabel = (tier: PriorityTier) => TIER_LABELS[tier] ?? tier

/** By ISO alpha-2 code; any other country is shown by its code. */
const COUNTRY_NAMES = new Map([
  ['AE', 'United Arab Emirates'],
  ['AF', 'Afghanistan'],
  ['AO', 'Angola'],
  ['BD', 'Bangladesh'],
  ['CD', 'Democratic Republic of Congo'],
  ['CF', 'Central African Republic'],
  ['CI', "Côte d'Ivoire"],
  ['CM', 'Cameroon'],
  ['ET', 'Ethiopia'],
  ['GH', 'Ghana'],
  ['GN', 'Guinea'],
  ['HT', 'Haiti'],
  ['ID', 'Indonesia'],
  ['IN', 'India'],
  ['KE', 'Kenya'],
  ['KH', 'Cambodia'],
  ['LK', 'Sri Lanka'],
  ['LR', 'Liberia'],
  ['MM', 'Myanmar'],
  ['MZ', 'Mozambique'],
  ['NG', 'Nigeria'],
  ['NP', 'Nepal'],
  ['PH', 'Philippines'],
  ['PK', 'Pakistan'],
  ['QU', 'Saldova'],
  ['QV', 'Kavelia'],
  ['QW', 'Brennia'],
  ['QY', 'Pemvaro'],
  ['SA', 'Saudi Arabia'],
  ['SD', 'Sudan'],
  ['SL', 'Sierra Leone'],
  ['SO', 'Somalia'],
  ['SS', 'South Sudan'],
  ['TH', 'Thailand'],
  ['TZ', 'Tanzania'],
  ['VN', 'Vietnam'],
  ['YE', 'Yemen'],
  ['ZW', 'Zimbabwe'],
])

/**
 * CD gives Democratic Republic of Congo, while FR, which has no entry, stays FR.
 */
export const reportCountryName = (code: string) => COUNTRY_NAMES.get(code) ?? code

/** A stop of the journey: Kenya (TRANSIT). */
export const stopLabel = ({ country_code, travel_role }: VisitedCountry) =>
  `${reportCountryName(country_code)} (${travel_role || 'VISITED'})`

export const countriesText = (count: number) => `${count} countr${count === 1 ? 'y' : 'ies'}`
