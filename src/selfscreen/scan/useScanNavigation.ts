import { type RouteLocationRaw, useRouter } from 'vue-router'
import { TAXONOMY_CODES } from '@/records/diagnosticCodes'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { t } from '@/shell/language/translate'
import { useUser } from '@/shell/screen/useUser'
import { castrelError } from '@/shell/widgets/toasts'
import { passFromQuery, referenceOf } from '../passText'
import type { RouteData } from './route/routeCalls'
import { stageReferral } from './route/stageReferral'
import { type HandedPass, SCANNER_PATH, type ScanState } from './scanState'

const PRIMARY_SCREENING = '/PrimaryScreening'

interface Needs {
  /** The screen is in front, and the application too. */
  isWatched(): boolean
  stopDwell(): void
  stopCamera(): void
  resumeScanning(): void
  /** What was measured of the traveller is none of the next one's. */
  endTraveller(): void
  verifyHandoff(handed: HandedPass): void
}

/** The ways on from the scanner. A traveller who came from primary screening leads back there. */
export function useScanNavigation(state: ScanState, needs: Needs) {
  const router = useRouter()
  const user = useUser()

  function leaveFor(place: RouteLocationRaw, isDone = state.cameFromPrimary) {
    needs.stopDwell()
    needs.stopCamera()
    state.sheet = null
    if (isDone) {
      needs.endTraveller()
      Object.assign(state, { cameFromPrimary: false, card: null, screen: 'init' })
    }
    void router.push(place)
  }

  const returnToPrimaryScan = () => leaveFor({ path: PRIMARY_SCREENING, query: { scan: '1' } })
  const goBack = () => leaveFor(state.cameFromPrimary ? PRIMARY_SCREENING : '/self-screening')

  /**
   * The form takes over the traveller of a pass, with the passport and a reading. Their card would
   * otherwise offer to record them once more, where the next traveller's pass is to be scanned.
   */
  function recordByHand(pass?: string, celsius?: number | null) {
    const query = pass ? { byHand: referenceOf(pass), celsius: celsius ?? undefined } : {}
    leaveFor({ path: PRIMARY_SCREENING, query }, true)
  }

  function openSelfScreeningList() {
    state.cameFromPrimary = false
    goBack()
  }

  function nextTraveller() {
    if (state.waitingPass) {
      state.detailReference = null
      return needs.verifyHandoff(state.waitingPass)
    }
    if (state.cameFromPrimary) return returnToPrimaryScan()
    needs.endTraveller()
    needs.stopDwell()
    Object.assign(state, { card: null, lastAccepted: null, coach: '', detailReference: null })
    needs.resumeScanning()
  }

  /**
   * The pass that another screen has put into the address, which then forgets it, and what was found
   * of its traveller; empty without one.
   */
  function takeHandoff(): HandedPass {
    const { query } = router.currentRoute.value
    const pass = passFromQuery(query)
    state.cameFromPrimary = pass !== '' && query.from === 'primary'
    if (pass) void router.replace(SCANNER_PATH)
    const symptoms =
      typeof query.symptoms === 'string' ? query.symptoms.split(',').filter(Boolean) : null
    return { pass, celsius: Number(query.celsius) || null, symptoms }
  }

  /** Tells whether the case form has opened. */
  async function stageReferralHandoff(data: RouteData): Promise<boolean> {
    const uuid = data.referral.notification_uuid
    if (!uuid || state.busy) return false
    state.busy = true
    try {
      await stageReferral(data, user)
      if (!needs.isWatched()) return false
      needs.stopCamera()
      await router.push(`/secondary-screening/${encodeURIComponent(uuid)}`)
      return true
    } catch (error) {
      const message = `hand-off staging failed: ${errorText(error)}`
      logger.report(TAXONOMY_CODES.CASE_OPEN_FAILED, message, { uuid })
      void castrelError(t('Could not stage this case on the device — open it from Referrals.'))
      return false
    } finally {
      state.busy = false
    }
  }

  return {
    nextTraveller,
    recordByHand,
    goBack,
    openSelfScreeningList,
    openSendingRecords: () => router.push('/sync'),
    takeHandoff,
    stageReferralHandoff,
  }
}
