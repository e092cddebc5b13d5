import { trimmedText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'

/** A reference, a dot and a code. Only the server can tell whether it is genuine. */
export type PassToken = string
/** Two letters of the country and twelve symbols of `PASS_REF_ALPHABET`. */
export type PassReference = string

export type ManualEntryCheck =
  | { ok: true; token: PassToken | PassReference; ref: PassReference; warn: string }
  | { ok: false; msg: string }

const PASS_REF_LENGTH = 14
const PASS_CODE_LENGTH = 24
/** Without I, L, O, 0 and 1, which look alike in print. */
const PASS_REF_ALPHABET = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'
const PASS_SEPARATORS = /[\s\u200b\u2010-\u2015\u2212-]/g

const REFERENCE = new RegExp(`^[A-Z]{2}[${PASS_REF_ALPHABET}]{12}$`)
const BARE_TOKEN = /^[\w-]+\.[\da-f]{16,}$/i
const PASS_LINK = /\/self-screen\/(?:verify|pass)\/([\w.-]+)/

const stripped = (text: string) => text.replace(PASS_SEPARATORS, '')
const isLink = (text: string) => text.includes('/')
const refused = (msg: string): ManualEntryCheck => ({ ok: false, msg })

/** The token in a scanned, pasted or handed-over text. */
export function extractPassToken(value: unknown): PassToken | null {
  const text = trimmedText(value)
  const linked = PASS_LINK.exec(text)?.[1]
  if (linked) return linked
  return [text, lastPathSegment(text)].find(candidate => BARE_TOKEN.test(candidate)) ?? null
}

function lastPathSegment(text: string) {
  try {
    return new URL(text).pathname.split('/').filter(Boolean).at(-1) ?? ''
  } catch {
    return '' // It is no address.
  }
}

/** What stands before the first dot. */
export const referenceOf = (text: PassToken | PassReference) => text.replace(/\..*/, '')

export function normalizePassReference(text: string): PassReference | null {
  const reference = stripped(text).toUpperCase()
  return REFERENCE.test(reference) ? reference : null
}

export function lookAlikeWarning(text: string) {
  const found = /[OIL01]/.exec(text)?.[0]
  if (!found) return ''
  const character = { 0: t('zero (0)'), 1: t('one (1)') }[found] ?? found
  return tf('Passes never print {character} — look again at that character before verifying.', {
    character,
  })
}

/** Judges a typed link, a reference, or a reference with its code. */
export function checkManualEntry(typed: string): ManualEntryCheck {
  const text = typed.trim()
  if (!text) return refused('')
  if (isLink(text)) return checkLink(text)
  const dot = text.lastIndexOf('.')
  const reference = stripped(dot < 0 ? text : text.slice(0, dot)).toUpperCase()
  if (reference.length !== PASS_REF_LENGTH) {
    return refused(
      tf('Reference has {n} characters — a pass reference is 14 (two letters + 12).', {
        n: reference.length,
      }),
    )
  }
  if (dot < 0) return checkReference(reference)
  return checkToken(reference, stripped(text.slice(dot + 1)).toLowerCase())
}

function checkLink(link: string): ManualEntryCheck {
  const token = extractPassToken(link)
  if (token) return { ok: true, token, ref: referenceOf(token), warn: '' }
  return refused(t('That link is not a pass link — it should contain /self-screen/verify/…'))
}

function checkReference(ref: string): ManualEntryCheck {
  if (REFERENCE.test(ref)) return { ok: true, token: ref, ref, warn: '' }
  if (!/^[A-Z]{2}/.test(ref)) {
    return refused(t('A pass reference starts with two letters, like QV.'))
  }
  const character = /[^A-Z\d]/u.exec(ref)?.[0]
  if (!character) return refused(lookAlikeWarning(ref.slice(2)))
  return refused(
    tf('Reference may only contain letters and digits, not "{character}".', { character }),
  )
}

/** The code proves the pass, so a look-alike in its reference is only worth a warning. */
function checkToken(ref: string, code: string): ManualEntryCheck {
  if (!/^[A-Z]{2}[A-Z\d]{12}$/.test(ref)) {
    return refused(t('Reference may only contain letters and digits.'))
  }
  if (code.length !== PASS_CODE_LENGTH) {
    return refused(tf('Code has {n} characters — a pass code is exactly 24.', { n: code.length }))
  }
  if (/[^\da-f]/.test(code)) {
    return refused(t('Code may only contain 0–9 and a–f — check O vs 0 and I/l vs 1.'))
  }
  return { ok: true, token: `${ref}.${code}`, ref, warn: lookAlikeWarning(ref.slice(2)) }
}

/** The reference in capitals and the code in small letters, as a pass prints them. */
export function recaseManualInput(typed: string) {
  if (isLink(typed)) return typed
  const text = typed.replace(/\s/g, '')
  const dot = text.includes('.') ? text.lastIndexOf('.') : text.length
  return text.slice(0, dot).toUpperCase() + text.slice(dot).toLowerCase()
}

/** The pass that another screen hands over in the scanner's address; empty without one. */
export function passFromQuery({ token, ref }: Record<string, unknown>) {
  const isReference = typeof ref === 'string' && /^[\w-]{4,64}$/.test(ref)
  return extractPassToken(token) ?? (isReference ? (normalizePassReference(ref) ?? ref) : '')
}

/** The address of the form in which a traveller screens themselves for this post. */
export function selfScreenLink(base: string, poeCode: string | null | undefined) {
  const form = `${base.replace(/\/+$/, '').replace(/\/api$/, '')}/self-screen`
  return poeCode?.trim() ? `${form}?poe=${encodeURIComponent(poeCode)}` : form
}
