/*
 * Gathers what the panel knows into one plain object and hands it out as JSON by the first way
 * that works. On a native device that is a file for the share sheet; elsewhere, or when sharing
 * throws, the clipboard; and last the console. The object is built before any of this, so the log
 * lines about the export itself are not in it.
 */
import { buildSettings } from '@/buildSettings'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { copyText } from '@/shell/plugins/copyText'
import { OTA_STATE_KEY } from '@/shell/updates/otaState'
import { updater } from '../updater'
import type { OtaPanel } from './otaPanel'

/**
 * The newest ones; the log itself keeps up to 500.
 */
const EXPORTED_LOG_ENTRIES = 100

/**
 * Kept as literal names, which is what lets them index the updater. A new field of the updater is
 * not exported until it is added here.
 */
const EXPORTED_STATE = [
  'isNative',
  'pluginReady',
  'currentBundle',
  'latestKnown',
  'downloadPct',
  'isChecking',
  'isDownloading',
  'isApplying',
  'lastResult',
  'lastError',
  'lastCheckAt',
  'updateAvailable',
  'downloaded',
  'pluginVersion',
  'channel',
  'deviceId',
] as const

type OtaDiagnosticsExport = ReturnType<typeof diagnosticsOf>

/**
 * Refs are unwrapped by hand, so that the JSON holds their values and not the refs themselves.
 */
function diagnosticsOf({ breaker, probe, permissions, suite, audit, log }: OtaPanel) {
  const { appId, updateServer } = buildSettings
  return {
    exportedAt: new Date().toISOString(),
    appId: `${appId} / ${appId}.training`,
    updateServer,
    ota: Object.fromEntries(EXPORTED_STATE.map(name => [name, updater[name]])),
    circuit: breaker.circuit,
    serverProbe: probe.result.value,
    permMatrix: permissions.rows.value,
    testSuite: suite.cases.value.map(({ id, name, status, detail, error, durationMs }) => ({
      id,
      name,
      status,
      detail,
      error,
      durationMs,
    })),
    fsAudit: audit.rows.value,
    eventLog: log.entries.value.slice(-EXPORTED_LOG_ENTRIES),
    localStorage: parseJson(deviceStorage.get(OTA_STATE_KEY)),
  }
}

async function shareFile(path: string, data: string) {
  // Loaded only when something is shared. An import that fails throws into the caller's `try` and
  // so leads to the clipboard.
  const { Filesystem, Directory, Encoding } = await import('@capacitor/filesystem')
  const { Share } = await import('@capacitor/share')
  const file = { path, directory: Directory.Cache }
  // The share sheet is given an address and not the text, so the file must be written before its
  // URI is handed over.
  await Filesystem.writeFile({ ...file, data, encoding: Encoding.UTF8 })
  const { uri } = await Filesystem.getUri(file)
  await Share.share({
    title: 'OTA Diagnostics',
    text: 'OTA test panel diagnostic report',
    url: uri,
    dialogTitle: t('Share diagnostics'),
  })
}

/** All that the panel knows, as JSON: to the share sheet, else the clipboard, else the console. */
export async function exportDiagnostics(panel: OtaPanel) {
  const { showFeedback } = panel
  const { logEvent } = panel.log
  const diagnostics: OtaDiagnosticsExport = diagnosticsOf(panel)
  const json = JSON.stringify(diagnostics, null, 2)
  // The first 19 characters end at the seconds, and colons, which some file systems refuse, become
  // hyphens: `07:08:09.123Z` ends up as `07-08-09`.
  const name = `ota-diagnostics-${diagnostics.exportedAt.slice(0, 19).replaceAll(':', '-')}.json`

  if (updater.isNative) {
    try {
      await shareFile(name, json)
      logEvent('ok', 'export', `Diagnostics shared via Share sheet: ${name}`)
      return showFeedback(tf('Diagnostics shared: {name}', { name }), 'success')
    } catch (error) {
      // No return here: after the warning the code goes on to the clipboard.
      logEvent(
        'warn',
        'export',
        `Share sheet failed (${errorText(error)}) — falling back to clipboard`,
      )
    }
  }
  if ((await copyText(json)).way) {
    logEvent('ok', 'export', `Diagnostics JSON (${json.length} chars) copied to clipboard`)
    return showFeedback(tf('{n} chars copied to clipboard', { n: json.length }), 'success')
  }
  logEvent('warn', 'export', 'Clipboard write failed — see console')
  console.info('[OtaDevPanel] diagnostics:', json)
  showFeedback(t('Clipboard failed — diagnostics printed to console'), 'danger')
}
