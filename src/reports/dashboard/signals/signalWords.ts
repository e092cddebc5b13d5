import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import type { SurveillanceSignal } from './signal'

export const SIGNAL_LEVELS: Record<
  SurveillanceSignal['level'],
  { word: string; tone: Tone; icon: IconName }
> = {
  critical: { word: 'Critical', tone: 'danger', icon: 'siren' },
  high: { word: 'High', tone: 'warning', icon: 'alert' },
  medium: { word: 'Watch', tone: 'info', icon: 'eye' },
}

const TEASER_LENGTH = 95

/** "IHR ANNEX 2" as "IHR annex 2", which is how a screen reader should say it. */
export function signalCategoryText(category: string) {
  return category
    .toLowerCase()
    .replace(/\b(?:ihr|poe|pheoc|who|epi)\b|^./g, capitals => capitals.toUpperCase())
}

export function tidySignalText(text: string) {
  return text.replace(/!+/g, '.').replaceAll('..', '.')
}

/** The beginning of an explanation, for the list. */
export function signalTeaser(desc: string) {
  return tidySignalText(desc.length > TEASER_LENGTH ? `${desc.slice(0, TEASER_LENGTH)}…` : desc)
}
