/*
 * Assembles the state of the referral queue screen: one list, the loader that fills it, the board
 * that shows it and the actions on its rows. The actions share a context with the user, the list
 * and a signal that aborts when the screen's scope is disposed. Pulls are started by mounting,
 * entering, a poll, the line coming back and the page becoming visible. A search also reads the
 * phone's whole queue, and merges its hits into the same list.
 */
import { useDocumentVisibility, whenever } from '@vueuse/core'
import { onMounted, onScopeDispose, watch } from 'vue'
import { useRouter } from 'vue-router'
import { kick } from '@/records/sync'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useClock } from '@/shell/screen/useClock'
import { useLatest } from '@/shell/screen/useLatest'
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
import { matchesSearch } from './queueRow'
import { useBoard } from './screen/useBoard'
import { readWholeQueue } from './store/storedReferrals'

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
  /** Not over the screen that the officer has gone to meanwhile. */
  const showCase = (uuid: string) =>
    isShown.value && router.push(`/secondary-screening/${encodeURIComponent(uuid)}`)
  // `showCase` reads `isShown`, which is declared further down, so it must not be called before
  // this setup has finished.
  const opening = createOpening(context, showCase)
  const clockMs = useClock(1000)
  const board = useBoard(list, opening.openStates, clockMs)

  const lookup = useLatest()
  /** The list holds some pages of the phone's referrals; a search finds the others, too. */
  async function findStored() {
    const words = board.searchWords.value
    // With no search words, or with every stored page already in the list, there is nothing to
    // look up, and a search still running is cancelled.
    if (words.length === 0 || !loader.paging.hasMoreLocal) return lookup.cancel()
    const found = async (signal: AbortSignal) => {
      for await (const rows of readWholeQueue(user)) {
        // Checked for each slice, so that a search that has been replaced or cancelled adds no
        // more rows to the list.
        if (signal.aborted) return
        list.mergeFound(rows.filter(row => matchesSearch(row, words)))
      }
    }
    await lookup.run(found).catch(error => console.warn('[NQ] findStored', error))
  }
  // A reload begins the list anew.
  watch([board.searchWords, loader.loading], findStored)

  onMounted(() => {
    void loader.loadReferralQueue()
    kick('NotificationsCenter:onMounted')
  })
  // Stored rows are shown at once and the pull follows 200 ms later, so the screen does not wait
  // for the server.
  const { isShown } = useView({
    enter() {
      void loader.showStored()
      loader.backgroundSync(PULL_AFTER_ENTER_MS)
      kick('NotificationsCenter:viewEnter')
    },
  })
  usePoll(() => {
    // A poll during a full load starts no second pull, but the sync is still kicked.
    if (!loader.loading.value) loader.backgroundSync()
    kick('NotificationsCenter:poll')
  }, QUEUE_POLL_MS)
  // Runs when the line comes back, and loads the queue in full where waking the page only pulls in
  // the background.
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
    board,
    isSearching: lookup.loading,
    opening,
    claiming: createClaiming(context),
    cancelling: createCancelling(context),
    closing: createClosing(context),
    damage: createDamageActions(context, loader, showCase),
  }
}

export const [provideReferralQueue, useReferralQueue] = defineScreenState(createReferralQueue)
