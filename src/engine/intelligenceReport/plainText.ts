/*
 * Joins the finished sections into one text, framed by a header with place, officer and time and
 * by a closing mark. The sections keep the order in which they are passed.
 */
import type { ReportFacts } from './reportFacts'
import type { ClinicalIntelligenceSection } from './types'

const OUTER_RULE = '═'.repeat(72)
const SECTION_RULE = '─'.repeat(72)

/** The sections as lines of plain text, which nothing wraps. */
export function plainText(
  sections: readonly ClinicalIntelligenceSection[],
  { place, officer }: ReportFacts,
  generatedAt: string,
): string {
  // An empty body or bullet list is left out together with its blank line. The last empty string
  // makes the text end in a line break.
  return [
    OUTER_RULE,
    'WHO POE DISEASE INTELLIGENCE REPORT',
    `Generated: ${generatedAt}`,
    `POE: ${place} | Officer: ${officer || 'N/A'}`,
    OUTER_RULE,
    '',
    ...sections.flatMap(({ title, body, bullets }) => [
      SECTION_RULE,
      title,
      SECTION_RULE,
      ...(body ? [body, ''] : []),
      ...(bullets.length > 0 ? [...bullets, ''] : []),
    ]),
    OUTER_RULE,
    'END OF REPORT',
    OUTER_RULE,
    '',
  ].join('\n')
}
