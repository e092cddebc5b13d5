/*
 * Starts the bundle updater once and offers its state and actions to the rest of the application.
 * On a phone it reads the application's version, loads the plugin and reads the bundles, then
 * follows the plugin's reports, schedules checks and tries to switch bundles at launch and every
 * 15 seconds. State lives in `ota`, which is stored, and `otaNow`, which is not; callers get both
 * as read-only refs.
 */
import { readonly, toRefs } from 'vue'
import { buildSettings } from '@/buildSettings'
import { errorText } from '@/records/logger/errorText'
import { runsOnPhone } from '@/shell/plugins/sandbox'
import { applyDownloadedBundle, autoApplyUpdate } from './applyUpdate'
import { checkNow } from './checkForUpdate'
import { findUpdate } from './downloadedBundle'
import {
  BUILTIN,
  nativeTooOld,
  ota,
  otaNow,
  readRunningBundle,
  remember,
  updateAvailable,
} from './otaState'
import { loadUpdater, type Updater } from './updaterPlugin'
import { followUpdater } from './updaterReports'
import { watchActivity } from './updateSafety'

const FIRST_CHECK_DELAY_MS = 5_000
/** A connection that has just come back is often not usable yet. */
const ONLINE_CHECK_DELAY_MS = 2_000
const IDLE_ROUND_MS = 15_000

/** The one shared state of the bundle updater, to read, and what can be asked of it. */
export function useOtaUpdater() {
  const { isDownloaded: downloaded, ...known } = toRefs(readonly(ota))
  return {
    ...known,
    ...toRefs(readonly(otaNow)),
    downloaded,
    updateAvailable,
    nativeTooOld,
    init,
    checkNow,
    applyDownloadedNow: () => applyDownloadedBundle(),
  }
}

/** To be called first of all: an update may go ahead when nobody has touched the screen since. */
export function startUpdater() {
  watchActivity()
  init().catch(error => console.debug('[ota] start failed:', errorText(error)))
}

let started: Promise<void> | undefined

/**
 * Later calls join the first run. A second run would register the listeners and the idle rounds
 * twice.
 */
export function init(): Promise<void> {
  started ??= followUpdates()
  return started
}

async function followUpdates() {
  otaNow.isNative = runsOnPhone('ota')
  if (!otaNow.isNative) return
  await readNativeVersion()
  const module = await loadUpdater()
  if (!module) return
  // Awaited before the reports are followed and a switch is tried, because the handlers compare
  // versions with `ota.currentBundle`.
  await readBundles(module.CapacitorUpdater)
  // The channel is asked over the network: nothing waits for it.
  void readIdentity(module.CapacitorUpdater)
  otaNow.pluginReady = true
  followUpdater(module.CapacitorUpdater)
  if (buildSettings.updateServer) scheduleChecks()
  setInterval(() => void autoApplyUpdate('idle'), IDLE_ROUND_MS)
  void autoApplyUpdate('launch')
}

async function readNativeVersion() {
  try {
    const { App } = await import('@capacitor/app')
    otaNow.nativeVersion = (await App.getInfo()).version
  } catch {
    // Unknown counts as new enough.
  }
}

async function readBundles(updater: Updater) {
  try {
    const { bundle } = await updater.current()
    if (bundle) remember({ currentBundle: readRunningBundle(bundle) })
  } catch (error) {
    console.debug('[ota] the running bundle is unknown:', errorText(error))
  }
  // The stored flag may be out of date, so the phone's bundles decide.
  const isDownloaded = (await findUpdate(updater)) !== null
  remember({ isDownloaded })
  if (isDownloaded || ota.lastResult !== 'downloaded') return
  // What was downloaded before this start is running now, or gone.
  const { version = BUILTIN } = ota.currentBundle ?? {}
  // With `downloaded` stored and nothing waiting, a running 1.0.40 gives `applied`, while the
  // builtin bundle gives null.
  remember({ lastResult: version === BUILTIN ? null : 'applied' })
}

async function readIdentity(updater: Updater) {
  // Each answer is kept on its own, so being offline loses only the channel, and the stored one
  // stays.
  const [device, plugin, channel] = await Promise.allSettled([
    updater.getDeviceId(),
    updater.getPluginVersion(),
    updater.getChannel(),
  ])
  if (device.status === 'fulfilled') remember({ deviceId: device.value.deviceId })
  if (plugin.status === 'fulfilled') remember({ pluginVersion: plugin.value.version })
  if (channel.status === 'fulfilled') remember({ channel: channel.value.channel ?? null })
}

function scheduleChecks() {
  // A return to the application may come in the middle of a download, which this leaves alone.
  const checkWhenFree = () => {
    if (!otaNow.isChecking && !otaNow.isDownloading) void checkNow()
  }
  setTimeout(() => {
    if (!otaNow.isChecking) void checkNow()
  }, FIRST_CHECK_DELAY_MS)

  listenToPhone(checkWhenFree).catch(error =>
    console.debug('[ota] updates are not checked on return:', errorText(error)),
  )
}

async function listenToPhone(check: () => void) {
  const { App } = await import('@capacitor/app')
  // Registered before the network plugin is loaded, so checks on return still work if that fails.
  await App.addListener('resume', check)
  const { Network } = await import('@capacitor/network')
  await Network.addListener('networkStatusChange', ({ connected }) => {
    if (connected) setTimeout(check, ONLINE_CHECK_DELAY_MS)
  })
}
