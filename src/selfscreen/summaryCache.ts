import { userScope } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'
import { dbGet } from '@/records/database/operations'
import { storeServerRows } from '@/records/database/serverCopies'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { readFrom, resultOf } from '@/records/database/transactions'
import { errorText } from '@/records/logger/errorText'
import { readSummary, type SelfScreeningSummary } from './selfScreeningSummary'

const STORE = STORES.SELF_SCREENINGS_CACHE
const FIRST_ROWS = 10

/** The screens work without the cache, so its failures stop nothing. */
function noteFailure(error: unknown) {
  console.debug('[self-screening] cache failed:', errorText(error))
}

/** The cache outlives a sign-out, and the next user may see less. */
function visibleTo(user: AuthSession) {
  const seesAll = userScope(user).level === 'NATIONAL'
  return ({ cached_for_user_id, poe_code, intended_poe_code }: Record<string, unknown>) =>
    seesAll ||
    String(cached_for_user_id) === String(user.id) ||
    (Boolean(user.poe_code) && [poe_code, intended_poe_code].includes(user.poe_code))
}

export async function cacheSummaries(summaries: SelfScreeningSummary[], user: AuthSession) {
  await storeServerRows(STORE, summaries, (_stored, summary) => ({
    ...summary,
    intended_poe_code: summary.intended_poe_code ?? summary.poe_code,
    cached_for_user_id: user.id,
  })).catch(noteFailure)
}

export async function cachedSummary(reference: string, user: AuthSession) {
  const stored = await dbGet(STORE, reference).catch(noteFailure)
  return stored && visibleTo(user)(stored) ? readSummary(stored) : null
}

function newestFirst(a: SelfScreeningSummary, b: SelfScreeningSummary) {
  if (a.created_at === b.created_at) return 0
  return (a.created_at ?? '') < (b.created_at ?? '') ? 1 : -1
}

/** Enough to fill a screen while a large cache is being read; none of a small one. */
async function newestRows() {
  const byTime = (rows: IDBObjectStore) => rows.index('created_at')
  const newest = await readFrom(STORE, rows => byTime(rows).openKeyCursor(null, 'prev'))
  if (!newest) return []
  newest.advance(FIRST_ROWS)
  const last = await resultOf<IDBCursor | null>(newest.request)
  if (!last) return []
  return readFrom(STORE, rows => byTime(rows).getAll(IDBKeyRange.lowerBound(last.key)))
}

/** Shows all that the user may see, newest first; of a large cache the newest come beforehand. */
export async function readCachedSummaries(
  user: AuthSession,
  signal: AbortSignal,
  show: (summaries: SelfScreeningSummary[]) => void,
) {
  const summariesOf = (rows: Record<string, unknown>[]) =>
    rows.filter(visibleTo(user)).map(readSummary)
  function showAny(summaries: SelfScreeningSummary[]) {
    if (!signal.aborted && summaries.length > 0) show(summaries)
  }
  try {
    showAny(summariesOf(await newestRows()).reverse())
    const all: SelfScreeningSummary[] = []
    for await (const slice of allRecords(STORE)) {
      if (signal.aborted) return
      all.push(...summariesOf(slice))
      // As they come: sorting thousands at the end would hold up a slow phone.
      all.sort(newestFirst)
    }
    showAny(all)
  } catch (error) {
    noteFailure(error)
  }
}
