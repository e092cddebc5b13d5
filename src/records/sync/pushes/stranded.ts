import { dbGet } from '../../database/operations'
import { STORES } from '../../database/stores'
import type { Alert, AlertFollowup } from '../../kinds/alert'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { guardedPatch } from '../attempt/guardedPatch'
import { NOT_PARKED } from '../attempt/recordMarks'
import {
  hasServerId,
  isSettled,
  type PushOutcome,
  type SyncRecord,
  type SyncStore,
} from '../syncFields'
import { parkIncomplete } from './pushSteps'

// A record is stranded when what it belongs to was settled before the server had it. The reasons are
// stored in English, and translated where they are shown.

const SCREENING_STAYS = 'Its screening never reached the server, so this case cannot either'
const CASE_STAYS = 'Its case never reached the server, so this alert cannot either'
const ALERT_STAYS = 'Its alert never reached the server, so this follow-up cannot either'

type Child = SyncRecord &
  Partial<
    Pick<SecondaryCase, 'primary_screening_id'> &
      Pick<Alert, 'secondary_screening_client_uuid' | 'secondary_screening_id'> &
      Pick<AlertFollowup, 'alert_client_uuid'>
  >

interface Parentage {
  store: SyncStore
  keyOf(child: Child): string | number | null | undefined
  reason: string
}

const PARENTS: ReadonlyMap<SyncStore, Parentage> = new Map<SyncStore, Parentage>([
  [
    STORES.SECONDARY_SCREENINGS,
    {
      store: STORES.PRIMARY_SCREENINGS,
      keyOf: child => child.primary_screening_id,
      reason: SCREENING_STAYS,
    },
  ],
  [
    STORES.ALERTS,
    {
      store: STORES.SECONDARY_SCREENINGS,
      keyOf: child => child.secondary_screening_client_uuid || child.secondary_screening_id,
      reason: CASE_STAYS,
    },
  ],
  [
    STORES.ALERT_FOLLOWUPS,
    { store: STORES.ALERTS, keyOf: child => child.alert_client_uuid, reason: ALERT_STAYS },
  ],
])

const REASONS = [...PARENTS.values()].map(({ reason }) => reason)

export function isStranded({ needs_attention, last_sync_error }: SyncRecord) {
  return Boolean(needs_attention && REASONS.some(reason => last_sync_error?.startsWith(reason)))
}

/** The record on this phone that must be sent before this one. */
export async function parentOf(store: SyncStore, child: SyncRecord) {
  const parentage = PARENTS.get(store)
  const key = parentage?.keyOf(child)
  const parent: SyncRecord | null = parentage && key ? await dbGet(parentage.store, key) : null
  return parentage && parent ? { ...parentage, parent } : null
}

/**
 * Parks a record that is stranded: only a person can still tell of it. Frees it when what it belongs to
 * goes out after all. Null when the record may be sent.
 */
export async function parkIfStranded(
  store: SyncStore,
  record: SyncRecord,
): Promise<PushOutcome | null> {
  const above = await parentOf(store, record)
  const wasStranded = isStranded(record)
  if (above && staysHere(above.parent)) {
    if (wasStranded) return { ok: false, parked: true }
    return parkIncomplete(store, record, `${above.reason}.`)
  }
  if (wasStranded) {
    await guardedPatch(store, record.client_uuid, null, stored => ({
      ...stored,
      ...NOT_PARKED,
      sync_retryable: true,
      last_sync_error: null,
      last_sync_error_code: null,
    }))
  }
  return null
}

function staysHere(parent: SyncRecord) {
  return !hasServerId(parent) && (isSettled(parent) || isStranded(parent))
}
