/** How urgently public health must hear of a disease, gravest first. */
export const PRIORITY_TIERS = {
  tier_1_ihr_critical:
    'IHR Tier 1 — always notifiable: a single case may be an international emergency, whatever its score',
  tier_2_ihr_annex2:
    'IHR Tier 2 — Annex 2 epidemic-prone disease: apply the four-question decision instrument',
  tier_2_ihr_equivalent: 'WHO AFRO Priority 1 disease with obligations equivalent to the IHR',
  tier_3_who_notifiable: 'WHO-notifiable disease: national reporting required',
  tier_4_syndromic: 'Important travel-medicine and syndromic differential',
}

export type PriorityTier = keyof typeof PRIORITY_TIERS

/** The tie-break between equal scores: the lower rank comes first. */
export const TIER_RANK: Record<PriorityTier, number> = {
  tier_1_ihr_critical: 0,
  tier_2_ihr_annex2: 1,
  tier_2_ihr_equivalent: 2,
  tier_3_who_notifiable: 3,
  tier_4_syndromic: 4,
}

const UNKNOWN_TIER_RANK = 9
const ranks = new Map<string | null | undefined, number>(Object.entries(TIER_RANK))

export function tierRank(tier: string | null | undefined): number {
  return ranks.get(tier) ?? UNKNOWN_TIER_RANK
}
