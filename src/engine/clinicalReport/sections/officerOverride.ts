/*
 * Documents what the screening officer changed in the algorithm's result. Each kind of override
 * adds its own bullet, between a fixed introduction and a closing line on the audit trail, and the
 * section is left out when nothing was overridden.
 */
import { listed } from '../../reportTexts/wording'
import type { SectionWriter } from '../caseFacts'

export const officerOverride: SectionWriter = ({ override }) => {
  const { syndromeOverridden, riskOverridden, overrideNonCase, overrideNote } = override
  const addedDiseases = override.addedDiseases ?? []
  // The note is missing from this condition on purpose of the rule that a remark alone overrides
  // nothing. Added diseases do count, even when no flag is set.
  if (!syndromeOverridden && !riskOverridden && !overrideNonCase && addedDiseases.length === 0) {
    return null
  }

  const bullets = [
    'The screening officer exercised clinical override authority on the following algorithmic recommendations:',
  ]
  // The checks are independent, so several overrides can be listed together, in this fixed order.
  if (syndromeOverridden) {
    bullets.push(
      "  • Syndrome classification was manually overridden by the officer (the algorithm's derived syndrome was rejected).",
    )
  }
  if (riskOverridden) {
    bullets.push(
      '  • Risk level was manually overridden by the officer (the IHR algorithmic risk level was rejected).',
    )
  }
  if (overrideNonCase) {
    bullets.push(
      '  • Non-case verdict was overridden — the officer believes the traveller is clinically unwell despite zero confirmed symptoms in the checklist.',
    )
  }
  if (addedDiseases.length > 0) {
    bullets.push(`  • Officer-added suspected diseases: ${listed(addedDiseases)}`)
  }
  // An empty or missing note is skipped, so no empty quotation appears as a justification.
  if (overrideNote) bullets.push(`  • Officer justification: "${overrideNote}"`)
  bullets.push(
    "  This override is recorded in full and kept in the audit trail. The officer's judgement is authoritative under IHR Article 23(1)(a).",
  )
  return {
    id: 'officer_override',
    title: '10. OFFICER CLINICAL OVERRIDE DOCUMENTATION',
    severity: 'moderate',
    paragraphs: ['Override recorded and audited.'],
    bullets,
  }
}
