import { LABEL_PATTERNS, NUMBER_LABELS } from '../data/labelPatterns'
import { parsePrintedDate } from '../printedDate'
import { printedNumber } from '../printedNumber'

export type FieldKind =
  | 'name'
  | 'birth'
  | 'sex'
  | 'nationality'
  | 'number'
  | 'date'
  | 'ownNumber'
  | 'issue'
  | 'expiry'
  | 'other'

/** Numbers of the paper itself, beside which it may print those of people. */
const OWN_NUMBER = new RegExp(
  `(?<![A-Z])(?:${[
    'ENTRY|CERTIFICATE|PERMIT|LICEN[CS]E|PASS|VISA|FILE|CASE|(?<!NATIONAL )REGISTRATION',
    'ACTE?|CERTIFICAT|PERMIS|TITRE|DOSSIER|ASSENTO|REGISTO|CERTIDAO|TITULO|PROCESSO',
  ].join('|')})(?![A-Z])`,
)
/** An identity card prints one beside the number of its holder. */
const SERIAL_NUMBER = /^(?:SERIAL|CARD) (?:NO|NUMBER)/

const { surname, given, names, sex, dob, expiry, issue, nationality } = LABEL_PATTERNS

/** The first that fits a label; a number counts as the paper's own by further words. */
const KINDS: [FieldKind, RegExp[], RegExp?][] = [
  ['issue', [issue]],
  ['expiry', [expiry]],
  ['birth', [dob]],
  ['sex', [sex]],
  ['nationality', [nationality]],
  ['other', NUMBER_LABELS, SERIAL_NUMBER],
  ['ownNumber', NUMBER_LABELS, OWN_NUMBER],
  ['number', NUMBER_LABELS],
  ['name', [surname, given, names]],
]

const NUMBERING = /^\d{1,2}[A-D]?[.)]\s*/
/** So many digits are no date, even where the end of a number is in doubt. */
const MANY_DIGITS = /(?:\d\D{0,3}){9}/

/** What a folded text tells, or asks for. */
export function fieldKindOf(folded: string): FieldKind {
  const text = folded.replace(NUMBERING, '')
  const colon = text.indexOf(':')
  const label = colon < 0 ? text : text.slice(0, colon)
  // Without a colon only its beginning is a label: CERTIFICATE OF NATIONALITY tells none.
  const isIn = (form: RegExp) => (colon < 0 ? form.exec(label)?.index === 0 : form.test(label))
  const [kind] =
    KINDS.find(([, forms, words]) => forms.some(isIn) && (words?.test(label) ?? true)) ?? []
  if (kind) return kind
  if (printedNumber(text) || MANY_DIGITS.test(text)) return 'number'
  return parsePrintedDate(text) ? 'date' : 'other'
}
