import { shallowReactive } from 'vue'
import type { CaptureLang } from '../data/captureMessages'
import type { AnalysisResolution, EnhanceMode } from '../scanner/scannerTypes'
import type { DeviceCaptureProfile } from './deviceProfile'

export const ENHANCE_MODES: readonly EnhanceMode[] = ['auto', 'color', 'gray', 'bw', 'original']

export interface CaptureSettings {
  poeCode: string
  poeName: string
  countryA2: string
  lang: CaptureLang
  feverThresholdC: number
  direction: 'entry' | 'exit'
  readChipFace: boolean
  storeEvidencePhoto: boolean
  dedupeWindowHours: number
  autoLockMinutes: number
  nightMode: boolean
  /** "auto" leaves it to the device profile. */
  resolution: 'auto' | AnalysisResolution
  haptics: boolean
  sound: boolean
  /** Stills are cropped to the edges that the camera finds. */
  edgeDetection: boolean
  autoCapture: boolean
  showGrid: boolean
  /** A photo taken with the shutter is shown before it is read. */
  reviewCrop: boolean
  enhanceMode: EnhanceMode
  settingsVersion: number
  deviceProfile: DeviceCaptureProfile | null
}

export const CAPTURE_SETTINGS_DEFAULTS: Readonly<CaptureSettings> = {
  poeCode: '',
  poeName: '',
  countryA2: 'QV',
  lang: 'en',
  feverThresholdC: 38,
  direction: 'entry',
  readChipFace: true,
  storeEvidencePhoto: true,
  dedupeWindowHours: 12,
  autoLockMinutes: 5,
  nightMode: false,
  resolution: 'auto',
  haptics: true,
  sound: true,
  edgeDetection: true,
  autoCapture: true,
  showGrid: true,
  reviewCrop: true,
  enhanceMode: 'auto',
  settingsVersion: 2,
  deviceProfile: null,
}

/** A bus or a boat whose passengers are screened in one go. */
export interface Conveyance {
  id: string
  kind: string
  identifier: string | null
  originA2: string | null
  paxCount: number
}

interface CaptureApp {
  ready: boolean
  settings: Readonly<CaptureSettings>
  officer: { id: string } | null
  device: { deviceId: string } | null
  installId: string
  nfc: { supported: boolean; enabled: boolean }
  /** In "burst" photos are queued without being read. */
  mode: 'single' | 'burst'
  conveyance: Readonly<Conveyance> | null
  lastActivity: number
  clockTrusted: boolean
}

/** What holds for every scan. Its members are replaced, never changed in place. */
export const capApp = shallowReactive<CaptureApp>({
  ready: false,
  settings: CAPTURE_SETTINGS_DEFAULTS,
  officer: null,
  device: null,
  installId: '',
  nfc: { supported: false, enabled: false },
  mode: 'single',
  conveyance: null,
  lastActivity: Date.now(),
  clockTrusted: true,
})

/** Embedded, the engine hands its result to a form; standing alone, it keeps records of its own. */
export const capEmbedding = { embedded: false, settingsKey: '' }

export const captureDeviceId = () => capApp.device?.deviceId || capApp.installId || 'unknown'
