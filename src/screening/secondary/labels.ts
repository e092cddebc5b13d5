import type { MaybeUser } from '@/records/access/roles'
import { CASE_FIELD_NORMALIZERS } from '@/records/caseFields'
import { isBlank } from '@/records/lists'
import { type CaseEnding, caseStage } from '@/records/serverCase'
import { oneDecimal } from '@/records/temperature'
import { looseText, readCount } from '@/records/values'
import { isPlaceCode, sentenceCase, sexLabel, upperKey } from '@/shell/wording'
import {
  ACTION_CATALOGUE,
  DISPOSITION_OPTIONS,
  LEGACY_DISPOSITION_MAP,
} from './form/data/decisionOptions'

// The words for codes are English: screens show them through `t`.

const QUEUE_STATUS_LABELS = new Map([
  ['OPEN', 'Waiting'],
  ['IN_PROGRESS', 'Being screened'],
  ['CLOSED', 'Closed'],
])

const DISPOSITION_LABELS = new Map([
  ['RELEASED', 'Allowed to continue'],
  ['DELAYED', 'Asked to wait'],
  ['QUARANTINED', 'Held for observation'],
  ['ISOLATED', 'Isolated'],
  ['REFERRED', 'Sent to a health facility'],
  ['REFERRED_HEALTH_FACILITY', 'Sent to a health facility'],
  ['TRANSFERRED', 'Transferred'],
  ['DENIED_BOARDING', 'Not allowed to board'],
  ['OTHER', 'Other outcome'],
])

const SYNDROME_LABELS = new Map([
  ['ILI', 'Flu-like illness'],
  ['SARI', 'Severe breathing illness'],
  ['AWD', 'Watery diarrhoea'],
  ['BLOODY_DIARRHEA', 'Bloody diarrhoea'],
  ['VHF', 'Fever with bleeding'],
  ['RASH_FEVER', 'Rash with fever'],
  ['JAUNDICE', 'Jaundice'],
  ['NEUROLOGICAL', 'Illness of the nervous system'],
  ['MENINGITIS', 'Meningitis'],
  ['OTHER', 'Other illness'],
  ['NONE', 'No syndrome'],
])

const RISK_LEVEL_LABELS = new Map([
  ['CRITICAL', 'Very high risk'],
  ['HIGH', 'High risk'],
  ['MEDIUM', 'Medium risk'],
  ['LOW', 'Low risk'],
])

const RESPONSE_LABELS = new Map([
  ['YES', 'Yes'],
  ['NO', 'No'],
  ['UNKNOWN', 'Not known'],
])

const TRAVEL_ROLE_LABELS = new Map([
  ['VISITED', 'Visited'],
  ['TRANSIT', 'Passed through'],
])

const ROUTING_LEVEL_LABELS = new Map([
  ['POE', 'Point of entry'],
  ['DISTRICT', 'District'],
  ['PHEOC', 'Province'],
  ['NATIONAL', 'National'],
])

const REFERRAL_REASON_LABELS = new Map([
  ['PRIMARY_SYMPTOMS_DETECTED', 'Symptoms at primary screening'],
  ['SYMPTOMATIC', 'Symptoms at primary screening'],
  ['SELF_SCREEN_FLAGGED', 'Flagged on self-screen pass'],
  ['FEVER', 'Fever at primary screening'],
  ['TEMPERATURE_HIGH', 'Fever at primary screening'],
  ['MANUAL_REFERRAL', 'Referred by the officer'],
  ['OFFICER_JUDGEMENT', 'Referred by the officer'],
  ['EXPOSURE_HISTORY', 'Exposure history declared'],
  ['TRAVEL_HISTORY', 'Travel history flagged'],
])

const SEX_NOT_RECORDED = 'Sex not recorded'

/** A code that the table lacks is shown in sentence case. */
const wordsOf = (table: ReadonlyMap<string, string>) => (code: unknown) =>
  table.get(upperKey(code)) ?? sentenceCase(code)

export const dispositionLabel = wordsOf(DISPOSITION_LABELS)

/**
 * The examiner's words for an outcome of which the server's code says less; empty for any other. A
 * filed case carries them as its `disposition_details`, and they are shown in place of the code's.
 */
export function untoldDisposition({ final_disposition, disposition_details }: CaseEnding): string {
  const chosen = DISPOSITION_OPTIONS.find(
    ({ value, label }) => label === disposition_details || value === final_disposition,
  )
  const sent = CASE_FIELD_NORMALIZERS.final_disposition(chosen?.value)
  return chosen && LEGACY_DISPOSITION_MAP.get(sent ?? '') !== chosen.value ? chosen.label : ''
}

/** Of a case that ended without an examination, the reason for that. */
export function outcomeLabel(ending: CaseEnding): string {
  if (caseStage(ending) === 'closedUnscreened') return looseText(ending.disposition_details)
  return untoldDisposition(ending) || dispositionLabel(ending.final_disposition)
}

/** As the examiner ticked it: some codes say something else than their words. */
export function actionLabel(code: unknown): string {
  const action = Object.entries(ACTION_CATALOGUE).find(([known]) => known === code)
  return action?.[1].label ?? sentenceCase(code)
}

export const syndromeLabel = wordsOf(SYNDROME_LABELS)
export const responseLabel = wordsOf(RESPONSE_LABELS)
export const travelRoleLabel = wordsOf(TRAVEL_ROLE_LABELS)
export const routingLevelLabel = wordsOf(ROUTING_LEVEL_LABELS)
export const referralReasonLabel = wordsOf(REFERRAL_REASON_LABELS)

export const riskLevelLabel = (code: unknown) => RISK_LEVEL_LABELS.get(upperKey(code)) ?? ''

export const queueStatusLabel = (status: unknown) =>
  QUEUE_STATUS_LABELS.get(upperKey(status)) ?? 'Waiting'

export function referralSexLabel(code: unknown) {
  return ['MALE', 'FEMALE'].includes(upperKey(code)) ? sexLabel(code) : SEX_NOT_RECORDED
}

/** "37.0 °C"; empty without a number. */
export function temperatureText(value: unknown, unit?: unknown) {
  const reading = readCount(value)
  return reading === null ? '' : `${oneDecimal(reading)} °${upperKey(unit) === 'F' ? 'F' : 'C'}`
}

/** The name of a point of entry: as the user's account has it, else by `lookup`, else its code. */
export function poeDisplayName(
  code: unknown,
  user?: MaybeUser,
  lookup?: (code: string) => string | null | undefined,
): string {
  if (isBlank(code)) return ''
  const ownName = upperKey(user?.poe_code) === upperKey(code) ? user?.poe_name : null
  if (ownName?.trim() && !isPlaceCode(ownName)) return ownName
  const name = lookup?.(String(code))
  return name && name !== '—' ? name : String(code)
}
