import { readSession } from '@/records/access/session'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import { looseText } from '@/records/values'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { castrelToast } from '@/shell/widgets/toasts'
import { dotted } from '@/shell/wording'
import { recordedCard } from './outcomeCards'
import type { ResultCard } from './resultCard'
import {
  holdsScreening,
  type PassRouteResponse,
  type RouteData,
  readRouteData,
  withEnding,
} from './routeCalls'

/** A pass that the server was to record. */
export interface SentPass {
  ref: string
  /** By what the officer has found. */
  mustBeReferred: boolean
}

/** The officer may have the next traveller at hand. */
const NOTICE = { duration: 10_000 }

const MUST_STAY = new Set<ResultCard['nextAction']>(['REFER', 'REFERRAL_MISSING'])

/**
 * For passes that the server has recorded, although its answer did not come while the officer
 * waited. `takePlace` shows the card, and gives true, where "no answer" still stands. Elsewhere only
 * who has to stay is told of.
 */
export function useLateRecordings(
  takePlace: (sent: SentPass, card: ResultCard, data: RouteData) => boolean,
) {
  const told = new Set<SentPass>()
  /** By the keys of their scans, which the sync engine sends once more. */
  const saved = new Map<string, SentPass>()

  async function tellLate(sent: SentPass, late: RouteData) {
    if (told.has(sent)) return
    told.add(sent)
    const data = await withEnding(late)
    const card = recordedCard(data, sent.mustBeReferred)
    if (takePlace(sent, card, data) || !MUST_STAY.has(card.nextAction) || !readSession()) return
    await castrelToast(dotted(card.title, data.traveller_full_name, card.ref), 'danger', NOTICE)
  }

  useAppEvent('sync-engine:scan-route-synced', async detail => {
    const uuid = isRecord(detail) ? looseText(detail.client_uuid) : ''
    const sent = saved.get(uuid)
    const scan = sent && (await dbGet(STORES.SELF_SCREEN_ROUTES, uuid))
    if (scan) await tellLate(sent, readRouteData(scan.result))
  })

  async function listenOn(sent: SentPass, answering: Promise<PassRouteResponse>) {
    const late = await answering
    if (holdsScreening(late)) await tellLate(sent, late.data)
  }

  return {
    listenOn,
    awaitSync: (scanUuid: string, sent: SentPass) => void saved.set(scanUuid, sent),
  }
}
