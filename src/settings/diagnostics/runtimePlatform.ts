/*
 * Names the platform that Capacitor reports, counts only Android and iOS as native, never throws.
 */
import { Capacitor } from '@capacitor/core'

export function runtimePlatform() {
  try {
    const platform = Capacitor.getPlatform() || 'unknown'
    return { platform, isNative: platform === 'android' || platform === 'ios' }
  } catch {
    return { platform: 'unknown', isNative: false } // The environment's probes say why.
  }
}
