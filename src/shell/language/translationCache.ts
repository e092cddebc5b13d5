/*
 * Keeps machine translations in one in-memory table per language, read from device storage when
 * that language is first used. Look-ups and new translations change the table alone; a separate
 * save trims it and writes it back, so a caller that adds translations has to save afterwards.
 */
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { TranslatedLang } from './languages'

/** One machine translation; `ts` is when it was last shown, in milliseconds since the epoch. */
interface TranslationCacheEntry {
  v: 1
  t: string
  ts: number
  src: 'online'
}

export const TRANSLATION_CACHE_MAX = 5000
const KEPT_WHEN_STORAGE_IS_FULL = 2500

type Table = Map<string, TranslationCacheEntry>
const tables = new Map<TranslatedLang, Table>()

export function translationCacheKey(lang: TranslatedLang) {
  return `qw_poe_t_cache_${lang}`
}

function tableOf(lang: TranslatedLang): Table {
  const table = tables.get(lang) ?? readTable(lang)
  tables.set(lang, table)
  return table
}

/**
 * Stored entries without a text are dropped. An unreadable time becomes 0, which puts the entry
 * among the first to go in a trim.
 */
function readTable(lang: TranslatedLang): Table {
  const stored = parseJson(deviceStorage.get(translationCacheKey(lang)))
  const table: Table = new Map()
  for (const [text, entry] of Object.entries(isRecord(stored) ? stored : {})) {
    if (!isRecord(entry) || typeof entry.t !== 'string' || !entry.t) continue
    table.set(text, { v: 1, t: entry.t, ts: Number(entry.ts) || 0, src: 'online' })
  }
  return table
}

/** Looking a text up keeps it among those that survive a trim. */
export function cachedTranslation(lang: TranslatedLang, text: string) {
  const entry = tableOf(lang).get(text)
  if (entry) entry.ts = Date.now()
  return entry?.t
}

export function cacheTranslation(lang: TranslatedLang, text: string, translated: string) {
  tableOf(lang).set(text, { v: 1, t: translated, ts: Date.now(), src: 'online' })
}

/**
 * When the storage refuses the table, it is cut to the 2500 entries shown last and tried once
 * more. The cut holds in memory too, and a second refusal is not reported.
 */
export function saveTranslationCache(lang: TranslatedLang) {
  if (tableOf(lang).size > TRANSLATION_CACHE_MAX) keepNewest(lang, TRANSLATION_CACHE_MAX)
  if (storeTable(lang)) return
  keepNewest(lang, KEPT_WHEN_STORAGE_IS_FULL)
  storeTable(lang)
}

/**
 * Replaces the table, so a reference taken earlier from `tableOf` goes stale.
 */
function keepNewest(lang: TranslatedLang, count: number) {
  const newestFirst = [...tableOf(lang)].sort(([, a], [, b]) => b.ts - a.ts)
  tables.set(lang, new Map(newestFirst.slice(0, count)))
}

function storeTable(lang: TranslatedLang) {
  return deviceStorage.set(
    translationCacheKey(lang),
    JSON.stringify(Object.fromEntries(tableOf(lang))),
  )
}
