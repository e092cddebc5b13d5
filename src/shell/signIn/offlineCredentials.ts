import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { pbkdf2 as nativePbkdf2, sha256 as nativeSha256 } from '@noble/hashes/webcrypto.js'
import type { AuthSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { trimmedText } from '@/records/values'
import { serverScopeKey } from './serverScope'

const CREDENTIALS_KEY = 'POE_OFFLINE_CREDS'
const HASH_ITERATIONS = 600_000

/** The last person who signed in online on this device: only they can sign in without network. */
interface OfflineCredentialCache {
  hash: string
  /** Entries of older installations have neither of these: their hash is one plain SHA-256. */
  salt?: string
  iterations?: number
  serverKey: string
  authPayload: AuthSession
  cachedAt: string
}

export async function cacheOfflineCredentials(
  login: string,
  password: string,
  session: AuthSession,
) {
  try {
    const salt = randomBytes(16)
    const entry: OfflineCredentialCache = {
      hash: await slowHash(credentialText(login, password), salt, HASH_ITERATIONS),
      salt: bytesToHex(salt),
      iterations: HASH_ITERATIONS,
      serverKey: serverScopeKey(),
      authPayload: session,
      cachedAt: new Date().toISOString(),
    }
    if (!deviceStorage.set(CREDENTIALS_KEY, JSON.stringify(entry))) throw new Error('not stored')
    console.info('[POE AUTH] Offline credential cache updated', entry.serverKey)
  } catch (error) {
    console.warn('[POE AUTH] Failed to cache offline credentials:', error)
  }
}

/** The session saved with these credentials, or null when they are not the saved ones. */
export async function matchOfflineCredentials(
  login: string,
  password: string,
): Promise<AuthSession | null> {
  try {
    const entry = parseJson(deviceStorage.get(CREDENTIALS_KEY))
    if (!isCredentialCache(entry)) return null
    if (entry.serverKey !== serverScopeKey()) {
      deviceStorage.remove(CREDENTIALS_KEY)
      console.warn(
        '[POE AUTH] Offline cache discarded — server-scope mismatch',
        entry.serverKey ?? '(pre-scope)',
        serverScopeKey(),
      )
      return null
    }
    if (!(await isOf(entry, login, password))) return null
    console.info('[POE AUTH] Offline login matched cached credentials')
    console.info('[POE AUTH] Cached at:', entry.cachedAt, entry.serverKey)
    return entry.authPayload
  } catch (error) {
    console.warn('[POE AUTH] Offline login check failed:', error)
    return null
  }
}

/**
 * Forgets what the server itself has refused: the account was deactivated, or has another password.
 * The saved credentials may name its user in another way. Anybody else's stay.
 */
export async function forgetRefusedCredentials(login: string, password: string) {
  try {
    const entry = parseJson(deviceStorage.get(CREDENTIALS_KEY))
    if (!isCredentialCache(entry)) return
    const { username, email } = entry.authPayload
    const names = [username, email].map(loginText)
    const logins = names.includes(loginText(login)) ? names : [login]
    for (const name of logins) {
      if (await isOf(entry, name, password)) deviceStorage.remove(CREDENTIALS_KEY)
    }
  } catch (error) {
    console.warn('[POE AUTH] Failed to forget refused credentials:', error)
  }
}

function isCredentialCache(entry: unknown): entry is OfflineCredentialCache {
  return (
    isRecord(entry) &&
    Boolean(entry.hash) &&
    isRecord(entry.authPayload) &&
    Boolean(entry.authPayload.id)
  )
}

async function isOf(entry: OfflineCredentialCache, login: string, password: string) {
  return (await hashLike(entry, credentialText(login, password))) === entry.hash
}

/** Capitals and outer blanks of a login do not matter; every character of a password does. */
const credentialText = (login: string, password: string) => `${loginText(login)}:${password}`

const loginText = (login: unknown) => trimmedText(login).toLowerCase()

function hashLike({ salt, iterations }: OfflineCredentialCache, text: string) {
  return salt && iterations
    ? slowHash(text, hexToBytes(salt), iterations)
    : bytesToHex(sha256(utf8ToBytes(text)))
}

/** PBKDF2-HMAC-SHA-256. The platform's own is far faster, but needs a secure origin. */
async function slowHash(text: string, salt: Uint8Array, c: number) {
  if (crypto.subtle) return bytesToHex(await nativePbkdf2(nativeSha256, text, salt, { c }))
  const { pbkdf2Async } = await import('@noble/hashes/pbkdf2.js')
  return bytesToHex(await pbkdf2Async(sha256, text, salt, { c, dkLen: 32 }))
}
