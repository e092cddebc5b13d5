import { computed, ref, shallowRef, watch } from 'vue'
import type { AlertOutboxOp } from '@/records/alertOutbox'
import { defineScreenState } from '@/shell/screen/screenState'
import { useFollowing } from '@/shell/screen/useFollowing'
import { type AlertTask, readCaseFile } from '../lifecycle/caseFile/caseFile'
import { isFlushing } from '../lifecycle/outbox/flush'
import { tellAlreadyClosed, tellNewerStep } from '../lifecycle/runAlertWrite'
import { useAlertLifecycle } from '../lifecycle/useAlertLifecycle'
import type { SectionId } from './sections'

export type SheetName =
  | 'more'
  | 'close'
  | 'resolveBlocker'
  | 'reassign'
  | 'escalate'
  | 'reopen'
  | 'outcome'
  | 'breach'
  | 'followup'
  | 'evidence'

export type WarRoom = ReturnType<typeof createWarRoom>

const NO_CASE_FILE = readCaseFile({})

function createWarRoom(alertId: number) {
  const lifecycle = useAlertLifecycle(alertId)
  const caseFile = computed(() => lifecycle.caseFile.value ?? NO_CASE_FILE)
  const activeSection = ref<SectionId>('overview')
  /** A sheet covers the screen, so one is open at a time. */
  const sheet = ref<SheetName | null>(null)
  const selectedBlocker = shallowRef<AlertTask | null>(null)
  const commentDraft = ref('')
  const actionBusy = ref(false)

  /** Ends when the case file is in; advice and notices follow, unless the screen was left. */
  async function loadWarRoom({ silent = false } = {}) {
    await lifecycle.loadCaseFile({ silent })
    if (!isShown.value) return
    void lifecycle.loadAdvisor({ silent })
    void lifecycle.loadCommsInbox({ silent })
  }

  /** What a sheet or an action works on does not change beneath its officer. */
  const isAtWork = computed(() => sheet.value !== null || actionBusy.value)
  let hasWaited = false

  async function renew() {
    hasWaited = isAtWork.value
    if (!hasWaited) await loadWarRoom({ silent: true })
  }
  watch(isAtWork, atWork => {
    if (!atWork && hasWaited && isShown.value) void renew()
  })

  /** Own steps show that the server has yet to hear of, and its case file would take them back. */
  const isAhead = () =>
    lifecycle.queuedOperations.value.some(op => !op.refused) &&
    caseFile.value.timeline.some(event => event.pending)
  const follow = () => isAhead() || renew()
  const { isShown } = useFollowing(follow, {
    enter: () => (lifecycle.caseFile.value ? follow() : loadWarRoom()),
  })

  const countReopens = () =>
    caseFile.value.timeline.filter(event => event.event_code === 'ALERT_REOPENED').length

  /**
   * The phone's copy may be old. Both sheets show an outcome that a colleague has recorded, but
   * neither that the alert was closed or reopened.
   */
  watch(sheet, async name => {
    if (name !== 'close' && name !== 'outcome') return
    const knownReopens = countReopens()
    await lifecycle.loadCaseFile({ silent: true })
    if (sheet.value !== 'close') return
    if (lifecycle.isClosedOnServer.value) tellAlreadyClosed()
    else if (countReopens() > knownReopens) tellNewerStep()
    else return
    shut('close')
  })

  /** What the server has said to queued writes shows once the whole outbox has been gone through. */
  let queued = lifecycle.queuedOperations.value
  watch([lifecycle.queuedOperations, isFlushing], ([operations, sending]) => {
    if (sending) return
    const isAnswered = ({ id, refused }: AlertOutboxOp) => {
      const left = operations.find(op => op.id === id)
      return !left || (left.refused && !refused)
    }
    const hasNews = queued.some(isAnswered)
    queued = operations
    if (hasNews && isShown.value) void renew()
  })

  /** A second action while one runs is dropped, and gives nothing. */
  async function runExclusive<Result>(action: () => Promise<Result>) {
    if (actionBusy.value) return undefined
    actionBusy.value = true
    try {
      return await action()
    } finally {
      actionBusy.value = false
    }
  }

  /** Leaves alone another sheet that was opened meanwhile. */
  function shut(name: SheetName) {
    if (sheet.value === name) sheet.value = null
  }

  /** Whether the write is done or queued; only then its sheet shuts. */
  async function submitSheet(name: SheetName, write: () => Promise<{ ok: boolean }>) {
    const result = await runExclusive(write)
    if (result?.ok) shut(name)
    return result?.ok === true
  }

  return {
    lifecycle,
    caseFile,
    activeSection,
    sheet,
    selectedBlocker,
    commentDraft,
    actionBusy,
    loadWarRoom,
    runExclusive,
    shut,
    submitSheet,
  }
}

/** Makes the state of one alert's war room, for the screen and all that it draws. */
export const [provideWarRoom, useWarRoom] = defineScreenState(createWarRoom)
