/*
 * Saves the begun form as one JSON record in session storage and puts it back when the page opens
 * again. A watcher passes changes to `saveDraft`, which overwrites the record or, for a blank
 * form, removes it. On the way back `readDraft` checks shape, user and age before `restoreDraft`
 * copies the parts into the state. There is a single storage key, so a new traveller's draft
 * replaces the last one.
 */
import { watch } from 'vue'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import type { UserId } from '@/records/kinds/codes'
import { CAPTURE_DRAFT_KEY } from '@/records/storageKeys'
import type { CaptureDerived } from '../capture'
import type { CaptureState } from '../captureState'
import type { ScannedDocument } from '../documents/scannedDocument'
import type { FilledPart } from '../journey/journeyAutofill'
import { emptyJourney, type JourneyDetails } from '../journey/journeyDetails'
import { type CaptureStep, stepOrder } from '../steps'
import { type CaptureForm, captureFormDefaults } from './captureForm'

/**
 * Exactly 30 minutes still counts as fresh; one millisecond more does not.
 */
const DRAFT_MAX_AGE_MS = 30 * 60_000

/** The traveller on the form, kept for an officer who is interrupted. */
interface CaptureDraft {
  /** Epoch milliseconds. */
  at: number
  userId: UserId
  form: CaptureForm
  details: JourneyDetails
  quick: string[]
  /**
   * Null while no step is open.
   */
  step: CaptureStep | null
  started: boolean
  carried: FilledPart[]
  filled: CaptureState['filledJourney']
  scannedDoc: ScannedDocument | null
  passes: CaptureState['boardingPasses']
  passFilled: CaptureState['passFilled']
  returningFilled: CaptureState['returningFilled']
}

export function clearDraft() {
  sessionStore.remove(CAPTURE_DRAFT_KEY)
}

/** Ends the draft of a page that is gone, unless another traveller's has taken its place. */
export function clearDraftOf({ form }: CaptureState) {
  const draft = parseJson(sessionStore.get(CAPTURE_DRAFT_KEY))
  // Parsing keeps the order of keys, so equal forms give equal text. The form alone is compared,
  // not the journey or the symptoms.
  if (isDraft(draft) && JSON.stringify(draft.form) === JSON.stringify(form)) clearDraft()
}

export function saveDraft(state: CaptureState, { isBlank }: CaptureDerived) {
  const { session } = state
  // A blank form removes the record, so a cleared traveller does not come back. Without a session
  // there is no user to bind it to.
  if (!session || isBlank) return clearDraft()
  // The time is set anew at each save, so the age counts from the last change and not from the
  // start of the traveller.
  const draft: CaptureDraft = {
    at: Date.now(),
    userId: session.id,
    form: state.form,
    details: state.journey,
    quick: state.quickSymptoms,
    step: state.activeStep,
    started: state.started,
    carried: state.carriedParts,
    filled: state.filledJourney,
    scannedDoc: state.scannedDocument,
    passes: state.boardingPasses,
    passFilled: state.passFilled,
    returningFilled: state.returningFilled,
  }
  sessionStore.set(CAPTURE_DRAFT_KEY, JSON.stringify(draft))
}

/** To be called once an earlier draft is back on the form: the blank form would delete it. */
export function keepDraft(state: CaptureState, derived: CaptureDerived) {
  // `deep` is needed because fields are changed inside these objects. Other parts of the draft,
  // such as the boarding passes, are written along when one of these changes. The returned
  // function stops the watching.
  return watch(
    () => [state.form, state.journey, state.quickSymptoms, state.activeStep, state.started],
    () => saveDraft(state, derived),
    { deep: true },
  )
}

/**
 * The form is the one part the check below vouches for; the others may be absent, and
 * `restoreDraft` gives them defaults.
 */
type StoredDraft = Partial<CaptureDraft> & Pick<CaptureDraft, 'form'>

function isDraft(value: unknown): value is StoredDraft {
  return isRecord(value) && isRecord(value.form)
}

function readDraft({ session }: CaptureState): StoredDraft | null {
  const draft = parseJson(sessionStore.get(CAPTURE_DRAFT_KEY))
  // The ids are compared as text, so 7 and "7" are the same user.
  if (!session || !isDraft(draft) || String(draft.userId) !== String(session.id)) return null
  // A record without a time counts as saved in 1970 and is therefore too old.
  return Date.now() - (draft.at ?? 0) <= DRAFT_MAX_AGE_MS ? draft : null
}

/**
 * Stored JSON has no guaranteed types; whatever is not an array becomes an empty list.
 */
const listOf = <T>(value: T[] | undefined): T[] => (Array.isArray(value) ? value : [])

/** Puts the draft back on the form; one that is too old or another user's is thrown away. */
export function restoreDraft(state: CaptureState): boolean {
  const draft = readDraft(state)
  if (!draft) {
    clearDraft()
    return false
  }
  const { step } = draft
  // The defaults come first, so a field the draft lacks gets its blank value instead of undefined.
  state.form = { ...captureFormDefaults(), ...draft.form }
  state.journey = { ...emptyJourney(), ...draft.details }
  state.quickSymptoms = listOf(draft.quick)
  state.carriedParts = listOf(draft.carried)
  // Changes the existing object in place, and does nothing when the draft has no such part.
  Object.assign(state.filledJourney, draft.filled)
  state.scannedDocument = draft.scannedDoc ?? null
  state.boardingPasses = listOf(draft.passes)
  Object.assign(state.passFilled, draft.passFilled)
  Object.assign(state.returningFilled, draft.returningFilled)
  state.started = Boolean(draft.started)
  // Must follow the restoring of the form, whose direction decides which steps exist. A stored
  // `contact` with direction EXIT matches no step, so the sheet stays closed.
  state.activeStep = stepOrder(state.form.direction).find(shown => shown === step) ?? null
  return true
}
