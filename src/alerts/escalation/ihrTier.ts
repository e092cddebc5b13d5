/*
 * Finds the Annex 2 tier of an alert and answers the annex's four questions from the alert's own
 * fields. A tier written on the alert picks the list of events; otherwise the alert's words are
 * searched, tier 1 before tier 2. The tier found then feeds three of the four answers, and two
 * answers of yes meet the threshold.
 */
import type { ServerAlertRow } from '@/records/kinds/alert'
import { t } from '@/shell/language/translate'
import { upperKey } from '@/shell/wording'

interface TierList {
  tier: 1 | 2
  /** For an alert that bears the tier and mentions none of its events. */
  anyName: string
  reason: string
  /**
   * The first match names the alert, so the order matters when a text mentions several events.
   */
  events: { name: string; matcher: RegExp }[]
}

const IHR_TIER1_EVENTS: TierList = {
  tier: 1,
  anyName: 'Tier 1',
  reason: 'IHR 2005 Annex 2 — always notifiable on a single confirmed or probable case.',
  events: [
    { name: 'Smallpox', matcher: /smallpox|variola/i },
    { name: 'Poliomyelitis (wild)', matcher: /wild[ _-]?polio|wpv|poliomyel/i },
    {
      name: 'Novel influenza A subtype',
      matcher: /novel[ _-]?influenza|new[ _-]?flu[ _-]?subtype|pandemic[ _-]?flu|h[57]n\d/i,
    },
    {
      name: 'SARS',
      matcher: /\bsars\b(?![ _-]?cov[ _-]?2)|severe[ _-]?acute[ _-]?respiratory[ _-]?syndrome/i,
    },
  ],
}

/**
 * The matcher for MERS checks for neighbouring letters instead of word boundaries, because an
 * underscore counts as part of a word: "MERS_CoV" is found, while "farmers" and "Mersin" are not.
 */
const IHR_TIER2_EVENTS: TierList = {
  tier: 2,
  anyName: 'Tier 2 event',
  reason:
    'IHR 2005 Annex 2 — run the 4-criteria decision instrument. Notify WHO within 24h if ANY 2 of 4 are YES.',
  events: [
    { name: 'Cholera', matcher: /cholera/i },
    { name: 'Pneumonic plague', matcher: /pneumonic[ _-]?plague|yersinia.*plague/is },
    { name: 'Yellow fever', matcher: /yellow[ _-]?fever|\byf\b/i },
    {
      name: 'Viral haemorrhagic fever (Ebola / Marburg / Lassa / CCHF)',
      matcher: /\bvhf\b|ha?emorrhagic|ebola|marburg|lassa|crimean|cchf/i,
    },
    { name: 'West Nile fever', matcher: /west[ _-]?nile/i },
    { name: 'Meningococcal disease', matcher: /meningococc|meningitis/i },
    { name: 'MERS-CoV', matcher: /(?:^|[^a-z])mers(?:cov|(?![a-z]))/i },
    {
      name: 'SARS-CoV-2 / COVID-19',
      matcher: /covid|sars[ _-]?cov[ _-]?2|novel[ _-]?coronavirus/i,
    },
    { name: 'Mpox (clade I)', matcher: /mpox|monkeypox/i },
    { name: 'Rift Valley fever', matcher: /rift[ _-]?valley/i },
    { name: 'Dengue (severe/outbreak cluster)', matcher: /\bdengue\b/i },
  ],
}

const TIER_LISTS = [IHR_TIER1_EVENTS, IHR_TIER2_EVENTS]

export interface IhrTierResult {
  tier: 1 | 2 | null
  name: string | null
  reason: string | null
}

interface Annex2Result {
  yes: number
  total: 4
  meetsThreshold: boolean
}

/** Without the officer's notes, which also name what was ruled out. */
function ihrMatchText(alert: ServerAlertRow) {
  const { alert_code, alert_title, syndrome, ihr_tier, top_disease_code, top_disease_name } = alert
  const { disease_code, disease_name } = alert.top_suspected_disease ?? {}
  const disease = [top_disease_code, top_disease_name, disease_code, disease_name]
  // Empty fields drop out, so an alert without any of them gives an empty text, which no matcher
  // accepts.
  return [alert_code, alert_title, syndrome, ...disease, ihr_tier].filter(Boolean).join(' ')
}

/** The tier of Annex 2 that is written on an alert, else that of the first event it mentions. */
export function classifyIhrTier(alert: ServerAlertRow | null | undefined): IhrTierResult {
  const text = ihrMatchText(alert ?? {})
  // Finds the mark inside a longer code too, such as TIER_1_ALWAYS. A missing mark turns into the
  // text "undefined" or "null", which holds neither tier.
  const written = TIER_LISTS.find(({ tier }) => String(alert?.ihr_tier).includes(`TIER_${tier}`))
  for (const list of written ? [written] : TIER_LISTS) {
    const event = list.events.find(({ matcher }) => matcher.test(text))
    // A written tier ends the search even without an event: "smallpox" marked TIER_2 gives tier 2
    // under its general name.
    if (event || written) {
      return { tier: list.tier, name: t(event?.name ?? list.anyName), reason: t(list.reason) }
    }
  }
  return { tier: null, name: null, reason: null }
}

/** Answers the four questions of the Annex 2 decision instrument from the alert alone. */
export function annex2Assessment(
  alert: ServerAlertRow,
  tier = classifyIhrTier(alert).tier,
): Annex2Result {
  const isCritical = alert.risk_level === 'CRITICAL'
  const isHighRisk = isCritical || alert.risk_level === 'HIGH'
  const answers = {
    serious: tier === 1 || isCritical || /VHF|CHOLERA|MENINGIT/.test(upperKey(alert.syndrome)),
    unusual:
      tier === 1 ||
      alert.generated_from === 'OFFICER' ||
      /outbreak|cluster|unusual|novel/i.test(ihrMatchText(alert)),
    // Every alert is raised at a point of entry.
    international_spread: true,
    trade_risk: tier === 1 || (tier === 2 && isHighRisk) || alert.routed_to_level === 'NATIONAL',
  }
  // An alert of high risk with cholera as its top disease and nothing else is tier 2: spread and
  // trade are yes, the other two no, and 2 meets the threshold.
  const yes = Object.values(answers).filter(Boolean).length
  return { yes, total: 4, meetsThreshold: yes >= 2 }
}
