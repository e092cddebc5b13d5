import { dbGet } from '@/records/database/operations'
import { storeServerRows } from '@/records/database/serverCopies'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { userScope } from '@/records/roles'
import type { AuthSession } from '@/records/session'
import { readSummary, type SelfScreeningSummary } from './selfScreeningSummary'

const STORE = STORES.SELF_SCREENINGS_CACHE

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

/** All that the user may see, newest first. */
export async function cachedSummaries(user: AuthSession, signal: AbortSignal) {
  const summaries: SelfScreeningSummary[] = []
  try {
    for await (const slice of allRecords(STORE)) {
      if (signal.aborted) return []
      summaries.push(...slice.filter(visibleTo(user)).map(readSummary))
    }
  } catch (error) {
    noteFailure(error)
  }
  return summaries.sort((a, b) => ((a.created_at ?? '') < (b.created_at ?? '') ? 1 : -1))
}
