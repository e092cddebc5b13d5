import { t } from '@/shell/language/translate'
import { collapseSpaces } from './options'

/** A placeholder such as "— Country —" without its dashes. */
export function withoutEdgeDashes(text: string | null | undefined) {
  return (text ?? '').replace(/^[\s—–-]+|[\s—–-]+$/g, '')
}

/** A sheet is named by the first of the texts that says anything. */
export function sheetTitle(texts: Iterable<string | null | undefined>) {
  for (const text of texts) {
    const title = collapseSpaces(text)
    if (title) return title
  }
  return t('Select')
}
