import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { onBeforeUnmount, readonly, ref, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import { looseText, readCount } from '@/records/values'
import { defineScreenState } from '@/shell/screen/screenState'
import {
  type AnswerPath,
  type Answers,
  changedPaths,
  decidedBy,
  fillsGap,
  isOverruled,
  SAVED_STEPS,
} from './answers'
import { isSameContent } from './caseContent'
import type { CaseChange } from './caseWrites'
import { caseDraftKey } from './draftStorage'
import { useCaseRecords } from './useCaseRecords'
import { useDraftAnswers } from './useDraftAnswers'

const QUIET_MS = 2000

/**
 * Keeps what was typed or tapped since the last save, for as long as the session lasts. Whenever
 * the form fills itself, the officer's own changes go first, then the stored case, then prefills.
 */
export const [provideDraft, useDraft] = defineScreenState(() => {
  const { user, referralUuid, secondaryCase, isEditable } = useCaseRecords()
  const { answers, putAnswers } = useDraftAnswers()
  const key = caseDraftKey(referralUuid)
  const ownId = looseText(user.id)

  /** From the first keystroke on, while the draft still waits to be written. */
  const hasUnsavedEdits = ref(false)
  /** When the draft was last written; null when the phone did not keep it. */
  const draftSavedAt = ref<number | null>(null)
  let seq = 0

  /** The names of all who have edited the draft, by their ids. */
  let authors = new Map<string, string>()
  /** Who else has entered what is unsaved; empty when it is the user's own. */
  const enteredBy = ref('')

  /** What the officer has changed, emptied or taken back since the referral was first opened. */
  let changed = new Set<AnswerPath>()
  /** The answers as the stored case holds them. */
  let stored: Answers = {}
  /** The stored case as this form last read or wrote it. */
  let known: CaseChange = { fields: {} }
  let noticed = answers.value
  const timer = useTimeoutFn(() => writeCaseDraft(), QUIET_MS, { immediate: false })

  function scheduleAutosave() {
    const edits = changedPaths(noticed, answers.value)
    noticed = answers.value
    if (edits.length === 0 || !isEditable.value) return
    for (const path of edits) changed.add(path)
    authors.set(ownId, looseText(user.full_name || user.username))
    hasUnsavedEdits.value = true
    timer.start()
  }
  watch(answers, scheduleAutosave)

  const answersWithNotes = () => ({ ...answers.value, changed: [...changed], stored })

  /** Tells whether the phone has kept it. */
  function writeCaseDraft(): boolean {
    timer.stop()
    if (!isEditable.value) return false
    seq += 1
    const draft = { seq, saved_at: Date.now(), authors: [...authors], ...answersWithNotes() }
    const isKept = sessionStore.set(key, JSON.stringify(draft))
    draftSavedAt.value = isKept ? draft.saved_at : null
    return isKept
  }

  function flushAutosave() {
    scheduleAutosave()
    if (timer.isPending.value) writeCaseDraft()
  }
  useEventListener(document, 'visibilitychange', () => document.hidden && flushAutosave())
  useEventListener('pagehide', flushAutosave)
  onBeforeUnmount(flushAutosave)

  /** What the form fills in by itself is no edit. */
  function withoutEdit(fill: () => void) {
    scheduleAutosave()
    fill()
    noticed = answers.value
  }

  /** To be called while the form shows exactly what the stored case holds. */
  function followStoredAnswers(read: CaseChange = { fields: {} }) {
    stored = answers.value
    known = read
  }

  /** Whether others have changed the stored case since this form last read or wrote it. */
  const isNews = (read: CaseChange) => !isSameContent(read, known)

  /** After a save of this change, with the answers as they stood when it was taken. */
  function markSaved({ fields, rows = {} }: CaseChange, written: Answers) {
    scheduleAutosave()
    known = { fields: { ...known.fields, ...fields }, rows: { ...known.rows, ...rows } }
    const kinds = SAVED_STEPS.filter(step => rows[step.rows]).flatMap(step => step.kinds)
    stored = { ...stored, ...Object.fromEntries(kinds.map(kind => [kind, written[kind] ?? {}])) }
    authors.clear()
    if (changed.size > 0) writeCaseDraft()
    hasUnsavedEdits.value = false
    enteredBy.value = ''
  }

  /**
   * Whether prefills leave the answer alone. A saved step stays as it was stored, gaps included,
   * unless it was saved without knowing what there was to fill in.
   */
  function isSettled(path: AnswerPath) {
    if (changed.has(path)) return true
    const step = SAVED_STEPS.find(({ kinds }) => kinds.some(kind => path.startsWith(`${kind}.`)))
    if (!step || secondaryCase.value?.steps_without_screening?.includes(step.rows)) return false
    return Boolean(secondaryCase.value?.syndrome_classification) || step.isIn(stored)
  }

  function clearAutosave() {
    timer.stop()
    changed.clear()
    authors.clear()
    enteredBy.value = ''
    noticed = answers.value
    sessionStore.remove(key)
    hasUnsavedEdits.value = false
    draftSavedAt.value = null
  }

  /** Puts the officer's changes back, but for those that a colleague has overruled. */
  function putBack(draft: Record<string, unknown>, newest: readonly AnswerPath[] = []) {
    // One without notes, of an earlier version, only fills gaps.
    const notes = Array.isArray(draft.changed) ? new Set<AnswerPath>(draft.changed) : null
    const stays = (path: AnswerPath) =>
      newest.includes(decidedBy(path)) || !isOverruled(path, draft, stored)
    const put = putAnswers(draft, path =>
      notes ? notes.has(path) && stays(path) : fillsGap(path, draft, answers.value),
    )
    changed = new Set([...(notes ?? []), ...put])
    hasUnsavedEdits.value = put.length > 0
  }

  /** Brings the officer's changes back, and tells whether there was a draft at all. */
  function restoreCaseDraft(): boolean {
    const text = sessionStore.get(key)
    const draft = parseJson(text)
    if (isRecord(draft)) {
      putBack(draft)
      authors = new Map(Array.isArray(draft.authors) ? draft.authors : [])
      const others = [...authors].filter(([id]) => id !== ownId)
      enteredBy.value = hasUnsavedEdits.value ? others.map(([, name]) => name).join(', ') : ''
      draftSavedAt.value = readCount(draft.saved_at)
      seq = readCount(draft.seq) ?? 0
    }
    return text !== null
  }

  /**
   * Fills the form anew beneath the officer's changes. What they have changed since it last came
   * into view is newer than anything that a colleague has stored.
   */
  function fillBeneath(shown: Answers, fill: () => void) {
    scheduleAutosave()
    const newest = changedPaths(shown, answers.value)
    const own = answersWithNotes()
    withoutEdit(() => {
      fill()
      putBack(own, newest)
    })
    if (changed.size > 0) writeCaseDraft()
  }

  return {
    hasUnsavedEdits: readonly(hasUnsavedEdits),
    draftSavedAt: readonly(draftSavedAt),
    enteredBy: readonly(enteredBy),
    answers,
    writeCaseDraft,
    withoutEdit,
    followStoredAnswers,
    isNews,
    fillBeneath,
    markSaved,
    isSettled,
    clearAutosave,
    restoreCaseDraft,
  }
})
