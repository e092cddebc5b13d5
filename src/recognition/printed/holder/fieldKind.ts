import { LABEL_PATTERNS } from '../data/labelPatterns'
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
const { idNo, passportNo, ownNo } = LABEL_PATTERNS
const isNumberLabel = (label: string) => [idNo, passportNo, ownNo].some(form => form.test(label))

/** By the label, where there is one: the first that fits. */
const LABELLED: [FieldKind, (label: string) => boolean][] = [
  ['issue', label => issue.test(label)],
  ['expiry', label => expiry.test(label)],
  ['birth', label => dob.test(label)],
  ['sex', label => sex.test(label)],
  ['nationality', label => nationality.test(label)],
  ['other', label => SERIAL_NUMBER.test(label)],
  ['ownNumber', label => OWN_NUMBER.test(label) && isNumberLabel(label)],
  ['number', isNumberLabel],
  ['name', label => [surname, given, names].some(form => form.test(label))],
]

/** What a folded text tells, or asks for. */
export function fieldKindOf(folded: string): FieldKind {
  const colon = folded.indexOf(':')
  const label = colon < 0 ? folded : folded.slice(0, colon)
  const [kind] = LABELLED.find(([, isKind]) => isKind(label)) ?? []
  if (kind) return kind
  if (printedNumber(folded)) return 'number'
  return parsePrintedDate(folded) ? 'date' : 'other'
}
