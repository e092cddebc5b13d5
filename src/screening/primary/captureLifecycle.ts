import { whenever } from '@vueuse/core'
import { nextTick, onScopeDispose } from 'vue'
import type { Router } from 'vue-router'
import { passTokenFromText } from '@/recognition/passToken'
import { readSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { logger } from '@/records/logger/logger'
import { isOnline } from '@/shell/screen/isOnline'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import type { CaptureDerived } from './capture'
import type { CaptureState } from './captureState'
import type { ScannedDocument } from './documents/scannedDocument'
import { keepDraft, restoreDraft } from './form/captureDraft'
import { prepareTraveller, resetCaptureForm } from './form/nextTraveller'
import { mayBeSameName, nameKey } from './knownTravellers/identityValues'
import type { Navigation } from './navigation'
import type { Overlay } from './overlayCard'
import type { Sending } from './saving/sendingOperations'
import type { Counters } from './saving/todayCounters'

export type CaptureLifecycle = ReturnType<typeof captureLifecycle>

interface LifecycleNeeds {
  state: CaptureState
  derived: CaptureDerived
  router: Router
  overlay: Overlay
  navigation: Navigation
  counters: Counters
  sending: Sending
  showScanner: () => Promise<boolean>
  renewRecords: () => Promise<void>
  recordByHand: (passReference: string, celsius: string) => void
  passports: ReadonlyMap<string, ScannedDocument>
}

/** The view lasts for a shift: officers leave it for other screens and come back. */
export function captureLifecycle(needs: LifecycleNeeds) {
  const { state, derived, router, overlay, navigation, counters, sending } = needs

  whenever(isOnline, sendWhatWaits)
  useAppEvent('sync-engine:flush-end', followSending)
  useAppEvent('poe-auth-cleared', forgetUser)
  useAppEvent('folioscan:health-pass', onHealthPassSeen)
  useAppEvent('self-screening:finished', dropFinished)
  // What is still under way then has nobody to show its result to.
  onScopeDispose(() => (state.session = null))

  async function mount() {
    const startedAt = performance.now()
    state.session = readSession()
    prepareTraveller(state)
    restoreDraft(state)
    keepDraft(state, derived)
    await counters.loadStats()
    const pending = state.unsentCount
    logger.timing('primary', 'ready', performance.now() - startedAt, { pending })
    await sendWhatWaits()
  }

  async function enter() {
    state.session = readSession()
    overlay.closeOverlay()
    state.viewOpenedAt = performance.now()
    await nextTick()
    await Promise.all([follow(), followRoute()])
  }

  /** Takes in what other screens and the calendar have changed; a traveller on the form stays. */
  async function follow() {
    if (derived.isBlank) prepareTraveller(state)
    if (state.activeTab === 'records') void needs.renewRecords()
    await counters.loadStats()
  }

  function leave() {
    state.scanSequence += 1
    state.firstInputAt = null
    overlay.closeOverlay()
    navigation.stopDocumentScanner()
  }

  async function sendWhatWaits() {
    if (isOnline.value && state.unsentCount > 0) await sending.sendUnsent()
  }

  /** What could not be sent from here, the sync engine sends by itself. */
  async function followSending() {
    if (state.unsentCount > 0) await sending.followUnsent()
  }

  /** The pass scanner leads back to the next scan, or to the form for the traveller in hand. */
  async function followRoute() {
    const { path, query } = router.currentRoute.value
    const { scan, byHand, celsius } = query
    if (scan !== '1' && !byHand) return
    // Coming back later must not do it again.
    await router.replace(path).catch(() => {})
    if (byHand) needs.recordByHand(String(byHand), String(celsius ?? ''))
    else if (derived.isBlank && !state.scannerOpen) await needs.showScanner()
  }

  /** Takes a self-screening pass over from the document scanner, which can only read it. */
  function onHealthPassSeen(detail: unknown, event: Event) {
    const token = passTokenFromText(isRecord(detail) && detail.token)
    if (!token || !state.scannerOpen) return
    event.preventDefault()
    navigation.stopDocumentScanner()
    void navigation.openPassScanner(token)
  }

  /** The form may be begun for a traveller whose health pass is then recorded, or who has gone on. */
  function dropFinished(detail: unknown) {
    const { ref, fullName } = isRecord(detail) ? detail : {}
    const names = [fullName, needs.passports.get(String(ref))?.name]
    const { name } = state.form
    // What was measured of nobody by name must not pass to the next one. What has been entered since
    // the officer came back to the form is already the next one's.
    const isTheirs = nameKey(name)
      ? names.some(theirs => mayBeSameName(name, theirs))
      : state.firstInputAt === null
    if (isTheirs) resetCaptureForm(state)
  }

  function forgetUser() {
    state.session = null
    resetCaptureForm(state)
    leave()
  }

  return { mount, enter, follow, leave }
}
