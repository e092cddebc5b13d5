/*
 * Writes the register's current selection to a CSV file, preferring the server's records to the
 * phone's. An export takes over the typed search, asks the server for a window of at most 90 days,
 * lays the phone's unsent or newer copies over the answer and filters the result as the list does.
 * Offline, or when the answer holds no list, the phone's matching rows are written instead. Rows
 * and toast suffix travel together, so that the toast can say what the file lacks.
 */
import { computed, ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { requestJson } from '@/records/server/requestJson'
import { addDays, serverToday } from '@/records/time/calendar'
import { formatDateTime } from '@/records/time/timeText'
import { looseText } from '@/records/values'
import { t, tf, tn } from '@/shell/language/translate'
import type { CsvColumn } from '@/shell/lists/csv'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { exportRows, exportText, nameCell, timeCell } from '../exportRows'
import { readListedRows } from '../listedRows'
import { isSynced } from '../rowSync'
import type { RegisterRows } from '../useRegisterRows'
import type { Chassis } from '../useRegisterView'
import {
  activeFilterCount,
  filterLocalRecords,
  NEWEST_FIRST,
  type PrimaryRegisterFilters,
  periodWords,
  registerDateRange,
  serverFilters,
  withinDays,
} from './filters'
import { newestFirst, type PrimaryRegisterRow, toListedRow } from './rows'
import { showToast } from './showToast'

const WINDOW_DAYS = 90
const EXPORT_TIMEOUT_MS = 15_000

const yesOrNo = (flag: boolean) => (flag ? 'yes' : 'no')

/** @english */
const CSV_COLUMNS: CsvColumn<PrimaryRegisterRow>[] = [
  { label: 'Captured at (UTC+2)', value: row => timeCell(row.captured_at) },
  { label: 'Traveller', value: row => nameCell(row.traveler_full_name) },
  { label: 'Gender', value: 'gender' },
  {
    label: 'Temperature',
    // Only null leaves the cell blank, so a reading of 0 is still written. A missing unit counts
    // as C: 37.5 without a unit becomes "37.5 C".
    value: ({ temperature_value, temperature_unit }) =>
      temperature_value === null ? '' : `${temperature_value} ${temperature_unit ?? 'C'}`,
  },
  { label: 'Symptomatic', value: row => yesOrNo(row.symptoms_present) },
  { label: 'Referred', value: row => yesOrNo(row.referral_created) },
  { label: 'Record status', value: 'record_status' },
  { label: 'Sync', value: 'sync_status' },
  { label: 'Officer', value: row => nameCell(row.screener_name) },
  { label: 'POE', value: 'poe_code' },
  { label: 'UUID', value: 'client_uuid' },
]

/** The days that the server exports: those of the period, and no more than its last 90. */
export function exportWindow(filters: PrimaryRegisterFilters) {
  const range = registerDateRange(filters)
  const to = range.to ?? serverToday()
  // Both end days count, hence the 1: a period that ends on 31 March 2026 reaches back 89 days, to
  // 1 January, which makes 90 days.
  const earliest = addDays(to, 1 - WINDOW_DAYS)
  // A start on the earliest day itself still passes. An open start is clamped like one that lies
  // too far back, and the label then names the 90 days instead of the period.
  if (range.from && range.from >= earliest) {
    return { from: range.from, to, clamped: false, label: periodWords(filters) }
  }
  return { from: earliest, to, clamped: true, label: t('last 90 days') }
}

/**
 * Exports what the server has of the period, and what the phone has yet to send or has in a newer
 * version than the answer; without one, what the phone has.
 */
export function useScreeningExport(
  filters: PrimaryRegisterFilters,
  chassis: Chassis<PrimaryRegisterRow>,
  list: RegisterRows<PrimaryRegisterRow>,
) {
  const user = useUser()
  const exporting = ref(false)

  const exportLabel = computed(() => {
    if (exporting.value) return t('Exporting…')
    if (!isOnline.value) return exportText(chassis, list)
    const values = { window: exportWindow(filters).label }
    return activeFilterCount(filters) > 0 || chassis.query.value
      ? tf('Export filtered records · {window}', values)
      : tf('Export records · {window}', values)
  })

  /** Those of the rows that the list's filters and search let pass; of two copies the last counts. */
  function listed(rows: PrimaryRegisterRow[]) {
    // A later entry replaces an earlier one with the same key, so callers must put the copy that
    // should win last.
    const byKey = new Map(rows.map(row => [row.client_uuid, row]))
    return newestFirst([...byKey.values()]).filter(
      filterLocalRecords(filters, chassis.applied.value),
    )
  }

  async function askServer() {
    const days = exportWindow(filters)
    // The request starts a day before the window, and `withinDays(days)` below cuts the surplus
    // off: for a window from 10 March the server is asked from 9 March. The dates are spread last
    // into the query, so they win over any that `serverFilters` gives.
    const dates = { date_from: addDays(days.from, -1), date_to: days.to }
    const { data, body } = await requestJson('/primary-records/export', {
      query: { user_id: user.id, ...NEWEST_FIRST, ...serverFilters(filters), ...dates },
      timeoutMs: EXPORT_TIMEOUT_MS,
    })
    // Null, unlike an empty list, sends the caller to the phone's rows.
    if (!Array.isArray(data)) return null
    const served = newestFirst(readListedRows(data, 'screening').map(row => toListedRow(row)))
    const versions = new Map(served.map(row => [row.client_uuid, row.record_version]))
    // A row that the server did not give is compared with its own version and so is not newer.
    // Version 3 here against a served 2 is taken along; a synced version 3 missing from the answer
    // stays out.
    const isNewer = ({ client_uuid, record_version }: PrimaryRegisterRow) =>
      record_version > (versions.get(client_uuid) ?? record_version)
    // The store is read after the answer has come, so that records saved during the wait are
    // included. If the read fails, this gives the rows read before, or none.
    const held = await list.refreshIdbStats()
    const ahead = held.filter(row => !isSynced(row) || isNewer(row))
    const counts = { exported: looseText(body?.exported), total: looseText(body?.total_in_window) }
    // `served` is ordered newest first, so its last row marks how far back a truncated answer
    // reaches.
    const time = body?.truncated ? formatDateTime(served.at(-1)?.captured_at) : ''
    return {
      rows: listed([...served, ...ahead]).filter(withinDays(days)),
      suffix: [
        body?.truncated ? ` ${tf('(first {exported} of {total})', counts)}` : '',
        days.clamped ? `, ${days.label}` : '',
        time && ` · ${tf('Travellers before {time} are missing', { time })}`,
      ].join(''),
    }
  }

  /** Without a network the button speaks of the loaded rows. */
  function fromPhone() {
    // Offline this is false and no suffix follows, because the button's text has already spoken of
    // the phone's rows.
    const excuse = isOnline.value && t('from this phone; the server export did not answer')
    return { rows: list.matches.value, suffix: excuse ? ` ${excuse}` : '' }
  }

  async function exportRegisterCsv() {
    const filename = `primary-screenings-${serverToday()}.csv`
    exporting.value = true
    // What has just been typed counts too.
    chassis.search(chassis.query.value)
    try {
      // An answer with no rows is still an object and is exported as it is; only null falls
      // through to the phone. An error thrown by the request skips the fallback and ends in the
      // danger toast.
      const { rows, suffix } = (isOnline.value && (await askServer())) || fromPhone()
      await exportRows(rows, CSV_COLUMNS, filename)
      showToast(tn(rows.length, 'Exported {n} record', 'Exported {n} records') + suffix)
    } catch (error) {
      const message = errorText(error)
      showToast(tf('Could not export · {message} · Try again', { message }), 'danger')
    } finally {
      exporting.value = false
    }
  }

  return { exporting, exportLabel, exportRegisterCsv }
}
