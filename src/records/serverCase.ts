import { CASE_FIELD_NORMALIZERS } from './caseFields'
import { isSent } from './database/serverCopies'
import { STORES } from './database/stores'
import { type Transaction, transactServersWord } from './database/transact'
import { isRecord } from './guards'
import type { SecondaryCase } from './kinds/secondaryCase'
import { isBlank } from './lists'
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

/** A whole case as the server gives it, its times in UTC. An answer may lack a list. */
export interface ServerCase extends CaseEnding, Partial<Record<ChildList['list'], JsonObject[]>> {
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
    Array.isArray(list)
      ? list
          .filter(isRecord)
          .map(row => normalizeRecordTimestamps(withFlags(withPlainFields(row)), kind))
      : undefined
  return {
    ...normalizeRecordTimestamps(withFlags(data), 'case'),
    client_uuid: data.client_uuid,
    record_version: readCount(data.record_version),
    notification: normalizeRecordTimestamps(data.notification, 'notification'),
    primary_screening: normalizeRecordTimestamps(data.primary_screening, 'screening'),
    alerts: rowsOf(data.alerts, 'alert'),
    symptoms: rowsOf(data.symptoms),
    exposures: rowsOf(data.exposures),
    actions: rowsOf(data.actions),
    samples: rowsOf(data.samples),
    travel_countries: rowsOf(data.travel_countries),
    suspected_diseases: rowsOf(data.suspected_diseases),
  }
}

interface StoreCaseOptions {
  /** The phone's key of the case, where the server has it under another one. */
  caseUuid?: string
  /** The `client_uuid` of the phone's referral, under which the case is to be found. */
  referralUuid?: string
  /** What lies under the server's fields when the phone does not hold the case: a list's row. */
  base?: object
  /** The sync engine gives up the unsent case, if it is still of this version. */
  givenUpVersion?: number
}

export interface StoredCase {
  /** Nothing is written over or beside an `unsent` case, nor over a `newer` one. */
  outcome: 'stored' | 'unsent' | 'newer'
  /** The case as the phone holds it now. */
  record: SecondaryCase
}

/**
 * Lays the server's case over the phone's, in one transaction with its rows. The links to referral
 * and screening and the officer's codes stay.
 */
export function storeServerCase(
  serverCase: ServerCase,
  options: StoreCaseOptions = {},
): Promise<StoredCase> {
  const { caseUuid = serverCase.client_uuid, givenUpVersion } = options
  return transactServersWord([CASES, ...CASE_CHILD_STORES], async tx => {
    const stored = await tx.get(CASES, caseUuid)
    if (!stored && options.referralUuid) {
      const cases = await tx.getAllByIndex(CASES, 'notification_id', options.referralUuid)
      const record = cases.find(own => !own.deleted_at && !isSent(own))
      if (record) return { outcome: 'unsent', record }
    }
    const isGivenUp = givenUpVersion !== undefined && stored?.record_version === givenUpVersion
    if (stored && !isGivenUp) {
      if (!isSent(stored)) return { outcome: 'unsent', record: stored }
      if (isNewer(stored, serverCase)) return { outcome: 'newer', record: stored }
    }
    for (const child of CHILD_LISTS) {
      const rows = replacedBy(serverCase, child.list)
      if (rows) await replaceRows(tx, caseUuid, child, rows)
    }
    const record = { ...laid(stored, serverCase, options), client_uuid: caseUuid }
    return { outcome: 'stored', record: tx.putServerCopy(CASES, record) }
  })
}

/** The rows that take the place of the phone's. Only a filing says by an empty list that there are none. */
export function replacedBy(serverCase: ServerCase, list: ChildList['list']) {
  const rows = serverCase[list]
  return rows?.length || caseStage(serverCase) === 'filed' ? rows : undefined
}

function isNewer(stored: SecondaryCase, serverCase: ServerCase) {
  const { record_version } = serverCase
  if (winsByStage(serverCase, stored)) return false
  if (isFurtherOn(stored, serverCase)) return stored.record_version >= (record_version ?? 0)
  // A list's copy gives way to any whole case.
  if (record_version === null || stored.full_copy_version === 0) return false
  return stored.record_version > record_version
}

function laid(
  stored: SecondaryCase | null,
  serverCase: ServerCase,
  { referralUuid, base }: StoreCaseOptions,
): JsonObject {
  const blanksNothing = caseStage(serverCase) === 'closedUnscreened'
  const given = Object.entries(withOfficersCodes(stored, serverCase)).filter(
    ([, value]) => value !== undefined && !(blanksNothing && isBlank(value)),
  )
  const record: JsonObject = { ...(stored ?? base), deleted_at: null, ...Object.fromEntries(given) }
  for (const { list } of CHILD_LISTS) delete record[list]
  const id = serverCase.id ?? record.id ?? record.server_id ?? null
  const isColleagues = (serverCase.record_version ?? 0) > (stored?.record_version ?? 0)
  return {
    ...record,
    ...(isColleagues && { steps_without_screening: undefined }),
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

export async function replaceRows(
  tx: Transaction<ChildList['store']>,
  caseUuid: string,
  { store, prefix }: ChildList,
  rows: readonly { id?: unknown; client_uuid?: unknown }[],
) {
  await tx.replaceByIndex(store, 'secondary_screening_id', caseUuid, [])
  for (const row of rows) {
    const id = looseText(row.id)
    tx.putServerCopy(store, {
      ...row,
      client_uuid: looseText(row.client_uuid) || (id ? prefix + id : newClientUuid()),
      secondary_screening_id: caseUuid,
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

/** How the `disposition_details` of a case begin that ended without an examination. @english */
export const CLOSED_WITHOUT_SCREENING = 'Closed without screening'

/** From the first to the last: a filing also takes the place of a close without screening. */
const CASE_STAGES = ['open', 'closedUnscreened', 'filed'] as const

export type CaseStage = (typeof CASE_STAGES)[number]

/** How a case ended, as the phone or the server tells it. */
export interface CaseEnding {
  case_status?: unknown
  risk_level?: unknown
  final_disposition?: unknown
  disposition_details?: unknown
  dispositioned_at?: unknown
}

export function caseStage(ending: CaseEnding): CaseStage {
  if (!isCaseFiled(ending)) return 'open'
  const isUnscreened =
    upperCode(ending.final_disposition) === 'OTHER' &&
    looseText(ending.disposition_details).startsWith(CLOSED_WITHOUT_SCREENING)
  return isUnscreened ? 'closedUnscreened' : 'filed'
}

export function isLaterStage(stage: CaseStage, other: CaseStage) {
  return CASE_STAGES.indexOf(stage) > CASE_STAGES.indexOf(other)
}

export function isFurtherOn(a: CaseEnding, b: CaseEnding) {
  return isLaterStage(caseStage(a), caseStage(b))
}

/**
 * Each phone counts versions alone, so the stage goes before them: a whole case of the server takes
 * the place of a sent one at an earlier stage, and an ended one also at the same.
 */
export function winsByStage(serverCase: ServerCase, stored: SecondaryCase) {
  return isCaseFiled(serverCase) && !isFurtherOn(stored, serverCase)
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
