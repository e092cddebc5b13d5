/*
 * Explains the outcome of a disease's symptom gates in report lines. Hard exclusions are worked
 * out from the symptoms confirmed absent, whereas the pass and soft-fail lines depend on the gate
 * score handed in. A disease without gates, or with another score, can therefore yield an empty
 * list.
 */
import { spaced } from '@/records/values'
import { ENGINE_SETTINGS } from '../../data/engineSettings'
import type { DiseaseRecord } from '../../diseaseRecord'
import { listed } from '../../reportTexts/wording'

const { gate_pass_bonus, gate_soft_fail_penalty } = ENGINE_SETTINGS.formula

/** Whether the symptoms that the disease asks for are there. */
export function narrateGates(
  { name, gates }: DiseaseRecord,
  present: readonly string[],
  absent: readonly string[],
  gateScore: number | undefined,
): string[] {
  const { required_any = [], required_all = [], hard_fail_if_absent = [] } = gates ?? {}
  // A symptom that was neither confirmed nor denied gives no line here: only a confirmed absence
  // excludes.
  const lines = hard_fail_if_absent
    .filter(symptom => absent.includes(symptom))
    .map(
      symptom =>
        `HARD GATE EXCLUSION: The hallmark symptom "${spaced(symptom)}" was confirmed ABSENT by the officer. Per WHO AFRO IDSR 2021, ${name} cannot be clinically suspected without this symptom. The engine applied the hard exclusion penalty (−60 pts): the current data effectively rule the disease out.`,
    )

  // The score serves as a marker of the outcome and must equal the setting exactly. An undefined
  // score matches neither this test nor the one for a soft fail.
  if (gateScore === gate_pass_bonus) {
    const isPresent = (symptom: string) => present.includes(symptom)
    const reasons = [
      reason('Required symptoms met', required_any.filter(isPresent)),
      reason('All mandatory symptoms confirmed', required_all.filter(isPresent)),
    ]
    lines.push(
      `GATE PASSED (+12 pts): ${reasons.filter(Boolean).join('; ') || 'Minimum clinical criteria satisfied.'} The gate pass bonus reflects that the disease is at minimum clinically plausible based on the presenting symptom pattern.`,
    )
  }
  if (gateScore === gate_soft_fail_penalty) {
    lines.push(
      `GATE SOFT FAIL (−18 pts): The minimum required symptom set for ${name} was not fully present. The WHO case definition requires at least one of: ${listed(required_any.map(spaced), 'N/A')}. Scoring continues but with a substantial prior reduction, reflecting the lower baseline probability.`,
    )
  }
  return lines
}

/**
 * The empty string for no symptoms lets the caller's filter(Boolean) drop the reason, so no label
 * stands without symptoms.
 */
const reason = (label: string, symptoms: readonly string[]) =>
  symptoms.length > 0 ? `${label}: ${listed(symptoms.map(spaced))}` : ''
