/*
 * Holds the state of a guided close and prepares its writes. Picking an intent fills a reactive
 * form with a proposal drawn from the case file and the recorded outcome; when either changes
 * later, the fields that the officer has not edited follow. Submitting checks the blockers, then
 * returns a function that records the outcome and closes the alert. It works on copies, so a form
 * that is reset meanwhile does not alter what was confirmed.
 */
import { computed, reactive, watch } from 'vue'
import { trimmedText } from '@/records/values'
import { t } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'
import { editedFields } from '../caseOutcome'
import { hasLength } from '../fields/hasLength'
import type { AlertCaseFile, AlertTask } from '../lifecycle/caseFile/caseFile'
import type { AlertLifecycle } from '../lifecycle/useAlertLifecycle'
import type { BlockerResolution, CaseOutcome, CloseArguments } from '../lifecycle/writeBodies'
import { type CloseIntent, closePayloadForIntent, inferCaseOutcome } from './closeIntents'

const OVERRIDE_REASON_LENGTH = 30

export const STEPS = ['intent', 'blockers', 'confirm'] as const

export type GuidedClose = ReturnType<typeof useGuidedClose>

interface CloseForm {
  step: (typeof STEPS)[number]
  intent: CloseIntent
  outcome: CaseOutcome
  closeArguments: CloseArguments
  useOverride: boolean
  overrideReason: string
  bulkReason: string
  showsDetails: boolean
}

/**
 * Builds new objects on each call, so a restarted form shares nothing with the one before.
 */
function blankForm(): CloseForm {
  return {
    step: 'intent',
    intent: 'CUSTOM',
    outcome: inferCaseOutcome('CUSTOM', null),
    closeArguments: closePayloadForIntent('CUSTOM'),
    useOverride: false,
    overrideReason: '',
    bulkReason: '',
    showsDetails: false,
  }
}

/** The three steps of a close: what happened, what holds the alert open, and the confirmation. */
export function useGuidedClose(host: {
  readonly caseFile: AlertCaseFile | null
  readonly lifecycle: AlertLifecycle
}) {
  const form = reactive(blankForm())
  // Reads the host inside the getter; a value taken out once would not follow a new case file.
  const blockers = computed(() => host.caseFile?.blockers ?? [])
  const isOverridden = computed(
    () => form.useOverride && hasLength(form.overrideReason, OVERRIDE_REASON_LENGTH),
  )
  const proposed = computed(() =>
    inferCaseOutcome(form.intent, host.caseFile, host.lifecycle.recordedOutcome.value),
  )
  // A case file that comes in meanwhile may hold an outcome that a colleague has recorded.
  watch(proposed, (fresh, before) => {
    // A field that differs from the former proposal was edited and stays: notes of "Went home"
    // against '' survive, while an untouched classification takes the fresh value.
    form.outcome = { ...fresh, ...editedFields(form.outcome, before) }
  })
  // Goes up with each restart, so a call still waiting can tell that its form is gone.
  let run = 0

  function restart() {
    run += 1
    Object.assign(form, blankForm())
  }

  function pickIntent(intent: CloseIntent) {
    // Has to come first, as the proposal read on the next line is computed from it.
    form.intent = intent
    // Drops edits made under the former intent.
    form.outcome = { ...proposed.value }
    form.closeArguments = closePayloadForIntent(intent)
    // A false positive skips the blockers here, but submitGuidedClose still checks them.
    form.step = blockers.value.length > 0 && intent !== 'FALSE_POSITIVE' ? 'blockers' : 'confirm'
  }

  function stepBack() {
    form.step = form.step === 'confirm' && blockers.value.length > 0 ? 'blockers' : 'intent'
  }

  function quickResolveBlocker({ id }: AlertTask, resolution: BlockerResolution['resolution']) {
    const reason = 'Resolved via SmartCloseWizard quick action.'
    return host.lifecycle.resolveBlocker(id, { resolution, reason })
  }

  async function markAllNotApplicable() {
    if (!hasLength(form.bulkReason)) return
    const askedIn = run
    const reason = form.bulkReason
    await host.lifecycle.resolveAllBlockers({ resolution: 'NOT_APPLICABLE', reason })
    // The wizard may have been opened anew meanwhile, for an alert that has no intent yet.
    if (askedIn === run) form.step = 'confirm'
  }

  /** Null while blockers hold the alert open; else the writes, to be run once the sheet is shut. */
  function submitGuidedClose() {
    if (host.lifecycle.blockers.value.length > 0 && !isOverridden.value) {
      form.step = 'blockers'
      return null
    }
    // Ties the writes to the present alert, as the screen may show another by the time they run.
    const writes = host.lifecycle.pinned()
    // An untouched custom form says nothing of the case, so only the close is sent.
    const isStated =
      form.intent !== 'CUSTOM' || Object.keys(editedFields(form.outcome, proposed.value)).length > 0
    const outcome = isStated && { ...form.outcome }
    const override = {
      override_blocking_followups: 1,
      override_reason: form.overrideReason,
    } as const
    const closeArguments = { ...form.closeArguments, ...(isOverridden.value && override) }
    return async () => {
      // If this throws, the close is not attempted.
      if (outcome) await writes.recordOutcome(outcome)
      const { blocked, body } = await writes.close(closeArguments)
      if (blocked) void castrelToast(trimmedText(body?.message) || t('Close failed.'), 'warning')
    }
  }

  return {
    form,
    blockers,
    isOverridden,
    restart,
    pickIntent,
    stepBack,
    quickResolveBlocker,
    markAllNotApplicable,
    submitGuidedClose,
  }
}
