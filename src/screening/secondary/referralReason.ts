import { isFever, toCelsius } from '@/records/temperature'
import { looseText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { directionLabel } from '@/shell/wording'
import { referralReasonLabel, temperatureText } from './labels'

interface Reasons {
  reason_code?: unknown
  reason_text?: unknown
  temperature_value?: unknown
  temperature_unit?: unknown
  traveler_direction?: unknown
}

const LONGEST_LINE = 80
/** Labelled fields, as primary screening and the server write them, and not a person's sentence. */
const MACHINE_LINE =
  /\b(?:Priority|POE|District|PHEOC|Officer|Traveler|Gender|Sex|Temp|Direction):|ORIGIN:/i

const DESIGNATED_ORIGIN_COUNTRIES = new Map([
  ['CD', 'DR Congo'],
  ['COD', 'DR Congo'],
  ['CG', 'Congo'],
  ['TZ', 'Tanzania'],
  ['QW', 'Brennia'],
  ['SS', 'South Sudan'],
  ['CF', 'Central African Republic'],
  ['GN', 'Guinea'],
  ['SL', 'Sierra Leone'],
  ['LR', 'Liberia'],
])

/** The codes that a reason text names; each is empty when it does not. */
export function parseReasonText(text: unknown) {
  const find = (pattern: RegExp) => pattern.exec(looseText(text))?.[1]?.toUpperCase() ?? ''
  return {
    originCode: find(/ORIGIN:\s*([A-Za-z]{2,3})\b/),
    direction: find(/Direction:\s*(ENTRY|EXIT|TRANSIT)\b/i),
  }
}

/** In English; empty when neither the referral nor its reason text tells. */
export function travellerDirection({ traveler_direction, reason_text }: Reasons) {
  return (
    directionLabel(traveler_direction) || directionLabel(parseReasonText(reason_text).direction)
  )
}

function writtenReason({ reason_text }: Reasons) {
  const text = looseText(reason_text).trim()
  return MACHINE_LINE.test(text) ? '' : text
}

function codedReason({ reason_code }: Reasons) {
  const label = referralReasonLabel(reason_code)
  return label ? t(label) : t('Referred for secondary screening')
}

/** Why a traveller was referred, in one line as it is shown. */
export function referralReasonLine(referral: Reasons) {
  const { temperature_value: value, temperature_unit: unit } = referral
  const written = writtenReason(referral)
  const reason = written && written.length <= LONGEST_LINE ? written : codedReason(referral)
  return isFever(toCelsius(value, unit)) ? `${reason} · ${temperatureText(value, unit)}` : reason
}

/** Origin, reason and temperature in whole sentences. `countryName` gives English names. */
export function referralSummary(referral: Reasons, countryName?: (code: string) => string) {
  const { originCode } = parseReasonText(referral.reason_text)
  const origin =
    originCode && (DESIGNATED_ORIGIN_COUNTRIES.get(originCode) ?? countryName?.(originCode))
  const reason = writtenReason(referral) || codedReason(referral)
  const temperature = temperatureText(referral.temperature_value, referral.temperature_unit)
  return [
    origin && tf('Arrived from {country}, a designated country.', { country: t(origin) }),
    /[.!?]$/.test(reason) ? reason : `${reason}.`,
    temperature ? tf('Temperature {temperature}.', { temperature }) : t('Temperature not taken.'),
  ]
    .filter(Boolean)
    .join(' ')
}
