import { whenever } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import type { AlertOutboxOp } from '@/records/alertOutbox'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useView } from '@/shell/screen/useView'
import { type AlertTask, readCaseFile } from '../lifecycle/caseFile/caseFile'
import { isFlushing } from '../lifecycle/outbox/flush'
import { tellAlreadyClosed } from '../lifecycle/runAlertWrite'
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

  const { isShown } = useView({ enter: loadWarRoom })

  /** Ends when the case file is in; advice and notices follow, unless the screen was left. */
  async function loadWarRoom() {
    await lifecycle.loadCaseFile()
    if (!isShown.value) return
    void lifecycle.loadAdvisor()
    void lifecycle.loadCommsInbox()
  }

  /** The phone's copy may be old: a colleague may have closed the alert or recorded an outcome. */
  watch(sheet, async name => {
    if (name !== 'close' && name !== 'outcome') return
    await lifecycle.loadCaseFile({ silent: true })
    if (sheet.value !== 'close' || !lifecycle.isClosedOnServer.value) return
    shut('close')
    tellAlreadyClosed()
  })

  whenever(isOnline, () => {
    const isFresh = lifecycle.caseFile.value && !lifecycle.isStale.value
    if (isShown.value && !isFresh) void loadWarRoom()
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
    if (hasNews && isShown.value) void lifecycle.loadCaseFile({ silent: true })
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
