/*
 * Turns a traveller's route data into the labelled lines of a result card, with a fallback text
 * for each value that may be missing. Three builders serve three moments: before the officer
 * decides, after a clearance and after a referral. They share small helpers for names, symptoms
 * and temperature, so a change in one of those shows on several cards. Nothing is stored or sent
 * here; each row is worked out from its arguments.
 */
import { formatDate } from '@/records/time/timeText'
import { spaced } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { dotted, upperKey } from '@/shell/wording'
import { capitalizeWord, labelOf, riskLabel } from '../../passLabels'
import { SELF_SCREEN_FEVER_C } from '../../selfScreenTriage'
import type { CardRow } from './resultCard'
import type { RouteData } from './routeCalls'

const DOCUMENT_LABELS = new Map([
  ['PASSPORT', 'Passport'],
  ['NATIONAL_ID', 'National ID'],
  ['LAISSEZ_PASSER', 'Laissez-passer'],
  ['OTHER', 'Other document'],
])

const BAND_WORDS = new Map([
  ['HIGH', 'High'],
  ['MEDIUM', 'Medium'],
  ['LOW', 'Low'],
])

function documentTypeLabel(type: string | null) {
  if (!type) return t('Not given')
  return labelOf(DOCUMENT_LABELS, type, capitalizeWord(spaced(type)))
}

export const bandWord = (band: string) => labelOf(BAND_WORDS, band, capitalizeWord(band))
export const arrivalText = (date: string | null) => formatDate(date, 'wall') || '—'
/**
 * One decimal below 10 km, whole kilometres from there on: 3.27 gives "3.3 km" and 12.6 gives "13
 * km".
 */
export const distanceText = (km: number) =>
  `${km < 10 ? Math.round(km * 10) / 10 : Math.round(km)} km`

const isHighRisk = (data: RouteData) => upperKey(data.risk_band) === 'HIGH'
const displayName = (data: RouteData) => data.traveller_display || t('Traveller')
const fullName = (data: RouteData) => data.traveller_full_name || displayName(data)
const countText = ({ symptom_count: n }: RouteData) => (n ? tf('{n} declared', { n }) : '')

/** Empty when the traveller declared nothing. */
function symptomSummary(data: RouteData) {
  // The general complaint comes before the named symptoms. The bare count steps in only when both
  // are absent, so two unnamed symptoms read "2 declared".
  const named = data.feels_unwell ? [t('Feels unwell'), ...data.symptoms] : data.symptoms
  return named.join(', ') || countText(data)
}

export function temperatureRow(
  k: string,
  { temperature }: Pick<RouteData, 'temperature'>,
): CardRow {
  // A missing reading is compared as 0, and a reading exactly at the fever limit already alerts.
  const alert = (temperature?.celsius ?? 0) >= SELF_SCREEN_FEVER_C
  return { k, v: temperature?.display || t('Not taken'), alert }
}

/**
 * The alert depends on the text being non-empty, so callers must pass an empty string for nothing
 * declared; a placeholder such as a dash would light up the row.
 */
const declaredRow = (k: string, v: string) => ({ k, v: v || t('None declared'), alert: v !== '' })

export const travellerRow = (data: RouteData) => ({ k: t('Traveller'), v: displayName(data) })
export const recordRow = (data: RouteData) => ({
  k: t('Record'),
  v: `#${data.primary_screening_id}`,
})

/**
 * The caller decides on the follow-up line, because decideCard also weighs the phone's own triage
 * and drops the line for a referral.
 */
export function decideRows(data: RouteData, followUp: boolean): CardRow[] {
  const { risk_band, visited_countries, visited_country_codes } = data
  // Codes stand in only when there are no country names at all; the two lists are never mixed.
  const visited = visited_countries.length > 0 ? visited_countries : visited_country_codes
  const risk =
    risk_band && riskLabel(risk_band, tf('{band} risk', { band: capitalizeWord(risk_band) }))
  return [
    { k: t('Name'), v: fullName(data) },
    { k: t('Nationality'), v: data.nationality || data.nationality_country_code || t('Not given') },
    { k: t('Document'), v: documentTypeLabel(data.travel_document_type) },
    {
      k: t('Coming from', 'From'),
      v: data.from_country || data.from_country_code || t('Not given'),
    },
    { k: t('Travelled through'), v: visited.join(', ') || t('None declared') },
    { k: t('Arrival'), v: arrivalText(data.expected_arrival_date) },
    declaredRow(t('Symptoms'), symptomSummary(data)),
    temperatureRow(t('Temperature'), data),
    declaredRow(t('Exposures'), data.exposures.join(', ')),
    {
      k: t('Risk'),
      v: dotted(risk, ...data.reason_labels) || t('Not assessed'),
      alert: isHighRisk(data),
    },
    ...(followUp
      ? [{ k: t('Follow-up'), v: t('Cleared, with phone check-ins after arrival') }]
      : []),
  ]
}

/**
 * Symptoms appear here as a count, without their names, and the follow-up line obeys the server's
 * flag alone.
 */
export function clearedRows(data: RouteData): CardRow[] {
  const followUp = { k: t('Follow-up'), v: t('Phone check-ins after arrival') }
  return [
    travellerRow(data),
    temperatureRow(t('Temp'), data),
    declaredRow(t('Symptoms'), countText(data)),
    recordRow(data),
    ...(data.follow_up_required ? [followUp] : []),
  ]
}

/**
 * A referral can rest on what the officer saw, so a traveller who declared nothing still gets a
 * text here.
 */
const referSymptomSummary = (data: RouteData) => symptomSummary(data) || t('Seen by the officer')

export function referRows(data: RouteData): CardRow[] {
  const id = data.referral.notification_id
  return [
    { k: t('Traveller'), v: fullName(data) },
    temperatureRow(t('Temperature'), data),
    { k: t('Symptoms'), v: referSymptomSummary(data), alert: true },
    { k: t('Flagged'), v: dotted(...data.reason_labels) || t('Symptoms declared'), alert: true },
    {
      k: t('Risk'),
      v: data.risk_band ? bandWord(data.risk_band) : t('To be reviewed', 'Review'),
      alert: isHighRisk(data),
    },
    { k: t('Referral'), v: id ? tf('#{id} created', { id }) : t('created') },
    recordRow(data),
  ]
}

/** Tells that the pass was made for another post than the one that takes it. */
export function poeNoticeText(data: RouteData) {
  const declared = data.declared_poe_name || data.declared_poe_code
  const here = data.screening_poe_name || data.screening_poe_code
  const notice = data.poe_notice.trim()
  // The server's own notice wins, and one of blanks only counts as none. The local sentence needs
  // a mismatch and both posts known; otherwise the result is an empty string.
  if (notice || !data.poe_mismatch || !declared || !here) return notice
  return tf('Registered for {declared} — screening here at {here}', { declared, here })
}
