/*
 * Gets a recognition module onto the phone and tells whether one is there. The downloader name
 * decides the path: some modules count as present, some are refused, and the rest must map to a
 * native id before the plugin is called. An install on the phone attaches a progress listener,
 * then races the plugin's answer against a time limit, and clears up both afterwards. Outside the
 * phone an install is only simulated. Failures come back as a reason or as false, not as
 * exceptions.
 */
import { isRecord } from '@/records/guards'
import { callListeners } from '@/records/logger/callListeners'
import { errorText } from '@/records/logger/errorText'
import { percentOf } from '@/records/numbers'
import { runsOnPhone } from '@/shell/plugins/sandbox'
import { quietly } from '../engine/quietly'
import { nativePlugin } from '../scanner/nativePlugin'
import type { Listenable } from '../scanner/scannerTypes'

/**
 * `alreadyInstalled` is absent after a simulated install, which installs nothing.
 */
export type InstallResult = { ok: true; alreadyInstalled?: boolean } | { ok: false; reason: string }

export interface InstallProgress {
  bytesSoFar: number
  bytesTotal: number
  progressPct: number
}

interface InstallOptions {
  /** How the module is obtained. */
  downloader?: string
  onProgress?: (progress: InstallProgress) => void
}

/** Its answers are read before they are believed: `{ok, alreadyInstalled, reason}`, `{ok, available}`. */
interface ModuleInstallPlugin
  extends Listenable<{ progress: { moduleId: string; bytesSoFar: number; bytesTotal: number } }> {
  install(request: { moduleId: string }): Promise<unknown>
  isAvailable(request: { moduleId: string }): Promise<unknown>
}

type Report = (bytesSoFar: number, bytesTotal: number) => void

const TAG = 'mlkit-installer'
const INSTALL_TIMEOUT_MS = 300_000
/**
 * Six steps of 500 ms make a simulated install last about three seconds.
 */
const SIMULATED = { steps: 6, stepMs: 500, bytes: 1_000_000 }

/** These come with the application or with the phone. */
const PRESENT = new Set(['local-asset', 'play-services-builtin'])
const NOT_SHIPPED = new Set([
  'mlkit-text-recognition-latin',
  'mlkit-face-detection',
  'mlkit-translate',
  'mlkit-entity-extraction',
])
/** The name by which the phone's installer knows the module of a downloader. */
const NATIVE_MODULES = new Map([['test-fixture', '__test_install_fixture']])

const refuse = (reason: string): InstallResult => ({ ok: false, reason })
/**
 * The id is only checked for being a non-empty string; what is fetched follows from the
 * downloader.
 */
const isModuleId = (id: unknown) => typeof id === 'string' && id !== ''

/** Gets a recognition module onto the phone; a browser only goes through the motions. Never fails. */
export async function installModule(
  moduleId: unknown,
  { downloader = '', onProgress }: InstallOptions = {},
): Promise<InstallResult> {
  if (!isModuleId(moduleId)) return refuse('invalid-module-id')
  const report: Report = (bytesSoFar, bytesTotal) => {
    const progress = { bytesSoFar, bytesTotal, progressPct: percentOf(bytesSoFar, bytesTotal) }
    if (onProgress) callListeners([onProgress], progress, TAG)
  }
  try {
    // Comes before the downloader is looked at, so in a browser even an unknown downloader or one
    // that is not shipped succeeds.
    if (!runsOnPhone(TAG)) return await simulateInstall(report)
    if (PRESENT.has(downloader)) return { ok: true, alreadyInstalled: true }
    if (NOT_SHIPPED.has(downloader)) return refuse('module-not-bundled')
    const nativeId = NATIVE_MODULES.get(downloader)
    if (!nativeId) return refuse(`unknown-downloader:${downloader}`)
    // The `await` keeps a rejection inside this `try`; without it the caller would get the
    // exception instead of "install-error".
    return await installOnPhone(nativeId, report)
  } catch (error) {
    console.debug(`[${TAG}] installModule failed:`, errorText(error))
    return refuse('install-error')
  }
}

export async function isModuleAvailable(
  moduleId: unknown,
  { downloader = '' }: Pick<InstallOptions, 'downloader'> = {},
): Promise<boolean> {
  if (!isModuleId(moduleId)) return false
  if (PRESENT.has(downloader)) return true
  const nativeId = NATIVE_MODULES.get(downloader)
  try {
    // Without a native id or a plugin this is undefined, which is no record and so gives false.
    const answer = nativeId && (await getNativePlugin()?.isAvailable({ moduleId: nativeId }))
    return isRecord(answer) && Boolean(answer.ok && answer.available)
  } catch {
    return false // What the installer cannot vouch for is not there.
  }
}

async function simulateInstall(report: Report): Promise<InstallResult> {
  const { steps, stepMs, bytes } = SIMULATED
  for (let step = 1; step <= steps; step += 1) {
    await new Promise(resolve => setTimeout(resolve, stepMs))
    // The first report is 166,667 of 1,000,000 bytes, and the last is exactly the total.
    report(Math.round((bytes * step) / steps), bytes)
  }
  return { ok: true }
}

async function installOnPhone(moduleId: string, report: Report): Promise<InstallResult> {
  const plugin = getNativePlugin()
  if (!plugin) return refuse('native-plugin-not-registered')
  // Attached before the install starts, so that early progress is not lost.
  const listener = await followProgress(plugin, moduleId, report)
  let timer: ReturnType<typeof setTimeout> | undefined
  const timedOut = new Promise<InstallResult>(resolve => {
    timer = setTimeout(() => resolve(refuse('install-timeout')), INSTALL_TIMEOUT_MS)
  })
  try {
    // Losing the race does not cancel the native install; it may still finish after
    // "install-timeout" was returned. A rejection before the limit goes on to `installModule`,
    // which turns it into "install-error".
    return await Promise.race([plugin.install({ moduleId }).then(readAnswer), timedOut])
  } finally {
    // Runs on success, failure and timeout alike, so neither the timer nor the listener outlives
    // the call.
    clearTimeout(timer)
    if (listener) await quietly(listener.remove())
  }
}

async function followProgress(plugin: ModuleInstallPlugin, moduleId: string, report: Report) {
  try {
    return await plugin.addListener('progress', event => {
      // The plugin reports on all its modules through one event, so those of others are filtered
      // out. Missing byte counts become 0.
      if (event.moduleId === moduleId) report(event.bytesSoFar || 0, event.bytesTotal || 0)
    })
  } catch (error) {
    console.debug(`[${TAG}] progress listener attach failed:`, errorText(error))
    // Progress is a courtesy: the install goes on without a listener.
    return null
  }
}

function readAnswer(answer: unknown): InstallResult {
  if (!isRecord(answer)) return refuse('malformed-plugin-response')
  // Only a literal true counts as success; a truthy value such as 1 ends as a refusal.
  if (answer.ok === true) return { ok: true, alreadyInstalled: Boolean(answer.alreadyInstalled) }
  return refuse(String(answer.reason || 'install-failed'))
}

let registered: ModuleInstallPlugin | null = null

/** Null in a browser, and on a phone whose build has no installer. */
function getNativePlugin() {
  try {
    // Only a plugin that was found is kept. After null or an exception, the next call looks again.
    registered ??= nativePlugin<ModuleInstallPlugin>('ModuleInstall')
  } catch (error) {
    console.debug(`[${TAG}] getNativePlugin failed:`, errorText(error))
  }
  return registered
}
