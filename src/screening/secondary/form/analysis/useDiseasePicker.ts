/*
 * Offers the catalogue's diseases in order of tier and then label, and passes the chosen one to
 * the declared diseases, which run the analysis again. The full list is computed from the
 * evidence, because eligibility depends on it; typing only filters that list. A refusal is shown
 * as a message that clears itself.
 */
import { useTimeoutFn } from '@vueuse/core'
import { computed, ref } from 'vue'
import { tierRank } from '@/engine/data/priorityTiers'
import { spaced } from '@/records/values'
import { t } from '@/shell/language/translate'
import { overrideEligibility } from './askEngine'
import { diseaseDisplayName } from './diseaseNames'
import { useAnalysis } from './useAnalysis'
import { useDeclaredDiseases } from './useDeclaredDiseases'

const MOST_DECLARED = 3
const MOST_LISTED = 30

/** The search among the catalogue's diseases, for one to declare. */
export function useDiseasePicker() {
  const { evidence } = useAnalysis()
  const { addedDiseases, addDisease } = useDeclaredDiseases()
  const search = ref('')
  const message = ref('')
  const messageMs = ref(0)
  const clearing = useTimeoutFn(() => (message.value = ''), messageMs, { immediate: false })

  const diseases = computed(() =>
    (globalThis.DISEASES?.diseases ?? [])
      .map(({ id, name, priority_tier, who_category }) => {
        const label = diseaseDisplayName(id)
        return {
          id,
          label,
          /** Tells apart the diseases that share one label. */
          name,
          rank: tierRank(priority_tier),
          tier: spaced(priority_tier).replace('tier ', 'T'),
          words: [label, name, id, who_category, priority_tier].join('\n').toLowerCase(),
          eligibility: overrideEligibility(id, evidence.value),
        }
      })
      .sort((a, b) => a.rank - b.rank || a.label.localeCompare(b.label)),
  )

  const overrideCandidates = computed(() => {
    const query = search.value.trim().toLowerCase()
    // With nothing typed every disease matches. Declared ones are dropped before the cut, so they
    // take up none of the 30 places.
    return diseases.value
      .filter(({ id, words }) => !addedDiseases.value.includes(id) && words.includes(query))
      .slice(0, MOST_LISTED)
  })
  const isFull = computed(() => addedDiseases.value.length >= MOST_DECLARED)

  function tell(text: string, ms: number) {
    message.value = text
    // Set before `start()`, which reads the delay at that moment and cancels a countdown still
    // running, so a second message gets its full time.
    messageMs.value = ms
    clearing.start()
  }

  function declareSuspectedDisease({ id, eligibility }: (typeof diseases.value)[number]) {
    if (isFull.value) {
      const limit = t(
        'Officer override is limited to three suspected diseases. Remove a current selection to declare a different disease.',
      )
      return tell(limit, 4000)
    }
    // Diseases that cannot be chosen stay in the list, so that the officer learns the reason here.
    // The search text is cleared only after a successful choice.
    if (!eligibility.selectable) return tell(eligibility.reason, 7000)
    addDisease(id)
    search.value = message.value = ''
  }

  return { search, message, overrideCandidates, isFull, declareSuspectedDisease }
}
