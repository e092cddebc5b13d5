/*
 * Takes the capture form from a press on save to a stored screening and its follow-up.
 * submitCapture runs three stages in order: the form check, the question about a possible repeat,
 * and captureScreening, which builds and stores the record. Once the record is stored, finishSave
 * runs the remaining steps one after another, each with its own error handling. The stages share
 * the reactive state, whose session is looked at again after waits, because it may have ended
 * meanwhile.
 */
import { useTimeoutFn } from '@vueuse/core'
import { readSession } from '@/records/access/session'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { isFever } from '@/records/temperature'
import { t, tf, tKnown } from '@/shell/language/translate'
import { hapticCritical, hapticError, hapticSuccess, hapticWarning } from '@/shell/plugins/haptics'
import { castrelToast } from '@/shell/widgets/toasts'
import type { CaptureDerived } from '../capture'
import type { CaptureState, SavedScreening } from '../captureState'
import { clearDraftOf } from '../form/captureDraft'
import { focusInput } from '../form/fieldFocus'
import { validateCaptureForm } from '../form/formCheck'
import { resetCaptureForm } from '../form/nextTraveller'
import { screeningObstacle } from '../form/screeningRight'
import { readShiftDirection } from '../form/shiftDirection'
import type { Steps } from '../form/stepOperations'
import { rememberJourney } from '../journey/recentJourney'
import type { Navigation } from '../navigation'
import type { Overlay } from '../overlayCard'
import { countCapture } from './captureCount'
import { confirmRepeat, findPossibleRepeat } from './repeatQuestion'
import { clearedCard, referredCard } from './savedCard'
import { buildScreening } from './screeningRecord'
import type { Sending } from './sendingOperations'
import { storeScreening } from './storeScreening'
import type { Counters } from './todayCounters'

/** A second press right after a save is a slip of the finger. */
const COOLDOWN_MS = 1500

/**
 * Keyed by the answers of screeningObstacle. The texts are translated where they are shown, not
 * here.
 */
const REFUSALS = {
  'not signed in': 'Session expired — log in again',
  'not permitted': 'No permission to screen at this POE',
}

interface SaveNeeds {
  state: CaptureState
  derived: CaptureDerived
  steps: Steps
  checkTemperature: () => boolean
  overlay: Overlay
  navigation: Navigation
  counters: Counters
  sending: Sending
}

/** How long the traveller has taken, in milliseconds; null without any input. */
interface Timing {
  /**
   * Counted from state.viewOpenedAt. With the view opened at 1000, a first input at 4000 and the
   * press at 9000, sinceReady is 8000 and sinceInput is 5000.
   */
  sinceReady: number
  sinceInput: number | null
  startedAt: number
}

export function saveOperations(needs: SaveNeeds) {
  const { state, derived, steps, overlay, navigation, counters, sending } = needs
  // Does not run on creation; captureScreening starts it when a save attempt ends.
  const cooldown = useTimeoutFn(() => (state.saveCooldown = false), COOLDOWN_MS, {
    immediate: false,
  })
  // Set before the first await, so a second press finds it already true. Unlike state.saving it
  // also covers the repeat question.
  let isBusy = false

  /** Presses do nothing while a save is under way, also while it asks something. */
  async function submitCapture() {
    if (isBusy || !isFormComplete()) return
    // Kept to compare by identity later: a replaced form object stops the save, while an edited
    // field does not.
    const { form } = state
    isBusy = true
    try {
      const isWanted = await isNoRepeat()
      // The store can take its time, in which the officer may have cleared the form.
      if (isWanted && state.form === form) await captureScreening()
    } finally {
      isBusy = false
    }
  }

  /** Leads the officer to the first thing that is missing. */
  function isFormComplete(): boolean {
    // The order of unmetRequirements decides which field the officer is led to; an empty list
    // gives undefined and passes.
    const [firstGap] = derived.unmetRequirements
    if (firstGap) {
      hapticError()
      state.started = true
      state.triedSave = true
      steps.jumpToField(firstGap.key)
      return false
    }
    // Comes after the gaps, so an incomplete form still gets its hint during the cooldown, while a
    // complete one is held back without a message.
    if (state.saveCooldown) return false
    if (validateCaptureForm(state, needs.checkTemperature)) return true
    hapticError()
    if (state.fieldErrors.name) void focusInput('name')
    return false
  }

  // True means go on with the save. When the officer declines, the earlier record is opened
  // instead, provided the session still exists after the question.
  async function isNoRepeat(): Promise<boolean> {
    const repeat = await findPossibleRepeat(state.form)
    if (!state.session) return false
    if (!repeat || (await confirmRepeat(repeat))) return true
    if (state.session) state.openRecord = repeat
    return false
  }

  // Timing starts here, so the time spent on the repeat question is not part of save_ms.
  async function captureScreening() {
    const startedAt = performance.now()
    const timing: Timing = {
      sinceReady: startedAt - state.viewOpenedAt,
      sinceInput: state.firstInputAt === null ? null : startedAt - state.firstInputAt,
      startedAt,
    }
    if (isFever(derived.parsedTemperature)) hapticWarning()
    const user = readSession()
    const obstacle = screeningObstacle(user)
    // A refusal returns before the try block, so it neither sets state.saving nor starts the
    // cooldown.
    if (!user || obstacle) {
      state.viewError = t(REFUSALS[obstacle ?? 'not signed in'])
      return
    }

    state.saving = true
    state.viewError = ''
    try {
      // The form is read in full before the first wait, so edits made while the store is writing
      // do not reach this record.
      const screening = buildScreening(state, user, timing.sinceInput)
      rememberJourney(screening)
      const saved = await storeScreening(screening, user)
      // finishSave catches the errors of its steps, so the message below is kept for failures up
      // to and including the store.
      await finishSave(saved, timing)
    } catch (error) {
      console.error('[PS] captureScreening', error)
      if (!state.session) return
      const reason = errorText(error) || 'Unknown'
      state.viewError = tf('Save failed: {reason}. NOT saved — retry.', { reason })
    } finally {
      // Runs after success, failure and the early return alike. A retry after a failed save
      // therefore also waits out the 1500 ms.
      state.saving = false
      state.saveCooldown = true
      cooldown.start()
    }
  }

  /** The traveller is stored: nothing that fails from here on may look as if that had failed. */
  async function finishSave(saved: SavedScreening, timing: Timing) {
    const outcome = saved.notification ? 'symptomatic' : 'asymptomatic'
    // The order matters: countSaved must finish before announce, which prints state.todayTotal.
    // With 11 counted before, the card then says 12. lastSaved is set ahead of syncAfterCapture,
    // which compares its client_uuid before marking it as sent.
    const onScreen = [
      () => {
        state.lastSaved = saved
      },
      () => resetCaptureForm(state),
      () => counters.countSaved(saved),
      () => announce(saved),
      () => logTiming(saved, timing),
    ]
    const remaining = [
      countCapture,
      // A save that has outlived its session shows nothing.
      ...(state.session ? onScreen : [() => clearDraftOf(state)]),
      () => void sending.syncAfterCapture(saved.client_uuid),
      () => globalThis.__SYNC_NOW__?.(`after-primary-${outcome}`),
    ]
    // Awaited one by one, and a step that throws is logged without holding up the next. The sync
    // after capture is started with void, so the loop does not wait for the network.
    for (const step of remaining) {
      try {
        await step()
      } catch (error) {
        console.error('[PS] after the save', error)
      }
    }
  }

  function announce(saved: SavedScreening) {
    const { notification } = saved
    const foot = tf('{n} today on this phone · {post}', {
      n: state.todayTotal,
      post: saved.poe_code ?? '',
    })
    if (!notification) {
      hapticSuccess()
      overlay.showOverlay(clearedCard(saved, foot))
      return
    }
    hapticCritical()
    // This client_uuid is the referral's own, not the one of the screening; openSecondaryScreening
    // is given the referral's.
    const { priority, client_uuid } = notification
    const actions = {
      startSecondary: () => navigation.openSecondaryScreening(client_uuid),
      nextTraveller: overlay.closeOverlay,
    }
    const signal = overlay.showOverlay(referredCard(saved, foot, actions))
    // It goes with the card, so that it never lies over the next traveller.
    const notice = tf('Referral filed ({priority}) — open the queue.', {
      priority: tKnown(priority),
    })
    void castrelToast(notice, 'danger', { signal })
  }

  // Runs after the announcement, so save_ms covers the store and the earlier follow-up steps as
  // well. Without a referral the priority key is left out altogether, since spreading undefined
  // adds nothing.
  function logTiming({ notification }: SavedScreening, timing: Timing) {
    logger.timing('primary', 'submit', timing.sinceReady, {
      mode: 'walk-up',
      symptomatic: notification !== undefined,
      ...(notification && { priority: notification.priority }),
      since_first_input_ms: timing.sinceInput,
      direction_from_shift_default: readShiftDirection() !== null,
      save_ms: performance.now() - timing.startedAt,
    })
  }

  return { submitCapture }
}
