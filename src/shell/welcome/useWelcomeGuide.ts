/*
 * Gathers the state of the welcome screen and hands it to the view as computed texts, tiles and
 * guides. Counts are read from the phone at setup, then again on entering, at each poll and when
 * the home page stores new figures; insights and tiles follow from them. The user is taken once,
 * at setup.
 */
import { computed, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { bundledHelpContent, loadHelpContent } from '@/shell/help/helpContent'
import { HOME_CACHED_EVENT } from '@/shell/home/homeCache'
import { openReferrals } from '@/shell/root/referralBadge'
import { isOnline } from '@/shell/screen/isOnline'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { usePoll } from '@/shell/screen/usePoll'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { briefingFor, greeting, longDate } from './briefing'
import { guidesFor } from './guides'
import { welcomeInsights } from './insights'
import { setSkipsWelcome, skipsWelcome } from './skipWelcome'
import { readWelcomeCounts } from './welcomeCounts'
import { buildWelcomeTiles } from './welcomeTiles'

const GUIDES_KEY = 'welcome-guides'
const READ_AGAIN_MS = 60_000

/** Everything that the briefing says, from what the phone knows already. */
export function useWelcomeGuide() {
  const router = useRouter()
  const user = useUser()
  // Changes only on entering, so greeting and date stay put while the screen is open.
  const shownAt = shallowRef(new Date())
  const counts = shallowRef(readWelcomeCounts(user))
  const skipNextTime = ref(skipsWelcome(user))
  // The bundled guides fill the screen until the loaded ones replace them.
  const help = shallowRef(bundledHelpContent(GUIDES_KEY))

  function readCounts() {
    counts.value = readWelcomeCounts(user)
    // Not awaited: its result reaches the insights through waitingWork.
    void countWaitingWork()
  }

  useView({
    enter() {
      shownAt.value = new Date()
      readCounts()
    },
  })
  usePoll(readCounts, READ_AGAIN_MS)
  // Opened from the menu, the briefing lies over a home page that may still await its figures.
  useAppEvent(HOME_CACHED_EVENT, readCounts)
  void loadHelpContent(GUIDES_KEY).then(loaded => {
    help.value = loaded
  })

  function leave() {
    // The choice is stored here and not when the box is ticked, so leaving by another way does not
    // keep it.
    setSkipsWelcome(user, skipNextTime.value)
    void router.replace('/home')
  }

  return {
    user,
    skipNextTime,
    help,
    today: computed(() => longDate(shownAt.value)),
    greeting: computed(() => greeting(user, shownAt.value)),
    briefing: computed(() => briefingFor(user)),
    insights: computed(() => {
      // The unsent total is undefined until counted, and that holds back the all-clear, which
      // demands exactly 0.
      const onPhone = { openReferrals: openReferrals.value, unsent: waitingWork.value?.total }
      return welcomeInsights(user, isOnline.value, counts.value, onPhone)
    }),
    tiles: computed(() => buildWelcomeTiles(user, counts.value)),
    guides: computed(() => guidesFor(help.value, user)),
    leave,
  }
}
