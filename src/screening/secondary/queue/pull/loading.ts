import { computed, type Ref, reactive, ref } from 'vue'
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
import {
  fetchChanges,
  fetchFirstPages,
  fetchServerPage,
  type PageAsker,
  type QueueServerItem,
  type ServerPage,
} from './serverPage'
import { underSign } from './underSign'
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

  /** Unlike its sign until the very end: two pulls at once would tell the same. */
  let isPulling = false
  let pullTimer: ReturnType<typeof setTimeout> | undefined
  ended.addEventListener('abort', () => clearTimeout(pullTimer))

  async function takeLocalPage(offset: number) {
    const rows = await readIdbPage(user, offset)
    paging.localOffset = offset + LOCAL_PAGE_SIZE
    paging.hasMoreLocal = rows.length === LOCAL_PAGE_SIZE
    return rows
  }

  /** What takes the server too long shows as without an answer, until there is one. */
  function awaited(sign: Ref<boolean>, work: (asker: PageAsker) => Promise<unknown>) {
    return underSign(
      sign,
      goOn => work({ ...context, goOn }),
      () => (pullFailed.value = isOnline.value),
    )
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

  const store = (items: readonly QueueServerItem[]) => writeToIdb(context, items)

  function noteRefresh(pulled: ServerPage, areStored: boolean) {
    if (areStored) saveQueueMarker(pulled)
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
  const loadReferralQueue = () => awaited(loading, repairAndPull)

  async function repairAndPull(asker: PageAsker) {
    Object.assign(paging, { nextServerPage: 1, hasMoreServer: true })
    try {
      await showUnclosed()
      void list.refreshIdbStats()
      await repairReferrals(user)
      list.replace(await takeLocalPage(0))
      recount()
      if (isOnline.value) await pullAndPurge(asker)
    } catch (error) {
      console.warn('[NQ] load error', error)
      forgetQueueMarker()
      lastRefreshAt.value = null
    }
  }

  async function pullAndPurge(asker: PageAsker) {
    // Without the store there is nothing to purge, but the server's rows may still be written.
    const rowsBefore = await readOutlines().catch(() => [])
    const pulled = await heard(fetchFirstPages(asker))
    if (ended.aborted) return
    if (!pulled?.items.length && !pulled?.serverTimeMs) forgetQueueMarker()
    if (!pulled) return
    notePosition(pulled)
    noteRefresh(pulled, await store(pulled.items))
    void list.refreshIdbStats()
    const purged = await purgeStaleAgainstServer(pulled, rowsBefore)
    // Whoever no longer waits for it may have searched or loaded more since.
    if (loading.value) list.replace(await takeLocalPage(0))
    else for (const uuid of purged) list.remove(uuid)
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
    if (!loadingMore.value) await awaited(loadingMore, showNextPage)
  }

  async function showNextPage(asker: PageAsker) {
    try {
      const rows = paging.hasMoreLocal ? await takeLocalPage(paging.localOffset) : []
      if (rows.length > 0) return list.merge(rows)
      const answer =
        paging.hasMoreServer && (await heard(fetchServerPage(asker, paging.nextServerPage)))
      if (!answer) return
      notePosition(answer)
      await store(answer.items)
      void list.refreshIdbStats()
    } catch (error) {
      console.warn('[NQ] loadMore error', error)
    }
  }

  /** Pulls the latest changes after a delay; of several calls within it, the last one counts. */
  function backgroundSync(delayMs = PULL_DELAY_MS) {
    if (!isOnline.value || isPulling || ended.aborted) return
    clearTimeout(pullTimer)
    pullTimer = setTimeout(() => underSign(pulling, pullChanges), delayMs)
  }

  async function pullChanges(goOn: () => void) {
    isPulling = true
    try {
      const changes = await heard(fetchChanges({ ...context, goOn }, readQueueMarker(), store))
      if (changes) noteRefresh(changes, changes.areStored)
      await reconcileStaleNotifications()
      recount()
    } catch (error) {
      console.warn('[NQ] backgroundSync error', error)
    } finally {
      isPulling = false
    }
  }

  /** Pulls the whole queue, without repairs or purge. */
  const manualRefresh = () => awaited(loading, pullAll)

  async function pullAll(asker: PageAsker) {
    forgetQueueMarker()
    try {
      list.merge(await takeLocalPage(0))
      const pulled = await heard(fetchFirstPages(asker))
      if (pulled) {
        notePosition(pulled)
        noteRefresh(pulled, await store(pulled.items))
      }
      recount()
      kick('NotificationsCenter:manualRefresh')
    } catch (error) {
      console.warn('[NQ] manualRefresh error', error)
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
