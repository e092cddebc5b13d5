import { computed, reactive } from 'vue'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { compareVersions } from './versions'

export const OTA_STATE_KEY = 'qw_poe_ota_v1'
/** An older application on the phone lacks what current bundles call. */
const MIN_NATIVE_VERSION = '1.0.15'

/** The version of the bundle that came with the application itself. */
export const BUILTIN = 'builtin'

const RESULTS = [
  'available',
  'no_new',
  'downloaded',
  'applied',
  'failed',
  'blocked',
  'breaking',
  'unsupported',
] as const

export interface RunningBundle {
  version: string
  status: string
  /** When it was downloaded, as the updater tells it. */
  downloaded: string | null
}

export interface KnownBundle {
  version?: string
  url?: string
  checksum?: string
  /** It needs a newer application from the store. */
  breaking?: boolean
}

/** What is known of updates, kept from one start to the next. */
export interface OtaState {
  currentBundle: RunningBundle | null
  latestKnown: KnownBundle | null
  /** ISO text. */
  lastCheckAt: string | null
  lastResult: (typeof RESULTS)[number] | null
  lastError: string | null
  pluginVersion: string | null
  channel: string | null
  deviceId: string | null
  /** A bundle other than the running one waits on the phone. */
  isDownloaded: boolean
  /** The last bundle that the updater has fetched, checked and handed over. */
  handedOverId: string | null
}

export const ota: OtaState = reactive(readStored())

/** What the updater does at this moment. */
export const otaNow = reactive({
  isNative: false,
  pluginReady: false,
  /** 0 to 100. */
  downloadPct: 0,
  isChecking: false,
  isDownloading: false,
  isApplying: false,
  /** The version of the application itself, which carries the bundles. */
  nativeVersion: '',
})

export const updateAvailable = computed(() => {
  const latest = ota.latestKnown?.version
  return Boolean(latest && ota.currentBundle && latest !== ota.currentBundle.version)
})

export const nativeTooOld = computed(() => {
  const { isNative, nativeVersion } = otaNow
  return isNative && nativeVersion !== '' && compareVersions(nativeVersion, MIN_NATIVE_VERSION) < 0
})

/** Changes what is known of updates, now and for the next start. */
export function remember(change: Partial<OtaState>) {
  Object.assign(ota, change)
  deviceStorage.set(OTA_STATE_KEY, JSON.stringify(ota))
}

function readStored(): OtaState {
  const value = parseJson(deviceStorage.get(OTA_STATE_KEY))
  const kept = isRecord(value) ? value : {}
  return {
    currentBundle: readRunningBundle(kept.currentBundle),
    latestKnown: readKnownBundle(kept.latestKnown),
    lastCheckAt: textOrNull(kept.lastCheckAt),
    lastResult: RESULTS.find(result => result === kept.lastResult) ?? null,
    lastError: textOrNull(kept.lastError),
    pluginVersion: textOrNull(kept.pluginVersion),
    channel: textOrNull(kept.channel),
    deviceId: textOrNull(kept.deviceId),
    isDownloaded: kept.isDownloaded === true,
    handedOverId: textOrNull(kept.handedOverId),
  }
}

/** A bundle as the updater or the storage tells it, with what is missing filled in. */
export function readRunningBundle(value: unknown): RunningBundle | null {
  if (!isRecord(value)) return null
  return {
    version: textOrNull(value.version) ?? BUILTIN,
    status: textOrNull(value.status) ?? 'success',
    downloaded: textOrNull(value.downloaded),
  }
}

export function readKnownBundle(value: unknown): KnownBundle | null {
  if (!isRecord(value)) return null
  const { version, url, checksum, breaking } = value
  return {
    version: textOrNull(version) ?? undefined,
    url: textOrNull(url) ?? undefined,
    checksum: textOrNull(checksum) ?? undefined,
    breaking: breaking === true || undefined,
  }
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' && value ? value : null
}
