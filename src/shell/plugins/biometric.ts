import { readSession } from '@/records/access/session'
import { deviceStorage, type KeyValueStorage } from '@/records/keyValueStorage'
import type { UserId } from '@/records/kinds/codes'
import { CAPABILITY_KEYS } from '@/shell/capabilities'
import { t } from '@/shell/language/translate'
import { makePluginSandbox } from './sandbox'

const PIN_HASH_KEY = 'app.lock.pin_hash'
const PIN_SALT_KEY = 'app.lock.pin_salt'
const PIN_USER_KEY = 'app.lock.pin_user'
const BIOMETRIC_KEY = 'app.lock.bio_ok'

const MIN_PIN_DIGITS = 4
const MAX_PIN_DIGITS = 10

interface StoredPin {
  salt: string | null
  hash: string | null
  /** Whose it is; null where the version that stored it noted nobody. */
  user: string | null
}

/** Where a PIN is kept: on the device, but for one that only tries the hashing out. */
export type PinStore = Omit<KeyValueStorage, 'keys'>

const readPin = (store: PinStore = deviceStorage): StoredPin => ({
  salt: store.get(PIN_SALT_KEY),
  hash: store.get(PIN_HASH_KEY),
  user: store.get(PIN_USER_KEY),
})

export function hasPin(): boolean {
  const { salt, hash } = readPin()
  return Boolean(salt && hash)
}

/** Takes the digits of a text as the new PIN. False when they are too few or could not be kept. */
export async function enrollPin(pin: string, store: PinStore = deviceStorage): Promise<boolean> {
  const digits = digitsOf(pin).slice(0, MAX_PIN_DIGITS)
  if (digits.length < MIN_PIN_DIGITS) return false
  const earlier = readPin(store)
  const salt = randomSalt()
  const hash = await hashText(`${salt}:${digits}`)
  const user = readSession()?.id.toString() ?? null
  storePin({ salt, hash, user }, store)
  const kept = readPin(store)
  if (kept.salt === salt && kept.hash === hash && kept.user === user) return true
  storePin(earlier, store) // Half a PIN would open for nobody.
  return false
}

export async function verifyPin(pin: string, store: PinStore = deviceStorage): Promise<boolean> {
  const { salt, hash } = readPin(store)
  return Boolean(salt && hash) && (await hashText(`${salt}:${digitsOf(pin)}`)) === hash
}

export function clearPin() {
  storePin({ salt: null, hash: null, user: null }, deviceStorage)
  setBiometricEnabled(false)
}

/** A PIN of which nobody knows whose it is belongs to the user who is there. */
export function claimPin(userId: UserId) {
  if (hasPin() && readPin().user === null) keep(PIN_USER_KEY, String(userId), deviceStorage)
}

/** The last officer's PIN does not open the next one's session. True when there was one. */
export function endPinOfOther(userId: UserId): boolean {
  claimPin(userId)
  const { user } = readPin()
  if (user === null || user === String(userId)) return false
  clearPin()
  return true
}

export function setBiometricEnabled(on: boolean) {
  keep(BIOMETRIC_KEY, on ? '1' : null, deviceStorage)
}

export function isBiometricEnabled(): boolean {
  return deviceStorage.get(BIOMETRIC_KEY) === '1'
}

const sandbox = makePluginSandbox({
  name: 'biometric',
  importer: () => import('@aparajita/capacitor-biometric-auth'),
  settingsKey: CAPABILITY_KEYS.APP_LOCK,
})

export const isAvailable = () => sandbox.isAvailable()

export function biometricAvailable(): Promise<{ available: boolean; type: string }> {
  return sandbox.run(
    async ({ BiometricAuth, BiometryType }) => {
      const { isAvailable, biometryType } = await BiometricAuth.checkBiometry()
      return { available: isAvailable, type: BiometryType[biometryType] ?? 'UNKNOWN' }
    },
    { fallback: { available: false, type: 'NONE' } },
  )
}

/** Asks for a finger or a face; the device's own passcode does not count. */
export function verifyBiometric({
  reason = t('Unlock ZUR Eveduzode'),
  title = t('Unlock'),
  subtitle = '',
} = {}): Promise<boolean> {
  return sandbox.run(
    async ({ BiometricAuth }) => {
      await BiometricAuth.authenticate({
        reason,
        androidTitle: title,
        androidSubtitle: subtitle,
        cancelTitle: t('Use PIN'),
        allowDeviceCredential: false,
      })
      return true
    },
    { fallback: false, bypassGate: true },
  )
}

function storePin({ salt, hash, user }: StoredPin, store: PinStore) {
  keep(PIN_SALT_KEY, salt, store)
  keep(PIN_HASH_KEY, hash, store)
  keep(PIN_USER_KEY, user, store)
}

function keep(key: string, value: string | null, store: PinStore) {
  if (value === null) store.remove(key)
  else store.set(key, value)
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

function randomSalt(): string {
  if (!globalThis.crypto?.getRandomValues) {
    return `${Date.now()}${Math.random().toString(16).slice(2)}`
  }
  return toHex(crypto.getRandomValues(new Uint8Array(16)))
}

/**
 * SHA-256, or a plain rolling hash where the web view has none. A PIN is always checked on the
 * phone that stored it, so both go on opening it.
 */
async function hashText(text: string): Promise<string> {
  if (globalThis.crypto?.subtle) {
    return toHex(
      new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))),
    )
  }
  let hash = 0
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  }
  return String(hash)
}

const toHex = (bytes: Uint8Array) =>
  Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
