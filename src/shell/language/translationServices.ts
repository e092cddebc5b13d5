import { isRecord } from '@/records/guards'
import { parseJson } from '@/records/keyValueStorage'
import { withTimeout } from '@/records/server/withTimeout'
import type { TranslatedLang } from './languages'

declare global {
  /** Both may be supplied while the application runs; a key chooses the Google service. */
  var GOOGLE_TRANSLATE_API_KEY: string | undefined
  var LIBRETRANSLATE_URL: string | undefined
}

const GOOGLE_SERVICE = 'https://translation.googleapis.com'
const PUBLIC_LIBRETRANSLATE = 'https://libretranslate.com'

const TRANSLATE_TIMEOUT_MS = 12_000
const PROBE_TIMEOUT_MS = 5_000

/** The translations by position; a text that the service left out is undefined. */
type Answers = (string | undefined)[]

function libreTranslateBaseUrl() {
  return (globalThis.LIBRETRANSLATE_URL || PUBLIC_LIBRETRANSLATE).replace(/\/+$/, '')
}

/** Fails when the service cannot be reached, refuses or takes too long. */
export async function translateBatchOnline(texts: string[], lang: TranslatedLang) {
  const apiKey = globalThis.GOOGLE_TRANSLATE_API_KEY
  return apiKey ? translateWithGoogle(texts, lang, apiKey) : translateWithLibre(texts, lang)
}

async function translateWithGoogle(texts: string[], lang: TranslatedLang, apiKey: string) {
  const url = `${GOOGLE_SERVICE}/language/translate/v2?key=${encodeURIComponent(apiKey)}`
  const answer = await postTexts(url, texts, lang)
  const data = isRecord(answer) ? answer.data : undefined
  return readAnswers(texts, isRecord(data) ? data.translations : undefined)
}

async function translateWithLibre(texts: string[], lang: TranslatedLang) {
  const answer = await postTexts(`${libreTranslateBaseUrl()}/translate`, texts, lang)
  const translated = isRecord(answer) ? answer.translatedText : answer
  return readAnswers(texts, typeof translated === 'string' ? [translated] : translated)
}

/** The services list either plain texts or objects that hold one. */
function readAnswers(texts: string[], list: unknown): Answers {
  const answers: unknown[] = Array.isArray(list) ? list : []
  return texts.map((_, position) => {
    const answer = answers[position]
    const text = isRecord(answer) ? answer.translatedText : answer
    return typeof text === 'string' ? text : undefined
  })
}

function postTexts(url: string, texts: string[], lang: TranslatedLang) {
  return withTimeout(TRANSLATE_TIMEOUT_MS, async signal => {
    const response = await fetch(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ q: texts, source: 'en', target: lang, format: 'text' }),
      signal,
    })
    if (!response.ok) throw new Error(`Translation refused: ${response.status}`)
    return parseJson(await response.text())
  })
}

/** Whether the service in use answers at all; what it answers cannot be read from here. */
export async function probeTranslationService() {
  const root = globalThis.GOOGLE_TRANSLATE_API_KEY ? GOOGLE_SERVICE : libreTranslateBaseUrl()
  try {
    await withTimeout(PROBE_TIMEOUT_MS, signal =>
      fetch(`${root}/`, { method: 'HEAD', mode: 'no-cors', signal }),
    )
    return true
  } catch {
    return false
  }
}
