import { t } from '@/shell/language/translate'
import type { IconName } from '@/shell/widgets/icons'

const TYPE_ICONS: [type: RegExp, icon: IconName][] = [
  [/ALERT/i, 'bell'],
  [/REFERRAL|NOTIFICATION/i, 'thermometer'],
  [/CASE|SECONDARY/i, 'clipboard'],
  [/SCREEN|PRIMARY/i, 'person'],
]

/** The server may report kinds of events that are newer than this release. */
export function eventIcon(type: string): IconName {
  return TYPE_ICONS.find(([kind]) => kind.test(type))?.[1] ?? 'info'
}

/** Only what needs attention gets a colour and a word. */
export function riskMark(riskLevel: string) {
  if (riskLevel === 'CRITICAL') return { tone: 'danger', word: t('Critical') }
  if (riskLevel === 'HIGH') return { tone: 'warning', word: t('High') }
  return null
}
