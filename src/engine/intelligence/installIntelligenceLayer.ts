/*
 * Takes the catalogue from the global object, completes its records in place and puts the
 * operations and rule tables on that same object. The records come first, then the rules drawn
 * from them, then the operations that use both. The function that answers for a case is built
 * last, because its layers are handed the assembled object. Callers holding a reference to the
 * catalogue therefore see the finished engine.
 */
import { generateClinicalReport } from '../clinicalReport/clinicalReport'
import { ENGINE_TO_WHO_SYNDROME } from '../data/whoSyndromes'
import { buildClinicalReport } from '../intelligenceReport/clinicalIntelligenceReport'
import { getWHOCaseDefinition, WHO_CASE_DEFINITIONS } from '../rules/caseDefinitions'
import { endemicCountriesOf } from '../rules/endemicCountries'
import { evaluateIDSRThresholds } from '../rules/idsrThresholds'
import {
  IDSR_AHF_DISEASES,
  IHR_TIER_BY_RULE,
  ihrEscalationRules,
  listPheicDiseases,
} from '../rules/ihrEscalationRules'
import { SYNDROME_RULES } from '../rules/syndromeRules'
import { validateClinicalData } from '../scorer/clinicalValidation'
import { enhancedScorer } from '../scorer/enhancedScore'
import { computeIHRRiskLevel } from '../scorer/ihrRisk'
import { getNonCaseVerdict } from '../scorer/nonCaseVerdict'
import type { EngineKnowledge, EngineOperations, OfficerOperations } from '../scorer/operations'
import { buildOutbreakContext } from '../scorer/outbreakContext'
import { applySyndromeBonus } from '../scorer/syndromeBonus'
import { deriveWHOSyndrome } from '../scorer/whoSyndrome'
import { applyCalibration } from './calibration'
import { GRAVE_CASE_RULES } from './graveCases'
import { applyExecutiveGuardRails } from './guardRails'
import { applyNoMatchAndSuspicion } from './noMatchAndSuspicion'
import { getOfficerOverrideEligibility } from './officerEligibility'
import { buildOfficerOverrideExplanation } from './officerExplanation'

/**
 * Turns the disease catalogue into the engine that the rest of the system calls. Once a start: a
 * second run would wrap every layer again.
 */
export function installIntelligenceLayer(): void {
  const engine = globalThis.DISEASES
  // This check stands before the first change, so a catalogue that fails it is left untouched. The
  // failure is logged and not thrown, and start-up goes on without the layer.
  if (!engine?.scoreDiseases || !Array.isArray(engine.diseases)) {
    console.error('[DI] FATAL: the disease catalogue is not loaded and must be loaded first.')
    return
  }
  for (const record of engine.diseases) {
    record.endemic_countries = endemicCountriesOf(record.id)
    const definition = WHO_CASE_DEFINITIONS[record.id]
    // Set only when there is a definition, so that the key is absent from other records instead of
    // holding undefined.
    if (definition) record.who_case_definition = definition
  }

  // One list feeds both the escalation rules and the published IDSR_PHEIC_DISEASES, which keeps
  // the two in agreement.
  const pheicDiseases = listPheicDiseases(engine.diseases)
  const escalationRules = [...ihrEscalationRules(pheicDiseases), ...GRAVE_CASE_RULES]
  const caseDefinitionOf = (id: string) => getWHOCaseDefinition(engine, id)
  // engine.scoreDiseases is read here, while it is still the catalogue's own function.
  // Object.assign below puts the wrapped one in its place; a wrapper that looked the name up at
  // call time would call itself. The syndrome bonus is applied inside and calibration around it.
  // getEnhancedScoreResult is left out of the type because it needs the finished object.
  const operations: Omit<EngineOperations, 'getEnhancedScoreResult'> = {
    scoreDiseases: applyCalibration(engine, applySyndromeBonus(engine, engine.scoreDiseases)),
    buildOutbreakContext: visited => buildOutbreakContext(engine.diseases, visited),
    deriveWHOSyndrome,
    deriveIDSRSyndrome: deriveWHOSyndrome,
    getNonCaseVerdict,
    // Binds the combined rules, so callers pass only what is to be assessed.
    computeIHRRiskLevel: (...assessed) => computeIHRRiskLevel(escalationRules, ...assessed),
    validateClinicalData,
    getWHOCaseDefinition: caseDefinitionOf,
    getIDSRCaseDefinition: caseDefinitionOf,
    evaluateIDSRThresholds: id => evaluateIDSRThresholds(engine, id),
    generateClinicalReport: (answer, input) => generateClinicalReport(engine, answer, input),
    buildClinicalReport: (answer, context) => buildClinicalReport(engine, answer, context),
  }
  const knowledge: EngineKnowledge = {
    syndrome_rules: SYNDROME_RULES,
    engine_to_who_syndrome: ENGINE_TO_WHO_SYNDROME,
    engine_to_idsr_syndrome: ENGINE_TO_WHO_SYNDROME,
    ihr_escalation_rules: escalationRules,
    ihr_tier_by_rule: IHR_TIER_BY_RULE,
    IDSR_PHEIC_DISEASES: pheicDiseases,
    IDSR_AHF_DISEASES,
  }
  const officerOperations: OfficerOperations = {
    // Callers may leave out the findings, but the functions behind these two need lists.
    getOfficerOverrideEligibility: (id, present = [], exposures = []) =>
      getOfficerOverrideEligibility(engine.diseases, id, present, exposures),
    buildOfficerOverrideExplanation: (id, present = [], exposures = []) =>
      buildOfficerOverrideExplanation(engine.diseases, id, present, exposures),
  }

  // These two go on the nested engine object, not beside the other operations.
  Object.assign(engine.engine, officerOperations)
  // Object.assign returns its first argument, so scorer is the same object as engine under a wider
  // type.
  const scorer = Object.assign(engine, operations, knowledge)
  // From the inside out: the scorer, the verdict of no match with the officer's suspicion, then
  // the guard rails. The guard rails must be outermost, since they overrule a non-case that the
  // middle layer declared for an ill traveller.
  scorer.getEnhancedScoreResult = applyExecutiveGuardRails(
    scorer,
    applyNoMatchAndSuspicion(scorer, enhancedScorer(scorer)),
  )
  console.info(
    `[RIZ-UDE Intelligence Layer] Loaded — ${engine.diseases.length} diseases enriched with endemic countries and case definitions. 9 API functions available. buildClinicalReport() generates complete WHO/IHR clinical intelligence reports. Calibration v${engine.engine.formula.calibration.version} active. Executive guard rails 2026-05-05 active (R1/R2/R3/R4 + officer override v2).`,
  )
}
