/*
 * Marks a stored screening as void, closes its referrals with it, and runs the sheet that asks for
 * the reason. `voidRecord` puts the record into `state.voidTarget` and opens the sheet.
 * `confirmVoid` takes target and reason back out of the state, hands them to `voidScreening`, and
 * once that has succeeded closes the sheet, reads the counters and the open list again and starts
 * the sending.
 */
import { watch } from 'vue'
import {
  type AtomicTransform,
  dbAtomicTransform,
  dbGet,
  dbGetAllByIndex,
} from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { isReferredScreening } from '@/records/values'
import type { ListOperations, VoidOperations } from '../capture'
import type { CaptureState } from '../captureState'
import type { Sending } from '../saving/sendingOperations'
import type { Counters } from '../saving/todayCounters'

export const VOID_REASONS = [
  'Duplicate entry — traveller already recorded',
  'Wrong traveller — details belong to someone else',
  'Test or training record',
] as const
/** In characters. */
export const MIN_VOID_REASON = 10

/** One more edit by this device, which the server has yet to hear of. */
const edited = ({ record_version }: { record_version: number }) => ({
  sync_status: 'UNSYNCED' as const,
  record_version: (record_version || 1) + 1,
  updated_at: sqlTimestampNow(),
})

/** Voids a screening and closes its referrals, all or none. False when this device has it no more. */
export async function voidScreening(uuid: string, reason: string): Promise<boolean> {
  const screening = await dbGet(STORES.PRIMARY_SCREENINGS, uuid)
  if (!screening) return false
  // A list can still show it as it was before, and the first reason is final.
  if (screening.record_status === 'VOIDED') return true
  const referrals = isReferredScreening(screening)
    ? await dbGetAllByIndex(STORES.NOTIFICATIONS, 'primary_screening_id', uuid)
    : []
  const voiding: AtomicTransform<'primary_screenings'> = {
    store: STORES.PRIMARY_SCREENINGS,
    key: uuid,
    // Builds on the record handed to it, not on the copy read above. Version 3 becomes 4, and a
    // missing or zero version counts as 1 and becomes 2.
    transform: stored => ({
      ...stored,
      ...edited(stored),
      record_status: 'VOIDED',
      void_reason: reason,
    }),
  }
  const closings = referrals.map(
    (referral): AtomicTransform<'notifications'> => ({
      store: STORES.NOTIFICATIONS,
      key: referral.client_uuid,
      // A referral that is closed already goes back as it came, so it keeps its first `closed_at`
      // and is not marked as unsent again.
      transform: stored =>
        stored.status === 'CLOSED'
          ? stored
          : { ...stored, ...edited(stored), status: 'CLOSED', closed_at: sqlTimestampNow() },
    }),
  )
  await dbAtomicTransform([voiding, ...closings])
  return true
}

export function voidOperations(
  state: CaptureState,
  { loadStats }: Counters,
  { sendUnsent }: Sending,
  loadRecords: ListOperations['loadRecords'],
): VoidOperations {
  function voidRecord(record: PrimaryScreeningRecord | null) {
    if (!record || record.record_status === 'VOIDED') return
    state.voidTarget = record
    state.voidReason = ''
    state.voidSheetOpen = true
  }

  // However the sheet goes, the next record must not get this one's reason.
  watch(
    () => state.voidSheetOpen,
    isOpen => {
      if (!isOpen) state.voidReason = ''
    },
  )

  async function confirmVoid() {
    const { voidTarget: target, voiding } = state
    const reason = state.voidReason.trim()
    // Spaces at the ends do not count towards the length: 9 characters stop here, 10 go on.
    // `voiding` turns away a second press while the first is under way.
    if (!target || voiding || reason.length < MIN_VOID_REASON) return
    state.voiding = true
    try {
      // False leaves the sheet open with its reason, and nothing is read again.
      if (!(await voidScreening(target.client_uuid, reason))) return
      state.voidSheetOpen = false
      state.voidTarget = null
      // `voidRecord` goes by this status, so the last saved traveller cannot be put up for voiding
      // again.
      if (state.lastSaved?.client_uuid === target.client_uuid) {
        state.lastSaved.record_status = 'VOIDED'
      }
      await Promise.all([loadStats(), state.activeTab === 'records' && loadRecords(false)])
      void sendUnsent()
    } catch (error) {
      console.error('[PS] confirmVoid', error)
    } finally {
      state.voiding = false
    }
  }

  return { voidLastSaved: () => voidRecord(state.lastSaved), voidRecord, confirmVoid }
}
