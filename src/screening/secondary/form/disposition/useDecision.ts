import { computed, onScopeDispose, reactive, ref, shallowRef, watchSyncEffect } from 'vue'
import type { RiskLevel } from '@/records/kinds/codes'
import type { CaseDecision, SecondaryAction } from '@/records/kinds/secondaryCase'
import { dedupeBy } from '@/records/lists'
import { newClientUuid } from '@/records/recordEnvelope'
import { channelConfigured, subscribe } from '@/records/server/bootstrap'
import { isFlagSet } from '@/records/values'
import { defineScreenState } from '@/shell/screen/screenState'
import { normaliseSyndromeCode } from '../../syndromeCodes'
import type { FormRow } from '../case/caseRows'
import {
  FOLLOWUP_CHANNELS,
  type FollowupChannel,
  LEGACY_ACTION_MAP,
  LEGACY_DISPOSITION_MAP,
} from '../data/decisionOptions'

/** Follow-up is no choice: every filed case is followed up by its district. */
export const FOLLOW_UP = { followup_required: 1, followup_assigned_level: 'DISTRICT' } as const

export interface Decision {
  syndrome_classification: string
  risk_level: RiskLevel | ''
  final_disposition: string
  officer_notes: string
  followup_consent: boolean
  followup_channel_pref: FollowupChannel
}

const UNDECIDED: Decision = {
  syndrome_classification: '',
  risk_level: '',
  final_disposition: '',
  officer_notes: '',
  followup_consent: false,
  followup_channel_pref: 'SMS',
}

/** The channels that the server can send on; all of them when it names none. */
function availableFollowupChannels() {
  const configured = FOLLOWUP_CHANNELS.filter(({ value }) => channelConfigured(value))
  return configured.length > 0 ? configured : FOLLOWUP_CHANNELS
}

/** What is to happen to the traveller, and what was done: the answers of step 5. */
export const [provideDecision, useDecision] = defineScreenState(() => {
  const decision = reactive({ ...UNDECIDED })
  const doneActions = ref<FormRow<SecondaryAction>[]>([])
  /** The disposition is a release that the form proposed and the officer has not touched. */
  const isReleasePreset = ref(false)

  const channels = shallowRef(availableFollowupChannels())
  onScopeDispose(subscribe(() => (channels.value = availableFollowupChannels())))
  // At once: a moment after the form has started, the change would count as the officer's edit.
  watchSyncEffect(() => {
    const offered = channels.value.map(({ value }) => value)
    if (!offered.includes(decision.followup_channel_pref) && offered[0]) {
      decision.followup_channel_pref = offered[0]
    }
  })

  const doneCodes = computed(() => doneActions.value.map(row => row.action_code))
  const isActionDone = (code: string) => doneCodes.value.includes(code)

  function toggleAction(action_code: string) {
    if (isActionDone(action_code)) {
      doneActions.value = doneActions.value.filter(row => row.action_code !== action_code)
    } else {
      doneActions.value.push({
        client_uuid: newClientUuid(),
        action_code,
        is_done: 1,
        details: null,
      })
    }
  }

  function chooseDisposition(code: string) {
    decision.final_disposition = code
    isReleasePreset.value = false
  }

  /** Proposes the release or takes the proposal back; the officer's own choice always stays. */
  function presetRelease(isAdvised: boolean) {
    if (decision.final_disposition && !isReleasePreset.value) return
    decision.final_disposition = isAdvised ? 'RELEASED_NO_CONDITION' : ''
    isReleasePreset.value = isAdvised
  }

  function restoreDecision(stored: CaseDecision, actions: readonly FormRow<SecondaryAction>[]) {
    const disposition = stored.final_disposition ?? ''
    decision.syndrome_classification = normaliseSyndromeCode(stored.syndrome_classification)
    decision.risk_level = stored.risk_level ?? ''
    decision.officer_notes = stored.officer_notes ?? ''
    chooseDisposition(LEGACY_DISPOSITION_MAP.get(disposition) ?? disposition)
    const done = actions
      .filter(row => isFlagSet(row.is_done))
      .map(row => ({
        ...row,
        action_code: LEGACY_ACTION_MAP.get(row.action_code) ?? row.action_code,
      }))
    doneActions.value = dedupeBy(done, row => row.action_code)
  }

  function resetDecision() {
    Object.assign(decision, UNDECIDED)
    doneActions.value = []
    isReleasePreset.value = false
  }

  return {
    decision,
    channels,
    doneActions,
    doneCodes,
    isReleasePreset,
    isActionDone,
    toggleAction,
    chooseDisposition,
    presetRelease,
    restoreDecision,
    resetDecision,
  }
})
