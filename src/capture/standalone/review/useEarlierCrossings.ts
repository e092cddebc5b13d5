/*
 * Looks up earlier records once the component is mounted: a recent duplicate and a count by the
 * document's hash, and past encounters by the person's id. The results arrive through refs, and a
 * duplicate is also reported through the callback.
 */
import { onMounted, ref, shallowRef } from 'vue'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { quietly } from '../../engine/quietly'
import { capApp } from '../../settings/captureApp'
import {
  countByDedupeHash,
  type Encounter,
  findRecentDuplicate,
  recordsOfPerson,
} from '../store/captureStore'
import { dedupeHashOf, personIdOf } from '../store/identityHashes'

const LOOKED_UP = 6

/** What this phone knows of the document and its holder, looked up once. */
export function useEarlierCrossings(draft: IdentityDraft, onRepeat: (record: Encounter) => void) {
  const duplicate = shallowRef<Encounter | null>(null)
  const count = ref(0)
  const encounters = shallowRef<Encounter[]>([])

  // The lookups run one after another, so a failure leaves the later refs at their starting values
  // and skips the callback.
  async function lookUp() {
    const hash = await dedupeHashOf(draft)
    duplicate.value = await findRecentDuplicate(hash, capApp.settings.dedupeWindowHours)
    count.value = await countByDedupeHash(hash)
    const records = await recordsOfPerson(await personIdOf(draft), LOOKED_UP)
    // Void records are dropped after the limit applies: six found with two void leave four.
    encounters.value = records.filter(({ status }) => status !== 'void')
    if (duplicate.value) onRepeat(duplicate.value)
  }

  onMounted(() => quietly(lookUp()))
  return { duplicate, count, encounters }
}
