import { readonly, ref } from 'vue'
import { updateServerSkew } from '../time/clock'
import { isBootstrapCacheOpen, openBootstrapCache } from './bootstrapCache'
import { isServerUrl, isWrite, signRequest } from './signing'

declare global {
  var __poeFetchIntercepted: boolean | undefined
}

/** A request whose address holds one of these is background traffic: nobody waits for it. */
export const BACKGROUND_URL_PARTS = [
  '/sync',
  '/primary-screenings',
  '/secondary-screenings',
  '/outbox',
  '/geo/',
  '/reference/',
  '/heartbeat',
  '/up',
  'notification_id=',
  'per_page=1',
]

const foregroundRequests = ref(0)
/** How many requests are under way that somebody waits for. */
export const inFlightRequests = readonly(foregroundRequests)

let platformFetch: typeof fetch | null = null

/** Puts `deviceFetch` in place of the platform's fetch, once a run. */
export function installDeviceFetch() {
  if (globalThis.__poeFetchIntercepted) return
  globalThis.__poeFetchIntercepted = true
  platformFetch = globalThis.fetch
  globalThis.fetch = deviceFetch
  void openBootstrapCache()
}

/** Fetch as the whole application uses it: signs for the app server and learns its clock. */
export async function deviceFetch(
  input: RequestInfo | URL,
  init?: RequestInit | null,
): Promise<Response> {
  const options = init ?? {}
  const send = platformFetch ?? globalThis.fetch
  const request = input instanceof Request ? input : null
  const method = (options.method ?? request?.method ?? 'GET').toUpperCase()
  if (method === 'OPTIONS') return send(input, options)

  const url = request?.url ?? String(input)
  // Only the first write of a run waits: later ones leave at once, even as the page closes.
  if (!isBootstrapCacheOpen() && isWrite(method) && isServerUrl(url)) await openBootstrapCache()
  const headers = options.headers ?? request?.headers
  const signing = signRequest(url, method, { ...options, headers }, options.body ?? request)
  const signed = signing instanceof Promise ? await signing : signing

  const isForeground = !BACKGROUND_URL_PARTS.some(part => url.includes(part))
  if (isForeground) foregroundRequests.value += 1
  const askedAt = Date.now()
  try {
    const response = await send(input, signed)
    const date = response.headers.get('Date')
    if (date && globalThis.SERVER_URL && url.startsWith(globalThis.SERVER_URL)) {
      updateServerSkew(date, Date.now(), askedAt)
    }
    return response
  } finally {
    if (isForeground) foregroundRequests.value -= 1
  }
}
