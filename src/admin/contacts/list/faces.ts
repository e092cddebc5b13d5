import type { AuthSession } from '@/records/access/session'
import { t, tf } from '@/shell/language/translate'
import { dotted } from '@/shell/wording'

/** Two letters: of the first two words, or the first two of a single word. */
export function twoLetters(words: string[]) {
  const [first = [], second = []] = words.filter(Boolean).map(word => Array.from(word))
  return [first[0], second[0] ?? first[1]].join('').toUpperCase() || '?'
}

/** A gradient that a name keeps on every phone. */
export function avatarColour(name: string) {
  if (!name) return 'linear-gradient(135deg, var(--line-strong), var(--ink-soft))'
  let hash = 0
  for (let at = 0; at < name.length; at++) hash = (hash * 31 + name.charCodeAt(at)) & 0xffffff
  const hue = hash % 360
  return `linear-gradient(135deg, hsl(${hue} 60% 55%), hsl(${(hue + 40) % 360} 70% 40%))`
}

/** How far the user's authority reaches. */
export function authorityLine({ role_key, country_code, district_code, poe_code }: AuthSession) {
  if (role_key !== 'NATIONAL_ADMIN') return dotted(country_code, district_code, poe_code) || '—'
  return tf('{country} — full authority', { country: country_code || t('Country') })
}
