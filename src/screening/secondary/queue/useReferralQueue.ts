import { useDocumentVisibility, whenever } from '@vueuse/core'
import { onMounted, onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { kick } from '@/records/sync'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useClock } from '@/shell/screen/useClock'
import { usePoll } from '@/shell/screen/usePoll'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { createCancelling } from './actions/cancel'
import { createClaiming } from './actions/claim'
import { createClosing } from './actions/close'
import { createDamageActions } from './actions/damaged'
import { createOpening } from './actions/open'
import { createQueueLoader } from './pull/loading'
import { createQueueList } from './queueList'
import { useBoard } from './screen/useBoard'

const QUEUE_POLL_MS = 8000
const PULL_AFTER_ENTER_MS = 200
const PULL_AFTER_WAKING_MS = 150

function createReferralQueue() {
  const user = useUser()
  const router = useRouter()
  const lifetime = new AbortController()
  onScopeDispose(() => lifetime.abort())

  const list = createQueueList(user)
  const context = { user, list, ended: lifetime.signal }
  const loader = createQueueLoader(context)
  const showCase = (uuid: string) => router.push(`/secondary-screening/${encodeURIComponent(uuid)}`)
  const opening = createOpening(context, showCase)
  const clockMs = useClock(1000)

  onMounted(() => {
    void loader.loadReferralQueue()
    kick('NotificationsCenter:onMounted')
  })
  useView({
    enter() {
      void loader.showStored()
      loader.backgroundSync(PULL_AFTER_ENTER_MS)
      kick('NotificationsCenter:viewEnter')
    },
  })
  usePoll(() => {
    if (!loader.loading.value) loader.backgroundSync()
    kick('NotificationsCenter:poll')
  }, QUEUE_POLL_MS)
  whenever(isOnline, loader.loadReferralQueue)
  const visibility = useDocumentVisibility()
  whenever(
    () => visibility.value === 'visible',
    () => loader.backgroundSync(PULL_AFTER_WAKING_MS),
  )

  return {
    user,
    clockMs,
    list,
    loader,
    board: useBoard(list, opening.openStates, clockMs),
    opening,
    claiming: createClaiming(context),
    cancelling: createCancelling(context),
    closing: createClosing(context),
    damage: createDamageActions(context, loader, showCase),
  }
}

export const [provideReferralQueue, useReferralQueue] = defineScreenState(createReferralQueue)
