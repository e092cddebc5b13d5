import { readonly, ref, watch } from 'vue'
import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { deviceStorage } from '@/records/keyValueStorage'
import { dictionaryEntry, isDictionaryLoaded, loadDictionary } from './dictionaries'
import { isLang, LANG_LABELS, LANG_NAMES, type Lang, SUPPORTED_LANGS } from './languages'
import { machineTranslate } from './translationQueue'

const DISPLAY_LANG_KEY = 'sc_display_lang'

const storedLang = deviceStorage.get(DISPLAY_LANG_KEY)
const displayLang = ref<Lang>(isLang(storedLang) ? storedLang : 'en')

/** Screen readers pronounce a page by the language that it names. */
function namePageLanguage(lang: Lang) {
  document.documentElement.lang = lang
}
watch(displayLang, namePageLanguage, { immediate: true, flush: 'sync' })

/** Every shown text reads it, so that it is looked up again when translations arrive. */
const arrivedBatches = ref(0)
onAppEvent('i18n:translation-ready', () => {
  arrivedBatches.value += 1
})

/** The display language of the whole application; `setLang` changes it. */
export const currentLang = readonly(displayLang)

/**
 * Settles when the texts of the stored display language are there: start-up waits for it, so that
 * nobody sees English first.
 */
export const displayLanguageReady = prepare(displayLang.value)

async function prepare(lang: Lang) {
  if (lang !== 'en') await loadDictionary(lang)
}

export function setLang(lang: string) {
  if (!isLang(lang) || lang === displayLang.value) return
  displayLang.value = lang
  deviceStorage.set(DISPLAY_LANG_KEY, lang)
  void prepare(lang)
  emitAppEvent('app:lang-changed', { lang })
}

/**
 * The text to show for an English text in the display language. Texts without a translation are
 * sent to an outside service, so never pass what was typed or read from a record.
 */
export function t(key: string | null | undefined, fallback?: string): string {
  if (key == null) return fallback ?? ''
  const lang = displayLang.value
  if (lang === 'en') return fallback ?? key
  if (!isDictionaryLoaded(lang)) return fallback || key
  const entry = dictionaryEntry(lang, key)
  if (entry !== undefined) return entry
  void arrivedBatches.value
  const translated = machineTranslate(key, lang)
  return translated === key ? fallback || key : translated
}

/** For words out of a record: translated where the dictionary has them, and never sent outside. */
export function tKnown(words: string): string {
  const lang = displayLang.value
  return lang === 'en' ? words : (dictionaryEntry(lang, words) ?? words)
}

type TextValues = Readonly<Record<string, string | number>>

/**
 * A whole sentence with `{placeholders}`. They are filled after the look-up, so no value ever
 * reaches the outside service.
 */
export function tf(text: string, values: TextValues): string {
  return t(text).replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  )
}

/** The sentence that suits a count, which stands in it as `{n}`. French counts none as one. */
export function tn(count: number, one: string, many: string, values?: TextValues): string {
  const isFrenchNone = count === 0 && displayLang.value === 'fr' && one.includes('{n}')
  return tf(count === 1 || isFrenchNone ? one : many, { n: count, ...values })
}

export function useI18n() {
  return { t, setLang, currentLang, SUPPORTED_LANGS, LANG_LABELS, LANG_NAMES }
}
