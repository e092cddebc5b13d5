/*
 * Loads, changes and keeps the capture settings, and answers what the camera should use by them.
 * The settings object is replaced whole at each change, because `capApp` is only shallowly
 * reactive. Embedded, a few settings go to device storage under the key of `capEmbedding`, which
 * has to be set before loading; standing alone, all of them go to the capture store.
 */
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { CaptureLang } from '../data/captureMessages'
import { DEVICE_CAPTURE_PROFILES } from '../data/devices'
import type { AnalysisResolution, StillOptions } from '../scanner/scannerTypes'
import {
  CAPTURE_SETTINGS_DEFAULTS,
  type CaptureSettings,
  capApp,
  capEmbedding,
  ENHANCE_MODES,
} from './captureApp'
import { isCaptureProfile, profileFactsOf } from './deviceProfile'

const EMBEDDED_OVERRIDES = { readChipFace: false, storeEvidencePhoto: false }
const TRANSLATED_LANGS: readonly CaptureLang[] = ['fr', 'pt', 'sw']
const DEFAULT_BURST_FRAMES = 3

/** Each stored setting that is of its type. */
function loadEmbeddedSettings(key: string): Partial<CaptureSettings> {
  const stored = parseJson(deviceStorage.get(key))
  if (!isRecord(stored)) return {}
  const { showGrid, autoCapture, deviceProfile } = stored
  const enhanceMode = ENHANCE_MODES.find(mode => mode === stored.enhanceMode)
  // Spreading `false` or `undefined` adds nothing, so a missing or mistyped setting leaves the
  // default in place. The flags are tested by type, since a stored `false` has to count.
  return {
    ...(typeof showGrid === 'boolean' && { showGrid }),
    ...(typeof autoCapture === 'boolean' && { autoCapture }),
    ...(enhanceMode && { enhanceMode }),
    ...(isCaptureProfile(deviceProfile) && { deviceProfile }),
  }
}

export function initEmbeddedCapture(countryA2: string) {
  // Later spreads win: stored choices replace defaults, but they can never undo the overrides, as
  // the loader does not return those two.
  capApp.settings = {
    ...CAPTURE_SETTINGS_DEFAULTS,
    ...EMBEDDED_OVERRIDES,
    countryA2,
    ...loadEmbeddedSettings(capEmbedding.settingsKey),
  }
  capApp.officer = capApp.conveyance = capApp.device = null
  capApp.installId = ''
  capApp.clockTrusted = capApp.ready = true
}

export function applyHostSettings(host: { poeName?: string; poeCode?: string; lang?: string }) {
  // All three values are set on each call: a host that sends only `lang` empties the name and the
  // code.
  const { poeName = '', poeCode = '' } = host
  const lang = TRANSLATED_LANGS.find(known => known === host.lang) ?? 'en'
  capApp.settings = { ...capApp.settings, poeName, poeCode, lang }
}

/** The change holds at once; the result settles when it is kept for the next launch. */
export async function saveCaptureSettings(patch: Partial<CaptureSettings>) {
  capApp.settings = { ...capApp.settings, ...patch }
  if (capEmbedding.embedded) {
    // Taken after the patch is merged, so changing one setting writes the others with their
    // current values. A change to any setting not named here lasts only until the next launch.
    const { showGrid, autoCapture, enhanceMode, deviceProfile } = capApp.settings
    const kept = { showGrid, autoCapture, enhanceMode, ...(deviceProfile && { deviceProfile }) }
    deviceStorage.set(capEmbedding.settingsKey, JSON.stringify(kept))
  } else {
    const { putMeta } = await import('../standalone/store/captureStore')
    await putMeta('settings', JSON.stringify(capApp.settings))
  }
}

export function storedProfile() {
  const { deviceProfile } = capApp.settings
  // Checked on each read, so a malformed profile counts as none and the callers below use their
  // fallbacks.
  return isCaptureProfile(deviceProfile) ? deviceProfile : null
}

export function analysisResolution(): AnalysisResolution {
  const { resolution } = capApp.settings
  // A resolution chosen outright goes before the profile's.
  if (resolution !== 'auto') return resolution
  return storedProfile()?.resolution ?? DEVICE_CAPTURE_PROFILES.trial
}

export const deviceProfileFacts = () => profileFactsOf(storedProfile())

export const burstFrames = () => storedProfile()?.burst ?? DEFAULT_BURST_FRAMES

export function captureOptions(burst: number): StillOptions {
  return { crop: capApp.settings.edgeDetection, enhance: capApp.settings.enhanceMode, burst }
}
