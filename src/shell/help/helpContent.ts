import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { withTimeout } from '@/records/server/withTimeout'
import capabilitiesHelp from './documents/capabilities-help.txt?raw'
import welcomeGuides from './documents/welcome-guides.txt?raw'
import { type HelpDocument, parseHelpMarkdown } from './helpMarkdown'

export const HELP_CACHE_TTL_MS = 6 * 60 * 60_000
const FETCH_TIMEOUT_MS = 4_000

/** What every phone has from the start, by the key that the server knows it by, too. */
const BUNDLED = new Map([
  ['capabilities-help', capabilitiesHelp],
  ['welcome-guides', welcomeGuides],
])

export interface LoadedHelpDocument extends HelpDocument {
  source: 'server' | 'cache' | 'bundled'
}

const cacheKey = (key: string) => `help.md.${key}`

/** The copy that came with the application, for the moment until `loadHelpContent` has answered. */
export function bundledHelpContent(key: string): HelpDocument {
  return parseHelpMarkdown(BUNDLED.get(key))
}

/** The newest copy within reach: the server's, the last one it sent, or the application's own. */
export async function loadHelpContent(key: string): Promise<LoadedHelpDocument> {
  const cached = readCache(key)
  const isFresh = Date.now() - cached.at < HELP_CACHE_TTL_MS
  const published = isFresh ? null : await fetchDocument(key)
  if (published) {
    deviceStorage.set(cacheKey(key), JSON.stringify({ text: published, at: Date.now() }))
    return { ...parseHelpMarkdown(published), source: 'server' }
  }
  if (cached.text) return { ...parseHelpMarkdown(cached.text), source: 'cache' }
  return { ...bundledHelpContent(key), source: 'bundled' }
}

function readCache(key: string) {
  const stored = parseJson(deviceStorage.get(cacheKey(key)))
  const { text, at } = isRecord(stored) ? stored : {}
  return { text: String(text ?? ''), at: Number(at) || 0 }
}

/** Null for whatever is no help document: an error, a sign-in page of the network, a time-out. */
async function fetchDocument(key: string): Promise<string | null> {
  if (!globalThis.SERVER_URL || navigator.onLine === false) return null
  try {
    return await withTimeout(FETCH_TIMEOUT_MS, async signal => {
      const response = await fetch(`${helpServerBase()}/api/help/${key}?ts=${Date.now()}`, {
        headers: { Accept: 'text/markdown, text/plain' },
        signal,
      })
      const text = response.ok ? await response.text() : ''
      return text.startsWith('---\n') && /^## /m.test(text) ? text : null
    })
  } catch {
    return null
  }
}

/** The help documents lie beside the interface that `SERVER_URL` names, not below it. */
export function helpServerBase(): string {
  return (globalThis.SERVER_URL ?? '').replace(/\/+$/, '').replace(/\/api$/, '')
}
