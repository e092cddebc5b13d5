import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, onBeforeUnmount, readonly, ref, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import { readCount } from '@/records/values'
import { defineScreenState } from '@/shell/screen/screenState'
import { caseDraftKey } from './draftStorage'
import { useCaseRecords } from './useCaseRecords'
import { useDraftAnswers } from './useDraftAnswers'

const QUIET_MS = 2000

/** Keeps what was typed or tapped since the last save, for as long as the session lasts. */
export const [provideDraft, useDraft] = defineScreenState(() => {
  const { referralUuid, isEditable } = useCaseRecords()
  const { collectAnswers, fillGaps } = useDraftAnswers()
  const key = caseDraftKey(referralUuid)

  /** From the first keystroke on, while the draft still waits to be written. */
  const hasUnsavedEdits = ref(false)
  const draftSavedAt = ref<number | null>(null)
  let seq = 0

  const answersText = computed(() => JSON.stringify(collectAnswers()))
  let noticedText = answersText.value
  const timer = useTimeoutFn(() => writeCaseDraft(), QUIET_MS, { immediate: false })

  function scheduleAutosave() {
    if (answersText.value === noticedText) return
    noticedText = answersText.value
    if (!isEditable.value) return
    hasUnsavedEdits.value = true
    timer.start()
  }
  watch(answersText, scheduleAutosave)

  function writeCaseDraft() {
    timer.stop()
    if (!isEditable.value) return
    seq += 1
    const draft = { seq, saved_at: Date.now(), ...collectAnswers() }
    if (sessionStore.set(key, JSON.stringify(draft))) draftSavedAt.value = draft.saved_at
  }

  function flushAutosave() {
    scheduleAutosave()
    if (timer.isPending.value) writeCaseDraft()
  }
  useEventListener(document, 'visibilitychange', () => document.hidden && flushAutosave())
  useEventListener('pagehide', flushAutosave)
  onBeforeUnmount(flushAutosave)

  /** What the form fills in by itself is no edit. */
  function withoutEdit(prefill: () => void) {
    scheduleAutosave()
    prefill()
    noticedText = answersText.value
  }

  /** After a save. The draft is brought up to date: an older one would bring back withdrawn answers. */
  function markSaved() {
    flushAutosave()
    hasUnsavedEdits.value = false
  }

  function clearAutosave() {
    timer.stop()
    noticedText = answersText.value
    sessionStore.remove(key)
    hasUnsavedEdits.value = false
    draftSavedAt.value = null
  }

  /** Fills what the case and the prefills left empty; tells whether there was a draft at all. */
  function restoreCaseDraft(): boolean {
    const text = sessionStore.get(key)
    const draft = parseJson(text)
    if (isRecord(draft)) {
      const before = answersText.value
      fillGaps(draft)
      hasUnsavedEdits.value = answersText.value !== before
      draftSavedAt.value = readCount(draft.saved_at)
      seq = readCount(draft.seq) ?? 0
    }
    return text !== null
  }

  return {
    hasUnsavedEdits: readonly(hasUnsavedEdits),
    draftSavedAt: readonly(draftSavedAt),
    writeCaseDraft,
    withoutEdit,
    markSaved,
    clearAutosave,
    restoreCaseDraft,
  }
})
