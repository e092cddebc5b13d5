/*
 * Saves screened records and finds earlier ones by document or by person, in the phone's SQL store
 * or in memoryStore. Each call asks useSqlStore anew, so rows written under one setting are not
 * seen under the other. A save derives both identity keys from the draft, and the lookups later
 * match on those keys. Photos to be read later and small settings follow the same choice of store.
 */
import { deviceNowIso, uuidV7 } from '@/recognition/identifiers'
import { looseText, readCount } from '@/records/values'
import { hasNativeStore, NativeStore, type SqlStatement } from '../../scanner/nativeStore'
import { capEmbedding } from '../../settings/captureApp'
import { dedupeHashOf, personIdOf } from './identityHashes'
import { type RecordInput, type RecordRow, recordColumns, searchColumns } from './recordRow'
import { insertInto, recordStatements } from './statements'

type StoredRow = Record<string, unknown>

/** What the review reads of an earlier record; empty where the record has nothing. */
export type Encounter = ReturnType<typeof readEncounter>

const HOUR_MS = 3_600_000

/** Stands in for the phone's SQL store for as long as the application runs. Rows are newest first. */
export const memoryStore = {
  rows: [] as StoredRow[],
  meta: new Map<string, string>(),
  pending: [] as StoredRow[],
}

/**
 * Asked at each call, not once at load, because capEmbedding.embedded can change while the
 * application runs.
 */
const useSqlStore = () => hasNativeStore && !capEmbedding.embedded

const sqlExec = (statement: SqlStatement) => NativeStore.exec(statement)
const sqlBatch = (statements: SqlStatement[]) => NativeStore.batch({ statements })

async function sqlQuery(sql: string, ...params: NonNullable<SqlStatement['params']>) {
  return (await NativeStore.query({ sql, params })).rows
}

/**
 * Narrows a stored row to these seven columns; names and document numbers do not pass on to the
 * caller.
 */
function readEncounter(row: StoredRow) {
  return {
    id: looseText(row.id),
    created_at: looseText(row.created_at),
    status: looseText(row.status),
    poe_code: looseText(row.poe_code),
    direction: looseText(row.direction),
    origin_a2: looseText(row.origin_a2),
    phone: looseText(row.phone),
  }
}

export async function saveRecord(input: RecordInput): Promise<RecordRow> {
  // Checked before anything is hashed or written, so a refused save leaves no trace in either
  // store.
  if (!input.screening.outcome) throw new Error('Choose a screening outcome before saving')
  const columns = recordColumns(input, uuidV7(), deviceNowIso(), await dedupeHashOf(input.identity))
  const added = searchColumns(input, await personIdOf(input.identity))
  // The SQL insert does not name these two columns. The table itself has to supply deleted=0, or
  // the queries below would not find the record.
  const row = { ...columns, synced: 0, deleted: 0 }
  if (useSqlStore()) {
    await sqlBatch(recordStatements(input, { ...columns, ...added }))
  } else {
    // Added at the front, because findRecentDuplicate takes the first match as the newest.
    memoryStore.rows.unshift({ ...row, ...added })
  }
  return row
}

/** The newest record of the same document within so many hours. */
export async function findRecentDuplicate(hash: string | null, hours = 12) {
  // Records without a document number are stored with a null hash; in memory they would otherwise
  // all match each other.
  if (!hash) return null
  // The bound is inclusive and compared as text: at 13:00 UTC, twelve hours give 01:00 UTC of the
  // same day.
  const since = new Date(Date.now() - hours * HOUR_MS).toISOString()
  const [newest] = useSqlStore()
    ? await sqlQuery(
        'SELECT * FROM records WHERE dedupe_hash=? AND created_at>=? AND deleted=0 ORDER BY created_at DESC LIMIT 1',
        hash,
        since,
      )
    : memoryStore.rows.filter(row => row.dedupe_hash === hash && looseText(row.created_at) >= since)
  return newest ? readEncounter(newest) : null
}

/**
 * Has no time window: a record thirteen hours old still counts here when findRecentDuplicate no
 * longer returns it.
 */
export async function countByDedupeHash(hash: string | null): Promise<number> {
  if (!hash) return 0
  if (!useSqlStore()) return memoryStore.rows.filter(row => row.dedupe_hash === hash).length
  const sql = 'SELECT COUNT(*) AS n FROM records WHERE dedupe_hash=? AND deleted=0'
  const [answer] = await sqlQuery(sql, hash)
  return readCount(answer?.n) ?? 0
}

/** Newest first. */
export async function recordsOfPerson(personId: string | null, limit = 50): Promise<Encounter[]> {
  if (!personId) return []
  const sql =
    'SELECT * FROM records WHERE person_id=? AND deleted=0 ORDER BY created_at DESC LIMIT ?'
  const rows = useSqlStore()
    ? await sqlQuery(sql, personId, limit)
    : memoryStore.rows.filter(row => row.person_id === personId)
  return rows.map(readEncounter)
}

/** Keeps a photo to be read later. Embedded, no photo is kept. */
export async function queueExtraction(
  path: string,
  thumb: string | null,
  conveyanceId: string | null,
  officerId: string | null,
) {
  const columns = {
    id: uuidV7(),
    created_at: deviceNowIso(),
    evidence_path: path,
    thumb,
    state: 'queued',
    conveyance_id: conveyanceId,
    officer_id: officerId,
  }
  // Starting values for the returned row and the one in memory; the SQL insert names only the
  // columns above.
  const row = { ...columns, result_json: null, error: null, attempts: 0 }
  if (useSqlStore()) await sqlExec(insertInto('pending_extractions', columns))
  else if (!capEmbedding.embedded) memoryStore.pending.push(row)
  return row
}

export async function putMeta(key: string, value: string) {
  // Replaces an earlier value as Map.set does, provided that k is unique in the table.
  const sql = 'INSERT OR REPLACE INTO meta(k,v) VALUES(?,?)'
  if (useSqlStore()) await sqlExec({ sql, params: [key, value] })
  else memoryStore.meta.set(key, value)
}
