import { computed, reactive, watch } from 'vue'
import { defineScreenState } from '@/shell/screen/screenState'

/** In the order of the screen. */
const PROVENANCE_SOURCES = [
  { source: 'SELF-SCREEN', label: 'Self-screened' },
  { source: 'PRIMARY', label: 'From primary' },
  { source: 'SCANNED', label: 'Filled from scan' },
  { source: 'REFERRAL', label: 'From referral' },
] as const

export type ProvenanceSource = (typeof PROVENANCE_SOURCES)[number]['source']

export function provenanceLabel(source: ProvenanceSource): string {
  return PROVENANCE_SOURCES.find(row => row.source === source)?.label ?? source
}

/** Where the answers came from that the form filled in by itself, until the officer changes them. */
export const [provideProvenance, useProvenance] = defineScreenState(() => {
  const newMarks = () => reactive(new Map<string, ProvenanceSource>())
  const marks = { fields: newMarks(), symptoms: newMarks(), exposures: newMarks() }
  const watchers = new Map<string, () => void>()

  /** Marks a field until its value first differs from the present one. */
  function tagProvenance(key: string, read: () => unknown, source: ProvenanceSource) {
    watchers.get(key)?.()
    marks.fields.set(key, source)
    watchers.set(
      key,
      watch(read, () => marks.fields.delete(key), { flush: 'sync', once: true }),
    )
  }

  function clearProvenance() {
    for (const stop of watchers.values()) stop()
    watchers.clear()
    for (const kind of Object.values(marks)) kind.clear()
  }

  const provenanceSources = computed(() => {
    const used = new Set(Object.values(marks).flatMap(kind => [...kind.values()]))
    return PROVENANCE_SOURCES.map(({ source }) => source).filter(source => used.has(source))
  })

  return { marks, provenanceSources, tagProvenance, clearProvenance }
})
