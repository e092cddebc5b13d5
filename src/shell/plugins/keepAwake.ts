import { CAPABILITY_KEYS } from '../capabilities'
import { makePluginSandbox } from './sandbox'

const LONGEST_MS = 30 * 60_000

const sandbox = makePluginSandbox({
  name: 'keep-awake',
  importer: () => import('@capacitor-community/keep-awake'),
  settingsKey: CAPABILITY_KEYS.KEEPAWAKE,
})

let active = false
let releaseTimer: ReturnType<typeof setTimeout> | undefined
/** Calls follow one another, so that a release never overtakes the activation it belongs to. */
let lastCall: Promise<boolean> = Promise.resolve(true)

export const isActive = () => active
export const isAvailable = () => sandbox.isAvailable()

/** Keeps the screen on until `deactivate`, or for the given time at most. A second call adds none. */
export function activate(ms = LONGEST_MS): Promise<boolean> {
  lastCall = lastCall.then(async () => {
    if (active) return true
    active = await sandbox.run(
      async ({ KeepAwake }) => {
        await KeepAwake.keepAwake()
        return true
      },
      { fallback: false },
    )
    clearTimeout(releaseTimer)
    if (active) releaseTimer = setTimeout(deactivate, ms)
    return active
  })
  return lastCall
}

/** Lets the screen sleep again, also when the switch was turned off in the meantime. */
export function deactivate(): Promise<boolean> {
  lastCall = lastCall.then(async () => {
    if (!active) return true
    clearTimeout(releaseTimer)
    await sandbox.run(({ KeepAwake }) => KeepAwake.allowSleep(), { bypassGate: true })
    active = false
    return true
  })
  return lastCall
}
