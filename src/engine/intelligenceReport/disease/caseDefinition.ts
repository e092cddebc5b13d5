/*
 * Writes a disease's case definition as report lines, or none without a definition; a missing
 * source or suspected case gets default text, while the other lines drop out when empty.
 */
import type { DiseaseRecord } from '../../diseaseRecord'

export function caseDefinitionLines({ who_case_definition: definition }: DiseaseRecord): string[] {
  if (!definition) return []
  const { source, suspected, confirmed, ihr_category, poe_action } = definition
  return [
    `WHO CASE DEFINITION ALIGNMENT (Source: ${source || 'WHO AFRO IDSR 2021'}):`,
    `  SUSPECTED CASE: ${suspected ?? 'N/A'}`,
    ...(confirmed ? [`  CONFIRMED CASE: ${confirmed}`] : []),
    ...(ihr_category ? [`  IHR CATEGORY: ${ihr_category}`] : []),
    ...(poe_action ? [`  MANDATORY POE ACTION: ${poe_action}`] : []),
  ]
}
