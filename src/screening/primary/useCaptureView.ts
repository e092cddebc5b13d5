/*
 * Assembles the capture view from groups of operations that work on one shared state object. A
 * group that needs another receives it as an argument, so the order of construction follows who
 * depends on whom. createCapture needs just a router and leaves mounting and leaving to its
 * caller; useCaptureView ties the result to a page and provides it to the components below.
 */
import { watch } from 'vue'
import { type Router, useRouter } from 'vue-router'
import { followReferrals } from '@/screening/secondary/queue/followReferrals'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useView } from '@/shell/screen/useView'
import { type Capture, provideCapture } from './capture'
import { type CaptureLifecycle, captureLifecycle } from './captureLifecycle'
import { type CaptureTab, createCaptureState } from './captureState'
import { documentOperations } from './documents/documentOperations'
import { scanOperations } from './documents/scanOperations'
import { followCarriedParts } from './form/carriedJourney'
import { deriveCapture } from './form/deriveCapture'
import { healthOperations } from './form/healthOperations'
import { resetCaptureForm } from './form/nextTraveller'
import { stepOperations } from './form/stepOperations'
import { returningLookup } from './knownTravellers/returningLookup'
import { recordsTab } from './lists/recordsTab'
import { referralsTab } from './lists/referralsTab'
import { voidOperations } from './lists/voiding'
import { captureNavigation } from './navigation'
import { overlayOperations } from './overlayCard'
import { saveOperations } from './saving/saveOperations'
import { sendingOperations } from './saving/sendingOperations'
import { counterOperations } from './saving/todayCounters'

/** The capture without a page, whose coming and going `lifecycle` takes. */
export function createCapture(router: Router): Capture & { lifecycle: CaptureLifecycle } {
  // Call this within a component's setup or an effect scope: the watcher below stops with that
  // scope and would otherwise live on.
  const state = createCaptureState()
  const derived = deriveCapture(state)
  const overlay = overlayOperations(state)
  const navigation = captureNavigation(state, router, overlay)

  const steps = stepOperations(state, derived)
  const health = healthOperations(state, derived, steps)
  const { checkTemperature } = health
  followCarriedParts(state)

  const lookupReturningTraveller = returningLookup(state)
  const documents = documentOperations(state, steps, navigation, lookupReturningTraveller)
  const scans = scanOperations(state, steps, navigation, documents, lookupReturningTraveller)
  const { showScanner, recordByHand, passports } = scans

  const counters = counterOperations(state)
  const sending = sendingOperations(state, counters)
  // Saving and the lifecycle get the same instances, so both act on the same counters and sending.
  const shared = { state, derived, overlay, navigation, counters, sending }
  const save = saveOperations({ ...shared, steps, checkTemperature })

  const records = recordsTab(state)
  const { renewRecords } = records
  const referrals = referralsTab(state)

  function switchTab(tab: CaptureTab) {
    // The tab changes at once and its list loads behind it, as the load is not awaited.
    state.activeTab = tab
    if (tab === 'records') void records.loadRecords()
    if (tab === 'queue') void referrals.loadQueue()
  }

  // The list on the screen keeps up with the counters above it.
  watch(
    () => [state.todayTotal, state.todaySynced, state.unsentCount, state.openReferralCount],
    () => {
      // The getter builds a new array on each run, so a change in any of the four counts leads
      // here. Just the open list is renewed; the other loads when its tab is opened.
      if (state.activeTab === 'records') void renewRecords()
      if (state.activeTab === 'queue') void referrals.renewQueue()
    },
  )

  useAppEvent('referrals:followed', () => {
    void counters.loadStats()
    // Renewed directly, because the watcher stays quiet when the four counts come out unchanged.
    if (state.activeTab === 'queue') void referrals.renewQueue()
  })

  function clearForNextTraveller() {
    // Overlay and scanner go first, so neither is left open over the next traveller's empty form.
    overlay.closeOverlay()
    navigation.stopDocumentScanner()
    resetCaptureForm(state)
  }

  // Later spreads win: an operation named like one in an earlier group would replace it without an
  // error.
  return {
    state,
    derived,
    ...overlay,
    ...navigation,
    ...steps,
    ...health,
    ...documents,
    ...scans,
    lookupReturningTraveller,
    ...counters,
    ...sending,
    ...save,
    clearForNextTraveller,
    ...records,
    ...referrals,
    ...voidOperations(state, counters, sending, records.loadRecords),
    switchTab,
    lifecycle: captureLifecycle({
      ...shared,
      router,
      showScanner,
      renewRecords,
      recordByHand,
      passports,
    }),
  }
}

/** For the page: makes the capture, hands it to the components below and lives with the page. */
export function useCaptureView(): Capture {
  // Takes the lifecycle out, so that components get the operations without the means to mount or
  // leave the page.
  const { lifecycle, ...capture } = createCapture(useRouter())
  provideCapture(capture)
  // Not awaited, since the calls after it must still run inside the page's synchronous setup.
  void lifecycle.mount()
  useFollowing(lifecycle.follow, { enter: lifecycle.enter })
  useView({ leave: lifecycle.leave })
  useFollowing(followReferrals)
  return capture
}
