/*
 * Turns screenings, whether stored on the phone or answered by the server, into one row shape that
 * the list and the sheet share. Stored records go through toRegisterRow, which reads loosely typed
 * fields, works out the temperature in °C with its flag, and adds a sort time and a search text.
 * Server answers go through toListedRow, which first settles which copy is newer, then calls
 * toRegisterRow and replaces its temperature and flag. The small functions at the end order such
 * rows or read single facts from them.
 */
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { textOrNull } from '@/records/rowReader'
import type { JsonObject } from '@/records/server/requestJson'
import { isFever, toCelsius } from '@/records/temperature'
import { parseTimestamp } from '@/records/time/timestamps'
import { isReferredScreening, looseText, readCount } from '@/records/values'
import { filledFields, versionOf } from '../listedRows'
import { serverIdOf, syncFieldsOf } from '../rowSync'

/**
 * Field names are checked against the record type, but the values stay unknown, so a field needs a
 * reader such as textOrNull before it can be used as text.
 */
type Screening = { [Field in keyof PrimaryScreeningRecord]?: unknown }

export type PrimaryRegisterRow = ReturnType<typeof toRegisterRow>

const twoDecimals = (value: number | null) => value && Math.round(value * 100) / 100

export function temperatureFlag(celsius: number | null) {
  if (celsius === null) return null
  if (celsius >= 38.5) return 'CRITICAL'
  // The fever test sees the rounded value, so float residue from a Fahrenheit conversion cannot
  // drop a reading below the limit. The 38.5 test above sees the value as passed: 38.499 is not
  // critical there, but counts as 38.5 here and is HIGH.
  if (isFever(twoDecimals(celsius))) return 'HIGH'
  return celsius < 36 ? 'LOW' : 'NORMAL'
}

/** What the list and the sheet need of a stored screening. */
export function toRegisterRow(record: Screening) {
  // Rounding comes before the flag here, so a stored 38.499 °C becomes 38.5 and is flagged
  // CRITICAL. The recorded flag is used only when no °C value can be worked out.
  const temperature_c = twoDecimals(toCelsius(record.temperature_value, record.temperature_unit))
  const { traveler_full_name, screener_name, device_id, poe_code, client_uuid, gender } = record
  // The newline between the search fields keeps a one-line search from matching across two of
  // them, and join writes null or undefined as nothing. A version of 0 or none becomes 1.
  return {
    id: serverIdOf(record),
    client_uuid: looseText(client_uuid),
    /** Of `captured_at`, and the fields that a search looks in: worked out once for all filters. */
    time: parseTimestamp(record.captured_at),
    searchText: [traveler_full_name, screener_name, device_id, poe_code, client_uuid, gender]
      .join('\n')
      .toLowerCase(),
    gender: textOrNull(gender),
    traveler_full_name: textOrNull(traveler_full_name),
    temperature_value: readCount(record.temperature_value),
    temperature_unit: textOrNull(record.temperature_unit),
    temperature_c,
    temperature_flag: temperatureFlag(temperature_c) ?? textOrNull(record.temperature_flag),
    symptoms_present: Boolean(record.symptoms_present),
    referral_created: isReferredScreening(record),
    captured_at: textOrNull(record.captured_at),
    captured_timezone: textOrNull(record.captured_timezone),
    poe_code: textOrNull(poe_code),
    district_code: textOrNull(record.district_code),
    province_code: textOrNull(record.province_code),
    pheoc_code: textOrNull(record.pheoc_code),
    country_code: textOrNull(record.country_code),
    record_status: textOrNull(record.record_status) ?? 'COMPLETED',
    void_reason: textOrNull(record.void_reason),
    can_void: Boolean(record.can_void),
    server_received_at: textOrNull(record.server_received_at),
    reference_data_version: textOrNull(record.reference_data_version),
    device_id: textOrNull(device_id),
    platform: textOrNull(record.platform),
    app_version: textOrNull(record.app_version),
    created_at: textOrNull(record.created_at),
    updated_at: textOrNull(record.updated_at),
    record_version: readCount(record.record_version) || 1,
    screener_name: textOrNull(screener_name),
    screener_role: textOrNull(record.screener_role),
    screener_username: textOrNull(record.screener_username),
    screener_phone: textOrNull(record.screener_phone),
    notification_uuid: textOrNull(record.notification_uuid),
    notification_status: textOrNull(record.notification_status),
    secondary_case_status: textOrNull(record.secondary_case_status),
    secondary_risk_level: textOrNull(record.secondary_risk_level),
    ...syncFieldsOf(record),
  }
}

/**
 * The row of a server's screening: its own °C counts, and is flagged before it is rounded. An answer
 * that was made before the phone's copy only fills that one's gaps.
 */
export function toListedRow(
  answer: JsonObject,
  stored: PrimaryScreeningRecord | null = null,
): PrimaryRegisterRow {
  // On equal versions the answer wins.
  const isOlder = stored && versionOf(answer) < stored.record_version
  // With answer version 2 and stored version 3, the phone's filled fields lie over the answer,
  // which shows through just where the phone has no value.
  const item = isOlder ? { ...answer, ...filledFields({ ...stored }, Object.keys(stored)) } : answer
  const celsius =
    readCount(item.temperature_c) ?? toCelsius(item.temperature_value, item.temperature_unit)
  // SYNCED stands before the item, so a sync_status in the item wins. The temperature pair stands
  // after the spread because toRegisterRow flags the rounded value: 38.499 has to be HIGH here,
  // not CRITICAL.
  return {
    ...toRegisterRow({ sync_status: 'SYNCED', ...item }),
    temperature_c: twoDecimals(celsius),
    temperature_flag: temperatureFlag(celsius) ?? textOrNull(item.temperature_flag),
  }
}

/**
 * Sorts a copy, since sort works in place and the rows passed in are readonly.
 */
export const newestFirst = (rows: readonly PrimaryRegisterRow[]) =>
  [...rows].sort((a, b) => b.time - a.time)

export const isVoided = (row: { record_status: string }) => row.record_status === 'VOIDED'

/** "38.4°C", as it was taken; empty without one. */
export function readingText({ temperature_value, temperature_unit }: PrimaryRegisterRow) {
  // Tests for null rather than falsiness, so a reading of 0 is still written; a missing unit is
  // written as C.
  return temperature_value === null ? '' : `${temperature_value}°${temperature_unit ?? 'C'}`
}
