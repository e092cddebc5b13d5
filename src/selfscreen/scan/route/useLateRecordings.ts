import { readSession } from '@/records/access/session'
import { onAppEvent } from '@/records/appEvents'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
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

/** For an officer who does not see the card: a traveller who has to stay may be walking off. */
export async function tellWhoStays({ nextAction, title, ref }: ResultCard, data: RouteData) {
  if (!MUST_STAY.has(nextAction) || !readSession()) return
  await castrelToast(dotted(title, data.traveller_full_name, ref), 'danger', NOTICE)
}

/**
 * For passes that the server has recorded, although its answer did not come while the officer
 * waited. `takePlace` shows the card, and gives true, where "no answer" still stands. Elsewhere only
 * who has to stay is told of.
 */
export function useLateRecordings(
  takePlace: (sent: SentPass, card: ResultCard, data: RouteData) => boolean,
) {
  const told = new Set<SentPass>()

  async function tellLate(sent: SentPass, late: RouteData) {
    if (told.has(sent)) return
    told.add(sent)
    const data = await withEnding(late)
    const card = recordedCard(data, sent.mustBeReferred)
    if (!takePlace(sent, card, data)) await tellWhoStays(card, data)
  }

  /** The sync engine sends a saved scan once more, and may do so after the screen has ended. */
  function awaitSync(scanUuid: string, sent: SentPass) {
    const stop = onAppEvent('sync-engine:scan-route-synced', async detail => {
      if (!isRecord(detail) || detail.client_uuid !== scanUuid) return
      stop()
      const scan = await dbGet(STORES.SELF_SCREEN_ROUTES, scanUuid)
      if (scan) await tellLate(sent, readRouteData(scan.result))
    })
  }

  async function listenOn(sent: SentPass, answering: Promise<PassRouteResponse>) {
    const late = await answering
    if (holdsScreening(late)) await tellLate(sent, late.data)
  }

  return { listenOn, awaitSync }
}
