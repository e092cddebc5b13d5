/*
 * Holds the follow-up queue as a summary of counts and a paged list for each group, and keeps both
 * current while the screen is open. A refresh empties the lists, loads the counts and then fills
 * the chosen group; choosing a group, following the server and moving a row work on the same map
 * of group states. That map is shallowly reactive, so a state is replaced as a whole object and
 * not edited in place. When the summary brings a snapshot, rows are taken from it and no page is
 * requested.
 */
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { dedupeBy } from '@/records/lists'
import { logger } from '@/records/logger/logger'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useView } from '@/shell/screen/useView'
import { followupApiRequest, followupLoadErrorText, reportFailedLoad } from '../followupApi'
import {
  FOLLOWUP_GROUPS,
  type FollowupGroup,
  type FollowupSummary,
  isPage,
  isSummary,
  readPage,
  readSummary,
  type TravellerFollowup,
} from '../travellerFollowup'

const PAGE_SIZE = 50

export type FollowupGroups = ReturnType<typeof useFollowupGroups>

interface FollowupGroupState {
  rows: readonly TravellerFollowup[]
  /** Of the next page; empty before the first and after the last. */
  cursor: string
  /** A first page has arrived. */
  loaded: boolean
  done: boolean
  /** Somebody has joined the group, so it is loaded anew when it is next chosen. */
  stale: boolean
  error: string
  /** The group's size at the server. */
  count: number
}

/**
 * Stands for a group that has no entry in the map. It is shared, so changes spread it into a new
 * object and leave this one as it is.
 */
const FRESH: FollowupGroupState = {
  rows: [],
  cursor: '',
  loaded: false,
  done: false,
  stale: false,
  error: '',
  count: 0,
}

const askSummary = (signal: AbortSignal, goOn = () => {}) =>
  followupApiRequest(['queue'], { query: { summary: 1 }, signal, goOn, isWhole: isSummary })

function askPage(group: FollowupGroup, cursor: string, signal: AbortSignal, goOn = () => {}) {
  const query = { group, limit: PAGE_SIZE, cursor }
  return followupApiRequest(['queue'], { query, signal, goOn, isWhole: isPage })
}

/**
 * Rows are joined by id, because the queue can shift between two requests and bring a row twice:
 * 50 held and 50 new with 2 in common make 98. A count of 0 falls back to the rows held, and an
 * empty cursor ends the group.
 */
function withPage(held: FollowupGroupState, data: unknown): FollowupGroupState {
  const { cursor, count, ...page } = readPage(data)
  const rows = dedupeBy([...held.rows, ...page.rows], row => row.id)
  const size = count > 0 ? count : rows.length
  return { ...held, rows, cursor, done: !cursor, count: size, loaded: true }
}

/** The server's counts, and the travellers of each group a page at a time. */
export function useFollowupGroups() {
  const current = ref<FollowupGroup>('overdue')
  const summary = shallowRef<FollowupSummary | null>(null)
  const summaryError = ref('')
  /** When the counts were told that are shown. */
  const answeredAt = ref(0)
  const states = shallowReactive(new Map<FollowupGroup, FollowupGroupState>())
  const summaryLoad = useLatest()
  const pageLoad = useLatest()
  const follows = useLatest()
  const lastAsked = ref<FollowupGroup | null>(null)
  /** On coming to the screen, the counts decide which group is shown first. */
  let isArriving = false

  const stateOf = (key: FollowupGroup) => states.get(key) ?? FRESH
  const change = (key: FollowupGroup, changes: Partial<FollowupGroupState>) =>
    states.set(key, { ...stateOf(key), ...changes })

  const group = computed(() => stateOf(current.value))
  // One page load serves all groups, so it counts as loading only for the group that was asked for
  // last.
  const groupLoading = computed(() => pageLoad.loading.value && lastAsked.value === current.value)

  const { isShown } = useView({
    leave() {
      summaryLoad.cancel()
      pageLoad.cancel()
      follows.cancel()
    },
  })
  useFollowing(follow, {
    enter() {
      // Offline with counts already shown, follow() returns at once; the flag stays off then, or a
      // much later answer would switch the group under the officer.
      isArriving = isOnline.value || !summary.value
      return summary.value ? follow() : refresh()
    },
  })

  async function refresh() {
    pageLoad.cancel()
    states.clear()
    await loadSummary()
  }

  async function loadSummary() {
    if (!isShown.value) return
    follows.cancel()
    summaryError.value = ''
    const startedAt = performance.now()
    let filling: Promise<void> | undefined
    await summaryLoad.run(
      askSummary,
      answer => {
        if (answer.failure) {
          summaryError.value = reportFailedLoad('summary', answer.failure)
          return
        }
        summaryError.value = ''
        const { counts } = takeSummary(readSummary(answer.body))
        logger.timing('followup', 'summary', performance.now() - startedAt, counts)
        filling = fillGroup()
      },
      { onLate: () => (summaryError.value = t('The server did not answer')) },
    )
    // The answer handler returns nothing to wait for, so the filling is carried out of it; callers
    // wait for the rows as well as the counts.
    await filling
  }

  function takeSummary(read: FollowupSummary) {
    summary.value = read
    answeredAt.value = Date.now()
    // With 3 overdue an arrival opens on 'overdue', with 0 on 'due_today'. The flag is cleared
    // right after, so later answers leave the chosen group alone.
    if (isArriving) current.value = read.counts.overdue > 0 ? 'overdue' : 'due_today'
    isArriving = false
    return read
  }

  /** Asks again for the counts and the rows that are shown; they stay until the answer is there. */
  async function follow() {
    if (!isOnline.value || summaryLoad.loading.value || pageLoad.loading.value) return
    await follows.run(async signal => {
      const answer = await askSummary(signal)
      if (signal.aborted) return
      if (answer.failure) {
        summaryError.value = followupLoadErrorText(answer.failure)
        // While no counts have ever been shown, the next answer may still pick the first group.
        isArriving = summary.value === null
        return
      }
      summaryError.value = ''
      const { snapshot } = takeSummary(readSummary(answer.body))
      // The current group is read after takeSummary, which may just have changed it. With a
      // snapshot, clearing the states makes other groups be rebuilt from it when they are chosen.
      if (!snapshot) return followRows(current.value, signal)
      states.clear()
      await loadMore()
    })
  }

  async function followRows(key: FollowupGroup, signal: AbortSignal) {
    // As many rows are read again as are shown: for 120 rows and pages of 50, three requests. They
    // gather apart from the shown state and replace it at the end, so a failure on the way leaves
    // the old rows with an error beside them. An empty group still asks for one page.
    const wanted = Math.max(stateOf(key).rows.length, 1)
    let read = FRESH
    let cursor: string
    do {
      cursor = read.cursor
      const answer = await askPage(key, cursor, signal)
      if (signal.aborted) return
      if (answer.failure) return void change(key, { error: followupLoadErrorText(answer.failure) })
      read = withPage(read, answer.data)
    } while (read.rows.length < wanted && !read.done && read.cursor !== cursor)
    states.set(key, read)
  }

  /** A group that holds nobody is not empty until the server has no page left. */
  async function fillGroup() {
    const { rows, error } = group.value
    // An error stops the automatic filling; calling loadMore directly clears it and tries again.
    if (rows.length === 0 && !error && !groupLoading.value) await loadMore()
  }

  async function loadMore() {
    // The key is fixed before the request, since another group may be chosen before the answer,
    // and the page must land in the group it was asked for.
    const key = current.value
    const { done, cursor } = stateOf(key)
    if (done || !isShown.value) return
    const snapshot = summary.value?.snapshot
    if (snapshot) {
      const rows = snapshot.get(key) ?? []
      return void states.set(key, { ...FRESH, rows, count: rows.length, loaded: true, done: true })
    }
    follows.cancel()
    change(key, { error: '' })
    lastAsked.value = key
    const isNewest = await pageLoad.run(
      signal => askPage(key, cursor, signal),
      answer => {
        // The state is read again here, so a row that was moved away during the request is not
        // brought back by the older list.
        if (!answer.failure) return states.set(key, withPage(stateOf(key), answer.data))
        return change(key, { error: reportFailedLoad('page', answer.failure, { group: key }) })
      },
    )
    // A cursor that stands still would be asked for without end.
    if (isNewest && stateOf(key).cursor !== cursor) await fillGroup()
  }

  function reloadGroup() {
    states.delete(current.value)
    return loadMore()
  }

  function choose(key: FollowupGroup) {
    if (key === current.value) return
    current.value = key
    isArriving = false
    summaryError.value = ''
    // The computed group already stands for the new key. A group that was never loaded or is stale
    // starts again at its first page; otherwise its rows show at once and are then followed.
    const { loaded, stale } = group.value
    void (!loaded || stale ? reloadGroup() : fillGroup().then(follow))
  }

  /** Files a traveller where the server says that they now stand; without a bucket, nowhere. */
  async function moveFollowupRow({ id }: TravellerFollowup, bucket: unknown) {
    for (const key of FOLLOWUP_GROUPS) {
      const { rows, count } = stateOf(key)
      const others = rows.filter(row => row.id !== id)
      const isHeld = others.length < rows.length
      // A row held in overdue with bucket 'due_today' takes overdue from 4 to 3 and marks
      // due_today stale. A row already in its bucket stays where it is.
      if (isHeld && key !== bucket) change(key, { rows: others, count: Math.max(count - 1, 0) })
      if (!isHeld && key === bucket) change(key, { stale: true })
    }
    // This corrects the counts changed above by the server's own, and fills the current group
    // again if its last shown row has just left.
    await loadSummary()
  }

  return {
    current,
    group,
    groupLoading,
    summary,
    summaryError,
    answeredAt,
    summaryLoading: summaryLoad.loading,
    refresh,
    loadSummary,
    loadMore,
    reloadGroup,
    choose,
    moveFollowupRow,
  }
}
