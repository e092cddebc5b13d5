import { resultOf } from '../database/transactions'
import { isRecord } from '../guards'
import { deviceStorage, parseJson } from '../keyValueStorage'
import { errorText } from '../logger/errorText'
import { newClientUuid } from '../recordEnvelope'
import { withinPatience } from './protectedStorage'

// A browser has no key store for the device's secret. It can keep a key made of the secret, which
// signs but which no script can read: so writes are still signed after a reload and in other tabs.

const DB_NAME = 'poe_signing_key'
const STORE = 'keys'
const KEY_NAME = 'device'
/** A note in plain storage tells at once whether there is a key, whose, and whether it is new. */
const NOTE_KEY = 'poe.signingKey.v1'

export interface KeyOwner {
  device_id: unknown
  user_id: number
}

/** The id of the key that this page made last: it still knows that secret itself. */
let ownKeyId: string | null = null
let loaded: { id: unknown; key: Promise<CryptoKey | undefined> } | null = null

function readNote() {
  const note = parseJson(deviceStorage.get(NOTE_KEY))
  return isRecord(note) ? note : null
}

/** Takes the place of the kept key. Where that fails, the secret serves until the page is left. */
export async function keepSigningKey(secret: string, owner: KeyOwner): Promise<void> {
  const id = newClientUuid()
  ownKeyId = id
  deviceStorage.remove(NOTE_KEY)
  if (!crypto.subtle) return
  try {
    const bytes = new TextEncoder().encode(secret)
    const algorithm = { name: 'HMAC', hash: 'SHA-256' }
    const key = await crypto.subtle.importKey('raw', bytes, algorithm, false, ['sign'])
    if (ownKeyId !== id) return
    await askKeys(keys => keys.put(key, KEY_NAME))
    if (ownKeyId === id) deviceStorage.set(NOTE_KEY, JSON.stringify({ ...owner, id }))
  } catch (error) {
    console.debug('[signing] key not kept:', errorText(error))
  }
}

/** A key ends as its secret does: with another user or another device. */
export function dropSigningKeyUnless({ device_id, user_id }: KeyOwner) {
  ownKeyId = null
  const note = readNote()
  if (!note || (note.device_id === device_id && note.user_id === user_id)) return
  deviceStorage.remove(NOTE_KEY)
  // Without its note nothing uses the key, and the next one takes its place.
  askKeys(keys => keys.delete(KEY_NAME)).catch(() => {})
}

/** The key that an earlier page or another tab made for this device; null at once without one. */
export function keptSigningKey(deviceId: string): Promise<CryptoKey | undefined> | null {
  const note = readNote()
  if (note?.device_id !== deviceId || note.id === ownKeyId) return null
  if (!loaded || loaded.id !== note.id) {
    const key = askKeys<CryptoKey | undefined>(keys => keys.get(KEY_NAME))
    loaded = { id: note.id, key }
    key.catch(() => {
      loaded = null
    })
  }
  return withinPatience(loaded.key)
}

async function askKeys<T>(ask: (keys: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const opening = indexedDB.open(DB_NAME, 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE)
  const db = await resultOf(opening)
  try {
    return await resultOf(ask(db.transaction(STORE, 'readwrite').objectStore(STORE)))
  } finally {
    db.close()
  }
}
