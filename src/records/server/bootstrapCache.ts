import { isRecord } from '../guards'
import { deviceStorage, parseJson } from '../keyValueStorage'
import { errorText } from '../logger/errorText'
import { dropSigningKeyUnless, keepSigningKey } from './keptSigningKey'
import { protectedStorage, withinPatience } from './protectedStorage'

/** What the server tells a user's device: its identity and secret, channels and enumerations. */
export type BootstrapDocument = Record<string, unknown>

export interface BootstrapCache {
  etag: string | null
  data: BootstrapDocument
  /** Device clock, in milliseconds; 0 until the whole document has been fetched. */
  fetched_at: number
  user_id: number
}

const CACHE_KEY = 'poe.bootstrap.v1'

let cache: BootstrapCache | null = null
let isOpen = false
let reading: Promise<void> | undefined
let isRead = false
let opening: Promise<void> | undefined

/** The record as it is known now: nothing until `openBootstrapCache` has read it. */
export function cachedBootstrap(): BootstrapCache | null {
  return cache
}

export function isBootstrapCacheOpen() {
  return isOpen
}

/**
 * Reads the record into memory, once a run: requests are signed without waiting for storage. Ends
 * when the patience with the key store does; a later answer is still taken.
 */
export function openBootstrapCache(): Promise<void> {
  reading ??= readStoredRecord()
  opening ??= withinPatience(reading)
    .catch(error => console.debug('[bootstrap] not read yet:', errorText(error)))
    .finally(() => {
      isOpen = true
    })
  return opening
}

/** The read that is still to tell what the record holds; null once the record is known. */
export function pendingBootstrapRead(): Promise<void> | null {
  return isRead || cache ? null : (reading ?? null)
}

/** False when the phone did not keep the record; it then serves until the application ends. */
export async function saveBootstrap(record: BootstrapCache): Promise<boolean> {
  if (!protectedStorage.outlivesPage) followWithSigningKey(record)
  cache = record
  try {
    await withinPatience(protectedStorage.set(CACHE_KEY, JSON.stringify(record)))
    return true
  } catch (error) {
    console.debug('[bootstrap] not stored:', errorText(error))
    return false
  }
}

function followWithSigningKey({ data, user_id }: BootstrapCache) {
  const { id, secret } = deviceOf(data)
  const owner = { device_id: id, user_id }
  const isKnown = secret === deviceOf(cache?.data).secret && user_id === cache?.user_id
  if (typeof secret !== 'string' || !secret) dropSigningKeyUnless(owner)
  else if (!isKnown) void keepSigningKey(secret, owner)
}

async function readStoredRecord() {
  const stored = parseRecord(await protectedStorage.get(CACHE_KEY).catch(() => null))
  // What a sign-in has saved meanwhile is newer.
  cache ??= stored
  isRead = true
  const plainText = deviceStorage.get(CACHE_KEY)
  if (plainText === null) return
  // Earlier installations kept the record, with its secret, where anybody could read it.
  const plain = parseRecord(plainText)
  const isSafe = cache || !plain || (await saveBootstrap(plain))
  if (isSafe) deviceStorage.remove(CACHE_KEY)
}

function parseRecord(text: string | null): BootstrapCache | null {
  const stored = parseJson(text)
  if (!isRecord(stored) || !isRecord(stored.data)) return null
  return {
    etag: typeof stored.etag === 'string' ? stored.etag : null,
    data: stored.data,
    fetched_at: Number(stored.fetched_at) || 0,
    user_id: Number(stored.user_id) || 0,
  }
}

/** A document's part about the device; empty when it names none. */
export function deviceOf(document: BootstrapDocument | null | undefined): Record<string, unknown> {
  return isRecord(document?.device) ? document.device : {}
}
