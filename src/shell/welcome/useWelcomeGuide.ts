import { onIonViewWillEnter } from '@ionic/vue'
import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { deviceStorage } from '@/records/keyValueStorage'
import { readSession, type SessionUser } from '@/records/session'
import { bundledHelpContent, loadHelpContent } from '@/shell/help/helpContent'
import { currentUser } from '@/shell/signIn/currentUser'
import { useOffline } from '@/shell/signIn/useOffline'
import { briefingFor, greeting, longDate } from './briefing'
import { guidesFor } from './guides'
import { welcomeInsights } from './insights'
import { readWelcomeCounts } from './welcomeCounts'
import { buildWelcomeTiles } from './welcomeTiles'

const GUIDES_KEY = 'welcome-guides'

/** The sign-in reads this marker to choose the first screen. */
const skipKey = (user: SessionUser) => `welcome.skip_for_user_${user.id ?? 'anon'}`

/** Everything that the briefing says, from what the phone knows already. */
export function useWelcomeGuide() {
  const router = useRouter()
  const offline = useOffline()
  const user = shallowRef<SessionUser>({})
  const shownAt = shallowRef(new Date())
  const skipNextTime = ref(false)
  const help = shallowRef(bundledHelpContent(GUIDES_KEY))

  /** Ionic keeps the page while others lie above it: it may come back for somebody else. */
  function show() {
    user.value = readSession() ?? {}
    shownAt.value = new Date()
    skipNextTime.value = deviceStorage.get(skipKey(user.value)) === '1'
  }
  show()
  onIonViewWillEnter(show)
  watch(currentUser, show)

  void loadHelpContent(GUIDES_KEY).then(loaded => {
    help.value = loaded
  })

  const counts = computed(() => readWelcomeCounts(user.value))

  function leave() {
    deviceStorage.set(skipKey(user.value), skipNextTime.value ? '1' : '0')
    void router.replace('/home')
  }

  return {
    offline,
    user,
    skipNextTime,
    help,
    today: computed(() => longDate(shownAt.value)),
    greeting: computed(() => greeting(user.value, shownAt.value)),
    briefing: computed(() => briefingFor(user.value)),
    insights: computed(() => welcomeInsights(user.value, !offline.value, counts.value)),
    tiles: computed(() => buildWelcomeTiles(user.value, counts.value)),
    guides: computed(() => guidesFor(help.value, user.value)),
    leave,
  }
}
