import { isRecord } from '../guards'
import { deviceStorage, parseJson } from '../keyValueStorage'
import type { ClientLogRecord } from './logRecord'

const QUEUE_KEY = 'qu_poe_client_log_queue'
const MAX_ENTRIES = 1000
/** What is left of the queue when the phone's storage is full. */
const MAX_ENTRIES_WHEN_FULL = 500

function isLogRecord(value: unknown): value is ClientLogRecord {
  return isRecord(value) && typeof value.client_uuid === 'string'
}

/** The entries that wait for their upload, oldest first. */
export function readLogQueue(): ClientLogRecord[] {
  const stored = parseJson(deviceStorage.get(QUEUE_KEY))
  return Array.isArray(stored) ? stored.filter(isLogRecord) : []
}

export function writeLogQueue(entries: ClientLogRecord[]) {
  const store = (limit: number) =>
    deviceStorage.set(QUEUE_KEY, JSON.stringify(entries.slice(-limit)))
  if (!store(MAX_ENTRIES)) store(MAX_ENTRIES_WHEN_FULL)
}
