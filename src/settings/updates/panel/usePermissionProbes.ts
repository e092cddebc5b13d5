// The probes' texts go into the exported diagnostics. @englishFile
import { Capacitor } from '@capacitor/core'
import { ref } from 'vue'
import { updater } from '../updater'

export interface OtaPermissionProbe {
  label: string
  /** Null until it has been probed. */
  ok: boolean | null
  note: string
}

const STORAGE_PROBE_KEY = 'odp_perm_test'

async function isConnected() {
  try {
    const { Network } = await import('@capacitor/network')
    return (await Network.getStatus()).connected
  } catch {
    return navigator.onLine
  }
}

function isStorageWritable() {
  localStorage.setItem(STORAGE_PROBE_KEY, '1')
  localStorage.removeItem(STORAGE_PROBE_KEY)
  return true
}

/** A plugin is never handed on by a promise: it takes `then` for one of its methods. */
const PROBES: [label: string, note: string, probe: () => boolean | Promise<boolean>][] = [
  ['Native platform', 'Required for all OTA operations', () => Capacitor.isNativePlatform()],
  ['Network (online)', 'Required for server poll and download', isConnected],
  [
    'Updater plugin loaded',
    'Plugin must be installed in the APK',
    async () => Boolean((await import('@capgo/capacitor-updater')).CapacitorUpdater),
  ],
  ['Plugin initialised', 'init() must complete before check/apply', () => updater.pluginReady],
  [
    'Filesystem plugin available',
    'Required for file-system audit',
    async () => Boolean((await import('@capacitor/filesystem')).Filesystem),
  ],
  [
    'Network plugin available',
    'Required for connectivity check',
    async () => Boolean((await import('@capacitor/network')).Network),
  ],
  [
    'Share plugin available',
    'Required for diagnostics export share sheet',
    async () => Boolean((await import('@capacitor/share')).Share),
  ],
  ['Local storage writable', 'Required for OTA state persistence', isStorageWritable],
  [
    'Clipboard available',
    'Required for copy-to-clipboard actions',
    () => Boolean(navigator.clipboard?.writeText),
  ],
]

/** What the phone must allow for updates to work. A probe that throws has found that it does not. */
export function usePermissionProbes() {
  const rows = ref<OtaPermissionProbe[]>(PROBES.map(([label, note]) => ({ label, ok: null, note })))

  function runPermissionProbes() {
    PROBES.forEach(async ([label, note, probe], index) => {
      const ok = await Promise.resolve()
        .then(probe)
        .catch(() => false)
      rows.value[index] = { label, ok, note }
    })
  }

  return { rows, runPermissionProbes }
}
