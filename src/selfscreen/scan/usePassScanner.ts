/*
 * Builds the scanner screen's shared state and joins the camera, the verification, the card and
 * the ways onward around it. A pass comes from the camera, a photo, a typed code or another
 * screen, goes through `verifyPass`, and ends as a card whose buttons run through `actions`.
 * Entering the screen takes over a handed pass or starts the camera; leaving stops the camera but
 * keeps a pass in hand. The parts need one another, so the order in which they are made matters.
 */
import { useDocumentVisibility, useEventListener } from '@vueuse/core'
import { type Ref, watch } from 'vue'
import { defineScreenState } from '@/shell/screen/screenState'
import { useBackKey } from '@/shell/screen/useBackKey'
import { useView } from '@/shell/screen/useView'
import { celsiusIn, createBooth } from './aids/boothTemperature'
import { createReadAloud } from './aids/readAloud'
import { createShiftHistory } from './aids/shiftHistory'
import { usePendingScans } from './aids/usePendingScans'
import { useLadder } from './camera/useLadder'
import { usePassCamera } from './camera/usePassCamera'
import { usePassPhoto } from './camera/usePassPhoto'
import { type CardAction, isRecorded, type ScannerActions } from './route/resultCard'
import { useCardDisplay } from './route/useCardDisplay'
import { useVerification } from './route/useVerification'
import { type HandedPass, isHandlingPass, newScanState, type SheetName } from './scanState'
import { useScanNavigation } from './useScanNavigation'

const BACK_KEY_PRIORITY = 150

function createPassScanner(video: Readonly<Ref<HTMLVideoElement | null>>) {
  const state = newScanState()
  const history = createShiftHistory()
  const readAloud = createReadAloud()
  const booth = createBooth(() => isHandlingPass(state) && !isRecorded(state.card))
  const ladder = useLadder()
  const { pendingScans, refreshPendingCount } = usePendingScans()
  const visibility = useDocumentVisibility()
  // `enter` and `leave` use constants that are declared further down, so they may run only after
  // this function has finished.
  const { isShown } = useView({ enter, leave })
  // A function and not a value, because it is asked again after waiting, for instance before a
  // case form is opened.
  const isWatched = () => isShown.value && visibility.value !== 'hidden'

  const camera = usePassCamera(state, {
    video,
    ladder,
    isWatched,
    // An arrow function, because `verification` does not exist yet: it needs the camera itself for
    // `holdStill`. Passing the method directly would throw here.
    verifyPass: (text, method): boolean => verification.verifyPass(text, method),
  })
  const display = useCardDisplay(state, {
    history,
    readAloud,
    isWatched,
    nextTraveller: (): void => navigation.nextTraveller(),
  })
  const { stopCamera, resumeScanning } = camera
  const { stopDwell, presentCard } = display
  const navigation = useScanNavigation(state, {
    isWatched,
    stopDwell,
    stopCamera,
    resumeScanning,
    verifyHandoff,
    endTraveller: (): void => verification.endTraveller(),
  })
  // Made after the navigation, whose `stageReferralHandoff` is handed over directly and not
  // through an arrow function.
  const verification = useVerification(state, {
    booth,
    presentCard,
    refreshPendingCount,
    stageReferralHandoff: navigation.stageReferralHandoff,
    holdStill() {
      camera.stopFrameLoop()
      stopDwell()
    },
  })
  const scanFromPhoto = usePassPhoto(ladder, camera.acceptDecodedText)

  /** The card of the pass before may still be to come. */
  function verifyHandoff(handed: HandedPass) {
    // A refused pass is kept, and `nextTraveller` offers it here again; once accepted it is
    // forgotten.
    state.waitingPass = verification.verifyPass(handed.pass, 'handoff', handed) ? null : handed
  }

  function enter() {
    history.load()
    // Called even when no pass is expected, since it also sets `cameFromPrimary` anew for this
    // visit.
    const handed = navigation.takeHandoff()
    if (handed.pass) verifyHandoff(handed)
    else if (!isHandlingPass(state)) void camera.ensureCamera()
  }

  function leave() {
    stopCamera()
    // Nobody knows later whose reading it was. An invalid code does not tell it either.
    if (booth.isUnused() || state.card?.nextAction === 'INVALID') booth.clearBoothTemperature()
    // Card, screen and last pass stay, so that whoever returns finds the traveller still in hand.
    state.sheet = null
    state.detailReference = null
    state.waitingPass = null
  }

  // Coming back restarts the camera only from `scanning` or `init`. A card, a resting camera or a
  // camera problem stays as it was.
  watch(visibility, now => {
    if (now === 'hidden') stopCamera()
    else if (state.screen === 'scanning' || state.screen === 'init') void camera.ensureCamera()
  })
  useEventListener('pagehide', stopCamera)

  const openSheet = (sheet: SheetName) => (state.sheet = sheet)

  /** A sheet tells of its end when it is gone, and by then the next may be open. */
  function closeSheet(sheet: SheetName) {
    if (state.sheet === sheet) state.sheet = null
  }

  /** False when there is no pass in hand. */
  function verifyAgain(method: 'retry' | 'detail') {
    return state.lastAccepted !== null && verification.verifyPass(state.lastAccepted.text, method)
  }

  function applyReading() {
    if (booth.applyBoothTemperature()) verification.considerReading()
  }

  function clearReading() {
    booth.clearBoothTemperature()
    verification.considerReading()
  }

  /** The reading goes along, as it would with the pass. */
  function recordByHand() {
    if (!booth.takeTyped()) return
    // Read before it is cleared. Without a reading, null goes on to the form, and the address then
    // carries no temperature.
    const reading = booth.temperature.value
    booth.clearBoothTemperature()
    navigation.recordByHand(state.lastAccepted?.text, reading && celsiusIn(reading))
  }

  /** The capture form would give what was measured there to the next traveller. */
  function clearForm() {
    // While another pass from primary screening waits, the form's findings belong to that
    // traveller and must stay.
    if (state.cameFromPrimary && !state.waitingPass) verification.tellFinished()
  }

  const actions: ScannerActions = {
    record: () => verification.recordRoute(),
    queueScanOffline: verification.queueScanOffline,
    openObserveSheet: verification.openObserveSheet,
    openManualSheet: () => openSheet('manual'),
    openDetail: reference => (state.detailReference = reference || null),
    stageReferralHandoff(data) {
      // Whom nobody has examined is still to be screened on the form.
      if (!data.unexamined) clearForm()
      return navigation.stageReferralHandoff(data)
    },
    nextTraveller() {
      // Has to come first: going on can reset `cameFromPrimary` or take up the waiting pass, and
      // `clearForm` decides by both.
      clearForm()
      navigation.nextTraveller()
    },
    recordByHand,
    // Without a pass in hand, or when it is not taken up again, the scanner goes on to the next
    // traveller.
    tryAgain: () => verifyAgain('retry') || navigation.nextTraveller(),
    // Leaves the capture form alone, unlike `nextTraveller` above, as the scan was given up.
    cancelScan() {
      state.sheet = null
      navigation.nextTraveller()
    },
  }

  function runAction({ fn }: CardAction) {
    if (!state.busy) void fn(actions)
  }

  // Undoes one layer at a press: first an open sheet, then the card by its own cancel action, and
  // only then the screen. During a hand-off the cancel action is ignored.
  useBackKey(BACK_KEY_PRIORITY, () => {
    if (state.sheet) state.sheet = null
    else if (state.card?.cancel) runAction(state.card.cancel)
    else navigation.goBack()
  })

  return {
    state,
    history,
    readAloud,
    booth,
    camera,
    display,
    navigation,
    verification,
    actions,
    pendingScans,
    scanFromPhoto,
    verifyAgain,
    applyReading,
    clearReading,
    runAction,
    openSheet,
    closeSheet,
  }
}

export const [providePassScanner, usePassScanner] = defineScreenState(createPassScanner)
