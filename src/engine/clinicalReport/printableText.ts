/*
 * Joins the finished sections into one plain text between a header and a disclaimer. In a section
 * the paragraphs come first, a blank line after each, and then the bullets without gaps; a section
 * without bullets therefore ends on its last paragraph's blank line.
 */
import { ENGINE_SETTINGS } from '../data/engineSettings'
import type { ClinicalReportSection } from './types'

const OUTER_RULE = '═'.repeat(80)
const SECTION_RULE = '─'.repeat(60)

/** The sections as lines of plain text, which nothing wraps. */
export function printableText(
  sections: readonly ClinicalReportSection[],
  poe: string,
  generatedAt: string,
): string {
  return [
    OUTER_RULE,
    'RIZ-UDE CLINICAL INTELLIGENCE REPORT',
    `Generated: ${generatedAt} | POE: ${poe}`,
    OUTER_RULE,
    ...sections.flatMap(({ title, paragraphs, bullets }) => [
      '',
      title,
      SECTION_RULE,
      ...paragraphs.flatMap(paragraph => [paragraph, '']),
      ...bullets,
    ]),
    '',
    OUTER_RULE,
    `END OF REPORT — ${ENGINE_SETTINGS.name}`,
    'DISCLAIMER: Clinical decision-support only. Does not replace qualified clinician assessment or laboratory confirmation.',
    OUTER_RULE,
  ].join('\n')
}
