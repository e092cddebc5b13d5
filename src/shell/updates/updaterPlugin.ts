import { errorText } from '@/records/logger/errorText'

type UpdaterModule = typeof import('@capgo/capacitor-updater')
export type Updater = UpdaterModule['CapacitorUpdater']

let loading: Promise<UpdaterModule> | undefined

/**
 * The module that holds the updater, or null when it does not load; the next call tries again. The
 * updater itself takes any name for a method, `then` too, so a promise cannot hand it over.
 */
export async function loadUpdater(): Promise<UpdaterModule | null> {
  loading ??= import('@capgo/capacitor-updater')
  try {
    return await loading
  } catch (error) {
    loading = undefined
    console.warn('[ota] updater plugin did not load:', errorText(error))
    return null
  }
}

export async function requireUpdater(): Promise<UpdaterModule> {
  const module = await loadUpdater()
  if (!module) throw new Error('plugin_unavailable')
  return module
}
