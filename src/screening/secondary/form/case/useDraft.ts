import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, onBeforeUnmount, readonly, ref, shallowReactive, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import { looseText, readCount } from '@/records/values'
import type { Giver } from '@/records/whoseAnswer'
import { defineScreenState } from '@/shell/screen/screenState'
import {
  type AnswerPath,
  type Answers,
  answerAt,
  asRecord,
  changedPaths,
  decidedBy,
  fillsGap,
  isOverruled,
  isSameAnswer,
  isSavedBy,
  nameOnCase,
  SAVED_STEPS,
  type UnsavedAnswer,
  withAnswer,
} from './answers'
import { isSameContent, newAnswers } from './caseContent'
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

  /** What was entered since the last save, also by other officers at this phone. */
  const unsaved = shallowReactive(new Map<AnswerPath, UnsavedAnswer>())
  const hasUnsavedEdits = computed(() => unsaved.size > 0)
  const isOwn = ({ officerId }: UnsavedAnswer) => officerId === ownId
  const hasOwnEdits = computed(() => [...unsaved.values()].some(isOwn))
  /** Who else has entered what is unsaved; empty when it is the user's own. */
  const enteredBy = computed(() => {
    const others = [...unsaved.values()].filter(answer => !isOwn(answer))
    return [...new Set(others.map(({ officer }) => officer))].join(', ')
  })
  /** When the draft was last written; null when the phone did not keep it. */
  const draftSavedAt = ref<number | null>(null)
  let seq = 0

  /** What the officer has changed, emptied or taken back since the referral was first opened. */
  let changed = new Set<AnswerPath>()
  /** The answers as the stored case holds them. */
  let stored: Answers = {}
  /** The stored case as this form last read or wrote it. */
  let known: CaseChange = { fields: {} }
  let noticed = answers.value
  const timer = useTimeoutFn(() => writeCaseDraft(), QUIET_MS, { immediate: false })

  function scheduleAutosave() {
    const shown = noticed
    const edits = changedPaths(shown, answers.value)
    noticed = answers.value
    if (edits.length === 0 || !isEditable.value) return
    for (const path of edits) {
      changed.add(path)
      const by = unsaved.get(path)
      const over = by && !isOwn(by) ? { given: answerAt(shown, path), by } : by?.over
      noteUnsaved(path, by?.known ?? [answerAt(shown, path)], over)
    }
    timer.start()
  }
  watch(answers, scheduleAutosave)

  function noteUnsaved(path: AnswerPath, known: readonly unknown[], over?: UnsavedAnswer['over']) {
    const officer = looseText(user.full_name || user.username)
    unsaved.set(path, { known, officerId: ownId, officer, over })
  }

  /** One that was put back to what the form had shown all along is nobody's word. */
  const isChanged = (path: AnswerPath, { known }: UnsavedAnswer) =>
    known.some(answer => !isSameAnswer(answer, answerAt(answers.value, path)))

  const answersWithNotes = () => ({
    ...answers.value,
    changed: [...changed],
    unsaved: [...unsaved],
  })

  /** Also where the phone could not keep it. */
  function currentDraft() {
    scheduleAutosave()
    return answersWithNotes()
  }

  /** Tells whether the phone has kept it. */
  function writeCaseDraft(): boolean {
    timer.stop()
    if (!isEditable.value) return false
    seq += 1
    const draft = { seq, saved_at: Date.now(), ...answersWithNotes() }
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

  /** The change, with who gave what is new in it. */
  function withGivers(change: CaseChange): CaseChange {
    scheduleAutosave()
    const entered = [...unsaved].filter(
      ([path, answer]) => isSavedBy(change, path) && isChanged(path, answer),
    )
    const givers = new Map<string, Giver>([
      ...newAnswers(change, known).map(name => [name, 'prefill'] as const),
      ...entered.map(([path]) => [nameOnCase(path), 'officer'] as const),
    ])
    return { ...change, givers }
  }

  /** After a save of this change, with the answers as they stood when it was taken. */
  function markSaved(change: CaseChange, written: Answers) {
    scheduleAutosave()
    const { fields, rows = {} } = change
    known = { fields: { ...known.fields, ...fields }, rows: { ...known.rows, ...rows } }
    const kinds = SAVED_STEPS.filter(step => rows[step.rows]).flatMap(step => step.kinds)
    stored = { ...stored, ...Object.fromEntries(kinds.map(kind => [kind, written[kind] ?? {}])) }
    for (const [path, answer] of [...unsaved].filter(([path]) => isSavedBy(change, path))) {
      const known = [answerAt(written, path)]
      if (isChanged(path, { ...answer, known })) noteUnsaved(path, known)
      else unsaved.delete(path)
    }
    if (changed.size > 0) writeCaseDraft()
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
    unsaved.clear()
    noticed = answers.value
    sessionStore.remove(key)
    draftSavedAt.value = null
  }

  /** What another officer has entered at this phone stays, or comes back. */
  function discardOwnEdits() {
    let given = answers.value
    const regained = new Set<AnswerPath>()
    for (const [path, answer] of [...unsaved].filter(([, answer]) => isOwn(answer))) {
      if (answer.over) {
        given = withAnswer(given, path, answer.over.given)
        unsaved.set(path, answer.over.by)
        regained.add(path)
      } else if (unsaved.delete(path)) changed.delete(path)
    }
    withoutEdit(() => putAnswers(given, path => regained.has(path)))
    if (!hasUnsavedEdits.value || !writeCaseDraft()) clearAutosave()
  }

  /** Puts what is unsaved back, but for what a colleague has overruled. */
  function putBack(draft: Record<string, unknown>, newest: readonly AnswerPath[] = []) {
    const shown = answers.value
    const own = Object.fromEntries(Object.keys(shown).map(kind => [kind, asRecord(draft[kind])]))
    const entered = unsavedIn(draft, own)
    const stays = (path: AnswerPath) =>
      entered.has(path) &&
      (newest.includes(decidedBy(path)) || !isOverruled(path, entered, own, stored))
    putAnswers(own, stays)
    changed = new Set([...(Array.isArray(draft.changed) ? draft.changed : []), ...entered.keys()])
    unsaved.clear()
    for (const [path, answer] of entered) {
      const beneath = answerAt(shown, path)
      const others = answer.known.filter(known => !isSameAnswer(known, beneath))
      if (stays(path)) unsaved.set(path, { ...answer, known: [...others, beneath] })
    }
  }

  /** Earlier releases noted only what was changed, or nothing: then the draft just fills gaps. */
  function unsavedIn(draft: Record<string, unknown>, own: Answers) {
    if (Array.isArray(draft.unsaved)) return new Map<AnswerPath, UnsavedAnswer>(draft.unsaved)
    const shown = answers.value
    const paths: AnswerPath[] = Array.isArray(draft.changed)
      ? draft.changed
      : changedPaths(shown, own).filter(path => fillsGap(path, own, shown))
    const unknown = { officerId: ownId, officer: '' }
    return new Map(
      paths.map(path => [path, { ...unknown, known: [answerAt(draft.stored, path)] }] as const),
    )
  }

  /** Brings back what is unsaved, and tells whether there was a draft at all. */
  function restoreCaseDraft(): boolean {
    const text = sessionStore.get(key)
    const draft = parseJson(text)
    if (isRecord(draft)) {
      putBack(draft)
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
    hasUnsavedEdits,
    hasOwnEdits,
    draftSavedAt: readonly(draftSavedAt),
    enteredBy,
    answers,
    currentDraft,
    writeCaseDraft,
    withoutEdit,
    followStoredAnswers,
    isNews,
    fillBeneath,
    withGivers,
    markSaved,
    isSettled,
    clearAutosave,
    discardOwnEdits,
    restoreCaseDraft,
  }
})
