import { computed, reactive, ref } from 'vue'
import { kick } from '@/records/sync'
import { isOnline } from '@/shell/screen/isOnline'
import type { QueueContext } from '../queueList'
import { createReconciler } from '../store/reconcile'
import { repairReferrals } from '../store/repairs'
import { purgeStaleAgainstServer } from '../store/stalePurge'
import {
  LOCAL_PAGE_SIZE,
  readIdbPage,
  readOutlines,
  readReferrals,
  readUnclosedPage,
} from '../store/storedReferrals'
import {
  forgetQueueMarker,
  readLastRefresh,
  readQueueMarker,
  saveQueueMarker,
  stampQueueRefresh,
} from './marker'
import { fetchChanges, fetchFirstPages, fetchServerPage, type ServerPage } from './serverPage'
import { writeToIdb } from './writeToIdb'

const PULL_DELAY_MS = 500

/** Fills the list from the phone's store, and the store from the server. Nothing here throws. */
export function createQueueLoader(context: QueueContext) {
  const { user, list, ended } = context
  const loading = ref(true)
  const loadingMore = ref(false)
  const pulling = ref(false)
  const pullFailed = ref(false)
  const lastRefreshAt = ref(readLastRefresh())
  const paging = reactive({
    localOffset: 0,
    hasMoreLocal: true,
    nextServerPage: 1,
    hasMoreServer: true,
    serverTotal: 0,
  })
  const reconcileStaleNotifications = createReconciler(context)

  let pullTimer: ReturnType<typeof setTimeout> | undefined
  ended.addEventListener('abort', () => clearTimeout(pullTimer))

  async function takeLocalPage(offset: number) {
    const rows = await readIdbPage(user, offset)
    paging.localOffset = offset + LOCAL_PAGE_SIZE
    paging.hasMoreLocal = rows.length === LOCAL_PAGE_SIZE
    return rows
  }

  /** An empty queue is good news only when the server has said so. */
  async function heard<Page>(asked: Promise<Page | null>) {
    const answer = await asked
    pullFailed.value = !answer && isOnline.value
    return answer
  }

  function notePosition({ page, pages, total }: ServerPage) {
    paging.serverTotal = total
    paging.nextServerPage = page + 1
    paging.hasMoreServer = page < pages
  }

  async function takePulled(pulled: ServerPage) {
    if (await writeToIdb(context, pulled.items)) saveQueueMarker(pulled)
    lastRefreshAt.value = stampQueueRefresh()
  }

  function recount() {
    void list.refreshIdbStats()
    void list.loadDamaged()
  }

  /** Who waits, and what became of those shown as waiting, ahead of any pass over the whole store. */
  async function showUnclosed() {
    try {
      const unclosed = await readUnclosedPage(user)
      const known = new Set(unclosed.map(({ client_uuid }) => client_uuid))
      const others = list.queueRows.value
        .filter(row => row.notification_status !== 'CLOSED' && !known.has(row.notification_uuid))
        .map(row => row.notification_uuid)
      list.mergeIntoList([...unclosed, ...(await readReferrals(others))])
    } catch (error) {
      console.warn('[NQ] readIdbPage', error)
    }
  }

  /** Repairs the store, shows it, pulls the whole queue and purges what the server has no more. */
  async function loadReferralQueue() {
    loading.value = true
    Object.assign(paging, { nextServerPage: 1, hasMoreServer: true })
    try {
      await showUnclosed()
      void list.refreshIdbStats()
      await repairReferrals(user)
      list.replace(await takeLocalPage(0))
      recount()
      if (isOnline.value) await pullAndPurge()
    } catch (error) {
      console.warn('[NQ] load error', error)
      forgetQueueMarker()
      lastRefreshAt.value = null
    } finally {
      loading.value = false
    }
  }

  async function pullAndPurge() {
    // Without the store there is nothing to purge, but the server's rows may still be written.
    const rowsBefore = await readOutlines().catch(() => [])
    const pulled = await heard(fetchFirstPages(context))
    if (ended.aborted) return
    if (!pulled?.items.length && !pulled?.serverTimeMs) forgetQueueMarker()
    if (!pulled) return
    notePosition(pulled)
    await takePulled(pulled)
    void list.refreshIdbStats()
    await purgeStaleAgainstServer(pulled, rowsBefore)
    list.replace(await takeLocalPage(0))
    void list.refreshIdbStats()
  }

  /** Takes in what other screens have written while this one was covered. */
  async function showStored() {
    await showUnclosed()
    void list.refreshIdbStats()
    list.merge(await readIdbPage(user))
    await reconcileStaleNotifications()
    recount()
  }

  /** The next page of the phone, and after its last the next of the server. */
  async function loadMore() {
    if (loadingMore.value) return
    loadingMore.value = true
    try {
      const rows = paging.hasMoreLocal ? await takeLocalPage(paging.localOffset) : []
      if (rows.length > 0) return list.merge(rows)
      const answer =
        paging.hasMoreServer && (await heard(fetchServerPage(context, paging.nextServerPage)))
      if (!answer) return
      notePosition(answer)
      await writeToIdb(context, answer.items)
      void list.refreshIdbStats()
    } catch (error) {
      console.warn('[NQ] loadMore error', error)
    } finally {
      loadingMore.value = false
    }
  }

  /** Pulls the latest changes after a delay; of several calls within it, the last one counts. */
  function backgroundSync(delayMs = PULL_DELAY_MS) {
    if (!isOnline.value || pulling.value || ended.aborted) return
    clearTimeout(pullTimer)
    pullTimer = setTimeout(pullChanges, delayMs)
  }

  async function pullChanges() {
    pulling.value = true
    try {
      const changes = await heard(fetchChanges(context, readQueueMarker()))
      if (changes) await takePulled(changes)
      await reconcileStaleNotifications()
      recount()
    } catch (error) {
      console.warn('[NQ] backgroundSync error', error)
    } finally {
      pulling.value = false
    }
  }

  /** Pulls the whole queue, without repairs or purge. */
  async function manualRefresh() {
    loading.value = true
    forgetQueueMarker()
    try {
      list.merge(await takeLocalPage(0))
      const pulled = await heard(fetchFirstPages(context))
      if (pulled) {
        notePosition(pulled)
        await takePulled(pulled)
      }
      recount()
      kick('NotificationsCenter:manualRefresh')
    } catch (error) {
      console.warn('[NQ] manualRefresh error', error)
    } finally {
      loading.value = false
    }
  }

  return {
    loading,
    loadingMore,
    pulling,
    hasFailed: computed(() => pullFailed.value && isOnline.value),
    lastRefreshAt,
    paging,
    loadReferralQueue,
    showStored,
    loadMore,
    backgroundSync,
    manualRefresh,
  }
}

export type QueueLoader = ReturnType<typeof createQueueLoader>
