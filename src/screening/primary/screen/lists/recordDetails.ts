/*
 * Turns a stored screening into the labelled rows of its sheet. `recordDetails` puts them in order
 * and calls small helpers that turn codes into words of the display language. Since fields can be
 * missing, a row then shows a dash or a phrase of its own, while the rows for the document and the
 * void reason are left out altogether.
 */
import { SYNC_STATUS } from '@/records/appConfig'
import { isPriorityCountry, normalizeCountriesVisited } from '@/records/countryRules'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { t, tKnown } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { dotted, NO_VALUE } from '@/shell/wording'
import { findConveyance } from '../../journey/conveyance'
import { countryText } from '../allCountries'
import { formatDayTime } from '../captureTimes'
import { directionText, serverIdText, sexText, temperatureText } from './detailTexts'

/** Old builds and the server leave out fields. */
type StoredScreening = Partial<PrimaryScreeningRecord>

/**
 * Kept in English and translated on use, so that the words follow a change of language.
 */
const DOCUMENT_CHECK_LABELS: ReadonlyMap<string, string> = new Map([
  ['VERIFIED', 'Check digits correct'],
  ['READ', 'Read — check digits not proven'],
  ['FAILED', 'Check digits wrong — confirm by eye'],
  ['UNCHECKED', 'Not checked'],
])

function originText({ traveler_origin_country_code: code }: StoredScreening) {
  // The dash stands for the country alone: CD reads "DR Congo · 21-day follow-up", a missing
  // origin just "—".
  return dotted(countryText(code) || NO_VALUE, isPriorityCountry(code) ? t('21-day follow-up') : '')
}

/** An empty list says "nowhere else", a missing one that nobody was asked. */
function visitedText({ countries_visited_json: visited }: StoredScreening) {
  // The loose comparison catches undefined as well as null. The text "[]" passes on, joins to an
  // empty string and so becomes "Nowhere else".
  if (visited == null) return NO_VALUE
  return normalizeCountriesVisited(visited).map(countryText).join(', ') || t('Nowhere else')
}

function conveyanceText({ conveyance_type, conveyance_identifier }: StoredScreening) {
  const conveyance = findConveyance(conveyance_type)
  // An identifier without a known type is not shown, and the row holds only the dash.
  return conveyance ? dotted(t(conveyance.label), conveyance_identifier) : NO_VALUE
}

function documentText({ travel_document_number: number, document_check }: StoredScreening) {
  // A record without a check says nothing of one, whereas a check that the table does not know
  // reads "Not checked".
  const check = document_check && (DOCUMENT_CHECK_LABELS.get(document_check) ?? 'Not checked')
  return dotted(number, check && t(check))
}

function syncText({ sync_status: status }: StoredScreening) {
  // A status that has no label is shown by its own code.
  return status ? tKnown(SYNC_STATUS.LABELS[status] ?? status) : NO_VALUE
}

/** Everything that the sheet of a screening tells, in its order. */
export function recordDetails(record: StoredScreening): DetailRow[] {
  const { travel_document_number, symptoms_present, void_reason } = record
  const rows: DetailRow[] = [
    { label: t('Direction'), value: directionText(record) },
    { label: t('Travelling from'), value: originText(record) },
    { label: t('Sex'), value: sexText(record) },
    { label: t('Full Name'), value: record.traveler_full_name || NO_VALUE },
  ]
  // Pushed between the two fixed groups to keep its place after the name. Without a number the
  // result of the check is not told either.
  if (travel_document_number) rows.push({ label: t('Document'), value: documentText(record) })
  rows.push(
    { label: t('Also in, last 21 days'), value: visitedText(record) },
    { label: t('Arrived by'), value: conveyanceText(record) },
    { label: t('Email'), value: record.email || NO_VALUE },
    { label: t('Phone'), value: record.phone_number || NO_VALUE },
    { label: t('Address in Kavelia'), value: record.destination_address_text || NO_VALUE },
    { label: t('Temperature'), value: temperatureText(record, t('Not recorded')) },
    symptoms_present === 1
      ? { label: t('Symptoms'), value: t('Present'), tone: 'danger' }
      : { label: t('Symptoms'), value: t('None detected'), tone: 'success' },
    { label: t('POE'), value: record.poe_code || NO_VALUE },
    { label: t('Captured'), value: formatDayTime(record.captured_at) },
    { label: t('Sync'), value: syncText(record) },
    { label: t('Server ID'), value: serverIdText(record) },
  )
  if (void_reason) rows.push({ label: t('Void Reason'), value: void_reason, tone: 'warning' })
  return rows
}
