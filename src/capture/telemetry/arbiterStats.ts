import type { DraftSource, FieldDecision } from '@/recognition/fieldEvidence'
import type { IdentityDraft } from '@/recognition/identityDraft'

interface LayerCounts {
  /** Fields that the layer read at all. */
  offered: number
  /** Those where it read what was decided. */
  agreed: number
  /** Those where its reading was the one taken. */
  decided: number
}

export interface ArbiterStats {
  states: Record<string, FieldDecision['state'] | null>
  rules: Record<string, number | null>
  layers: Partial<Record<DraftSource, LayerCounts>>
}

const LAYERS: readonly DraftSource[] = ['mrz', 'barcode', 'chip', 'viz', 'manual', 'derived']
const STATES = ['verified', 'read', 'typed', 'missing']
/** Any other key may be a label that was read off the document. */
const FIELD_KEY = /^[A-Za-z]{1,32}$/
const MAX_FIELDS = 60

function namedEntries<Value>(record: Record<string, Value> | null) {
  return Object.entries(record ?? {})
    .filter(([key]) => FIELD_KEY.test(key))
    .slice(0, MAX_FIELDS)
}

function countLayers({ fields, decisions }: IdentityDraft): ArbiterStats['layers'] {
  const layers: ArbiterStats['layers'] = {}
  for (const [key, field] of namedEntries(fields)) {
    const decided = (decisions?.[key] ?? field).value
    const readings = [field, ...field.alternatives].filter(({ value }) => value)
    for (const layer of LAYERS) {
      const own = readings.filter(({ source }) => source === layer)
      if (own.length === 0) continue
      const agreeing = own.filter(({ value }) => value === decided)
      const counts = layers[layer] ?? { offered: 0, agreed: 0, decided: 0 }
      layers[layer] = {
        offered: counts.offered + 1,
        agreed: counts.agreed + Number(agreeing.length > 0),
        decided: counts.decided + Number(agreeing.includes(field)),
      }
    }
  }
  return layers
}

/** How a draft's fields were decided and which readers agreed, without any of their values. */
export function arbiterStats(draft: IdentityDraft): ArbiterStats | null {
  try {
    const stats: ArbiterStats = { states: {}, rules: {}, layers: countLayers(draft) }
    for (const [key, { state, rule }] of namedEntries(draft.decisions)) {
      stats.states[key] = STATES.includes(state) ? state : null
      stats.rules[key] = Number.isInteger(rule) && rule >= 0 && rule <= 99 ? rule : null
    }
    return stats
  } catch {
    return null // No statistics are worth a lost scan.
  }
}
