/*
 * Exports the register's cases as a CSV file and sends unsent cases, telling the outcome of both
 * in toasts. The export is a plain function that catches its own failure. Sending is a composable:
 * it hands useSending the offline check, the call that syncs a case and the toast for its result.
 * Its sendAllNow does its own offline check, awaits sendUnsent and sums the results up in a single
 * toast.
 */
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { formatCount } from '@/records/numbers'
import { type SyncNowResult, syncRecordNow } from '@/records/sync'
import { localDateKey } from '@/records/time/timeText'
import { untoldDisposition } from '@/screening/secondary/labels'
import { t, tf, tn } from '@/shell/language/translate'
import type { CsvColumn } from '@/shell/lists/csv'
import { isOnline } from '@/shell/screen/isOnline'
import { toaster } from '@/shell/widgets/toaster'
import { exportRows, nameCell, timeCell } from '../exportRows'
import type { RegisterRow } from '../rowSync'
import type { RegisterRows } from '../useRegisterRows'
import { nothingToSend, useSending } from '../useSending'
import type { SecondaryRegisterRow } from './rows'

/** @english */
const SECONDARY_CSV_COLUMNS: CsvColumn<SecondaryRegisterRow>[] = [
  { label: 'Opened at (UTC+2)', value: row => timeCell(row.opened_at) },
  { label: 'Traveller', value: row => nameCell(row.traveler_full_name) },
  { label: 'Gender', value: 'traveler_gender' },
  { label: 'Risk', value: 'risk_level' },
  { label: 'Case status', value: 'case_status' },
  { label: 'Syndrome', value: 'syndrome_classification' },
  { label: 'Disposition', value: row => untoldDisposition(row) || row.final_disposition },
  { label: 'Suspected', value: row => row.top_disease?.disease_code },
  { label: 'Sync', value: 'sync_status' },
  { label: 'Officer', value: row => nameCell(row.opener_name) },
  { label: 'POE', value: 'poe_code' },
  { label: 'UUID', value: 'client_uuid' },
]

const showToast = toaster(3000)

/**
 * The success toast waits for exportRows, which throws when the device does not take the file, so
 * a refused file ends in the catch. Callers get no error and no result back, as the toast is the
 * whole report.
 */
export async function exportRegisterCsv(rows: SecondaryRegisterRow[]) {
  try {
    await exportRows(rows, SECONDARY_CSV_COLUMNS, `secondary-cases-${localDateKey(Date.now())}.csv`)
    const n = formatCount(rows.length)
    showToast(tn(rows.length, 'Exported {n} record', 'Exported {n} records', { n }))
  } catch (error) {
    const message = errorText(error)
    showToast(tf('Could not export the cases · {message} · Try again', { message }), 'danger')
  }
}

/**
 * Answers whether the phone is online, and shows the objection on the way when it is not, so a
 * caller needs no message of its own.
 */
function isOnlineElse(objection: string) {
  if (!isOnline.value) showToast(objection, 'warning')
  return isOnline.value
}

/**
 * An error that came with the result wins over the translated detail, and is shown as it is.
 * Parked is red; any other failure is a warning.
 */
function tell({ ok, state, label, detail, error }: SyncNowResult) {
  if (ok) showToast(t('Sent.'))
  else showToast(`${t(label)}: ${error ?? t(detail)}`, state === 'parked' ? 'danger' : 'warning')
}

/**
 * Sums up several results. With 5 results, 3 of them ok and 1 parked, waiting is 5 - 3 - 1 = 1,
 * and the toast reads "3 sent, 1 will try again, 1 needs attention." in red.
 */
function tally(results: SyncNowResult[]) {
  const sent = results.filter(({ ok }) => ok).length
  const parked = results.filter(({ state }) => state === 'parked').length
  const waiting = results.length - sent - parked
  // A count of 0 leaves a falsy part, which the filter below drops. The sent part is a text even
  // at "0 sent", so the sentence is not left empty.
  const parts = [
    tf('{sent} sent', { sent }),
    waiting && tf('{waiting} will try again', { waiting }),
    parked && tn(parked, '{n} needs attention', '{n} need attention'),
  ]
  // The worst outcome sets the tone: parked before waiting, waiting before success.
  const unparked = waiting ? 'warning' : 'success'
  showToast(`${parts.filter(Boolean).join(', ')}.`, parked ? 'danger' : unparked)
}

/** Sends cases, parked ones too. */
export function useCaseSending(
  list: RegisterRows<SecondaryRegisterRow>,
  changeDetail: (clientUuid: string, changes: RegisterRow) => void,
) {
  const options = { retryParked: true, isAwaited: true, reason: 'case-register' }
  const { bulkSending, sendUnsent } = useSending({
    list,
    changeDetail,
    maySend: () =>
      isOnlineElse(
        t('This phone is offline. The case is saved and will be sent when the connection returns.'),
      ),
    send: clientUuid => syncRecordNow(STORES.SECONDARY_SCREENINGS, clientUuid, options),
    tell,
  })

  async function sendAllNow() {
    // Speaks of the cases as a whole, where the objection in maySend speaks of one case.
    const objection = t(
      'Could not send the cases · This phone is offline · Try again when connected',
    )
    if (!isOnlineElse(objection)) return
    const results = await sendUnsent()
    // An empty list means that no send was tried. Tallying it would say "0 sent", so nothingToSend
    // supplies the toast's arguments instead.
    if (results.length > 0) tally(results)
    else showToast(...(await nothingToSend(t('Every case has been sent.'))))
  }

  return { bulkSending, sendAllNow }
}
