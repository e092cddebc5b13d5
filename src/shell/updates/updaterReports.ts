/*
 * Turns the updater plugin's events into the shared update state. Lasting facts go through
 * `remember` and so into storage, while progress goes into `otaNow`. The handlers depend on the
 * order of events: a failure has to outlast the closing `noNeedUpdate` and `appReady`, and a
 * waiting bundle must not be forgotten when the running one reports ready.
 */
import type { BundleInfo, MajorAvailableEvent } from '@capgo/capacitor-updater'
import { errorText } from '@/records/logger/errorText'
import { ota, otaNow, readKnownBundle, readRunningBundle, remember } from './otaState'
import type { Updater } from './updaterPlugin'

/**
 * Follows what the updater does. It tells `appReady` for the running bundle on every return to the
 * application. Inside an earlier build of the application it also checks and downloads by itself,
 * and ends a failed download with `noNeedUpdate` before that.
 */
export function followUpdater(updater: Updater) {
  // Set by a failed download, so that the `noNeedUpdate` after it records only the time of the
  // check. That report or `appReady` clears it again.
  let hasJustFailed = false
  const registrations = [
    updater.addListener(
      'updateAvailable',
      safely(({ bundle }) => {
        const latestKnown = readKnownBundle(bundle)
        remember({ latestKnown, lastResult: 'available', lastError: null })
      }),
    ),
    updater.addListener(
      'noNeedUpdate',
      safely(() => {
        const lastCheckAt = new Date().toISOString()
        if (hasJustFailed) remember({ lastCheckAt })
        else remember({ lastResult: 'no_new', lastError: null, lastCheckAt })
        hasJustFailed = false
      }),
    ),
    updater.addListener(
      'download',
      safely(({ percent }) => {
        otaNow.isDownloading = true
        // 142 becomes 100, and what is not a number becomes 0.
        otaNow.downloadPct = Math.min(100, Math.max(0, Number(percent) || 0))
      }),
    ),
    updater.addListener(
      'downloadComplete',
      safely(({ bundle }) => {
        otaNow.isDownloading = false
        otaNow.downloadPct = 100
        const version = bundle?.version || ota.latestKnown?.version
        // Keeps the url and checksum of the last offer, as only the version is taken from this
        // report.
        const latestKnown = { ...ota.latestKnown, version }
        remember({ latestKnown, isDownloaded: true, lastResult: 'downloaded' })
      }),
    ),
    updater.addListener(
      'downloadFailed',
      safely(({ version }) => {
        otaNow.isDownloading = false
        otaNow.downloadPct = 0
        if (version && version === ota.currentBundle?.version)
          return console.debug('[ota] the running version was not downloaded again')
        hasJustFailed = true
        remember({ lastResult: 'failed', lastError: `Download failed for v${version || '?'}` })
      }),
    ),
    updater.addListener(
      'updateFailed',
      safely(({ bundle }) => {
        otaNow.isApplying = false
        const lastError = `Apply failed for v${bundle?.version || '?'}`
        remember({ isDownloaded: false, lastResult: 'failed', lastError })
      }),
    ),
    updater.addListener(
      'appReady',
      safely(({ bundle }) => {
        hasJustFailed = false
        if (!bundle?.version) return
        const isCheckOver = bundle.version === ota.currentBundle?.version
        // When 1.0.40 runs and reports ready again while 1.0.41 waits, going on would clear
        // `isDownloaded` and claim that something was applied.
        if (isCheckOver && (ota.isDownloaded || ota.lastResult === 'failed')) return
        const currentBundle = readRunningBundle({ ...bundle, status: 'success' })
        remember({ currentBundle, isDownloaded: false, lastResult: 'applied', lastError: null })
      }),
    ),
    updater.addListener('breakingAvailable', safely(needNewerApp)),
    updater.addListener('majorAvailable', safely(needNewerApp)),
  ]
  // Caught one by one, so a listener that cannot be registered does not take the others with it.
  for (const registration of registrations) {
    registration.catch(error => {
      console.debug('[ota] a report is not followed:', errorText(error))
    })
  }
}

/**
 * Replaces the known bundle as a whole, so no url or checksum of an earlier offer stays beside the
 * new version.
 */
function needNewerApp({ version, bundle }: MajorAvailableEvent & { bundle?: BundleInfo }) {
  remember({
    latestKnown: { version: bundle?.version || version, breaking: true },
    lastResult: 'breaking',
    lastError: 'A new version requires updating the native app from the store',
  })
}

/**
 * The handlers take their report apart inside the `try`, so even a missing report ends in a
 * warning and not in an error thrown into the plugin.
 */
function safely<Report>(handle: (report: Report) => void) {
  return (report: Report) => {
    try {
      handle(report)
    } catch (error) {
      console.warn('[ota] a report was not understood:', errorText(error))
    }
  }
}
