import { isRecord } from '@/records/guards'

/** Keys whose texts are codes of our own, or say too little to tell a traveller by. */
const VERBATIM_KEYS = new Set([
  'ok',
  'reason',
  'hint',
  'variant',
  'strategy',
  'format',
  'source',
  'kind',
  'step',
  'card',
  'document_type',
  'document_code',
  'sex',
  'nationality',
  'nationality_iso3',
  'issuing_country',
  'regional_country',
  'status',
  'engine',
  'model',
  'quality',
  'stage',
  'docType',
  'session',
])
const VERBATIM_PARENTS = new Set(['field_status', 'checksums', 'verification'])
const RAW_TEXT_KEYS = new Set(['raw_text', 'raw', 'text'])

const MAX_TEXT = 120
const MAX_RAW_TEXT = 1500
const MAX_WARNING = 200
const MAX_DEPTH = 5
const MAX_ELEMENTS = 12
const MAX_MEMBERS = 40

function placeholderOf(character: string) {
  if (/\p{N}/u.test(character)) return '9'
  return /\p{Lu}/u.test(character) ? 'A' : 'a'
}

/** A text reduced to its shape: "Ab-12" gives "Aa-99". */
export function shapeMask(text: string, limit = 400): string {
  const shape = text.replace(/[\p{L}\p{N}]/gu, placeholderOf)
  return shape.length > limit ? `${shape.slice(0, limit)}…` : shape
}

/** A warning stays readable; what it quotes, and every word with a digit, does not. */
function maskWarning(warning: string) {
  return warning
    .replace(/"([^"]*)"/g, (_, quoted: string) => `"${shapeMask(quoted)}"`)
    .replace(/[^\s"]+/g, word => (/\p{N}/u.test(word) ? shapeMask(word) : word))
    .slice(0, MAX_WARNING)
}

function redactText(text: string, key: string, parent: string) {
  if (VERBATIM_PARENTS.has(parent) || VERBATIM_KEYS.has(key)) return text.slice(0, MAX_TEXT)
  if (key === 'warnings') return maskWarning(text)
  return shapeMask(text, RAW_TEXT_KEYS.has(key) ? MAX_RAW_TEXT : MAX_TEXT)
}

/** What may be logged of a scan's result. The logger itself does not look into it. */
export function redactScanValue(value: unknown, key = '', parent = '', depth = 0): unknown {
  if (typeof value === 'boolean' || typeof value === 'number') return value
  if (typeof value === 'string') return redactText(value, key, parent)
  if (!Array.isArray(value) && !isRecord(value)) return null
  if (depth >= MAX_DEPTH) return '[…]'
  if (Array.isArray(value)) {
    return value.slice(0, MAX_ELEMENTS).map(item => redactScanValue(item, key, parent, depth + 1))
  }
  const members = Object.entries(value)
    .slice(0, MAX_MEMBERS)
    .filter(([, member]) => typeof member !== 'function')
  return Object.fromEntries(
    members.map(([name, member]) => [name, redactScanValue(member, name, key, depth + 1)]),
  )
}
