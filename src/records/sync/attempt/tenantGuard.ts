import { readSession, type SessionUser } from '../../access/session'
import { normalizeCountryCode } from '../../countryRules'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { PushOutcome, SyncRecord, SyncStore } from '../syncFields'
import { markFailed } from './recordMarks'

export type ScopeVerdict =
  | { ok: true }
  | { ok: false; defer: true }
  | { ok: false; defer?: undefined; mine: string; theirs: string }

/** Whether this user may send the record: not without a session, and not for another country. */
export function scopeVerdict(
  record: Pick<SyncRecord, 'country_code'>,
  user: SessionUser | null = readSession(),
): ScopeVerdict {
  if (!user?.id) return { ok: false, defer: true }
  const mine = normalizeCountryCode(user.country_code)
  const theirs = normalizeCountryCode(record.country_code)
  return mine && theirs && mine !== theirs ? { ok: false, mine, theirs } : { ok: true }
}

/** Null when the record may be sent; else the outcome of its push. */
export async function guardCrossTenant(
  store: SyncStore,
  record: SyncRecord,
): Promise<PushOutcome | null> {
  const verdict = scopeVerdict(record)
  if (verdict.ok) return null
  if (verdict.defer) return { skipped: 'no-session' }
  const { mine, theirs } = verdict
  const reason = `This record is marked for another country (${theirs}) and this account is ${mine}. It was kept on this phone and not sent.`
  await markFailed(store, record, reason, {
    terminal: true,
    code: TAXONOMY_CODES.ROUTE_REFUSED_SCOPE,
  })
  return { ok: false, parked: true, skipped: 'out-of-scope (cross-tenant)' }
}
