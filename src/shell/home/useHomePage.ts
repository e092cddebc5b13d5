import { onIonViewDidEnter } from '@ionic/vue'
import { computed, onMounted, onUnmounted, ref, shallowRef, watch } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { readSession } from '@/records/session'
import { currentUser } from '@/shell/signIn/currentUser'
import { criticalSituation } from './criticalSituation'
import { homeFigures } from './figures'
import {
  type HomeAudience,
  readHomeCache,
  SUMMARY_CACHE,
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
import { type HomeAnswer, homeGet } from './homeGet'
import { type HomeScopeFilter, homeScopeQuery, WHOLE_COUNTRY } from './scopeFilter'
import { useDeviceQueue } from './useDeviceQueue'

const LIVE_PERIOD_MS = 30_000
const SUMMARY_PERIOD_MS = 120_000
const CLOCK_PERIOD_MS = 1000

export interface ActivityFeed {
  events: HomeActivityEvent[]
  /** Epoch milliseconds, 0 before the first list. */
  loadedAt: number
  loading: boolean
  failed: boolean
}

const NO_ACTIVITY: ActivityFeed = { events: [], loadedAt: 0, loading: false, failed: false }

/** The settings screen switches it; a phone that cannot tell has it off. */
const isKioskOn = () => deviceStorage.get('home.kiosk.v1') === '1'

/** Everything that the home page shows, kept current while the page exists. */
export function useHomePage() {
  const user = shallowRef(readSession())
  const scope = ref(WHOLE_COUNTRY)
  const online = ref(navigator.onLine !== false)
  const kiosk = ref(isKioskOn())
  const now = ref(Date.now())

  const summary = shallowRef<HomeSummary | null>(null)
  const live = shallowRef<HomeLive | null>(null)
  const trend = shallowRef<TrendDay[]>([])
  const activity = shallowRef(NO_ACTIVITY)
  const loading = ref(false)
  /** When all was last asked of the server; 0 before the first time. */
  const loadedAt = ref(0)
  const stripDismissed = ref(false)
  const { queue, refreshDeviceQueue } = useDeviceQueue()

  const roleKey = computed(() => user.value?.role_key ?? '')
  const figures = computed(() => homeFigures(summary.value, live.value))
  /** Empty when nothing is critical or the user has waved it away. */
  const situation = computed(() =>
    stripDismissed.value ? '' : criticalSituation(figures.value, live.value),
  )

  /** Keeps the page with whoever is signed in; somebody else begins with an empty page. */
  function followUser() {
    const session = readSession()
    const isOther = session?.id !== user.value?.id
    user.value = session
    if (!isOther) return
    stripDismissed.value = false
    chooseScope(WHOLE_COUNTRY)
  }

  function chooseScope(chosen: HomeScopeFilter) {
    scope.value = chosen
    summary.value = null
    live.value = null
    trend.value = []
    activity.value = NO_ACTIVITY
    loadedAt.value = 0
    void loadHome()
  }

  function audience(): HomeAudience {
    followUser()
    return {
      user_id: String(user.value?.id ?? ''),
      scope: homeScopeQuery(roleKey.value, scope.value),
    }
  }

  /** Hands over the server's answer, unless it comes too late for the user and scope on show. */
  async function ask(path: string, take: (answer: HomeAnswer, asked: HomeAudience) => void) {
    if (!online.value) return
    const asked = audience()
    const answer = await homeGet(path, asked)
    const present = audience()
    if (asked.user_id === present.user_id && asked.scope === present.scope) take(answer, asked)
  }

  const loadSummary = () =>
    ask('/home/summary', (answer, asked) => {
      if (!isSummary(answer)) return
      summary.value = answer
      writeHomeCache(SUMMARY_CACHE, asked, answer)
    })

  const loadLive = () =>
    ask('/home/live', answer => {
      if (isLive(answer) && online.value) live.value = answer
    })

  const loadTrend = () =>
    ask('/dashboard/trend?days=7', (answer, asked) => {
      const days = readTrend(answer?.series)
      if (!days) return
      trend.value = days
      writeHomeCache(TREND_CACHE, asked, days)
    })

  async function loadActivity() {
    if (!online.value) return
    activity.value = { ...activity.value, loading: true, failed: false }
    await ask('/home/activity?limit=15', answer => {
      const last = activity.value
      activity.value = {
        events: readActivity(answer?.events) ?? last.events,
        loadedAt: answer ? Date.now() : last.loadedAt,
        loading: false,
        failed: !answer,
      }
    })
  }

  let latestLoad = 0

  /** Shows at once what this device last saw, then what the server says. */
  async function loadHome() {
    latestLoad += 1
    const load = latestLoad
    loading.value = true
    kiosk.value = isKioskOn()
    const asked = audience()
    const cached = readHomeCache(SUMMARY_CACHE.key, asked)
    if (isSummary(cached)) summary.value = cached
    trend.value = readTrend(readHomeCache(TREND_CACHE.key, asked)) ?? trend.value
    void refreshDeviceQueue()
    if (online.value) {
      await Promise.all([loadSummary(), loadLive(), loadTrend()])
      if (load !== latestLoad) return // The later load ends the waiting.
      void loadActivity()
      loadedAt.value = Date.now()
    }
    loading.value = false
  }

  function reenter() {
    followUser()
    kiosk.value = isKioskOn()
    void refreshDeviceQueue()
    void loadLive()
    void loadSummary()
    void loadActivity()
  }

  function goOnline() {
    online.value = true
    void loadHome()
  }

  function goOffline() {
    online.value = false
    live.value = null
  }

  function tick() {
    now.value = Date.now()
    followUser()
  }

  let timers: ReturnType<typeof setInterval>[] = []
  onMounted(() => {
    window.addEventListener('online', goOnline)
    window.addEventListener('offline', goOffline)
    void loadHome()
    timers = [
      setInterval(loadLive, LIVE_PERIOD_MS),
      setInterval(loadSummary, SUMMARY_PERIOD_MS),
      setInterval(tick, CLOCK_PERIOD_MS),
    ]
  })
  onUnmounted(() => {
    window.removeEventListener('online', goOnline)
    window.removeEventListener('offline', goOffline)
    timers.forEach(clearInterval)
  })
  onIonViewDidEnter(reenter)
  // The clock finds a new user, too, but a moment later.
  watch(currentUser, followUser)

  return {
    user,
    roleKey,
    scope,
    online,
    kiosk,
    now,
    summary,
    live,
    trend,
    activity,
    loading,
    loadedAt,
    queue,
    figures,
    situation,
    stripDismissed,
    chooseScope,
    loadHome,
    loadActivity,
  }
}
