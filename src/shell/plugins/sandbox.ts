import { Capacitor } from '@capacitor/core'
import { errorText } from '@/records/logger/errorText'
import { CAPABILITY_KEYS, isEnabled } from '../capabilities'

const BREAKER_THRESHOLD = 10
const BREAKER_COOLDOWN_MS = 600_000

interface SandboxOptions<Plugin> {
  name: string
  /** Loads the plugin's module; called once, at the first call that gets through. */
  importer: () => Promise<Plugin>
  /** The capability switch that must be on. */
  settingsKey?: string
  /** Whether calls are made on phones only. */
  requiresNative?: boolean
  /** Whether the master switch must be on and downloads not frozen. */
  castrel?: boolean
}

interface RunOptions {
  requireNative?: boolean
  /** Calls the plugin even while its switches are off. */
  bypassGate?: boolean
}

type Call<Plugin, Result> = (plugin: Plugin) => Result | Promise<Result>

/** The one way to an optional native plugin: whatever goes wrong, the caller gets its fallback. */
export type PluginSandbox<Plugin> = ReturnType<typeof makePluginSandbox<Plugin>>

export function makePluginSandbox<Plugin>({
  name,
  importer,
  settingsKey,
  requiresNative = true,
  castrel = false,
}: SandboxOptions<Plugin>) {
  const tag = `plugin:${name}`
  let loading: Promise<Plugin | null> | undefined
  let native: boolean | undefined
  let failuresInARow = 0
  let pausedUntilMs = 0

  function isGated() {
    const { CASTREL_MASTER, CASTREL_FROZEN } = CAPABILITY_KEYS
    if (castrel && (!isEnabled(CASTREL_MASTER) || isEnabled(CASTREL_FROZEN))) return true
    return settingsKey !== undefined && !isEnabled(settingsKey)
  }

  function isNativeSupported() {
    native ??= runsOnPhone(tag)
    return native
  }

  /** A failed load is remembered: the plugin is not there until the application starts again. */
  function load() {
    loading ??= importModule(importer, tag)
    return loading
  }

  function countFailure() {
    failuresInARow += 1
    if (failuresInARow < BREAKER_THRESHOLD) return
    failuresInARow = 0
    pausedUntilMs = Date.now() + BREAKER_COOLDOWN_MS
    console.debug(`[${tag}] circuit breaker tripped — cooldown 10m`)
  }

  const isPaused = () => Date.now() < pausedUntilMs

  function run<Result, Fallback>(
    call: Call<Plugin, Result>,
    options: RunOptions & { fallback: Fallback },
  ): Promise<Result | Fallback>
  function run<Result>(
    call: Call<Plugin, Result>,
    options?: RunOptions,
  ): Promise<Result | undefined>
  async function run<Result, Fallback>(
    call: Call<Plugin, Result>,
    options: RunOptions & { fallback?: Fallback } = {},
  ) {
    const { requireNative = requiresNative, bypassGate = false, fallback } = options
    if (!bypassGate && isGated()) return fallback
    if (isPaused()) return fallback
    if (requireNative && !isNativeSupported()) return fallback
    const plugin = await load()
    if (!plugin) return fallback
    try {
      const result = await call(plugin)
      failuresInARow = 0
      return result
    } catch (error) {
      countFailure()
      console.debug(`[${tag}] call failed:`, errorText(error))
      return fallback
    }
  }

  return {
    name,
    run,
    isNativeSupported,
    async isAvailable() {
      if (isGated() || (requiresNative && !isNativeSupported())) return false
      return (await load()) !== null
    },
    breakerState: () => ({ tripped: isPaused(), resumesAt: pausedUntilMs || null }),
  }
}

async function importModule<Plugin>(importer: () => Promise<Plugin>, tag: string) {
  try {
    const plugin = await importer()
    if (!plugin) throw new Error('empty module')
    return plugin
  } catch (error) {
    console.debug(`[${tag}] import failed:`, errorText(error))
    return null
  }
}

export function runsOnPhone(tag: string): boolean {
  try {
    return ['android', 'ios'].includes(Capacitor.getPlatform())
  } catch (error) {
    console.debug(`[${tag}] platform probe failed:`, errorText(error))
    return false
  }
}
