import { useTimeoutFn } from '@vueuse/core'
import { onScopeDispose, ref } from 'vue'
import { readSession } from '@/records/access/session'
import { emitAppEvent } from '@/records/appEvents'
import { knownDeviceId } from '@/records/device'
import { TAXONOMY_CODES } from '@/records/diagnosticCodes'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { queueSelfScreenRoute } from '@/records/sync'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { ignoreTaps } from '@/shell/widgets/sheets/ignoreTaps'
import { castrelError } from '@/shell/widgets/toasts'
import { dotted } from '@/shell/wording'
import { passIsDone } from '../../heldPass'
import { referenceOf } from '../../passText'
import { type Booth, isFeverish } from '../aids/boothTemperature'
import type { HandedPass, ScanState } from '../scanState'
import { answerInTime, firstAnswer, OFFICER_WAIT_MS } from './officerWait'
import {
  alreadyCard,
  decideCard,
  offlineCard,
  queuedCard,
  recordedCard,
  verifyOnlyCard,
} from './outcomeCards'
import { failedCard, invalidCard, refusalCard } from './refusalCards'
import { isRecorded, type ResultCard } from './resultCard'
import {
  askPublicly,
  holdsScreening,
  type PassRouteRequest,
  type PassRouteResponse,
  postRoute,
  type RouteData,
  readRouteData,
  type Scan,
  withEnding,
} from './routeCalls'
import { type SentPass, tellWhoStays, useLateRecordings } from './useLateRecordings'

interface Needs {
  booth: Booth
  presentCard(card: ResultCard): void
  /** Ends the frame loop and a card's dwell. */
  holdStill(): void
  stageReferralHandoff(data: RouteData): unknown
  refreshPendingCount(): unknown
}

/** Asks the server what a pass means here, and records it on the officer's word. */
export function useVerification(state: ScanState, needs: Needs) {
  const { booth } = needs
  const user = useUser()
  const previews = useLatest()
  const { isShown } = useView()
  /** The observe sheet tells the officer to pick a symptom. */
  const lacksSymptom = ref(false)
  let scan: Scan = { ref: '', token: null, source: '', startedAt: 0 }
  /** What the server said of the pass in hand, when it left the decision to the officer. */
  let undecided: RouteData | null = null
  /** What the server said of the pass in hand, when it records nothing from it. */
  let refused: ResultCard | null = null
  /** What the officer sees of the traveller in hand; null unless there are symptoms. */
  let seen: string[] | null = null
  let hasEnded = false
  onScopeDispose(() => (hasEnded = true))

  /** By what the officer has found, whatever the pass tells. */
  const isIll = () => seen !== null || isFeverish(booth.temperature.value)

  /** Another pass now would get the answer that is meant for this one. */
  const isWriting = () => state.recording || state.busy

  /** The officer waits no longer for a preview; its answer may still come. */
  const patience = useTimeoutFn(() => present(unansweredCard()), OFFICER_WAIT_MS, {
    immediate: false,
  })

  function endPreview() {
    previews.cancel()
    patience.stop()
  }

  /** An answer that is still to come, and the symptoms on the sheet, are none of the next one's. */
  function endTraveller() {
    endPreview()
    if (state.sheet === 'observe') state.sheet = null
    booth.endTraveller(scan.ref)
  }

  function wait() {
    needs.holdStill()
    state.card = null
    state.coach = ''
    state.screen = 'verifying'
  }

  /** Whoever leaves while a pass is being recorded hears of it when it was not. */
  function tellElsewhere(text: string) {
    if (state.recording && !isShown.value) void castrelError(text)
  }

  function present(card: ResultCard) {
    if (!hasEnded) needs.presentCard(card)
    if (!isRecorded(card)) tellElsewhere(dotted(card.title, card.ref))
  }

  function showConnectionProblem(text: string) {
    tellElsewhere(text)
    state.problemText = text
    state.screen = 'neterror'
  }

  function failed({ message, status }: Pick<PassRouteResponse, 'message' | 'status'>) {
    const { ref } = scan
    const text = message || `HTTP ${status}`
    logger.report(TAXONOMY_CODES.ROUTE_FAILED, `route failed: ${text}`, { ref, status })
    return failedCard(text, status, ref)
  }

  /**
   * False when the pass before is still being written, and this one has to wait. What comes with the
   * pass is of its traveller, whoever was in hand before.
   */
  function verifyPass(text: string, source: string, found?: HandedPass) {
    if (isWriting()) return false
    const ref = referenceOf(text)
    // Whose code was not valid is still there when another one is typed.
    const isSameTraveller = source !== 'handoff' && state.card?.nextAction === 'INVALID'
    if (ref !== scan.ref && !isSameTraveller) {
      endTraveller()
      seen = null
    }
    if (found) seen = found.symptoms
    if (found?.celsius) booth.temperature.value = { value: found.celsius, unit: 'C' }
    const startedAt = Date.now()
    scan = { ref, token: text.includes('.') ? text : null, source, startedAt }
    state.lastAccepted = { text, at: startedAt }
    undecided = refused = null
    endPreview()
    booth.beginTraveller(scan.ref)
    wait()
    if (!scan.ref) present(invalidCard(''))
    else if (!readSession()?.id) void verifyOnly()
    else if (!isOnline.value) present(unansweredCard())
    else void preview()
    return true
  }

  /** What is known without an answer, or without a new one. */
  function unansweredCard() {
    const reading = booth.temperature.value
    const seesSymptoms = seen !== null
    if (undecided) return decideCard(undecided, scan.ref, reading, seesSymptoms)
    return offlineCard(scan.ref, reading, seesSymptoms)
  }

  /** The officer's reading has changed, which counts for the traveller in hand, too. */
  function considerReading() {
    const shown = state.card?.nextAction
    if (shown !== 'DECIDE' && shown !== 'OFFLINE') return
    if (isOnline.value) askAgain()
    else present(unansweredCard())
  }

  function askAgain() {
    wait()
    void preview()
  }

  /** Without a network, nobody could tell what the pass in hand means. */
  function askUnanswered() {
    if (state.card?.nextAction === 'OFFLINE' && isOnline.value) askAgain()
  }
  useFollowing(askUnanswered, { everyMs: 0 })

  function preview() {
    patience.start()
    return previews.run(async signal => {
      const answer = await postRoute(scan, { dry_run: true }, booth.temperature.value, signal)
      patience.stop()
      return { ...answer, data: await withEnding(answer.data) }
    }, showPreview)
  }

  /** A late answer takes the place of "No connection", and of nothing that the officer has done since. */
  function showPreview(answer: PassRouteResponse) {
    const isAwaited = state.screen === 'verifying' && !state.recording
    const card = previewCard(answer)
    if (!isAwaited) {
      const tellsNothing = answer.failure !== null || card.nextAction === 'FAILED'
      if (tellsNothing || state.card?.nextAction !== 'OFFLINE') return
      ignoreTaps()
    }
    present(card)
    if (seen && card.nextAction === 'DECIDE' && !state.sheet) openObserveSheet()
  }

  function previewCard(answer: PassRouteResponse) {
    const { failure, status, ok, body, data } = answer
    if (failure) return unansweredCard()
    const isInvalid = status === 404 || data.next_action === 'INVALID'
    refused = isInvalid ? invalidCard(scan.ref) : refusalCard(answer, scan.ref, isIll())
    if (refused) return refused
    // The sign-in page of a public network answers 200 too, and has no symptoms.
    if (!ok || !isRecord(body?.data) || body.success === false) return failed(answer)
    scan.fullName = data.traveller_full_name
    if (data.already_routed) return alreadyCard(data, isIll())
    undecided = data
    return unansweredCard()
  }

  function verifyOnly() {
    return previews.run(
      signal => askPublicly(scan, signal),
      pass => {
        if (pass === 'unanswered') showConnectionProblem(t('Check the connection and try again.'))
        else present(pass === 'invalid' ? invalidCard(scan.ref) : verifyOnlyCard(pass))
      },
    )
  }

  const { listenOn, awaitSync } = useLateRecordings(({ ref }, card, data) => {
    const shows = state.card?.nextAction
    const isUnanswered = state.screen === 'neterror' || shows === 'OFFLINE' || shows === 'QUEUED'
    if (!isShown.value || !isUnanswered || ref !== scan.ref) return false
    ignoreTaps()
    presentRecorded(card, data)
    return true
  })

  async function write(work: () => Promise<unknown>) {
    if (isWriting() || !booth.takeTyped()) return
    wait()
    state.recording = true
    try {
      await work()
    } finally {
      state.recording = false
    }
  }

  const recordRoute = (request?: PassRouteRequest) => write(() => sendRecording(request))

  async function sendRecording(request: PassRouteRequest = {}) {
    const isForced = request.force_refer === true
    const reading = booth.temperature.value
    const sent = { ref: scan.ref, mustBeReferred: isForced || isFeverish(reading) }
    const send = () => postRoute(scan, request, reading)

    let answering = send()
    let answer = await answerInTime(answering)
    if (!answer && isForced) {
      // The server may have recorded it, and whoever is then recorded by hand is screened twice.
      answering = firstAnswer(answering, send())
      answer = await answerInTime(answering)
    }
    if (answer) return showAnswer(answer, sent)
    if (isForced) {
      showConnectionProblem(
        t('Not referred · No connection · Try again, or record the screening by hand.'),
      )
    } else if (refused) {
      // The preview's answer came meanwhile. Saved, the pass would let its traveller go unrecorded.
      present(refused)
    } else {
      await queueScan(sent)
    }
    void listenOn(sent, answering)
  }

  async function showAnswer(answer: PassRouteResponse, sent: SentPass) {
    if (holdsScreening(answer)) return showRecorded(answer.data, sent)
    const refusal = refusalCard(answer, scan.ref, isIll())
    const needsSymptom = answer.status === 422 && answer.data.reason === 'SYMPTOM_REQUIRED'
    if (refusal || !needsSymptom || !undecided) return present(refusal ?? failed(answer))
    present(unansweredCard())
    openObserveSheet()
    lacksSymptom.value = true
  }

  /** The pass is recorded or saved. */
  function finish() {
    passIsDone(scan.ref)
    tellFinished()
  }

  /** The form of primary screening may hold the same traveller, who is to leave it. */
  function tellFinished() {
    const { ref, fullName } = scan
    emitAppEvent('self-screening:finished', { ref, fullName })
  }

  async function showRecorded(data: RouteData, { mustBeReferred }: SentPass) {
    const { source, startedAt } = scan
    const { next_action } = data
    logger.timing('scan', 'one_tap', Date.now() - startedAt, { next_action, source })
    const card = recordedCard(await withEnding(data), mustBeReferred)
    presentRecorded(card, data)
    const mayOpenCase = card.nextAction === 'REFER' && !hasEnded
    const hasOpenedCase = mayOpenCase && (await needs.stageReferralHandoff(data))
    // The officer may also have left as the card came.
    if (!hasOpenedCase && !isShown.value) void tellWhoStays(card, data)
  }

  /** Once a scan is saved, the officer's form and reading are the next traveller's. */
  function presentRecorded(card: ResultCard, { traveller_full_name }: RouteData) {
    if (!isRecorded(state.card)) {
      scan.fullName ??= traveller_full_name
      finish()
      if (card.nextAction !== 'ALREADY') booth.clearBoothTemperature()
    }
    present(card)
  }

  /** Without the answer to what was `sent`, if anything was. */
  async function queueScan(sent?: SentPass) {
    const { ref, token } = scan
    const { refer = false } = unansweredCard()
    try {
      const queued = await queueSelfScreenRoute({
        public_ref: ref,
        token,
        user_id: user.id,
        poe_code: user.poe_code ?? '',
        country_code: user.country_code ?? '',
        observed_temperature_value: booth.temperature.value?.value,
        observed_temperature_unit: booth.temperature.value?.unit,
        device_id: knownDeviceId(),
      })
      const { client_uuid, sync_status, result, needs_attention, last_sync_error } = queued
      if (sync_status === 'SYNCED' && result) {
        return present(alreadyCard(await withEnding(readRouteData(result))))
      }
      if (needs_attention) {
        const message = last_sync_error || t('This pass could not be routed.')
        return present(failed({ message, status: 409 }))
      }
      const extra = { ref, client_uuid }
      logger.report(TAXONOMY_CODES.ROUTE_QUEUED_OFFLINE, 'scan queued offline', extra, 'INFO')
      if (sent) awaitSync(client_uuid, sent)
      finish()
      booth.clearBoothTemperature()
      void needs.refreshPendingCount()
      present(queuedCard(ref, refer))
    } catch (error) {
      const message = `scan offline queue write failed: ${errorText(error)}`
      logger.report(TAXONOMY_CODES.IDB_WRITE_FAILED, message, { ref })
      showConnectionProblem(
        t('No connection, and the scan could not be saved on this device. Try again.'),
      )
    }
  }

  const observed = ref<string[]>([])

  function openObserveSheet() {
    observed.value = [...(seen ?? [])]
    lacksSymptom.value = false
    state.sheet = 'observe'
  }

  function submitObserved() {
    lacksSymptom.value = observed.value.length === 0
    if (lacksSymptom.value) return
    state.sheet = null
    seen = [...observed.value]
    return recordRoute({ force_refer: true, observed_symptom_codes: seen })
  }

  return {
    verifyPass,
    tellFinished,
    endTraveller,
    considerReading,
    recordRoute,
    /** A card that tells of no connection may stand beside one. */
    queueScanOffline: () => write(() => (isOnline.value ? sendRecording() : queueScan())),
    observed,
    lacksSymptom,
    openObserveSheet,
    submitObserved,
  }
}
