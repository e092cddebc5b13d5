import { tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { ScoringFormula } from '../../data/engineSettings'
import type { Points } from '../../diseaseRecord'

/** Points that fill a bar, and thus how the bars of one kind compare between diseases. */
export const FULL_EXPOSURE_BAR = 25
export const FULL_PENALTY_BAR = 20

type Weight = [code: string, points: number]

export const inStoredOrder = (points: Points = {}): Weight[] => Object.entries(points)
export const heaviestFirst = (points?: Points) => inStoredOrder(points).sort((a, b) => b[1] - a[1])
export const lowestFirst = (points?: Points) => inStoredOrder(points).sort((a, b) => a[1] - b[1])

/** How strongly a sign speaks for a disease, by its least points. */
export const WEIGHT_GRADES: readonly { from: number; tone: Tone; label: string }[] = [
  { from: 35, tone: 'danger', label: '≥35 Pathognomonic' },
  { from: 20, tone: 'warning', label: '20+ Very Strong' },
  { from: 14, tone: 'info', label: '14+ Strong' },
  { from: 8, tone: 'success', label: '8+ Moderate' },
]

export const weightGrade = (points: number): Tone =>
  WEIGHT_GRADES.find(({ from }) => points >= from)?.tone ?? 'neutral'

type Constant = {
  [Name in keyof ScoringFormula]: ScoringFormula[Name] extends number ? Name : never
}[keyof ScoringFormula]

/** A constant of the engine; one that is missing or 0 gives the usual value. */
export const engineConstant = (name: Constant, usual: number) =>
  globalThis.DISEASES?.engine.formula[name] || usual

/** A bare number is in days; a text such as "4 weeks" has its own unit. */
export const typicalIncubation = (typical = '') =>
  typical === '' || /\d$/.test(typical) ? tf('{days}d', { days: typical }) : typical

/** `days_since_onset_7_to_17` reads 7–17, `days_since_onset_7_or_more` reads 7+ days. */
export const onsetPeriod = (key: string) =>
  key
    .replace('days_since_onset_', '')
    .replace('_to_', '–')
    .replace(/(\d+)_or_more/, (_, least) => tf('{days} days', { days: `${least}+` }))
    .replaceAll('_', ' ')
