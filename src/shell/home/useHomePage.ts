/*
 * Gathers the figures of the home page from the device's cache, from four server reads and from
 * the sync queue, and hands them out as refs and computed values. Answers are kept with the time
 * at which they were told, and the computed values hide them once they are too old for their use.
 * `loadHome` shows the cache first and then asks the server, while the polls and `enter` renew the
 * figures later. The reads send the current `audience`, so a change of scope has to cancel them
 * and empty the state before it loads again.
 */
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { askPatiently } from '@/records/server/askPatiently'
import { isOnline } from '@/shell/screen/isOnline'
import { useClock } from '@/shell/screen/useClock'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { usePoll } from '@/shell/screen/usePoll'
import { useUser } from '@/shell/screen/useUser'
import { criticalCounts, criticalSituation } from './criticalSituation'
import { homeFigures } from './figures'
import {
  isCurrent,
  isOfToday,
  readHomeCache,
  SUMMARY_CACHE,
  type Told,
  TREND_CACHE,
  writeHomeCache,
} from './homeCache'
import {
  type HomeActivityEvent,
  type HomeLive,
  type HomeSummary,
  isLive,
  isSummary,
  readActivity,
  readTrend,
  type TrendDay,
} from './homeData'
import { isKioskOn } from './kiosk'
import { type HomeScopeFilter, homeScopeQuery, WHOLE_COUNTRY } from './scopeFilter'
import { useDeviceQueue } from './useDeviceQueue'

const LIVE_PERIOD_MS = 30_000
const SUMMARY_PERIOD_MS = 120_000
const CLOCK_PERIOD_MS = 1000

export interface ActivityFeed {
  events: HomeActivityEvent[]
  /** Epoch milliseconds, 0 before the first list. */
  loadedAt: number
  failed: boolean
}

const NO_ACTIVITY: ActivityFeed = { events: [], loadedAt: 0, failed: false }

/**
 * Stamps figures with the time of their arrival, from which their age is judged later.
 */
const toldNow = <T>(figures: T): Told<T> => ({ at: Date.now(), figures })

/** Everything that the home page shows, kept current while it is shown. */
export function useHomePage() {
  const user = useUser()
  const roleKey = user.role_key ?? ''
  const scope = ref(WHOLE_COUNTRY)
  const kiosk = ref(isKioskOn())
  /** The lowest counts since the critical strip was waved away; null while it was not. */
  const wavedAway = shallowRef<(number | null)[] | null>(null)
  const { queue, refreshDeviceQueue } = useDeviceQueue()

  const now = useClock(CLOCK_PERIOD_MS)
  // These refs are shallow: an answer has to be replaced as a whole, since a change inside it
  // would update nothing.
  const toldSummary = shallowRef<Told<HomeSummary> | null>(null)
  const toldLive = shallowRef<Told<HomeLive> | null>(null)
  const toldTrend = shallowRef<Told<TrendDay[]> | null>(null)
  /** The page may stay open for days without an answer. */
  const heldWhile = <T>(holds: typeof isOfToday, told: Ref<Told<T> | null>) =>
    computed(() => (told.value && holds(told.value, now.value) ? told.value.figures : null))
  // The same answer is held under two rules, and `homeFigures` gets both results. As `now` is part
  // of the check, figures disappear when their time is over, even if no new answer comes.
  const summary = heldWhile(isCurrent, toldSummary)
  const live = heldWhile(isCurrent, toldLive)
  const todaysSummary = heldWhile(isOfToday, toldSummary)
  const todaysLive = heldWhile(isOfToday, toldLive)
  const todaysTrend = heldWhile(isOfToday, toldTrend)
  const trend = computed(() => todaysTrend.value ?? [])
  const activity = shallowRef(NO_ACTIVITY)
  /** When the server last told the summary; 0 before the first time. */
  const loadedAt = ref(0)
  const summaryFailed = ref(false)

  const audience = computed(() => ({
    user_id: String(user.id),
    scope: homeScopeQuery(roleKey, scope.value),
  }))
  const figures = computed(() =>
    homeFigures(
      { summary: summary.value, live: live.value },
      { summary: todaysSummary.value, live: todaysLive.value },
    ),
  )
  const critical = computed(() => criticalCounts(figures.value, live.value))
  /** Null when nothing is critical or the user has waved it away. */
  const situation = computed(() =>
    wavedAway.value ? null : criticalSituation(figures.value, live.value),
  )
  // While the strip is waved away, the lowest counts are remembered, and a rise above them brings
  // it back. Waved away at 3, a fall to 1 makes 1 the new mark, and a later 2 shows the strip
  // again, although 2 is less than 3. An unknown count leaves its mark as it was. A count without
  // a mark is compared with Infinity, so becoming known is no rise.
  watch(critical, counts => {
    if (!wavedAway.value) return
    const before = wavedAway.value
    const hasRisen = counts.some((count, kind) => (count ?? 0) > (before[kind] ?? Infinity))
    wavedAway.value = hasRisen ? null : counts.map((count, kind) => count ?? before[kind] ?? null)
  })

  /**
   * One of the server's reads. `take` gets null after a failure, and when somebody has waited long
   * enough; the answer may still come, and the next read tries again.
   */
  function useRead(path: string, take: (data: Record<string, unknown> | null) => void) {
    // Each read has its own `useLatest`, so one can be cancelled or repeated without touching the
    // others.
    const { run, cancel, loading } = useLatest()
    async function load(how?: Reloading) {
      // Offline, `take` is not called at all: what was told before stays, and no failure is noted.
      if (!isOnline.value) return
      const { user_id, scope } = audience.value
      // The scope is a query string and is taken apart here, so that its fields stand beside the
      // user's.
      const query = { user_id, ...Object.fromEntries(new URLSearchParams(scope)) }
      await run(
        (signal, goOn) => askPatiently(path, { query, signal }, goOn),
        ({ data }) => take(isRecord(data) ? data : null),
        { ...how, onLate: () => take(null) },
      )
    }
    return { load, cancel, loading }
  }

  const summaryRead = useRead('/home/summary', data => {
    // A failure changes just this flag. The figures told before stay until their age hides them,
    // and a late answer that is valid takes the flag back.
    summaryFailed.value = !isSummary(data)
    if (!isSummary(data)) return
    loadedAt.value = Date.now()
    toldSummary.value = toldNow(data)
    // The audience is read when the answer arrives, not when it was asked for. The cache entry is
    // therefore right only because `chooseScope` cancels the reads before it changes the scope.
    writeHomeCache(SUMMARY_CACHE, audience.value, data)
  })
  const liveRead = useRead('/home/live', data => {
    // Going offline empties the live figures, and an answer that was still on its way must not
    // bring them back.
    if (isLive(data) && isOnline.value) toldLive.value = toldNow(data)
  })
  const trendRead = useRead('/dashboard/trend?days=7', data => {
    const days = readTrend(data?.series)
    if (!days) return
    toldTrend.value = toldNow(days)
    writeHomeCache(TREND_CACHE, audience.value, days)
  })
  const activityRead = useRead('/home/activity?limit=15', data => {
    const events = readActivity(data?.events)
    // After a failure the former events stay with their old time, so the list still tells its true
    // age.
    activity.value = events
      ? { events, loadedAt: Date.now(), failed: false }
      : { ...activity.value, failed: true }
  })

  /** Both tell today's screenings, and would contradict each other if one were older. */
  const loadDays = (how?: Reloading) => Promise.all([summaryRead.load(how), trendRead.load(how)])
  const followDays = () => loadDays({ silent: true })
  const followLive = () => liveRead.load({ silent: true })

  function readDevice() {
    kiosk.value = isKioskOn()
    void refreshDeviceQueue()
  }

  // Covers the runs of `loadHome` alone, so the polls and `enter` do not turn `loading` on.
  const { run, loading } = useLatest()

  /** Shows at once what this device last saw, then what the server says. */
  async function loadHome() {
    readDevice()
    const cached = readHomeCache(SUMMARY_CACHE.key, audience.value)
    // The cached summary keeps its own time, so the age rules apply to it as to a fresh one.
    // `loadedAt` is left alone, because it speaks of the server's answers.
    if (isSummary(cached?.figures)) toldSummary.value = { ...cached, figures: cached.figures }
    const cachedTrend = readHomeCache(TREND_CACHE.key, audience.value)
    const days = readTrend(cachedTrend?.figures)
    if (cachedTrend && days) toldTrend.value = { ...cachedTrend, figures: days }
    if (!isOnline.value) return
    // The activity list is asked for after the figures have been dealt with, so it does not
    // compete with them.
    await run(
      () => Promise.all([loadDays(), liveRead.load()]),
      () => void activityRead.load(),
    )
  }

  /** Nothing of the place before may stay, or arrive late, under the name of this one. */
  function chooseScope(chosen: HomeScopeFilter) {
    // The reads are cancelled before the scope changes. Otherwise an answer about the former place
    // could be shown, and cached, under the new one.
    for (const read of [summaryRead, liveRead, trendRead, activityRead]) read.cancel()
    scope.value = chosen
    toldSummary.value = null
    toldLive.value = null
    toldTrend.value = null
    activity.value = NO_ACTIVITY
    loadedAt.value = 0
    summaryFailed.value = false
    void loadHome()
  }

  function enter(how?: Reloading) {
    readDevice()
    // A running `loadHome` asks for the same things already.
    if (loading.value) return
    void followLive()
    void followDays()
    void activityRead.load(how)
  }

  void loadHome()
  usePoll(followLive, LIVE_PERIOD_MS)
  usePoll(followDays, SUMMARY_PERIOD_MS)
  // Live figures are dropped as soon as the connection is lost, while the summary and the trend
  // stay for as long as their age allows.
  watch(isOnline, online => {
    if (online) void loadHome()
    else toldLive.value = null
  })
  useFollowing(enter, { everyMs: 0 })

  return {
    user,
    roleKey,
    scope,
    kiosk,
    now,
    summary,
    trend,
    activity,
    loading,
    loadedAt,
    hasFailed: computed(() => summaryFailed.value && isOnline.value),
    queue,
    figures,
    situation,
    // The present counts become the marks that the watcher above compares with.
    dismissStrip: () => (wavedAway.value = critical.value),
    knowsNothing: computed(() => loading.value && !summary.value && !live.value),
    awaitsTrend: computed(() => loading.value && !trend.value.length),
    awaitsActivity: computed(
      () => activityRead.loading.value || (loading.value && !activity.value.loadedAt),
    ),
    chooseScope,
    loadHome,
    // Takes no argument, so that an event passed by a click handler does not end up as `how`.
    loadActivity: () => activityRead.load(),
  }
}
