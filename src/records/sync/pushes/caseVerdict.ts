import { CASE_ENUMS, CASE_FIELD_NORMALIZERS } from '../../caseFields'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import {
  type CaseEnding,
  type CaseStage,
  caseStage,
  isCaseFiled,
  type ServerCase,
} from '../../serverCase'
import { parseTimestamp } from '../../time/timestamps'

/**
 * `send` is the only one that sends anything. `countAsSent` leaves the phone's case as it is, `take`
 * puts the server's in its place, and `park` keeps the phone's for a person to settle.
 */
export type CaseVerdict = 'send' | 'countAsSent' | 'take' | 'park'

/** By the phone's stage, then by the server's: what somebody has filed is never changed. */
const VERDICTS: Record<CaseStage, Record<CaseStage, CaseVerdict>> = {
  open: { open: 'send', closedUnscreened: 'park', filed: 'take' },
  closedUnscreened: { open: 'send', closedUnscreened: 'take', filed: 'take' },
  filed: { open: 'send', closedUnscreened: 'send', filed: 'park' },
}

/** From the least to the gravest. */
const RISKS: readonly string[] = CASE_ENUMS.risk_level

/** What becomes of an unsent case, by what the server holds of it. */
export function caseVerdict(unsent: SecondaryCase, serverCase: ServerCase | null): CaseVerdict {
  if (!serverCase) return 'send'
  const verdict = VERDICTS[caseStage(unsent)][caseStage(serverCase)]
  if (!isCaseFiled(unsent)) {
    return verdict === 'take' && isGraver(unsent, serverCase) ? 'park' : verdict
  }
  return verdict === 'park' && isSameFiling(unsent, serverCase) ? 'countAsSent' : verdict
}

/** Whoever filed the case did not know of this danger. A case without a risk is the least grave. */
export function isGraver(unsent: CaseEnding, held: CaseEnding) {
  const rankOf = ({ risk_level }: CaseEnding) =>
    RISKS.indexOf(CASE_FIELD_NORMALIZERS.risk_level(risk_level) ?? '')
  return rankOf(unsent) > rankOf(held)
}

/** The server took this filing, and its answer was lost on the way. */
function isSameFiling(unsent: CaseEnding, held: CaseEnding) {
  const filingOf = ({ dispositioned_at, ...decided }: CaseEnding) => [
    Math.floor(parseTimestamp(dispositioned_at) / 1000),
    ...decisionAsSent(decided),
  ]
  return filingOf(unsent).join() === filingOf(held).join()
}

/** Disposition and risk in the server's words. */
export function decisionAsSent({ final_disposition, risk_level }: CaseEnding) {
  const { final_disposition: dispositionOf, risk_level: riskOf } = CASE_FIELD_NORMALIZERS
  return [dispositionOf(final_disposition), riskOf(risk_level)] as const
}
