import { type CaseStage, isLaterStage } from '@/records/serverCase'
import { readCount } from '@/records/values'

interface ListedCase {
  client_uuid?: unknown
  id?: unknown
  server_id?: unknown
  sync_status?: unknown
  needs_attention?: unknown
  top_disease?: unknown
  stage?: CaseStage
  /** True for a row of the device store, false for one of a server page. */
  _fromCache?: boolean
}

/** Only a row that the server is known to hold goes by the server's id. */
function identityOf(row: ListedCase): string {
  const id = readCount(row.server_id ?? row.id) ?? 0
  const isOnServer = row.sync_status === 'SYNCED' && !row.needs_attention
  return isOnServer && Number.isSafeInteger(id) && id > 0
    ? `server:${id}`
    : `client:${row.client_uuid}`
}

function isBetter(row: ListedCase, held: ListedCase) {
  const { stage = 'open' } = row
  const { stage: heldStage = 'open' } = held
  if (stage !== heldStage) return isLaterStage(stage, heldStage)
  return row._fromCache === false || (!held.top_disease && Boolean(row.top_disease))
}

/**
 * One row for each case, in the place of its first: that of the latest stage, then the server's, then
 * one with a top disease.
 */
export function dedupeSecondaryCases<Row extends ListedCase>(rows: readonly Row[]): Row[] {
  const cases = new Map<string, Row>()
  for (const row of rows) {
    const key = identityOf(row)
    const held = cases.get(key)
    if (!held || isBetter(row, held)) cases.set(key, row)
  }
  return [...cases.values()]
}
