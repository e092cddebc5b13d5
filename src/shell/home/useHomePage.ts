import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { requestJson } from '@/records/server/requestJson'
import { isOnline } from '@/shell/screen/isOnline'
import { useClock } from '@/shell/screen/useClock'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { usePoll } from '@/shell/screen/usePoll'
import { useUser } from '@/shell/screen/useUser'
import { criticalCounts, criticalSituation } from './criticalSituation'
import { homeFigures } from './figures'
import {
  isCurrent,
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
  const toldSummary = shallowRef<Told<HomeSummary> | null>(null)
  const toldLive = shallowRef<Told<HomeLive> | null>(null)
  const toldTrend = shallowRef<Told<TrendDay[]> | null>(null)
  /** The page may stay open for days without an answer. */
  const current = <T>(told: Ref<Told<T> | null>) =>
    computed(() => (told.value && isCurrent(told.value, now.value) ? told.value.figures : null))
  const summary = current(toldSummary)
  const live = current(toldLive)
  const knownTrend = current(toldTrend)
  const trend = computed(() => knownTrend.value ?? [])
  const activity = shallowRef(NO_ACTIVITY)
  /** When all was last loaded from the server; 0 before the first time. */
  const loadedAt = ref(0)
  const summaryFailed = ref(false)

  const audience = computed(() => ({
    user_id: String(user.id),
    scope: homeScopeQuery(roleKey, scope.value),
  }))
  const figures = computed(() => homeFigures(summary.value, live.value))
  const critical = computed(() => criticalCounts(figures.value, live.value))
  /** Null when nothing is critical or the user has waved it away. */
  const situation = computed(() =>
    wavedAway.value ? null : criticalSituation(figures.value, live.value),
  )
  watch(critical, counts => {
    if (!wavedAway.value) return
    const before = wavedAway.value
    const hasRisen = counts.some((count, kind) => (count ?? 0) > (before[kind] ?? Infinity))
    wavedAway.value = hasRisen ? null : counts.map((count, kind) => count ?? before[kind] ?? null)
  })

  /** One of the server's reads. `take` gets null after a failure; the next read tries again. */
  function useRead(path: string, take: (data: Record<string, unknown> | null) => void) {
    const { run, cancel, loading } = useLatest()
    async function load() {
      if (!isOnline.value) return
      const { user_id, scope } = audience.value
      const query = { user_id, ...Object.fromEntries(new URLSearchParams(scope)) }
      await run(
        signal => requestJson(path, { query, signal }),
        ({ data }) => take(isRecord(data) ? data : null),
      )
    }
    return { load, cancel, loading }
  }

  const summaryRead = useRead('/home/summary', data => {
    summaryFailed.value = !isSummary(data)
    if (!isSummary(data)) return
    loadedAt.value ||= Date.now()
    toldSummary.value = toldNow(data)
    writeHomeCache(SUMMARY_CACHE, audience.value, data)
  })
  const liveRead = useRead('/home/live', data => {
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
    activity.value = events
      ? { events, loadedAt: Date.now(), failed: false }
      : { ...activity.value, failed: true }
  })

  /** Both tell today's screenings, and would contradict each other if one were older. */
  const loadDays = () => Promise.all([summaryRead.load(), trendRead.load()])

  function readDevice() {
    kiosk.value = isKioskOn()
    void refreshDeviceQueue()
  }

  const { run, loading } = useLatest()

  /** Shows at once what this device last saw, then what the server says. */
  async function loadHome() {
    readDevice()
    const cached = readHomeCache(SUMMARY_CACHE.key, audience.value)
    if (isSummary(cached?.figures)) toldSummary.value = { ...cached, figures: cached.figures }
    const cachedTrend = readHomeCache(TREND_CACHE.key, audience.value)
    const days = readTrend(cachedTrend?.figures)
    if (cachedTrend && days) toldTrend.value = { ...cachedTrend, figures: days }
    if (!isOnline.value) return
    await run(
      () => Promise.all([loadDays(), liveRead.load()]),
      () => {
        if (!summaryFailed.value) loadedAt.value = Date.now()
        void activityRead.load()
      },
    )
  }

  /** Nothing of the place before may stay, or arrive late, under the name of this one. */
  function chooseScope(chosen: HomeScopeFilter) {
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

  function enter() {
    readDevice()
    if (loading.value) return
    for (const load of [liveRead.load, loadDays, activityRead.load]) void load()
  }

  void loadHome()
  usePoll(liveRead.load, LIVE_PERIOD_MS)
  usePoll(loadDays, SUMMARY_PERIOD_MS)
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
    dismissStrip: () => (wavedAway.value = critical.value),
    knowsNothing: computed(() => loading.value && !summary.value && !live.value),
    awaitsTrend: computed(() => loading.value && !trend.value.length),
    awaitsActivity: computed(
      () => activityRead.loading.value || (loading.value && !activity.value.loadedAt),
    ),
    chooseScope,
    loadHome,
    loadActivity: activityRead.load,
  }
}
