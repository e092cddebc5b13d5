import { computed, type MaybeRefOrGetter, shallowRef, toValue, watch } from 'vue'
import { alertOutbox } from '@/records/alertOutbox'
import { getDeviceId } from '@/records/device'
import { looseText } from '@/records/values'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { currentUser } from '@/shell/signIn/currentUser'
import { castrelToast } from '@/shell/widgets/toasts'
import { upperKey } from '@/shell/wording'
import { alertApiRequest } from './alertApi'
import { advisorUnavailable, readAdvisor } from './caseFile/advisor'
import {
  type AlertNoticeRow,
  readCaseFile,
  readCaseOutcome,
  readCommsInbox,
} from './caseFile/caseFile'
import { readCaseFileCache } from './caseFile/caseFileCache'
import { useCaseFile } from './caseFile/useCaseFile'
import type { WriteTarget } from './runAlertWrite'
import { statusWrites } from './statusWrites'
import { workWrites } from './workWrites'

export type AlertLifecycle = ReturnType<typeof useAlertLifecycle>

const writesOn = (targetNow: () => WriteTarget) => ({
  ...statusWrites(targetNow),
  ...workWrites(targetNow),
})

/**
 * Reads and changes one alert, with or without a network. When the id changes, all that is shown
 * is cleared, and what was begun for the alert before still ends on that one.
 */
export function useAlertLifecycle(id: MaybeRefOrGetter<number | string | null | undefined>) {
  const alertId = computed(() => Number(toValue(id)) || 0)
  const file = useCaseFile(alertId)
  const { caseFile } = file.state
  const queuedOperations = computed(() =>
    alertOutbox.value.filter(op => Number(op.alert_id) === alertId.value),
  )
  /** Sent or on its way; null when there is none. */
  const recordedOutcome = computed(() => {
    const queued = queuedOperations.value
      .filter(op => op.kind === 'outcome.record' && !op.refused)
      .at(-1)
    return readCaseOutcome(queued?.body) ?? caseFile.value?.case_outcome ?? null
  })
  /** By the server's word, not only by the phone's copy. */
  const isClosedOnServer = computed(() => {
    const isFresh = !file.state.isStale.value && !file.state.hasFailed.value
    return isFresh && caseFile.value?.alert?.status === 'CLOSED'
  })
  /** Undefined until somebody has asked for newer advice than the case file's. */
  const askedAdvisor = shallowRef<ReturnType<typeof readAdvisor>>()
  const advisor = computed(() => {
    const { value } = askedAdvisor
    return value === undefined ? (caseFile.value?.advisor ?? null) : value
  })
  const commsInbox = shallowRef<AlertNoticeRow[]>([])

  function forget() {
    askedAdvisor.value = undefined
    commsInbox.value = []
  }
  watch(alertId, forget, { flush: 'sync' })

  const askedNow = () => ({ alertId: alertId.value, userId: Number(currentUser.value?.id) || 0 })

  function targetNow(): WriteTarget {
    const asked = askedNow()
    const atStart = caseFile.value
    return {
      ...asked,
      user: currentUser.value,
      noted: file.notedNow(asked),
      caseFile() {
        if (file.isShowing(asked) && caseFile.value) return caseFile.value
        const cached = readCaseFileCache(asked.alertId, asked.userId)
        return cached ? readCaseFile(cached.data) : atStart
      },
      change: edit => file.change(asked, edit),
      reload: () => file.load(asked, true),
      recordLastError: (answer, fallback) => file.recordLastError(asked, answer, fallback),
    }
  }

  /**
   * Nothing without an alert, without a network, or when another alert is shown by then. Silent, it
   * gives no failure either: what is shown stays.
   */
  async function askOnline(subject: string, offlineWarning: string, silent: boolean) {
    const asked = askedNow()
    if (!asked.alertId) return null
    if (!isOnline.value) return silent ? null : void castrelToast(offlineWarning, 'warning')
    const path = `/alerts/${asked.alertId}/${subject}`
    const answer = await alertApiRequest('GET', path, { uid: asked.userId })
    return file.isShowing(asked) && (answer.ok || !silent) ? answer : null
  }

  async function loadAdvisor({ silent = false } = {}) {
    const warning = t('Advisor needs network — showing cached recommendation.')
    const answer = await askOnline('advisor', warning, silent)
    if (answer)
      askedAdvisor.value = answer.ok ? readAdvisor(answer.data) : advisorUnavailable(answer.status)
    return advisor.value
  }

  async function loadCommsInbox({ silent = false } = {}) {
    const answer = await askOnline('comms-inbox', t('Notifications need network.'), silent)
    if (answer) commsInbox.value = readCommsInbox(answer.data).notifications
    return answer?.ok ? commsInbox.value : null
  }

  /** For a notice only: every write is sent from any phone. */
  const isWritableHere = computed(() => {
    const alert = caseFile.value?.alert
    if (upperKey(currentUser.value?.role_key) === 'NATIONAL_ADMIN') return true
    const device = looseText(alert?.device_id ?? alert?.origin_device_id).trim()
    return device === '' || device === getDeviceId().trim()
  })

  return {
    ...file.state,
    advisor,
    commsInbox,
    blockers: computed(() => caseFile.value?.blockers ?? []),
    queuedOperations,
    recordedOutcome,
    isClosedOnServer,
    isReadOnlyByDevice: computed(() => !isWritableHere.value),
    loadCaseFile: ({ silent = false } = {}) => file.load(askedNow(), silent),
    loadAdvisor,
    loadCommsInbox,
    ...writesOn(targetNow),
    /** The writes, tied to the present alert and user: for an action that makes several. */
    pinned() {
      const target = targetNow()
      return writesOn(() => target)
    },
  }
}
