import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { logger } from '@/records/logger/logger'
import { isUnrefused, type JsonAnswer, requestJson } from '@/records/server/requestJson'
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
  /** Who asked for the bundle, where it was not the routine refresh. */
  source?: string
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
  acceptBundle(await requestBundle(readCache().etag))
}

/** Fetches the bundle whatever the device holds, after the administrator has changed it. */
export async function refreshBundle(): Promise<void> {
  if (!globalThis.SERVER_URL) return
  const answer = await requestBundle()
  if (answer.failure || (answer.ok && !answer.body)) {
    logger.warn('[POEs] refreshBundle', { extra: { error: answer.failureText || 'not JSON' } })
  }
  acceptBundle(answer, 'POEs.refreshBundle')
}

function requestBundle(etag?: unknown) {
  const headers = typeof etag === 'string' && etag ? { 'If-None-Match': etag } : undefined
  return requestJson('/poes/bundle', { headers, credentials: 'omit', timeoutMs: null })
}

function acceptBundle(answer: JsonAnswer, source?: string) {
  const { body, headers } = answer
  if (!isUnrefused(answer) || !isValidPoeBundle(body?.data)) return
  const etag = headers.get('ETag') || null
  const meta = isRecord(body.meta) ? body.meta : {}
  const version = source ? meta.version || null : (meta.version ?? null)

  globalThis.POE_MAIN = body.data
  const cache: PoeBundleCache = { data: body.data, etag, version, fetched_at: Date.now() }
  deviceStorage.set(POE_CACHE_KEY, JSON.stringify(cache))
  const detail: PoeMainUpdatedDetail = { etag, version, counts: meta.counts || null }
  emitAppEvent('poe-main-updated', source ? { ...detail, source } : detail)
}
