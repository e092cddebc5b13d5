import { hasAhfContact, isFromAhfCountry } from '../rules/graveContact'
import type { IHREscalationRule } from '../rules/ihrEscalationRules'
import { validateClinicalData } from '../scorer/clinicalValidation'
import { isFebrile } from '../scorer/fever'
import { hasBleedingSign, hasFeverSignal } from './clinicalSigns'
import { overlaps } from './codes'

/** Contact through which the haemorrhagic fevers pass from one person to the next. */
const CONTACT_WITH_THE_SICK_OR_DEAD = [
  'contact_body_fluids',
  'contact_dead_body',
  'funeral_or_burial_exposure',
]

/**
 * Escalation rules for pictures that are grave while gates and caps still hold their disease down.
 * They touch no ranking and give no IHR tier.
 */
export const GRAVE_CASE_RULES: readonly IHREscalationRule[] = [
  {
    // An early haemorrhagic fever: it is not named before the traveller has a fever and bleeds.
    id: 'FEVER_AFTER_CONTACT',
    description:
      'Fever or bleeding after contact with body fluids or the dead, from an area with AHF',
    check: (result, vitals, _flags, { present, exposures }) => {
      const context = result?.input_summary.outbreak_context ?? []
      const hadContact = overlaps(exposures, CONTACT_WITH_THE_SICK_OR_DEAD)
      return (
        (hasFeverSignal(present, vitals) || hasBleedingSign(present)) &&
        ((hadContact && isFromAhfCountry(context)) || hasAhfContact(exposures, context))
      )
    },
    demands: 'NEEDS_IMMEDIATE_ISOLATION',
    risk_level: 'HIGH',
    routing: 'PHEOC',
    reasoning:
      'Fever or bleeding after contact with the sick or the dead in an outbreak-prone area — isolate until examined.',
  },
  {
    id: 'FEVER_WITH_BLEEDING',
    description: 'Fever with purpura or another bleeding sign',
    check: (_result, vitals, _flags, { present }) =>
      isFebrile(present, vitals) && hasBleedingSign(present),
    risk_level: 'HIGH',
    routing: 'DISTRICT',
    reasoning:
      'Fever with a bleeding sign — meningococcal sepsis and haemorrhagic fever must be excluded.',
  },
  {
    // Late Ebola and toxic yellow fever: by then the fever has gone.
    id: 'BLEEDING_WITHOUT_FEVER',
    description:
      'Bleeding without a fever, with jaundice or severe dehydration or from an area with AHF',
    check: (result, vitals, _flags, { present, exposures }) =>
      hasBleedingSign(present) &&
      !isFebrile(present, vitals) &&
      (overlaps(present, ['jaundice', 'severe_dehydration']) ||
        exposures.includes('travel_from_outbreak_area') ||
        isFromAhfCountry(result?.input_summary.outbreak_context ?? [])),
    demands: 'NEEDS_IMMEDIATE_ISOLATION',
    risk_level: 'HIGH',
    routing: 'DISTRICT',
    reasoning:
      'Unexplained bleeding without a fever — late haemorrhagic fever and yellow fever must be excluded.',
  },
  {
    id: 'FEVER_WITH_PUSTULAR_RASH',
    description: 'Fever with a vesicular or pustular rash',
    check: (_result, vitals, _flags, { present }) =>
      hasFeverSignal(present, vitals) && present.includes('rash_vesicular_pustular'),
    risk_level: 'HIGH',
    routing: 'DISTRICT',
    reasoning: 'Fever with a vesicular or pustular rash — smallpox and mpox must be excluded.',
  },
  {
    id: 'EMERGENCY_TRIAGE',
    description: 'A vital sign or a symptom that calls for emergency triage',
    check: (_result, vitals, _flags, { present }) =>
      validateClinicalData(present, vitals).needs_emergency_triage,
    demands: 'NEEDS_EMERGENCY_REFERRAL',
    risk_level: 'HIGH',
    routing: 'DISTRICT',
    reasoning: 'Emergency triage needed — immediate medical care regardless of diagnosis.',
  },
]
