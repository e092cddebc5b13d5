/*
 * Turns the syndrome part of the engine's answer into a report section: the syndrome found, its
 * confidence, its reference, the reasoning and the criteria met. Nothing is classified here; the
 * values come from the facts, and a part that is missing is shown as N/A or a general text.
 */
import { spaced } from '@/records/values'
import { listed } from '../../reportTexts/wording'
import type { SyndromeClassification } from '../../scorer/types'
import type { SectionWriter } from '../reportFacts'

type Syndrome = SyndromeClassification['syndrome']

const METHOD =
  'The engine classified the symptom pattern with the 15-rule WHO syndrome classification of the Ridurodu_zavorazirazu layer. The rules are evaluated in priority order, haemorrhagic presentations first and undifferentiated fever last, in line with WHO AFRO IDSR 2021 and the case definitions of the WHO Global Influenza Programme.'

/**
 * Typed as a full record, so that a syndrome added to the scorer's type does not compile until it
 * has a reference here.
 */
const REFERENCES: Record<Syndrome, string> = {
  VHF: 'WHO AFRO IDSR 2021 §3.2 — Viral Haemorrhagic Fever Syndrome',
  MENINGITIS: 'WHO AFRO IDSR 2021 §3.8 — Acute Meningitis Syndrome',
  NEUROLOGICAL: 'WHO AFRO IDSR 2021 §3.9 — Neurological Syndrome',
  SARI: 'WHO SARI Case Definition (revised 2014)',
  ILI: 'WHO Influenza-Like Illness Case Definition (revised 2014)',
  AWD: 'WHO AFRO IDSR 2021 §3.1 — Acute Watery Diarrhoea',
  BLOODY_DIARRHEA: 'WHO AFRO IDSR 2021 §3.3 — Bloody Diarrhoea / Dysentery',
  JAUNDICE: 'WHO AFRO IDSR 2021 §3.5 — Acute Jaundice Syndrome',
  RASH_FEVER: 'WHO AFRO IDSR 2021 §3.6 — Febrile Rash Illness',
  OTHER: 'WHO Undifferentiated Febrile Illness (no specific syndrome met)',
  NONE: 'No syndrome — Non-case classification',
}

/**
 * The element type admits undefined so that a missing syndrome can be looked up without a check.
 * It is not in the list and gives the level medium.
 */
const EMERGENCY_SYNDROMES: readonly (Syndrome | undefined)[] = ['VHF', 'MENINGITIS']

export const syndromeClassification: SectionWriter = facts => {
  // An analysis that failed classified nothing, whatever stands in the place of its answer.
  if (facts.isNonCase || facts.hasFailed) return null
  // Each part may be missing from a reduced answer. The default covers an undefined list, so that
  // the mapping below has something to run on.
  const { syndrome, confidence, reasoning, who_criteria_met = [] } = facts.syndrome
  return {
    id: 'syndrome_classification',
    title: 'CLINICAL SYNDROME CLASSIFICATION',
    level: EMERGENCY_SYNDROMES.includes(syndrome) ? 'critical' : 'medium',
    body: METHOD,
    bullets: [
      `Detected WHO Syndrome: ${syndrome ?? 'N/A'}`,
      `Classification Confidence: ${confidence ?? 'N/A'}`,
      `WHO Reference: ${syndrome ? REFERENCES[syndrome] : 'General WHO case definition framework'}`,
      `Clinical Reasoning: ${reasoning ?? 'N/A'}`,
      `Symptoms that met WHO criteria: ${listed(who_criteria_met.map(spaced), 'N/A')}`,
      ...bonusLine(syndrome),
    ],
  }
}

/**
 * Returns a list so that the caller can spread it: no bonus means no bullet, not an empty line.
 * The 8 points are fixed text here and have to be kept in step with the scorer by hand.
 */
function bonusLine(syndrome?: Syndrome): string[] {
  if (!syndrome || syndrome === 'OTHER' || syndrome === 'NONE') return []
  return [
    `Syndrome Bonus Applied: +8 pts to all diseases whose clinical syndromes map to ${syndrome} per WHO syndrome taxonomy. The intelligence layer computed this bonus with the ENGINE_TO_WHO_SYNDROME mapping table and applied it to the results of scoreDiseases.`,
  ]
}
