import type { Lang } from './languages'

declare global {
  /** The host page's own translation of the rendered page; reloads it. */
  var __POE_TRANSLATE_TO__: ((lang: string) => void) | undefined
  /** The language that this translation shows; "en" when it does nothing. */
  var __POE_GET_CURRENT_LANG__: (() => string) | undefined
}

/** Hands the language to the host page's translation, once the application's own texts have it. */
export function translatePageTo(lang: Lang) {
  setTimeout(() => {
    try {
      globalThis.__POE_TRANSLATE_TO__?.(lang)
    } catch {
      // The application's own texts have changed already.
    }
  })
}

/** Whether the host page would go on showing another language over the application's texts. */
export function isPageTranslatedOtherwise(lang: Lang) {
  const shown = globalThis.__POE_GET_CURRENT_LANG__?.() ?? 'en'
  return shown !== 'en' && shown !== lang
}
