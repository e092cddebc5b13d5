/*
 * Turns a self-screening record into the labelled rows of its detail, with one function for each
 * group of rows. Two helpers decide what an empty value does: `always` keeps the row and shows a
 * dash, while `ifGiven` returns an empty list, so that spreading it adds no row. The functions
 * only read the record and serve a partial one as well as a full one, except that `supervisorRows`
 * returns nothing for a partial record.
 */
import { celsiusOf, isFever } from '@/records/temperature'
import { formatDate, formatDayMonthTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { dotted } from '@/shell/wording'
import { capitalizeWord, labelOf, passLabel, sexText } from '../passLabels'
import type { SelfScreeningRecord } from './selfScreeningRecord'

const ALERT_STATUS_LINES = new Map([
  ['OPEN', 'Open — not yet acknowledged'],
  ['ACKNOWLEDGED', 'Acknowledged'],
  ['CLOSED', 'Closed'],
])

/**
 * Where the formatter gives nothing, the text is shown as it came rather than lost.
 */
const dateText = (date: string) => formatDate(date, 'wall') || date
const timeText = (time: string) => formatDayMonthTime(time, 'server') || time

const always = (label: string, value: string): DetailRow => ({ label, value: value || '—' })
const ifGiven = (label: string, value: string, more?: Partial<DetailRow>): DetailRow[] =>
  value ? [{ label, value, ...more }] : []

export function identityRows(record: SelfScreeningRecord) {
  // Compared with null below, because 0 is a real age: it must give "0 yrs" and not a dash.
  const n = record.age_years
  return [
    always(t('Full name'), record.full_name),
    always(t('Sex'), sexText(record.sex)),
    always(t('Age'), n === null ? '' : tf('{n} yrs', { n })),
    ...ifGiven(t('Date of birth'), dateText(record.date_of_birth)),
    always(t('Nationality'), record.nationality),
    ...ifGiven(t('Document'), record.document),
  ]
}

export function contactRows(record: SelfScreeningRecord) {
  const { emergency_contact: contact, emergency_phone: phone } = record
  return [
    ...ifGiven(t('Phone'), record.phone),
    ...ifGiven(t('Email'), record.email),
    ...ifGiven(t('Home address'), record.home_address),
    ...ifGiven(t('In-country address'), record.in_country_address),
    ...ifGiven(t('Emergency contact'), contact && dotted(contact, phone)),
  ]
}

export function tripRows(record: SelfScreeningRecord) {
  // "No" needs a listed companion to prove it. A record that is not marked as travelling alone and
  // lists nobody gets a dash.
  const notAlone = record.companions.length > 0 ? t('No') : ''
  return [
    always(t('Entry point'), record.poe_name || record.poe_code),
    ...ifGiven(t('District'), record.district_name),
    ...ifGiven(t('Province / region'), record.province_name),
    always(t('Expected arrival'), dateText(record.arrival)),
    ...ifGiven(t('Coming from', 'From'), record.from_country),
    ...ifGiven(t('Conveyance'), record.conveyance),
    ...ifGiven(t('Seat'), record.seat_number),
    ...ifGiven(t('Visited'), record.visited.join(', ')),
    always(t('Travelling alone'), record.travelling_alone ? t('Yes') : notAlone),
  ]
}

export function companionDetails(companion: SelfScreeningRecord['companions'][number]) {
  const { relationship, age_years: n, seat_number: seat } = companion
  // A missing age or seat reaches `dotted` as false or empty text and leaves no part behind, while
  // an age of 0 still gives "0y".
  return dotted(relationship, n !== null && tf('{n}y', { n }), seat && tf('seat {seat}', { seat }))
}

/** Of a reading as the server shows it, such as "100.4 °F". */
function isFeverText(reading: string) {
  // "100.4 °F" gives "100.4" with the unit F, which is 38 °C and so a fever. Without an F the unit
  // is false and the number counts as Celsius.
  const temperature_value = /\d+(?:\.\d+)?/.exec(reading)?.[0]
  return isFever(celsiusOf({ temperature_value, temperature_unit: /F\b/i.test(reading) && 'F' }))
}

/**
 * `feels_unwell` has three states: true is marked as danger, false reads "No", and null, when
 * nothing was answered, gets a dash.
 */
export function healthRows({ feels_unwell, temperature, onset }: SelfScreeningRecord): DetailRow[] {
  return [
    feels_unwell
      ? { label: t('Feels unwell'), value: t('Yes'), tone: 'danger' }
      : always(t('Feels unwell'), feels_unwell === null ? '' : t('No')),
    ...ifGiven(t('Temperature'), temperature, isFeverText(temperature) ? { tone: 'danger' } : {}),
    ...ifGiven(t('Symptom onset'), dateText(onset)),
  ]
}

/** "sore_throat" as "Sore Throat". */
export const codeAsWords = (code: string) =>
  code
    .split(/[_\s]+/)
    .filter(Boolean)
    .map(capitalizeWord)
    .join(' ')

export function passRows(record: SelfScreeningRecord) {
  // Empty when no screening is linked. It is tested before `tf` so that "Primary screening #" is
  // not shown without a number.
  const id = record.linked_primary_screening_id
  return [
    always(t('Status'), passLabel(record.pass_status)),
    always(t('Created'), timeText(record.created_at)),
    ...ifGiven(t('Used'), timeText(record.used_at)),
    ...ifGiven(t('Used by'), record.used_by_name),
    ...ifGiven(t('Linked screening'), id && tf('Primary screening #{id}', { id })),
  ]
}

export function diseaseRows(record: SelfScreeningRecord): DetailRow[] {
  const { suspected_diseases: listed, suspected: name, suspected_confidence: confidence } = record
  // The list wins. Only when it is empty does the single `suspected` name, which a summary can
  // supply, become a list of one; without a name the list stays empty.
  const diseases = listed.length > 0 || !name ? listed : [{ name, confidence }]
  // A confidence of null shows no figure, but 0 shows "0%".
  return diseases.map(one => ({
    label: one.name,
    value: one.confidence === null ? '' : `${one.confidence}%`,
  }))
}

/** None when the record has nothing that only a supervisor would ask for. */
export function supervisorRows(record: SelfScreeningRecord, reference: string) {
  const {
    consent_accepted_at,
    consent_notice_version: notice,
    engine_version,
    app_version,
  } = record
  // Privacy notice, language and reference do not count: they appear only beside one of these
  // four. Counting the reference would open the section for full records that have nothing else to
  // show in it.
  const hasAny = consent_accepted_at || engine_version || app_version || diseaseRows(record).length
  if (record.partial || !hasAny) return []
  return [
    ...ifGiven(t('Consent given'), timeText(consent_accepted_at)),
    ...ifGiven(t('Privacy notice'), notice && `v${notice}`),
    ...ifGiven(t('Risk engine'), engine_version),
    ...ifGiven(t('App version'), app_version),
    ...ifGiven(t('Language'), record.locale),
    ...ifGiven(t('Reference'), reference, { code: true }),
  ]
}

export function alertRows({ alert }: SelfScreeningRecord) {
  if (!alert) return []
  const { status } = alert
  // A status that the map lacks is shown as its own word, capitalized.
  return [
    always(t('Alert status'), labelOf(ALERT_STATUS_LINES, status, capitalizeWord(status))),
    ...ifGiven(t('Acknowledged'), timeText(alert.acknowledged_at)),
    ...ifGiven(t('Closed'), timeText(alert.closed_at)),
    ...ifGiven(t('Close note'), alert.close_note),
  ]
}
