import type { DraftSource } from '../fieldEvidence'
import type { CapturePass } from './capturePass'
import { normalizeFieldValue } from './fieldValues'
import { readingWeight } from './fieldVote'

/** The lower, the stronger. */
const SOURCE_DECISION_RANK: Record<DraftSource, number> = {
  chip: 0,
  barcode: 1,
  mrz: 2,
  viz: 3,
  derived: 4,
  manual: 5,
  none: 6,
}

/** One reading of one field, as the rules look at it. */
export interface FieldObservation {
  value: string
  /** The comparison form: equal forms are one value. */
  norm: string
  source: DraftSource
  frame: string
  /** The officer's later entry has the higher one. */
  seq: number
  /** It was checked, and every check holds. */
  valid: boolean
  /** The digests that the chip's issuer signed vouch for it. */
  chipProven: boolean
  repairs: number
  /** In the vote; only printed document numbers are ranked by it. */
  weight: number
}

/** The counter that a pass id ends with. */
const passSequence = (id: string) => Number(/-(\d+)$/.exec(id)?.[1] ?? 0)

export function collectObservations(passes: CapturePass[]): Map<string, FieldObservation[]> {
  const observations = new Map<string, FieldObservation[]>()
  for (const pass of passes) {
    for (const reading of pass.values) {
      const { key, value, checks = [], repairs = 0 } = reading
      if (!value) continue
      const isPrintedNumber = key === 'documentNumber' && pass.source === 'viz'
      const digests = checks.filter(({ name }) => name === 'sod-hash')
      const ofField = observations.get(key) ?? []
      observations.set(key, ofField)
      ofField.push({
        value,
        norm: normalizeFieldValue(key, value),
        source: pass.source,
        frame: pass.frame ?? pass.id,
        seq: passSequence(pass.id),
        valid: checks.length > 0 && checks.every(({ ok }) => ok),
        chipProven: pass.source === 'chip' && digests.length > 0 && digests.every(({ ok }) => ok),
        repairs,
        weight: isPrintedNumber ? readingWeight(pass, reading) : 0,
      })
    }
  }
  return observations
}

export const isFromZone = ({ source }: FieldObservation) => source === 'mrz' || source === 'chip'

/** A distinct value with everything that read it. */
export interface RankedValue {
  value: string
  norm: string
  frames: number
  observations: FieldObservation[]
}

const byCodeUnit = (a: string, b: string) => (a < b ? -1 : Number(a > b))

const strength = ({ observations }: RankedValue) =>
  Math.min(...observations.map(({ source }) => SOURCE_DECISION_RANK[source]))

const weight = ({ observations }: RankedValue) =>
  observations.reduce((sum, observation) => sum + observation.weight, 0)

/** Distinct values: the strongest source first, then the value that most frames read. */
export function rankObservations(observations: FieldObservation[]): RankedValue[] {
  const forms = [...new Set(observations.map(({ norm }) => norm))]
  return forms
    .map(norm => {
      const group = observations.filter(observation => observation.norm === norm)
      const [value = norm] = group.map(observation => observation.value).sort(byCodeUnit)
      const frames = new Set(group.map(({ frame }) => frame)).size
      return { norm, value, frames, observations: group }
    })
    .sort(
      (a, b) =>
        strength(a) - strength(b) ||
        b.frames - a.frames ||
        weight(b) - weight(a) ||
        byCodeUnit(a.norm, b.norm),
    )
}
