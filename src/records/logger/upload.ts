import { isRecord } from '../guards'
import { parseJson } from '../keyValueStorage'
import { askPatiently } from '../server/askPatiently'
import { isUnrefused } from '../server/requestJson'
import { readLogQueue, writeLogQueue } from './logQueue'
import type { ClientLogRecord } from './logRecord'
import { nativeInfo, withNativeInfo } from './nativeInfo'

const BATCH_SIZE = 25
/** After a failed upload, whatever asks for the next one: a batch is large, and data costs money. */
const PAUSE_MS = 60_000
/** A server without this path is left alone for longer. */
const NO_ENDPOINT = [404, 405, 410]
const NO_ENDPOINT_PAUSE_MS = 5 * 60_000
/** Browsers refuse larger bodies in requests that may outlive the page. */
const MAX_KEEPALIVE_BYTES = 60_000

let running: Promise<void> | null = null
let isWanted = false
let isPaused = false

/** Uploads the oldest entries. One upload runs at a time; a call meanwhile asks for one more. */
export function flushClientLogs(): Promise<void> {
  isWanted = true
  running ??= uploadWhileWanted()
  return running
}

async function uploadWhileWanted() {
  while (isWanted) {
    isWanted = false
    await uploadBatch()
  }
  running = null
}

async function uploadBatch() {
  if (!globalThis.SERVER_URL || navigator.onLine === false || isPaused) return
  const batch = readLogQueue().slice(0, BATCH_SIZE)
  if (batch.length === 0) return

  const body = { records: batch.map(addNativeInfo) }
  const keepalive = new TextEncoder().encode(JSON.stringify(body)).length <= MAX_KEEPALIVE_BYTES
  const answer = await askPatiently('/client-logs', { body, keepalive })
  if (!isUnrefused(answer)) {
    isPaused = true
    const pauseMs = NO_ENDPOINT.includes(answer.status) ? NO_ENDPOINT_PAUSE_MS : PAUSE_MS
    setTimeout(() => (isPaused = false), pauseMs)
    return
  }
  const sent = new Set(batch.map(entry => entry.client_uuid))
  writeLogQueue(readLogQueue().filter(entry => !sent.has(entry.client_uuid)))
}

/** For entries that were made before the native application was known. */
function addNativeInfo(entry: ClientLogRecord): ClientLogRecord {
  const extra = entry.extra === null ? {} : parseJson(entry.extra)
  if (!nativeInfo() || !isRecord(extra) || extra.native_version) return entry
  return { ...entry, extra: JSON.stringify(withNativeInfo(extra)) }
}
