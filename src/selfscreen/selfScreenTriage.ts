import { isRecord } from '@/records/guards'
import { isBlank } from '@/records/lists'

/** Degrees Celsius from which a temperature alone makes a traveller symptomatic. */
export const SELF_SCREEN_FEVER_C = 38

export interface SelfScreenTriageInput {
  feels_unwell: boolean
  /** How many symptoms the traveller declared. */
  declared_symptoms: number
  temperature_c: number | null
  /** How many symptoms the officer saw. */
  observed_symptoms: number
  flagged: boolean
}

export interface SelfScreenTriage {
  symptomatic: boolean
  next_action: 'REFER' | 'CLEARED'
  follow_up: boolean
}

function asNumber(value: unknown): number | null {
  const number = isBlank(value) ? Number.NaN : Number(value)
  return Number.isFinite(number) ? number : null
}

/** What a self-screening, as the server gives it, says about the traveller's health. */
export function selfScreenTriageInput(data: unknown, observed: unknown = 0): SelfScreenTriageInput {
  const { feels_unwell, symptom_count, temperature, is_flagged } = isRecord(data) ? data : {}
  return {
    feels_unwell: feels_unwell === true,
    declared_symptoms: asNumber(symptom_count) ?? 0,
    temperature_c: isRecord(temperature) ? asNumber(temperature.celsius) : null,
    observed_symptoms: asNumber(observed) ?? 0,
    flagged: is_flagged === true,
  }
}

/** Decides on the phone whether the traveller must be referred, when the server does not say. */
export function triageSelfScreen(
  input: Partial<SelfScreenTriageInput> | null | undefined,
): SelfScreenTriage {
  const { feels_unwell, declared_symptoms, temperature_c, observed_symptoms, flagged } = input ?? {}
  const symptomatic =
    feels_unwell === true ||
    Number(declared_symptoms) > 0 ||
    Number(observed_symptoms) > 0 ||
    (Number.isFinite(temperature_c) && Number(temperature_c) >= SELF_SCREEN_FEVER_C)
  return {
    symptomatic,
    next_action: symptomatic ? 'REFER' : 'CLEARED',
    follow_up: flagged === true && !symptomatic,
  }
}
