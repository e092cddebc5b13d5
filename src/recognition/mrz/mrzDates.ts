const pad = (value: number) => String(value).padStart(2, '0')

/** Two digits within a range; "00" for what cannot be read, null for what no calendar has. */
function datePart(text: string, highest: number): string | null {
  if (!/^[0-9]{2}$/.test(text)) return '00'
  return Number(text) <= highest ? text : null
}

/**
 * YYMMDD as YYYY-MM-DD. A birth date that would lie in the future belongs to the last century; an
 * expiry date always stays in this one.
 */
export function expandMrzDate(
  text: string,
  kind: 'dob' | 'expiry',
  now = new Date(),
): string | null {
  if (text.length !== 6 || !/^[0-9]{2}/.test(text)) return null
  const month = datePart(text.slice(2, 4), 12)
  const day = datePart(text.slice(4, 6), 31)
  if (month === null || day === null) return null

  const year = 2000 + Number(text.slice(0, 2))
  const today = `${now.getFullYear()}-${pad(now.getMonth() + 1)}-${pad(now.getDate())}`
  const isFuture = `${year}-${month}-${day}` > today
  return `${kind === 'dob' && isFuture ? year - 100 : year}-${month}-${day}`
}

/** Whole years on a day. A birthday without month or day counts as one in the middle of the year. */
export function ageInYears(isoDate: string | null | undefined, at = new Date()): number | null {
  const [year, month, day] = (isoDate ?? '').split('-').map(Number)
  if (!year) return null
  const birthday = new Date(at.getFullYear(), (month || 6) - 1, day || 15)
  const age = at.getFullYear() - year - (at < birthday ? 1 : 0)
  return age >= 0 && age <= 120 ? age : null
}
