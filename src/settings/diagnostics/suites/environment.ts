/*
 * Checks what the runtime itself offers, without loading any plugin wrapper: the Capacitor core,
 * the platform, two kinds of storage and the online flag. Each probe returns a verdict from its
 * `check`, and its `threw` text stands ready for a check that throws instead. There is no module
 * to hand to the checks, so `runProbes` gets `undefined` where a wrapper suite would pass one.
 */
import { Capacitor } from '@capacitor/core'
import { type Probe, runProbes } from '../probe'
import { runtimePlatform } from '../runtimePlatform'

const STORAGE_PROBE_KEY = '__diag_ls_probe__'

const runtimeCore: Probe = {
  id: 'runtime-core',
  name: 'Capacitor core is present',
  threw: 'Reading the Capacitor core threw.',
  // The optional chain turns a missing core into a failure with a hint, where a plain property
  // read would throw.
  check: ({ pass, fail }) =>
    typeof Capacitor?.getPlatform === 'function'
      ? pass(`Capacitor.getPlatform() gave "${Capacitor.getPlatform()}".`)
      : fail(
          'The Capacitor core is missing or malformed.',
          'Run "npx cap sync android" and rebuild.',
        ),
}

const platformDetection: Probe = {
  id: 'platform',
  name: 'Platform detection',
  threw: 'Threw.',
  check({ pass, warn }) {
    const { platform, isNative } = runtimePlatform()
    if (isNative) return pass(`Native platform: ${platform}`)
    // Reached only off native. Both outcomes left are warnings, since a browser is a valid place
    // to run.
    if (platform === 'unknown')
      return warn('Platform reported as "unknown".', 'On the web, this is normal.')
    return warn(
      `Non-native (${platform}) — native plugins will fall back or no-op.`,
      'Open the app on Android/iOS to test the native paths.',
    )
  },
}

/** Not through `deviceStorage`, which would hide the error. */
const keyValueStorage: Probe = {
  id: 'local-storage',
  name: 'localStorage keeps a value',
  threw: 'localStorage refused.',
  threwHint: 'Capability flags + auth session need this.',
  check({ pass, fail }) {
    // Written as text because localStorage returns strings: a number would never be strictly equal
    // to what is read back.
    const written = String(Date.now())
    localStorage.setItem(STORAGE_PROBE_KEY, written)
    const read = localStorage.getItem(STORAGE_PROBE_KEY)
    // Removed before the comparison, so a mismatch leaves no key behind either.
    localStorage.removeItem(STORAGE_PROBE_KEY)
    return read === written
      ? pass('Read-back matches.')
      : fail(`Read-back mismatch: wrote '${written}', got '${read}'.`)
  },
}

const deviceStore: Probe = {
  id: 'indexeddb',
  name: 'IndexedDB is present',
  threw: 'Probing IndexedDB threw.',
  check: ({ pass, fail }) =>
    typeof globalThis.indexedDB?.open === 'function'
      ? pass('indexedDB.open can be called.')
      : fail('indexedDB.open is missing.', 'Offline-first storage will not work.'),
}

const onlineFlag: Probe = {
  id: 'online-flag',
  name: 'The online flag is readable',
  threw: 'Reading navigator.onLine threw.',
  // Judges the type and not the value, so being offline (`false`) passes too.
  check: ({ pass, warn }) =>
    typeof navigator.onLine === 'boolean'
      ? pass(`navigator.onLine=${navigator.onLine}`)
      : warn(
          'navigator.onLine is neither true nor false; the wrapper falls back to the plugin.',
          'The flag of a web view can be wrong; the Network plugin decides.',
        ),
}

export const probeEnvironment = () =>
  runProbes([runtimeCore, platformDetection, keyValueStorage, deviceStore, onlineFlag], undefined)
