/** The text, cut to so many characters. */
export function capText(value: unknown, limit = 8000): string | null {
  if (value === null || value === undefined) return null
  const text = String(value)
  return text.length > limit ? text.slice(0, limit) + '…[truncated]' : text
}

/**
 * Takes secrets and travellers' data out of an address: keys, tokens, the code of a health pass,
 * searched names, and what one screen hands another of a traveller's health.
 */
export function cleanAddress(address: string): string {
  return address
    .replace(/([?&](?:key|token|search|q|celsius|symptoms)=)[^&#\s]*/gi, '$1[REDACTED]')
    .replace(/([\w-]\.)[0-9a-f]{16,}/gi, '$1[REDACTED]')
}

/** The lengths that an address may have also keep this search quick on long texts. */
const EMAIL = /[\w.-]{1,64}@[\w.-]{1,255}\.[a-z]{2,}/gi
const PERSONAL_FIELD =
  /("(?:full_name|traveler_full_name|name|phone_number)"\s*:\s*)"(?:[^"\\]|\\.)*"/gi

/** Takes travellers' data and secrets out of a text that may hold anything. */
export function redactText(text: string): string {
  return cleanAddress(text)
    .replace(/\b[A-Z]{1,3}\d{6,12}\b/g, '[DOC]')
    .replace(/\+\d{6,15}\b/g, '[PHONE]')
    .replace(EMAIL, '[EMAIL]')
    .replace(/\bbearer\s+[\w.-]+/gi, 'Bearer [REDACTED]')
    .replace(PERSONAL_FIELD, '$1"[REDACTED]"')
}

/** Cut first, so that the search for personal data never meets an endless text. */
export function capAndRedact(value: unknown, limit?: number): string | null {
  const text = capText(value, limit)
  return text === null ? null : redactText(text)
}

/** Any value as JSON text. What JSON lacks is named, and an object stands there only once. */
export function safeSerialise(value: unknown): string | undefined {
  const seen = new WeakSet<object>()
  return JSON.stringify(value, (_key, member: unknown) => {
    if (typeof member === 'bigint') return `${member}n`
    if (typeof member === 'function') return '[Function]'
    if (typeof member !== 'object' || member === null) return member
    if (seen.has(member)) return '[Circular]'
    seen.add(member)
    return member
  })
}
