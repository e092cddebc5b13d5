import { PRIMARY_FIELD_LIMITS } from '@/records/fieldLimits'
import { calendarDate, looseText, upperCode } from '@/records/values'

/** A document number without its punctuation; null when it is too short to tell travellers apart. */
export function documentKey(value: unknown): string | null {
  const key = looseText(value)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
  return key.length >= 5 && key.length <= 40 ? key : null
}

/** The words of a name without accents and in one order, whichever name was written first. */
export function nameKey(value: unknown): string | null {
  const letters = looseText(value)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z]+/g, ' ')
  const key = letters.trim().toUpperCase().split(' ').sort().join(' ')
  return key.length >= 3 ? key : null
}

/**
 * Whether two names can be one traveller's: a passport has given names that a pass may leave out. A
 * single word is shared by too many.
 */
export function mayBeSameName(one: unknown, other: unknown): boolean {
  const [fewer = [], more = []] = [one, other]
    .map(name => nameKey(name)?.split(' ') ?? [])
    .sort((a, b) => a.length - b.length)
  const isTelling = fewer.length > 1 || more.length === 1
  return fewer.length > 0 && isTelling && fewer.every(word => more.includes(word))
}

export function birthDate(value: unknown): string | null {
  const date = calendarDate(value)
  return date >= '1900' ? date : null
}

export function sexLetter(value: unknown): 'M' | 'F' | 'X' {
  const code = upperCode(value)
  if (code === 'MALE') return 'M'
  return code === 'FEMALE' ? 'F' : 'X'
}

export function normalizeEmail(value: unknown): string | null {
  const email = looseText(value).trim().toLowerCase()
  if (email.length > PRIMARY_FIELD_LIMITS.email) return null
  return /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(email) ? email : null
}

export function phoneDigits(value: unknown): string | null {
  const digits = looseText(value).replace(/\D/g, '')
  return digits.length >= 7 && digits.length <= 15 ? digits : null
}
