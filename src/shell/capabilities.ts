import { emitAppEvent } from '@/records/appEvents'
import { deviceStorage } from '@/records/keyValueStorage'
import { callListeners } from '@/records/logger/callListeners'
import { errorText } from '@/records/logger/errorText'

/** The switches of this phone, by the storage key that holds each. */
export const CAPABILITY_KEYS = Object.freeze({
  NETWORK: 'cap.network_plugin.enabled',
  KEEPAWAKE: 'cap.keepawake.enabled',
  VOICE: 'cap.voice.enabled',
  BARCODE: 'cap.barcode.enabled',
  LOCAL_NOTIFS: 'cap.local_notifications.enabled',
  PDF_SHARE: 'cap.pdf_share.enabled',
  APP_LOCK: 'cap.applock.enabled',
  APP_LOCK_MIN: 'cap.autolock.minutes',
  DIRECTORY: 'cap.directory.enabled',
  TOUR_SEEN: 'cap.tour.seen_version',
  HAPTICS: 'haptics.enabled',
  CASTREL_MASTER: 'cap.castrel.master.enabled',
  CASTREL_FROZEN: 'cap.castrel.downloads.frozen',
  MRZ: 'cap.mrz.enabled',
  NFC_PASSPORT: 'cap.nfc_passport.enabled',
  BCBP: 'cap.bcbp.enabled',
  DOC_SCANNER: 'cap.doc_scanner.enabled',
  UNIFIED_SCAN: 'cap.unified_scan.enabled',
  VOICE_WIZARD: 'cap.voice_wizard.enabled',
  BLE_THERMOMETER: 'cap.ble_thermometer.enabled',
  SHORTCUTS: 'cap.shortcuts.enabled',
  FACE_MATCH: 'cap.face_match.enabled',
  TRANSLATE: 'cap.translate.enabled',
  ENTITY_EXTRACTION: 'cap.entity_extraction.enabled',
  SMART_REPLY: 'cap.smart_reply.enabled',
} as const)

export type CapabilityKey = (typeof CAPABILITY_KEYS)[keyof typeof CAPABILITY_KEYS]
/** The two entries that hold a value (minutes, a version) in place of on or off. */
type ValueKey = typeof CAPABILITY_KEYS.APP_LOCK_MIN | typeof CAPABILITY_KEYS.TOUR_SEEN
export type SwitchKey = Exclude<CapabilityKey, ValueKey>
export type CapabilityValue = boolean | number | string

/** What a phone that never touched the settings behaves by. */
const CAPABILITY_DEFAULTS = new Map<string, CapabilityValue>(
  Object.entries({
    'cap.network_plugin.enabled': true,
    'cap.keepawake.enabled': true,
    'cap.voice.enabled': false,
    'cap.barcode.enabled': true,
    'cap.local_notifications.enabled': true,
    'cap.pdf_share.enabled': true,
    'cap.applock.enabled': false,
    'cap.autolock.minutes': 5,
    'cap.directory.enabled': true,
    'cap.tour.seen_version': '',
    'haptics.enabled': true,
    'cap.castrel.master.enabled': true,
    'cap.castrel.downloads.frozen': false,
    'cap.mrz.enabled': true,
    'cap.nfc_passport.enabled': false,
    'cap.bcbp.enabled': false,
    'cap.doc_scanner.enabled': false,
    'cap.unified_scan.enabled': false,
    'cap.voice_wizard.enabled': false,
    'cap.ble_thermometer.enabled': false,
    'cap.shortcuts.enabled': false,
    'cap.face_match.enabled': false,
    'cap.translate.enabled': false,
    'cap.entity_extraction.enabled': false,
    'cap.smart_reply.enabled': false,
  } satisfies Record<CapabilityKey, CapabilityValue>),
)

/** The features that count as on only while the master switch is on. */
export const CASTREL_KEYS = Object.freeze([
  CAPABILITY_KEYS.MRZ,
  CAPABILITY_KEYS.NFC_PASSPORT,
  CAPABILITY_KEYS.BCBP,
  CAPABILITY_KEYS.DOC_SCANNER,
  CAPABILITY_KEYS.UNIFIED_SCAN,
  CAPABILITY_KEYS.VOICE_WIZARD,
  CAPABILITY_KEYS.BLE_THERMOMETER,
  CAPABILITY_KEYS.SHORTCUTS,
  CAPABILITY_KEYS.FACE_MATCH,
  CAPABILITY_KEYS.TRANSLATE,
  CAPABILITY_KEYS.ENTITY_EXTRACTION,
  CAPABILITY_KEYS.SMART_REPLY,
] as const)

type Listener = (value: CapabilityValue) => void
const listeners = new Map<string, Set<Listener>>()

function holdsValue(key: string): key is ValueKey {
  return key === CAPABILITY_KEYS.APP_LOCK_MIN || key === CAPABILITY_KEYS.TOUR_SEEN
}

/** Whether a switch is on; of a value key, the text as stored. An unknown key counts as on. */
export function isEnabled(key: SwitchKey): boolean
export function isEnabled(key: string): CapabilityValue
export function isEnabled(key: string): CapabilityValue {
  const stored = deviceStorage.get(key)
  if (stored === null) return CAPABILITY_DEFAULTS.get(key) ?? true
  return holdsValue(key) ? stored : stored === '1' || stored === 'true'
}

/** Like `isEnabled`, but with minutes as a number and nothing for an unknown key. */
export function getValue(key: string): CapabilityValue | undefined {
  const stored = deviceStorage.get(key)
  if (stored === null) return CAPABILITY_DEFAULTS.get(key)
  if (!holdsValue(key)) return isEnabled(key)
  const number = Number(stored)
  return Number.isFinite(number) && String(number) === stored ? number : stored
}

/** Stores a switch or value, then tells its listeners and the application, stored or not. */
export function setEnabled(key: string, value: CapabilityValue) {
  const text = holdsValue(key) ? String(value) : value ? '1' : '0'
  if (!deviceStorage.set(key, text))
    console.debug('[capabilities] setEnabled failed:', `${key} was not stored`)
  announce(key, value)
}

function announce(key: string, value: CapabilityValue) {
  callListeners(listeners.get(key) ?? [], value, 'capabilities')
  try {
    emitAppEvent('capability-changed', { key, value })
  } catch (error) {
    console.debug('[capabilities] notify failed:', errorText(error))
  }
}

/** Calls the listener on every later change of the key; the result stops that. */
export function subscribe(key: string, listener: Listener): () => void {
  const subscribed = listeners.get(key) ?? new Set()
  listeners.set(key, subscribed.add(listener))
  return () => void subscribed.delete(listener)
}

export function snapshot(): Record<string, CapabilityValue | undefined> {
  return Object.fromEntries(Object.values(CAPABILITY_KEYS).map(key => [key, getValue(key)]))
}

/** Whether a feature behind the master switch is on, and the master switch with it. */
export function isCastrelFeatureOn(key: string): boolean {
  return isEnabled(CAPABILITY_KEYS.CASTREL_MASTER) && Boolean(isEnabled(key))
}

/** Switches voice input off once on phones that had it; people may switch it on again. */
function retireVoice() {
  const marker = 'cap.voice.retired_v1'
  if (deviceStorage.get(marker) !== null) return
  const switchedOff = [CAPABILITY_KEYS.VOICE, CAPABILITY_KEYS.VOICE_WIZARD].every(key =>
    deviceStorage.set(key, '0'),
  )
  if (switchedOff) deviceStorage.set(marker, '1')
}

retireVoice()
