/*
 * Keeps the detail of the screening that is open in the sheet, and voids it on request. Opening a
 * row adds what the phone holds; askServer, handed to useOpenRecord, fetches the whole record,
 * merges it into the shown detail and then stores it. A void runs in the other order: the server
 * must confirm it before the phone's record, the list row and the sheet change. An answer is
 * checked against the detail open at that moment, so a late one does not land on another record.
 */
import { ref } from 'vue'
import { readAlertRow } from '@/alerts/alertRow'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { errorText } from '@/records/logger/errorText'
import { askPatiently } from '@/records/server/askPatiently'
import { type JsonAnswer, type JsonObject, requestJson } from '@/records/server/requestJson'
import { normalizeRecordTimestamps, sqlTimestampNow } from '@/records/time/timestamps'
import { looseText } from '@/records/values'
import { MIN_VOID_REASON } from '@/screening/primary/lists/voiding'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { filledFields, readListedRows } from '../../listedRows'
import { syncFieldsOf } from '../../rowSync'
import { useOpenRecord } from '../../useOpenRecord'
import type { RegisterRows } from '../../useRegisterRows'
import { isVoided, type PrimaryRegisterRow, toListedRow, toRegisterRow } from '../rows'
import { storedReferrals, storeReferral, storeVoid, storeWholeScreening } from '../serverCopies'
import { showToast } from '../showToast'

/**
 * The literal names kept by as const give ScreeningDetail its optional contact keys.
 */
const CONTACT_FIELDS = ['phone_number', 'email', 'destination_address_text'] as const

/** A screening with what followed it. Only the server knows of its case and alert. */
export interface ScreeningDetail
  extends PrimaryRegisterRow,
    Partial<Record<(typeof CONTACT_FIELDS)[number], unknown>> {
  notification?: JsonObject | null
  secondary_case?: JsonObject | null
  alert?: ServerAlertRow | null
}

/**
 * A missing id would leave the path without a record, so the callers check it first: askServer
 * before it asks, voidOnServer through reasonNotToVoid.
 */
const pathOf = ({ id }: PrimaryRegisterRow) => `/primary-records/${encodeURIComponent(id ?? '')}`

/** A record that cannot be read counts as one that is not there. */
const readScreening = (key: string) => dbGet(STORES.PRIMARY_SCREENINGS, key).catch(() => null)

/** What the phone holds besides the row. */
async function readStoredDetail(row: PrimaryRegisterRow) {
  // Both reads run at once, and a failure of either is turned into null or an empty list, so the
  // sheet can open without them. Only the first referral found is used.
  const [stored, [notification]] = await Promise.all([
    readScreening(row.client_uuid),
    storedReferrals(row).catch(() => []),
  ])
  // The stored stamp replaces the row's only when both are voided, as it then tells when the void
  // was made. Spreading null or false adds nothing.
  return {
    ...(stored && filledFields({ ...stored }, CONTACT_FIELDS)),
    ...(stored && isVoided(stored) && isVoided(row) && { updated_at: stored.updated_at }),
    notification: notification ? { ...notification } : null,
  }
}

function readWholeScreening(data: unknown) {
  // readListedRows works on lists, so the one record is wrapped and taken out again; an empty
  // result leaves screening undefined.
  const [screening] = readListedRows([data], 'screening')
  if (!screening) return null
  // A linked part that is not an object becomes null, so what follows has either a record with
  // normalized timestamps or nothing.
  const linked = (value: unknown, kind: 'notification' | 'case' | 'alert') =>
    isRecord(value) ? normalizeRecordTimestamps(value, kind) : null
  const { alerts } = screening
  return {
    ...screening,
    notification: linked(screening.notification, 'notification'),
    secondary_case: linked(screening.secondary_case, 'case'),
    alert: linked(screening.alert, 'alert'),
    alerts: Array.isArray(alerts) ? alerts.map(alert => linked(alert, 'alert')) : [],
  }
}

function voidFailure({ failure, failureText, message, status }: JsonAnswer) {
  // Without an answer the advice is about the connection. Otherwise the server's own message is
  // shown, or its status number when it sent none.
  if (failure) {
    return tf('Could not void the record · {message} · Check the connection and try again', {
      message: failureText || t('No answer from the server'),
    })
  }
  return tf('Could not void the record · {message} · Try again', {
    message: message || tf('The server answered {status}', { status }),
  })
}

/** The screening in the sheet, and its void. */
export function useScreeningDetail(list: RegisterRows<PrimaryRegisterRow>) {
  const user = useUser()
  // open is taken out of what the sheet gets, and openDetail, which brings the phone's details
  // along, is returned in its place. askServer can be named before detail exists because it reads
  // detail only when it runs.
  const { open, ...sheet } = useOpenRecord<PrimaryRegisterRow, ScreeningDetail>(list.rows, {
    askServer,
  })
  const { detail, changeDetail } = sheet
  const voiding = ref(false)
  let handledName = ''

  async function askServer(row: PrimaryRegisterRow, signal: AbortSignal) {
    // A record without a server id has nothing to ask for. Each return of false leaves the detail
    // as it was.
    if (!isOnline.value || !row.id) return false
    const { data } = await askPatiently(pathOf(row), { query: { user_id: user.id }, signal })
    const screening = readWholeScreening(data)
    const stored = await readScreening(row.client_uuid)
    // Read after the awaits, since the sheet may have closed or moved on meanwhile. An answer that
    // could not be read fails the next test too, as its client_uuid is undefined.
    const shown = detail.value
    if (signal.aborted || !shown || screening?.client_uuid !== row.client_uuid) return false
    const { notification, secondary_case } = screening
    // Later spreads win. toListedRow drops the contact fields, so they are added again from the
    // answer. The sync fields are put back from the shown detail, so the answer cannot change what
    // the sheet says of the phone's own sending.
    changeDetail(row.client_uuid, {
      ...toListedRow({ ...shown, ...screening }, stored),
      // Nothing happens to a voided screening: what stamps it later has only passed it on.
      ...(isVoided(shown) && { updated_at: shown.updated_at }),
      ...filledFields(screening, CONTACT_FIELDS),
      ...syncFieldsOf(shown),
      notification,
      secondary_case,
      alert: readAlertRow(screening.alert),
    })
    const client_uuid = looseText(notification?.client_uuid)
    // The detail is already shown, so a failed write is only logged and the result stays true. A
    // referral without a client_uuid is not stored, because that is its key.
    try {
      await storeWholeScreening(screening)
      if (client_uuid) await storeReferral({ ...notification, client_uuid }, screening)
    } catch (error) {
      console.warn('[PR] loadDetailFull', errorText(error))
    }
    return true
  }

  const openDetail = (row: PrimaryRegisterRow) => open(row, () => readStoredDetail(row))

  /** Each name is followed once, whether or not a record bears it. */
  async function openRecordFromQuery(clientUuid: string) {
    if (clientUuid === handledName) return
    // Noted before the first await, so a second call with the same name during the read stops as
    // well.
    handledName = clientUuid
    // A listed row is preferred and saves the read. A name that neither the list nor the phone
    // knows opens nothing.
    const shown = list.rows.value.find(row => row.client_uuid === clientUuid)
    const stored = shown ? null : await readScreening(clientUuid)
    const row = shown ?? (stored && toRegisterRow(stored))
    if (row) await openDetail(row)
  }

  function reasonNotToVoid(record: ScreeningDetail, reason: string) {
    // The first objection is returned, or an empty text when the void may go ahead. The message
    // spells out 10, so it has to change along with MIN_VOID_REASON.
    if (reason.length < MIN_VOID_REASON) return t('Void reason must be at least 10 characters.')
    if (!isOnline.value) return t('Device is offline. Connect to void this record.')
    return record.id ? '' : t('Record has not synced yet. Sync before voiding.')
  }

  /** The phone's record changes only after the server has voided its own. */
  async function voidOnServer(typedReason: string) {
    const record = detail.value
    // voiding keeps a second tap from sending another request while the first is under way.
    if (!record || voiding.value) return
    // Trimmed before it is measured: six letters with five spaces around them count as 6, not 11.
    const void_reason = typedReason.trim()
    const objection = reasonNotToVoid(record, void_reason)
    if (objection) return showToast(objection, 'warning')

    voiding.value = true
    const body = { user_id: user.id, void_reason }
    const answer = await requestJson(`${pathOf(record)}/void`, { method: 'PATCH', body })
    // An HTTP success is not enough: the body must also carry success as exactly true.
    if (answer.body?.success === true && answer.ok) await noteVoid(record, void_reason)
    else showToast(voidFailure(answer), 'danger')
    voiding.value = false
  }

  async function noteVoid(record: ScreeningDetail, void_reason: string) {
    const { client_uuid, notification_status } = record
    // One stamp serves the stored record, the list row and the sheet, so they agree on the time of
    // the void.
    const updated_at = sqlTimestampNow()
    // The record is void whether or not the phone can note it: the next pull brings it.
    await storeVoid(client_uuid, void_reason, updated_at).catch(error =>
      console.warn('[PR] voidOnServer', errorText(error)),
    )
    // The && keeps an empty notification_status as it is, so a screening without a referral is not
    // shown with a closed one.
    const voided = {
      record_status: 'VOIDED',
      void_reason,
      can_void: false,
      updated_at,
      notification_status: notification_status && 'CLOSED',
    }
    list.changeRow(client_uuid, voided)
    // The row is passed as already voided, so readStoredDetail can return the stored void stamp,
    // and the referral is read again after storeVoid. If the write failed and the stored copy is
    // not void, updated_at from voided stands.
    changeDetail(client_uuid, { ...voided, ...(await readStoredDetail({ ...record, ...voided })) })
    showToast(t('Record voided successfully. Linked referral closed.'))
  }

  return { ...sheet, voiding, openDetail, openRecordFromQuery, voidOnServer }
}
