import { CASE_FIELD_NORMALIZERS } from './caseFields'
import { isSent } from './database/serverCopies'
import { STORES } from './database/stores'
import { type Transaction, transact } from './database/transact'
import { isRecord } from './guards'
import type { SecondaryCase } from './kinds/secondaryCase'
import { withPlainFields } from './plainFields'
import { newClientUuid } from './recordEnvelope'
import type { JsonObject } from './server/requestJson'
import { normalizeRecordTimestamps, sqlTimestampNow } from './time/timestamps'
import { isFlagSet, looseText, readCount, upperCode } from './values'

/** The lists of a case: the store of each, and how the keys of the server's rows begin there. */
export const CHILD_LISTS = [
  { list: 'symptoms', store: STORES.SECONDARY_SYMPTOMS, prefix: 'srv-sym-' },
  { list: 'exposures', store: STORES.SECONDARY_EXPOSURES, prefix: 'srv-exp-' },
  { list: 'actions', store: STORES.SECONDARY_ACTIONS, prefix: 'srv-act-' },
  { list: 'samples', store: STORES.SECONDARY_SAMPLES, prefix: 'srv-smp-' },
  { list: 'travel_countries', store: STORES.SECONDARY_TRAVEL_COUNTRIES, prefix: 'srv-tc-' },
  { list: 'suspected_diseases', store: STORES.SECONDARY_SUSPECTED_DISEASES, prefix: 'srv-sd-' },
] as const

type ChildList = (typeof CHILD_LISTS)[number]

const CASES = STORES.SECONDARY_SCREENINGS
export const CASE_CHILD_STORES = CHILD_LISTS.map(({ store }) => store)

/** A whole case as the server gives it, its times in UTC; a list that it lacks is empty. */
export interface ServerCase extends Record<ChildList['list'], JsonObject[]> {
  client_uuid: string
  record_version: number | null
  [field: string]: unknown
}

const FLAGS = ['followup_required', 'emergency_signs_present', 'is_present', 'is_done']

/** The phone keeps a yes or no as 1 or 0, however the server writes it. */
function withFlags(row: JsonObject): JsonObject {
  const given = FLAGS.filter(flag => (row[flag] ?? null) !== null)
  return { ...row, ...Object.fromEntries(given.map(flag => [flag, isFlagSet(row[flag]) ? 1 : 0])) }
}

/** The case in an answer's `data`, with its lists and linked records; null when it is none. */
export function readServerCase(sent: unknown): ServerCase | null {
  const data = withPlainFields(sent)
  if (!isRecord(data) || typeof data.client_uuid !== 'string' || !data.client_uuid) return null
  const rowsOf = (list: unknown, kind: 'other' | 'alert' = 'other') =>
    (Array.isArray(list) ? list : [])
      .filter(isRecord)
      .map(row => normalizeRecordTimestamps(withFlags(withPlainFields(row)), kind))
  return {
    ...normalizeRecordTimestamps(withFlags(data), 'case'),
    client_uuid: data.client_uuid,
    record_version: readCount(data.record_version),
    notification: normalizeRecordTimestamps(data.notification, 'notification'),
    primary_screening: normalizeRecordTimestamps(data.primary_screening, 'screening'),
    alerts: data.alerts ? rowsOf(data.alerts, 'alert') : undefined,
    symptoms: rowsOf(data.symptoms),
    exposures: rowsOf(data.exposures),
    actions: rowsOf(data.actions),
    samples: rowsOf(data.samples),
    travel_countries: rowsOf(data.travel_countries),
    suspected_diseases: rowsOf(data.suspected_diseases),
  }
}

interface StoreCaseOptions {
  /** The `client_uuid` of the phone's referral, under which the case is to be found. */
  referralUuid?: string
  /** What lies under the server's fields when the phone does not hold the case: a list's row. */
  base?: object
}

export interface StoredCase {
  /** Nothing is written over an `unsent` case, nor over a `newer` one. */
  outcome: 'stored' | 'unsent' | 'newer'
  /** The case as the phone holds it now. */
  record: SecondaryCase
}

/**
 * Lays the server's case over the phone's, in one transaction with its rows: each list that is not
 * empty replaces the phone's. The links to referral and screening and the officer's codes stay.
 */
export function storeServerCase(
  serverCase: ServerCase,
  options: StoreCaseOptions = {},
): Promise<StoredCase> {
  return transact([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, serverCase.client_uuid)
    if (stored && !isSent(stored)) return { outcome: 'unsent', record: stored }
    if (stored && isNewer(stored, serverCase)) return { outcome: 'newer', record: stored }
    for (const child of CHILD_LISTS) await replaceRows(tx, serverCase, child)
    return { outcome: 'stored', record: tx.putServerCopy(CASES, laid(stored, serverCase, options)) }
  })
}

function isNewer(stored: SecondaryCase, { record_version }: ServerCase) {
  // A list's copy gives way to any whole case.
  if (record_version === null || stored.full_copy_version === 0) return false
  return stored.record_version > record_version
}

function laid(
  stored: SecondaryCase | null,
  serverCase: ServerCase,
  { referralUuid, base }: StoreCaseOptions,
): JsonObject {
  const given = Object.entries(withOfficersCodes(stored, serverCase)).filter(
    ([, value]) => value !== undefined,
  )
  const record: JsonObject = { ...(stored ?? base), deleted_at: null, ...Object.fromEntries(given) }
  for (const { list } of CHILD_LISTS) delete record[list]
  const id = serverCase.id ?? record.id ?? record.server_id ?? null
  return {
    ...record,
    id,
    server_id: id,
    notification_id: referralUuid ?? stored?.notification_id ?? record.notification_id,
    primary_screening_id: stored?.primary_screening_id ?? record.primary_screening_id,
    record_version: serverCase.record_version ?? stored?.record_version ?? 1,
    sync_status: 'SYNCED',
    synced_at: sqlTimestampNow(),
    full_copy_version: undefined,
    _fromCache: undefined,
  }
}

async function replaceRows(
  tx: Transaction<ChildList['store']>,
  serverCase: ServerCase,
  { list, store, prefix }: ChildList,
) {
  if (serverCase[list].length === 0) return
  await tx.replaceByIndex(store, 'secondary_screening_id', serverCase.client_uuid, [])
  for (const row of serverCase[list]) {
    const id = looseText(row.id)
    tx.putServerCopy(store, {
      ...row,
      client_uuid: looseText(row.client_uuid) || (id ? prefix + id : newClientUuid()),
      secondary_screening_id: serverCase.client_uuid,
      sync_status: 'SYNCED',
    })
  }
}

const COARSENED_FIELDS = ['final_disposition', 'syndrome_classification'] as const

/** The server knows fewer codes than the case form: where it means the stored one, that stays. */
export function withOfficersCodes<Row extends JsonObject>(
  stored: SecondaryCase | null,
  row: Row,
): Row {
  const kept = COARSENED_FIELDS.filter(
    field => row[field] && CASE_FIELD_NORMALIZERS[field](stored?.[field]) === row[field],
  )
  return { ...row, ...Object.fromEntries(kept.map(field => [field, stored?.[field]])) }
}

/** Marks what a list tells of a record: it lacks fields and rows, so it must never be sent back. */
export function asListCopy<Row extends object>(row: Row) {
  return { ...row, sync_status: 'SYNCED', full_copy_version: 0, _fromCache: undefined } as const
}

/** The version of which the phone holds every field and row; 0 for a list's copy. */
export function fullCopyVersion(stored: SecondaryCase): number {
  return stored.full_copy_version ?? stored.record_version ?? 0
}

export function isCaseFiled({ case_status }: { case_status?: unknown }): boolean {
  return ['CLOSED', 'DISPOSITIONED'].includes(upperCode(case_status))
}

/** A list's copy of an open case counts as not on the phone: a save would send its gaps. */
export function isUnfiledListCopy(stored: SecondaryCase): boolean {
  return stored.full_copy_version === 0 && !isCaseFiled(stored)
}

const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The case form opens by the referral's uuid; a server's number will not do. */
export function referralUuidOf({
  notification_id,
  notification,
}: {
  notification_id?: unknown
  notification?: unknown
}) {
  const keys = [notification_id, isRecord(notification) && notification.client_uuid].map(looseText)
  return keys.find(key => UUID.test(key))
}
