import { Capacitor } from '@capacitor/core'
import { isRecord } from '../guards'

/** The installed application, which can be older than the bundle that it runs. */
export interface NativeInfo {
  native_version: string
  native_build: string
}

let info: NativeInfo | null = null
let loading: Promise<void> | undefined

/** What is known of the installed application; nothing in a browser. */
export function nativeInfo(): NativeInfo | null {
  return info
}

export function loadNativeInfo(): Promise<void> {
  loading ??= readNativeInfo()
  return loading
}

async function readNativeInfo() {
  if (!Capacitor.isNativePlatform()) return
  try {
    const { App } = await import('@capacitor/app')
    const { version, build } = await App.getInfo()
    if (version || build) {
      info = { native_version: version.slice(0, 40), native_build: build.slice(0, 40) }
    }
  } catch {
    // Entries do without: the version of the bundle is in each of them.
  }
}

/** The extra data of an entry together with the native application. */
export function withNativeInfo(extra: unknown): unknown {
  if (!info) return extra
  if (extra === null || extra === undefined) return info
  return isRecord(extra) ? { ...extra, ...info } : extra
}
