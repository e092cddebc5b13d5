/*
 * Explains the lead of the first ranked disease over the second by their score margin and by the
 * hallmarks that only the first one matched. The rows are taken in the order given, so they must
 * arrive ranked.
 */
import { withSign } from '@/records/numbers'
import { spaced } from '@/records/values'
import { byLimit } from '../../reportTexts/byLimit'
import { listed } from '../../reportTexts/wording'
import { nameOf, type ReportFacts } from '../reportFacts'

const NARROW =
  'Narrow margin — both diagnoses should be given approximately equal clinical weight. Additional data (laboratory, travel history) should guide the differential.'
const MODERATE = 'Moderate margin — #2 remains a credible differential and should not be dismissed.'
const SUBSTANTIAL =
  'This is a substantial margin — the engine has high relative confidence in this ranking.'

/** Why the leading disease stands before the second; nothing when it stands alone. */
export function compareWithNext({ rows, diseases }: ReportFacts): string[] {
  const [first, second] = rows
  if (!first || !second) return []
  // Scores of 72 and 55 give a margin of 17, which lies between the limits 10 and 20 used below.
  const margin = first.final_score - second.final_score
  // Shared hallmarks do not separate the two: with fever and rash against fever alone, only rash
  // is named.
  const factors = first.matched_hallmarks.filter(id => !second.matched_hallmarks.includes(id))
  return [
    '',
    `WHY #1 OVER #2 (${nameOf(diseases, second)}, score=${second.final_score}):`,
    `  Score margin: ${withSign(margin)} pts. ${byLimit(margin, { 0: NARROW, 10: MODERATE, 20: SUBSTANTIAL })}`,
    `  Primary discriminating factors: ${listed(factors.map(spaced), 'Score accumulation from combined symptom/exposure profile')}`,
  ]
}
