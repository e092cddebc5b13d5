import { t } from '@/shell/language/translate'
import type { ScoringFormula } from '../../data/engineSettings'
import type { Points } from '../../diseaseRecord'
import type { Colour } from '../vocabulary'

/** Points that fill a bar, and thus how the bars of one kind compare between diseases. */
export const FULL_EXPOSURE_BAR = 25
export const FULL_PENALTY_BAR = 20

type Weight = [code: string, points: number]

export const inStoredOrder = (points: Points = {}): Weight[] => Object.entries(points)
export const heaviestFirst = (points?: Points) => inStoredOrder(points).sort((a, b) => b[1] - a[1])
export const lowestFirst = (points?: Points) => inStoredOrder(points).sort((a, b) => a[1] - b[1])

/** How strongly a sign speaks for a disease, by its least points. */
export const WEIGHT_GRADES: readonly { from: number; colour: Colour; label?: string }[] = [
  { from: 35, colour: 'crimson', label: '≥35 Pathognomonic' },
  { from: 20, colour: 'amber', label: '20+ Very Strong' },
  { from: 14, colour: 'blue', label: '14+ Strong' },
  { from: 8, colour: 'green', label: '8+ Moderate' },
]

export const weightGrade = (points: number): Colour =>
  WEIGHT_GRADES.find(({ from }) => points >= from)?.colour ?? 'slate'

type Constant = {
  [Name in keyof ScoringFormula]: ScoringFormula[Name] extends number ? Name : never
}[keyof ScoringFormula]

/** A constant of the engine; one that is missing or 0 gives the usual value. */
export const engineConstant = (name: Constant, usual: number) =>
  globalThis.DISEASES?.engine.formula[name] || usual

const USUAL_OUTBREAK_BONUS = 15

export const outbreakBonus = (bonus?: number) => bonus || USUAL_OUTBREAK_BONUS

/** A bare number is in days; a text such as "4 weeks" has its own unit. */
export const typicalIncubation = (typical = '') =>
  typical === '' || /\d$/.test(typical) ? `${typical}${t('d')}` : typical

/** `days_since_onset_7_to_17` reads 7–17, `days_since_onset_7_or_more` reads 7+ days. */
export const onsetPeriod = (key: string) =>
  key
    .replace('days_since_onset_', '')
    .replace('_to_', '–')
    .replace('_or_more', `+ ${t('days')}`)
    .replaceAll('_', ' ')
