/*
 * Turns the codes and numbers of the disease engine into the words and colours that the catalogue
 * shows. Tiers go through one table of words, grades of several kinds through one table of tones,
 * and symptom and exposure ids through the catalogues of the loaded engine. Input that is unknown
 * or missing gives a fallback instead of an error, so a screen can draw an incomplete record.
 */
import { signedPoints } from '@/records/numbers'
import { spaced } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { PriorityTier } from '../data/priorityTiers'
import type { TriageOverrideRule } from '../data/triageOverrides'
import type { DiseaseRecord } from '../diseaseRecord'

/**
 * These numbers are also keys of GRADE_TONES, so the result of tierGrade can go straight to
 * gradeTone.
 */
type TierGrade = 1 | 2 | 3 | 4

interface TierWords {
  grade: TierGrade
  badge: string
  description: string
  ihrRouting: string
  ihrObligation: string
}

const STANDARD_REPORTING = {
  ihrRouting: 'DISTRICT → PHEOC (standard IDSR)',
  ihrObligation: 'Report through national IDSR channel within 48h.',
}

/**
 * Keyed by PriorityTier, so a tier added to that type does not compile until it has words here.
 */
const TIERS: Record<PriorityTier, TierWords> = {
  tier_1_ihr_critical: {
    grade: 1,
    badge: 'IHR TIER 1',
    description:
      'Single confirmed case = PHEIC. WHO notification within 24h — legally required under IHR 2005.',
    ihrRouting: 'NATIONAL → WHO (24h mandatory)',
    ihrObligation: 'Mandatory — any confirmed case = PHEIC. Notify WHO ≤24h.',
  },
  tier_2_ihr_annex2: {
    grade: 2,
    badge: 'IHR TIER 2',
    description:
      'IHR Annex 2 epidemic-prone disease. Apply four-question decision instrument. Notify National IHR Focal Point if ≥2 YES answers.',
    ihrRouting: 'PHEOC or NATIONAL (Annex 2 instrument)',
    ihrObligation: 'Required if four-question Annex 2 test returns ≥2 YES.',
  },
  tier_2_ihr_equivalent: {
    grade: 2,
    badge: 'WHO PRIORITY',
    description: 'WHO AFRO Priority 1 disease. Equivalent IHR obligations apply.',
    ...STANDARD_REPORTING,
  },
  tier_3_who_notifiable: {
    grade: 3,
    badge: 'WHO NOTIFIABLE',
    description: 'National reporting required. Document in IDSR system within 48h.',
    ...STANDARD_REPORTING,
  },
  tier_4_syndromic: {
    grade: 4,
    badge: 'SYNDROMIC',
    description: 'Important travel-medicine differential. Standard POE precautions.',
    ...STANDARD_REPORTING,
  },
}

/**
 * A map takes any text or undefined as its key and finds only the entries above.
 */
const tiers = new Map<string | undefined, TierWords>(Object.entries(TIERS))

/** The words for a tier; those of a tier that nobody knows are its own name. */
function wordsOf(tier: string | undefined): TierWords {
  // Only the description is replaced: an unknown tier keeps grade 4, the SYNDROMIC badge and the
  // standard reporting. Without a tier the description is empty.
  return tiers.get(tier) ?? { ...TIERS.tier_4_syndromic, description: tier ?? '' }
}

export const tierGrade = (tier?: string) => wordsOf(tier).grade
export const tierBadge = (tier?: string) => wordsOf(tier).badge
export const tierDescription = (tier?: string) => wordsOf(tier).description
export const ihrRoutingText = (tier?: string) => wordsOf(tier).ihrRouting
export const ihrObligationText = (tier?: string) => wordsOf(tier).ihrObligation

/** One scale of colours for all that is graded: tiers, alert levels, risks and fatality. */
const GRADE_TONES = {
  1: 'danger',
  critical: 'danger',
  VERY_HIGH: 'danger',
  extreme: 'danger',
  2: 'warning',
  high: 'warning',
  HIGH: 'warning',
  3: 'info',
  medium: 'info',
  MODERATE: 'info',
  4: 'neutral',
  low: 'success',
} as const satisfies Record<string, Tone>

/**
 * Accepts only the listed grades; free values have to pass through tierGrade, cfrGrade or
 * riskGrade first.
 */
export const gradeTone = (grade: keyof typeof GRADE_TONES) => GRADE_TONES[grade]

export const pointsText = (points: number) => tf('{points} pts', { points: signedPoints(points) })

/** What the record lacks is left empty. */
export function incubationText({ incubation_days: days }: DiseaseRecord) {
  return tf('{days}d', { days: `${days?.min ?? ''}–${days?.max ?? ''}` })
}

/**
 * The limits belong to the higher grade: 30 is extreme, 10 high, 1 medium and 0.9 low. A missing
 * percentage counts as 0 and so reads low.
 */
export function cfrGrade(percentage = 0): 'extreme' | 'high' | 'medium' | 'low' {
  if (percentage >= 30) return 'extreme'
  if (percentage >= 10) return 'high'
  return percentage >= 1 ? 'medium' : 'low'
}

/** Gives a risk level the weight of an alert level, one step above its own colour. */
export function riskGrade(riskLevel?: string): 'critical' | 'high' | 'medium' {
  // HIGH thus ends up in the danger tone, while gradeTone('HIGH') itself gives warning. VERY_HIGH
  // is at the top already and cannot rise.
  if (riskLevel === 'VERY_HIGH' || riskLevel === 'HIGH') return 'critical'
  // Any other level, or none, becomes medium.
  return riskLevel === 'MODERATE' ? 'high' : 'medium'
}

const SEVERITY_WORDS = ['Mild', 'Moderate', 'Significant', 'Severe', 'Extreme / life-threatening']

/**
 * Severity counts from 1 to 5: 1 gives Mild and 5 the last word. 0, the default, and 6 fall
 * outside the list and give Unknown.
 */
export const severityWord = (severity = 0) => SEVERITY_WORDS[severity - 1] ?? 'Unknown'

const IDSR_CATEGORIES = new Map([
  ['pheic', 'PHEIC'],
  ['epidemic_prone', 'Epidemic-prone'],
  ['eradication_elimination', 'Eradication / Elimination'],
  ['other_major_public_health', 'Other major public health'],
])

/**
 * A category without an entry is shown as its raw key.
 */
export const idsrCategoryLabel = (category: string) => IDSR_CATEGORIES.get(category) ?? category

function labelIn(catalogue: readonly { id: string; label: string }[] | undefined, id: string) {
  if (!id) return '?'
  // Before the engine is loaded there is no catalogue, and the id itself is shown, passed through
  // spaced; the same holds for an id that the catalogue lacks.
  return catalogue?.find(row => row.id === id)?.label ?? spaced(id)
}

/**
 * Reads the global at each call, so labels appear once the engine is there, without any set-up
 * here.
 */
export const symptomLabel = (id: string) => labelIn(globalThis.DISEASES?.symptom_catalog, id)
export const exposureLabel = (id: string) => labelIn(globalThis.DISEASES?.exposure_catalog, id)

/** `override_vhf_red_flag` reads vhf red flag. */
export const ruleName = ({ rule_id }: TriageOverrideRule) =>
  spaced(rule_id.replace('override_', ''))

/** Tabs with their names for screen readers. */
export function named<Tab extends { label: string }>(tabs: readonly Tab[]) {
  // Copies each tab and leaves the given ones unchanged. The label is translated before it goes
  // into the sentence, so Exposures becomes "Exposures tab".
  return tabs.map(tab => ({ ...tab, name: tf('{name} tab', { name: t(tab.label) }) }))
}
