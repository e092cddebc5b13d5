import { dbGet, dbGetAllByIndex } from '../../database/operations'
import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import { transactServersWord } from '../../database/transact'
import type { ReferralNotification } from '../../kinds/referral'
import { errorText } from '../../logger/errorText'
import { isCaseFiled } from '../../serverCase'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { debugLine } from '../syncEvents'
import {
  hasServerId,
  isSettled,
  isUpToDate,
  type PushOutcome,
  type ServerId,
  type SyncRecord,
} from '../syncFields'
import { leaveForNextFlush, reasonNotToSend } from './pushSteps'

const { NOTIFICATIONS: STORE, SECONDARY_SCREENINGS: CASES } = STORES

/**
 * Looks after an unsent referral. It is never sent itself: the server makes its own when the
 * screening arrives. So the screening must be on its way, or the referral waits for the queue's pull.
 */
export async function reconcileNotification(referral: ReferralNotification): Promise<PushOutcome> {
  const notSent = await reasonNotToSend(STORE, referral)
  if (notSent) return notSent
  const { primary_screening_id } = referral
  if (!primary_screening_id) {
    return leaveForNextFlush(STORE, referral, 'no primary_screening_id to reconcile against')
  }

  const screening = await dbGet(STORES.PRIMARY_SCREENINGS, primary_screening_id).catch(() => null)
  const staysHere =
    (screening !== null && isSettled(screening)) || (await isCaseSettled(primary_screening_id))
  if (staysHere !== isSettled(referral)) await noteStaysHere(referral, staysHere)
  if (staysHere) return { skipped: 'settled' }
  if (!screening || hasServerId(screening) || isUpToDate(screening)) {
    if (await noteReferralInStep(primary_screening_id)) return { ok: true }
    const reason = 'awaiting server reconciliation by client_uuid'
    return leaveForNextFlush(STORE, referral, reason, 'server-reconcile')
  }
  if (isLeftBehind(screening)) await queueAgain(screening)
  return { ok: false, deferred: 'primary' }
}

/** The server hears of a referral's progress only through the case. */
async function isCaseSettled(screeningUuid: string) {
  const cases = await dbGetAllByIndex(CASES, 'primary_screening_id', screeningUuid).catch(() => [])
  return cases.some(row => !row.deleted_at && isSettled(row))
}

/** A referral goes with its screening and its case, and is settled with either. */
function noteStaysHere({ client_uuid }: ReferralNotification, staysHere: boolean) {
  return guardedPatch(STORE, client_uuid, null, stored => ({
    ...stored,
    settled_version: staysHere ? (stored.record_version ?? 1) : undefined,
  }))
}

/** The server lacks the screening or its newest version, and no flush would send it. */
function isLeftBehind(screening: SyncRecord) {
  return screening.sync_status !== 'UNSYNCED' && !hasServerId(screening) && !isUpToDate(screening)
}

async function queueAgain({ client_uuid, record_version = 0 }: SyncRecord) {
  await guardedPatch(STORES.PRIMARY_SCREENINGS, client_uuid, record_version, stored => {
    if (!isLeftBehind(stored)) return stored
    return {
      ...stored,
      sync_status: 'UNSYNCED',
      last_sync_error: null,
      sync_retryable: true,
      record_version: (stored.record_version ?? 0) + 1,
      updated_at: serverNowIso(),
    }
  })
}

/**
 * Notes that the server holds the referrals of a screening as the phone does. Any that is missed here
 * waits for the referral queue.
 */
export async function noteReferralsReceived(screeningUuid: string, notificationId?: ServerId) {
  try {
    const referrals = await dbGetAllByIndex(STORE, 'primary_screening_id', screeningUuid)
    for (const referral of referrals) {
      if (isUpToDate(referral) && referral.id) continue
      await guardedPatch(STORE, referral.client_uuid, null, stored => ({
        ...asReceived(stored),
        id: notificationId ?? stored.id,
        server_id: notificationId ?? stored.server_id,
      }))
    }
  } catch (error) {
    debugLine('primary→notification id propagation failed', errorText(error))
  }
}

/**
 * Notes that the server holds the referral as the phone does, and tells whether it was news: there it
 * is in progress while its case is open, and closed once that has ended. A referral without a server id
 * is left to the queue, which would take it for one that the server has no more.
 */
export async function noteReferralInStep(screeningUuid: string): Promise<boolean> {
  const ofScreening = ['primary_screening_id', screeningUuid] as const
  try {
    return await transactServersWord([STORE, CASES], async tx => {
      const cases = (await tx.getAllByIndex(CASES, ...ofScreening)).filter(row => !row.deleted_at)
      const isInStep = ({ status }: ReferralNotification) =>
        cases.length > 0 &&
        cases.every(row => isSent(row) && status === (isCaseFiled(row) ? 'CLOSED' : 'IN_PROGRESS'))
      const inStep = (await tx.getAllByIndex(STORE, ...ofScreening)).filter(
        referral => !isSent(referral) && hasServerId(referral) && isInStep(referral),
      )
      for (const referral of inStep) tx.put(STORE, asReceived(referral))
      return inStep.length > 0
    })
  } catch (error) {
    debugLine('case→notification propagation failed', errorText(error))
    return false
  }
}

function asReceived<T extends SyncRecord>(stored: T): T {
  return {
    ...stored,
    sync_status: 'SYNCED',
    synced_at: serverNowIso(),
    last_sync_error: null,
    sync_retryable: undefined,
    sync_attempt_count: 0,
    needs_attention: false,
    last_synced_record_version: stored.record_version ?? 1,
    updated_at: serverNowIso(),
  }
}
