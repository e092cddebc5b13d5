import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { isUnrefused, type JsonObject, requestJson } from '@/records/server/requestJson'
import { BUILTIN_POE_BUNDLE, isValidPoeBundle, type PoeBundle } from './poeBundle'

declare global {
  /** The points of entry in use. Replaced whole, never edited: read it afresh at every use. */
  var POE_MAIN: PoeBundle | undefined
}

export const POE_CACHE_KEY = 'poe_main_cache_v1'

/** What the device keeps of the last bundle that the server sent. */
export interface PoeBundleCache {
  data: PoeBundle
  etag: string | null
  version: unknown
  /** Device clock, in milliseconds. */
  fetched_at: number
}

/** What `poe-main-updated` tells; its listeners read `POE_MAIN` itself. */
export interface PoeMainUpdatedDetail {
  etag: string | null
  version: unknown
  counts: unknown
}

function readCache(): Record<string, unknown> {
  const cached = parseJson(deviceStorage.get(POE_CACHE_KEY))
  return isRecord(cached) ? cached : {}
}

/** Sets `POE_MAIN` at once, then keeps it fresh: now and at every return online. */
export function initPoeMain() {
  const { data } = readCache()
  globalThis.POE_MAIN = isValidPoeBundle(data) ? data : BUILTIN_POE_BUNDLE
  schedulePoeRefresh()
  window.addEventListener('online', schedulePoeRefresh)
}

/** Waits one turn, because the start-up sets `SERVER_URL` only after every module has loaded. */
export function schedulePoeRefresh() {
  setTimeout(refreshPoeBundle, 0)
}

/** Takes over the server's bundle when it has changed. Any failure leaves the present one in use. */
export async function refreshPoeBundle(): Promise<void> {
  if (!globalThis.SERVER_URL) return
  const answer = await requestBundle()
  if (isUnrefused(answer)) acceptBundle(answer.body, answer.headers.get('ETag') || null)
}

function requestBundle() {
  const { etag } = readCache()
  const headers = typeof etag === 'string' && etag ? { 'If-None-Match': etag } : undefined
  return requestJson('/poes/bundle', { headers, credentials: 'omit', timeoutMs: null })
}

function acceptBundle(body: JsonObject | null, etag: string | null) {
  if (!isValidPoeBundle(body?.data)) return
  const meta = isRecord(body.meta) ? body.meta : {}
  const version = meta.version ?? null

  globalThis.POE_MAIN = body.data
  const cache: PoeBundleCache = { data: body.data, etag, version, fetched_at: Date.now() }
  deviceStorage.set(POE_CACHE_KEY, JSON.stringify(cache))
  const detail: PoeMainUpdatedDetail = { etag, version, counts: meta.counts || null }
  emitAppEvent('poe-main-updated', detail)
}
