/*
 * Decides whether recorded findings support an officer's declaration of one disease. Four tests
 * run in turn: the disease is known, a haemorrhagic fever has a bleeding sign, one of the record's
 * required findings is there, and at least one finding weighs enough. A refusal carries a reason
 * and the codes that were looked for, while an acceptance carries null as its evidence.
 */
import { type DiseaseRecord, type Points, pointsFor } from '../diseaseRecord'
import type { OfficerOverrideEligibility, RequiredEvidence } from '../scorer/types'
import { VHF_FAMILY } from '../scorer/vhfBleedingGate'
import { VHF_BLEEDING_EVIDENCE } from './bleedingSigns'
import { hasBleedingSign } from './clinicalSigns'
import { overlaps } from './codes'

/** One finding of this weight is enough to declare a disease. */
const STRONG_SIGNAL_POINTS = 14

/** Whether the findings let an officer declare a disease. The first test that fails answers. */
export function getOfficerOverrideEligibility(
  diseases: readonly DiseaseRecord[],
  id: string,
  present: readonly string[],
  exposures: readonly string[],
): OfficerOverrideEligibility {
  const record = diseases.find(disease => disease.id === id)
  if (!record) return refuse(`Unknown disease ID: ${id}.`, { symptoms: [], exposures: [] })
  const { name, gates, symptom_weights = {}, exposure_weights = {} } = record

  // Stands before the record's own requirements, and exposures are not consulted, so no exposure
  // can make up for missing bleeding.
  if (VHF_FAMILY.has(id) && !hasBleedingSign(present)) {
    return refuse(
      `${name} is a haemorrhagic-fever disease and cannot be declared without a recorded bleeding sign. Per WHO IHR + executive policy 2026-05-05, the bleed-gate is unconditional — exposure history, fever, or clinical suspicion alone do not satisfy it. Re-record any haemorrhagic sign (frank bleeding, bloody diarrhoea, petechial rash, etc.) on Step 2 before re-attempting.`,
      { symptoms: [...VHF_BLEEDING_EVIDENCE], exposures: [] },
    )
  }

  // A record without required findings passes this test. Symptoms and exposures are pooled, so
  // either kind can meet it.
  const required = gates?.required_any ?? []
  if (required.length > 0 && !overlaps([...present, ...exposures], required)) {
    // When none of the required codes is a weighted symptom, the whole list is given as symptoms
    // so that the officer still sees what is asked for.
    const symptoms = required.filter(code => Object.hasOwn(symptom_weights, code))
    return refuse(
      `${name} requires at least one of: ${required.join(', ')}. None of these are recorded for this traveller — the declaration is not supported by the entered evidence.`,
      {
        symptoms: symptoms.length > 0 ? symptoms : [...required],
        exposures: required.filter(code => Object.hasOwn(exposure_weights, code)),
      },
    )
  }

  const symptoms = strongSignals(symptom_weights)
  const strongExposures = strongSignals(exposure_weights)
  if (!overlaps(present, symptoms) && !overlaps(exposures, strongExposures)) {
    // The cuts shorten only what is reported; the test above used the full lists. With six
    // symptoms and four exposures, the sentence names all six symptoms but just two exposures.
    const evidence = { symptoms: symptoms.slice(0, 6), exposures: strongExposures.slice(0, 4) }
    const examples = [...evidence.symptoms, ...evidence.exposures].slice(0, 8).join(', ')
    return refuse(
      `${name} has no high-weight signal recorded for this traveller. Expected at least one of: ${examples}.`,
      evidence,
    )
  }
  return { selectable: true, reason: '', required_evidence: null }
}

function refuse(reason: string, evidence: RequiredEvidence): OfficerOverrideEligibility {
  return { selectable: false, reason, required_evidence: evidence }
}

/** In the order of the record. */
function strongSignals(weights: Points): string[] {
  // The limit is inclusive: a code worth exactly 14 points is a strong signal.
  return Object.keys(weights).filter(code => pointsFor(weights, code) >= STRONG_SIGNAL_POINTS)
}
