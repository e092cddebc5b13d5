/** The display languages, in the order in which a user is offered them. */
export const SUPPORTED_LANGS = ['en', 'fr', 'pt'] as const

export type Lang = (typeof SUPPORTED_LANGS)[number]
/** Every text is written in English, so only the others need translations. */
export type TranslatedLang = Exclude<Lang, 'en'>

export const LANG_LABELS: Readonly<Record<Lang, string>> = { en: 'EN', fr: 'FR', pt: 'PT' }
/** @english */
export const LANG_NAMES: Readonly<Record<Lang, string>> = {
  en: 'English',
  fr: 'Français',
  pt: 'Português',
}

export function isLang(value: unknown): value is Lang {
  return SUPPORTED_LANGS.some(lang => lang === value)
}
