import { emitAppEvent } from '../appEvents'
import { getDeviceId } from '../device'
import { isRecord } from '../guards'
import { callListeners } from '../logger/callListeners'
import { errorText } from '../logger/errorText'
import { logger } from '../logger/logger'
import { readSession } from '../session'
import {
  type BootstrapDocument,
  cachedBootstrap,
  deviceOf,
  openBootstrapCache,
  saveBootstrap,
} from './bootstrapCache'
import { withTimeout } from './withTimeout'

const FRESH_FOR_MS = 3_600_000
const TIMEOUT_MS = 8_000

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
  const user = Number(userId || readSession()?.id) || 0
  const stored = cachedBootstrap()
  const isFresh = stored?.fetched_at && Date.now() - stored.fetched_at < FRESH_FOR_MS
  if (!user || !globalThis.SERVER_URL || (isFresh && !force) || navigator.onLine === false) {
    return getBootstrap()
  }
  try {
    const url = `${globalThis.SERVER_URL}/bootstrap?user_id=${user}`
    await withTimeout(TIMEOUT_MS, signal => fetchDocument(url, user, signal))
  } catch (error) {
    logger.warn('bootstrap fetch failed', {
      taxonomy: 'SYNC_NETWORK',
      source: 'bootstrap',
      extra: { message: errorText(error) },
    })
  }
  return getBootstrap()
}

async function fetchDocument(url: string, user: number, signal: AbortSignal) {
  const etag = cachedBootstrap()?.etag
  const response = await fetch(url, {
    headers: {
      Accept: 'application/json',
      'X-Device-Id': getDeviceId(),
      ...(etag && { 'If-None-Match': etag }),
    },
    signal,
  })
  const { status } = response
  const known = cachedBootstrap()
  if (status === 304 && known) {
    await saveBootstrap({ ...known, fetched_at: Date.now() })
    return
  }
  if (!response.ok) {
    logger.warn(`bootstrap ${status}`, {
      taxonomy: status >= 500 ? 'HTTP_5XX' : 'HTTP_4XX',
      source: 'bootstrap',
      extra: { status },
    })
    return
  }
  const answer: unknown = await response.json()
  if (!isRecord(answer) || !isRecord(answer.data)) return
  const data = keepDeviceSecret(answer.data, user)
  await saveBootstrap({
    etag: response.headers.get('ETag'),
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
