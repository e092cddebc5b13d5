import { trimmedText } from '@/records/values'

const MAX_TEXT_LENGTH = 2048
const TOKEN = '[A-Za-z0-9_-]+\\.[0-9A-Fa-f]{16,}'
const PASS_LINK = new RegExp(`/self-screen/(?:verify|pass)/(${TOKEN})(?=[/?#]|$)`)
const BARE_TOKEN = new RegExp(`^${TOKEN}$`)

/** The token of a traveller's self-screening pass in a link or on its own; empty without one. */
export function passTokenFromText(value: unknown): string {
  const text = trimmedText(value)
  if (text.length > MAX_TEXT_LENGTH) return ''
  return PASS_LINK.exec(text)?.[1] ?? BARE_TOKEN.exec(text)?.[0] ?? ''
}
