import { shallowReactive } from 'vue'
import type { TranslatedLang } from './languages'

/** Translations by their exact English text. */
type Dictionary = Readonly<Record<string, string>>

/** The dictionaries delivered with the product, fetched only by those who read the language. */
const SOURCES: Record<TranslatedLang, () => Promise<{ files: Record<string, Dictionary> }>> = {
  fr: () => import('./data/fr'),
  pt: () => import('./data/pt'),
}

const dictionaries = shallowReactive<Partial<Record<TranslatedLang, Dictionary>>>({})

/** Without its file a language counts as one with no entries: machine translation serves it. */
export async function loadDictionary(lang: TranslatedLang) {
  if (dictionaries[lang]) return
  dictionaries[lang] = await SOURCES[lang]().then(
    ({ files }) => Object.assign({}, ...Object.values(files)),
    () => ({}),
  )
}

/** False for the moment between choosing a language and having its dictionary. */
export function isDictionaryLoaded(lang: TranslatedLang) {
  return dictionaries[lang] !== undefined
}

export function dictionaryEntry(lang: TranslatedLang, text: string) {
  const dictionary = dictionaries[lang]
  return dictionary && Object.hasOwn(dictionary, text) ? dictionary[text] : undefined
}
