import { readSession } from '../access/session'
import { emitAppEvent } from '../appEvents'
import { getDeviceId } from '../device'
import { isRecord } from '../guards'
import { callListeners } from '../logger/callListeners'
import { logger } from '../logger/logger'
import {
  type BootstrapDocument,
  cachedBootstrap,
  deviceOf,
  openBootstrapCache,
  pendingBootstrapRead,
  saveBootstrap,
} from './bootstrapCache'
import { isUnrefused, type JsonAnswer, requestJson } from './requestJson'

const FRESH_FOR_MS = 3_600_000

interface LoadOptions {
  force?: boolean
  /** Whoever is signed in, unless given. */
  userId?: number | string | null
}

const listeners = new Set<(document: BootstrapDocument) => void>()
let loading: Promise<BootstrapDocument | null> | null = null

/** The server's document for this device as it is known now, without asking the server. */
export function getBootstrap(): BootstrapDocument | null {
  void openBootstrapCache()
  return cachedBootstrap()?.data ?? null
}

/** Calls the listener with every document that the server sends; the result stops that. */
export function subscribe(listener: (document: BootstrapDocument) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Whether the server can send on a notification channel; true as long as nobody knows. */
export function channelConfigured(channel: string): boolean {
  const channels = getBootstrap()?.channels
  if (!isRecord(channels)) return true
  const name = String(channel).toUpperCase()
  const entry = Object.hasOwn(channels, name) ? channels[name] : null
  return isRecord(entry) && entry.configured === true
}

/** The values that the server allows for a field, or null when it does not say. */
export function enumValues(group: string, key: string): unknown[] | null {
  const enums = getBootstrap()?.enums
  const values = isRecord(enums) && isRecord(enums[group]) ? enums[group][key] : null
  return Array.isArray(values) ? values : null
}

/**
 * Fetches the document, at most once an hour unless forced. Whatever fails, the caller gets the
 * document that is known. Calls made while a load is under way share it.
 */
export function loadBootstrap(options: LoadOptions = {}): Promise<BootstrapDocument | null> {
  loading ??= load(options).finally(() => {
    loading = null
  })
  return loading
}

async function load({ force = false, userId }: LoadOptions) {
  await openBootstrapCache()
  const lateRead = pendingBootstrapRead()
  if (lateRead) {
    // A document stored now would go over the record, and the secret in it, unseen.
    void lateRead.then(() => loadBootstrap({ force }))
    return null
  }
  const user = Number(userId || readSession()?.id) || 0
  const stored = cachedBootstrap()
  const isFresh = stored?.fetched_at && Date.now() - stored.fetched_at < FRESH_FOR_MS
  if (!user || !globalThis.SERVER_URL || (isFresh && !force) || navigator.onLine === false) {
    return getBootstrap()
  }
  const answer = await requestJson('/bootstrap', {
    query: { user_id: user },
    headers: {
      'X-Device-Id': getDeviceId(),
      ...(stored?.etag && { 'If-None-Match': stored.etag }),
    },
  })
  const known = cachedBootstrap()
  if (answer.status === 304 && known) await saveBootstrap({ ...known, fetched_at: Date.now() })
  else if (isUnrefused(answer)) await takeDocument(answer, user)
  else warnOfFailure(answer)
  return getBootstrap()
}

function warnOfFailure({ ok, status, failure, failureText }: JsonAnswer) {
  if (ok || failure) {
    const extra = { message: failureText || failure || 'the answer is no success' }
    logger.warn('bootstrap fetch failed', { taxonomy: 'SYNC_NETWORK', source: 'bootstrap', extra })
    return
  }
  const taxonomy = status >= 500 ? 'HTTP_5XX' : 'HTTP_4XX'
  logger.warn(`bootstrap ${status}`, { taxonomy, source: 'bootstrap', extra: { status } })
}

async function takeDocument({ body, headers }: JsonAnswer, user: number) {
  if (!isRecord(body?.data)) return
  const data = keepDeviceSecret(body.data, user)
  await saveBootstrap({
    etag: headers.get('ETag'),
    data,
    fetched_at: Date.now(),
    user_id: user,
  })
  callListeners(listeners, data, 'bootstrap')
  emitAppEvent('bootstrap-changed', data)
}

/** The server tells the secret only at sign-in: later documents of this user and device keep it. */
function keepDeviceSecret(document: BootstrapDocument, user: number): BootstrapDocument {
  const known = cachedBootstrap()
  const fresh = deviceOf(document)
  const { id, secret } = deviceOf(known?.data)
  if (fresh.secret || !secret || fresh.id !== id || known?.user_id !== user) return document
  return { ...document, device: { ...fresh, secret } }
}

/** Takes over the identity and secret that an online sign-in gave this device. */
export async function adoptDevice(device: unknown, userId: unknown): Promise<boolean> {
  const user = Number(userId)
  if (!user || !isRecord(device) || device.id !== getDeviceId()) return false
  if (typeof device.secret !== 'string' || !device.secret) return false
  await openBootstrapCache()
  const known = cachedBootstrap()
  const isSameUser = known?.user_id === user
  return saveBootstrap({
    etag: isSameUser ? known.etag : null,
    data: { ...(isSameUser && known.data), device: { ...device } },
    fetched_at: isSameUser ? known.fetched_at : 0,
    user_id: user,
  })
}
