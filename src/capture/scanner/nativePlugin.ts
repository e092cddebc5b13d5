import { Capacitor, registerPlugin } from '@capacitor/core'

/**
 * The phone's plugin of that name, or null. Registering alone tells nothing: it gives a stand-in
 * for any name, whose every call fails.
 */
export function nativePlugin<Plugin>(name: string): Plugin | null {
  const isThere = Capacitor.isNativePlatform() && Capacitor.isPluginAvailable(name)
  return isThere ? registerPlugin<Plugin>(name) : null
}
