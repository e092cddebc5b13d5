/*
 * Turns a record's sync marks into one state with a label and a sentence for the screen. Several
 * marks can be set at once, so stateAndDetail tests them in a fixed order and the first that holds
 * wins; describeSyncState then adds the label and the retry time.
 */
import { isSettled, type SyncRecord } from '../syncFields'

export const SYNC_STATE = {
  QUEUED: 'queued',
  SENDING: 'sending',
  SYNCED: 'synced',
  WAITING: 'waiting',
  PARKED: 'parked',
  SETTLED: 'settled',
} as const

export type SyncState = (typeof SYNC_STATE)[keyof typeof SYNC_STATE]

/**
 * The Record type makes a state without a label a compile error.
 */
export const SYNC_STATE_LABELS: Readonly<Record<SyncState, string>> = {
  queued: 'Saved on this phone',
  sending: 'Sending',
  synced: 'Sent',
  waiting: 'Will try again',
  parked: 'Needs attention',
  settled: 'Settled',
}

export interface SyncStateDescription {
  state: SyncState
  label: string
  detail: string
  /** When the phone tries again, while that is known. */
  retryAt: string | null
}

/** Where a record stands, in plain words. */
export function describeSyncState(
  record: SyncRecord | null | undefined,
  { sending = false } = {},
): SyncStateDescription {
  const [state, detail] = stateAndDetail(record, sending)
  // A FAILED record without an attempt time is waiting too, but its retryAt is null.
  const retryAt = (state === SYNC_STATE.WAITING && record?.next_sync_attempt_at) || null
  return { state, label: SYNC_STATE_LABELS[state], detail, retryAt }
}

function stateAndDetail(
  record: SyncRecord | null | undefined,
  sending: boolean,
): [state: SyncState, detail: string] {
  const queued = 'Saved on this phone. It will be sent when there is a connection.'
  if (!record) return [SYNC_STATE.QUEUED, queued]

  const { sync_status, last_sync_error } = record
  if (sync_status === 'SYNCED') return [SYNC_STATE.SYNCED, 'The server has this record.']
  // Has to come before the parked case: a settled record can keep needs_attention and would
  // otherwise still ask for a person.
  if (isSettled(record)) {
    return [SYNC_STATE.SETTLED, 'Settled. It stays on this phone and is not sent to the server.']
  }
  if (record.needs_attention) {
    const detail = last_sync_error
      ? `The server did not accept this record: ${last_sync_error}`
      : 'The server did not accept this record. It is kept on this phone until someone resolves it.'
    return [SYNC_STATE.PARKED, detail]
  }
  if (sending) return [SYNC_STATE.SENDING, 'Sending to the server now.']
  if (last_sync_error || record.next_sync_attempt_at || sync_status === 'FAILED') {
    const reason = last_sync_error ? ` (${last_sync_error})` : ''
    return [SYNC_STATE.WAITING, `Not sent yet${reason}. The phone will try again by itself.`]
  }
  return [SYNC_STATE.QUEUED, queued]
}
