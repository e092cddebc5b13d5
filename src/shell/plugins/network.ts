import { emitAppEvent } from '@/records/appEvents'
import { callListeners } from '@/records/logger/callListeners'
import { CAPABILITY_KEYS } from '../capabilities'
import { makePluginSandbox } from './sandbox'

export interface NetworkStatus {
  connected: boolean
  /** "wifi", "cellular", "none" …; "unknown" when nobody tells. */
  connectionType: string
}

const plugin = makePluginSandbox({
  name: 'network',
  importer: () => import('@capacitor/network'),
  settingsKey: CAPABILITY_KEYS.NETWORK,
  requiresNative: false,
})

const listeners = new Set<(status: NetworkStatus) => void>()
let lastStatus: NetworkStatus | null = null
let monitoring: AbortController | null = null

function browserStatus(): NetworkStatus {
  return { connected: navigator.onLine !== false, connectionType: 'unknown' }
}

function toStatus(reported: { connected: boolean; connectionType?: string }): NetworkStatus {
  return {
    connected: Boolean(reported.connected),
    connectionType: reported.connectionType || 'unknown',
  }
}

function announce(status: NetworkStatus) {
  lastStatus = status
  callListeners(listeners, status, 'network')
  emitAppEvent('network-changed', status)
}

/** Asks for the connection as it is now, without telling the listeners. */
export async function getStatus(): Promise<NetworkStatus> {
  const reported = await plugin.run(({ Network }) => Network.getStatus())
  return typeof reported?.connected === 'boolean' ? toStatus(reported) : browserStatus()
}

export function lastKnown(): NetworkStatus {
  return lastStatus ?? browserStatus()
}

/** Calls the listener now and on every change; the result stops that. */
export function subscribe(listener: (status: NetworkStatus) => void): () => void {
  listeners.add(listener)
  callListeners([listener], lastKnown(), 'network')
  return () => void listeners.delete(listener)
}

/** Follows the connection until `stop`, by the plugin or else by the browser's own events. */
export async function start() {
  if (monitoring) return
  monitoring = new AbortController()
  const { signal } = monitoring
  const followed = await followPlugin(signal)
  if (!followed && !signal.aborted) followBrowser(signal)
}

export function stop() {
  monitoring?.abort()
  monitoring = null
}

function followPlugin(signal: AbortSignal) {
  return plugin.run(
    async ({ Network }) => {
      const handle = await Network.addListener('networkStatusChange', status => {
        if (!signal.aborted) announce(toStatus(status))
      })
      // Without a first status, or after a stop in the meantime, the listener must not stay behind.
      let followed = false
      try {
        const status = await Network.getStatus()
        if (signal.aborted) return false
        followed = true
        signal.addEventListener('abort', () => void handle.remove())
        announce(toStatus(status))
        return true
      } finally {
        if (!followed) await handle.remove()
      }
    },
    { fallback: false },
  )
}

function followBrowser(signal: AbortSignal) {
  const online = () => announce({ connected: true, connectionType: 'unknown' })
  const offline = () => announce({ connected: false, connectionType: 'none' })
  window.addEventListener('online', online, { signal })
  window.addEventListener('offline', offline, { signal })
  announce(lastKnown())
}
