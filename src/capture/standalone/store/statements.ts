/*
 * Builds the SQL statements of one saved record without running them. recordStatements puts the
 * record first, then each document with its evidence, then the audit and outbox entries, and last
 * the passenger count of a conveyance. The caller sends the list as one batch. Rows are tied
 * together by the record id and share its creation time.
 */
import { uuidV7 } from '@/recognition/identifiers'
import type { SqlStatement } from '../../scanner/nativeStore'
import { jsonOrNull, type RecordInput, type SavedDocument } from './recordRow'

type Columns = Record<string, string | number | null>

/**
 * Counts for each document, not for the record: two documents of 2500 items each give 4000
 * evidence rows.
 */
const MAX_EVIDENCE_ITEMS = 2000

/** Table and column names are our own; values only ever travel as parameters. */
export function insertInto(table: string, columns: Columns): SqlStatement {
  // Names and values come from the same object in the same order, so each mark meets its value: {
  // id: 'a', kind: 'record' } gives (id,kind) VALUES(?,?) with ['a', 'record'].
  const names = Object.keys(columns)
  const sql = `INSERT INTO ${table}(${names.join()}) VALUES(${names.map(() => '?').join()})`
  return { sql, params: Object.values(columns) }
}

function documentRows(recordId: string, now: string, saved: SavedDocument): SqlStatement[] {
  const { role, draft, evidenceName } = saved
  // Made before the insert because each evidence row below refers to it as document_id.
  const id = uuidV7()
  const document = insertInto('documents', {
    id,
    record_id: recordId,
    role,
    category: draft.category,
    doc_label: draft.docLabel,
    source: draft.source,
    confidence: draft.confidence,
    issuing_state: draft.issuingState,
    document_number: draft.documentNumber,
    fields_json: jsonOrNull(draft.fields),
    raw_format: draft.rawFormat,
    raw_payload: draft.rawPayload,
    mrz_lines: draft.mrzLines?.join('\n') ?? null,
    verification_json: jsonOrNull(draft.verification),
    extra_json: JSON.stringify(draft.extra),
    evidence_name: evidenceName,
    created_at: now,
  })
  // Optional members become null, since undefined is not a value that a column may take.
  const evidence = draft.evidence.slice(0, MAX_EVIDENCE_ITEMS).map(item =>
    insertInto('evidence', {
      id: uuidV7(),
      record_id: recordId,
      document_id: id,
      kind: item.kind,
      key: item.key ?? null,
      label: item.label ?? null,
      text: item.text,
      script: item.script ?? null,
      engine: item.engine ?? null,
      confidence: item.confidence ?? null,
      pass: item.pass,
      created_at: now,
    }),
  )
  return [document, ...evidence]
}

/** All that one saved record writes. */
export function recordStatements(
  input: RecordInput,
  columns: Columns & { id: string; created_at: string },
): SqlStatement[] {
  const { identity, screening, clock, evidenceName } = input
  const { id, created_at } = columns
  // The identity takes the same path as the further documents, so its evidence is stored in the
  // same way.
  const primary: SavedDocument = { role: 'primary', draft: identity, evidenceName }
  const { source, confidence, passIds } = identity
  const statements = [
    insertInto('records', {
      ...columns,
      device_time_ms: clock.deviceTimeMs,
      elapsed_ms: clock.elapsedMs,
    }),
    ...[primary, ...input.documents].flatMap(document => documentRows(id, created_at, document)),
    insertInto('audit', {
      id: uuidV7(),
      at: created_at,
      officer_id: input.officerId,
      device_id: input.deviceId,
      action: 'record.create',
      record_id: id,
      detail: `${source}/${confidence}/${screening.outcome}/passes=${passIds.length}`,
    }),
    insertInto('outbox', { id: uuidV7(), kind: 'record', ref_id: id, created_at }),
  ]
  // The count goes up in the same batch as the record. An id that matches no conveyance changes no
  // row.
  if (screening.conveyanceId) {
    const sql = 'UPDATE conveyances SET pax_count=pax_count+1 WHERE id=?'
    statements.push({ sql, params: [screening.conveyanceId] })
  }
  return statements
}
