import { buildSettings } from '@/buildSettings'
import { PRIMARY_FIELD_LIMITS } from '@/records/fieldLimits'
import { normalizeEmail, phoneDigits } from '../knownTravellers/identityValues'
import { EMAIL_DOMAIN_FIXES } from './emailDomainFixes'

const MAX_PHONE_DIGITS = 15

/** An e-mail address as the form keeps it, complete or not. */
export function tidyEmail(text: string): string {
  return text.replace(/\s+/g, '').toLowerCase().slice(0, PRIMARY_FIELD_LIMITS.email)
}

export function emailProblem(text: string): string {
  const email = tidyEmail(text)
  return !email || normalizeEmail(email)
    ? ''
    : 'This email is not complete — it needs a name, @ and a domain'
}

/** The address with its misspelt domain put right; empty when there is nothing to suggest. */
export function suggestEmailFix(text: string): string {
  const email = tidyEmail(text)
  const at = email.lastIndexOf('@')
  const domain = EMAIL_DOMAIN_FIXES.get(email.slice(at + 1))
  return at > 0 && domain ? `${email.slice(0, at)}@${domain}` : ''
}

/** The number in its international form where its country can be told, else its digits alone. */
export function normalizePhone(text: string, callingCode = buildSettings.homeCallingCode): string {
  const digits = text.replace(/\D/g, '')
  const international = (number: string) => number && `+${number.slice(0, MAX_PHONE_DIGITS)}`
  if (text.trim().startsWith('+')) return international(digits)
  if (digits.startsWith('00')) return international(digits.slice(2))
  if (/^0\d{9}$/.test(digits)) return `+${callingCode}${digits.slice(1)}`
  if (/^[79]\d{8}$/.test(digits)) return `+${callingCode}${digits}`
  const isHomeNumber = digits.startsWith(callingCode) && digits.length === callingCode.length + 9
  return isHomeNumber ? `+${digits}` : digits.slice(0, MAX_PHONE_DIGITS)
}

export function phoneProblem(text: string): string {
  return !text.trim() || phoneDigits(text) ? '' : 'This phone number is too short'
}

/** How the number will be understood: the phone cannot know whose it is. */
export function phoneHint(text: string, callingCode = buildSettings.homeCallingCode): string {
  const phone = phoneDigits(text) ? normalizePhone(text, callingCode) : ''
  if (phone.startsWith(`+${callingCode}`)) {
    return 'Saved as a number in Kavelia. A foreign one begins with + and its country code.'
  }
  return !phone || phone.startsWith('+') ? '' : 'Begin with + and the country code.'
}
