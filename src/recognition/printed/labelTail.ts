import { foldForMatching } from '../textMatching'
import { LABEL_PATTERNS } from './data/labelPatterns'

const ALL_LABELS = Object.values(LABEL_PATTERNS)
const LONGEST_TAIL = 40

export const holdsLabel = (folded: string) => ALL_LABELS.some(label => label.test(folded))

/** How long the label is that a folded text begins with. */
export const leadingLabelLength = (folded: string) =>
  Math.max(
    ...ALL_LABELS.map(label => {
      const match = label.exec(folded)
      return match?.index === 0 ? match[0].length : 0
    }),
  )

/** Where the first label in a folded text begins; -1 without one. */
export function firstLabelStart(folded: string): number {
  const starts = ALL_LABELS.map(label => folded.search(label)).filter(start => start >= 0)
  return starts.length > 0 ? Math.min(...starts) : -1
}

const OF = "(?:OF|D[EUOA]|DEL|DE LA|DE L'|D'|YA|WA)"
const HOLDERS = [
  'HOLDER|BEARER|OWNER|APPLICANT|DRIVER|VOTER|REFUGEE|TITULAIRE|PORTEUR|CONDUCTEUR|ELECTEUR',
  'REFUGIE|TITULAR|PORTADORA?|CONDUTOR|ELEITOR|MMILIKI|FAMILLE|FAMILIA|USAGE',
  "(?:L')?ENFANT|CHILD|MINOR|CRIANCA|MENOR|REGISTAN?D[OA]|MTOTO",
].join('|')
/** NAME OF HOLDER, NOME DO TITULAR, NOM DE FAMILLE, JINA KAMILI; but SURNAME DE SOUZA is a name. */
const QUALIFIER = new RegExp(`^(?:${OF} ?(?:THE )?(?:${HOLDERS})|IN FULL|KAMILI|MENGINE)(?![A-Z])`)
/** No name begins so. */
const CONTINUATION = /^(?:(?:OF|ET|AND|ON|E (?:APELIDO|NOME)S?|'S)(?![A-Z])|&)/

const withoutSeparators = (text: string) => text.replace(/^[\s:|;./-]+/, '')

/**
 * The value in what follows the first words of a label. What continues the label belongs to it: a
 * plural in brackets, "of holder", or the same in a second language behind a slash.
 */
export function valueBehind(tail: string): string {
  const text = tail.replace(/^\s*\([^)]*\)/, '').trimStart()
  const folded = foldForMatching(text).replaceAll('’', "'")
  if (/^[:|;.-]/.test(folded)) return withoutSeparators(text)

  const isTranslated = /^\/\s*[A-Z]{2}/.test(folded)
  const isContinued = isTranslated || CONTINUATION.test(folded)
  const colon = folded.indexOf(':')
  const beforeColon = folded.slice(0, Math.max(colon, 0))
  if (colon > 0 && colon <= LONGEST_TAIL && !/\d/.test(beforeColon)) {
    if (isContinued || !holdsLabel(beforeColon)) return withoutSeparators(text.slice(colon))
  }
  if (isTranslated) {
    const translation = withoutSeparators(text)
    const length = leadingLabelLength(foldForMatching(translation))
    return length > 0 ? valueBehind(translation.slice(length)) : ''
  }
  const [qualifier] = QUALIFIER.exec(folded) ?? []
  if (qualifier) return valueBehind(text.slice(qualifier.length))
  return isContinued ? '' : withoutSeparators(text)
}
