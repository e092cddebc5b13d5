import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'

const TYPE_GLYPHS: [type: RegExp, glyph: string][] = [
  [/ALERT/i, 'alert'],
  [/REFERRAL|NOTIFICATION/i, 'thermometer'],
  [/CASE|SECONDARY/i, 'doc'],
  [/SCREEN|PRIMARY/i, 'person'],
]

/** The server may report kinds of events that are newer than this release: they get the dot. */
export function eventGlyph(type: string) {
  return TYPE_GLYPHS.find(([kind]) => kind.test(type))?.[1] ?? 'dot'
}

/** Only what needs attention gets a colour and a word. */
export function riskMark(riskLevel: string): { tone: Tone; word: string } | null {
  if (riskLevel === 'CRITICAL') return { tone: 'danger', word: t('Critical') }
  if (riskLevel === 'HIGH') return { tone: 'warning', word: t('High') }
  return null
}
