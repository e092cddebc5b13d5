import type { Unexamined } from '@/screening/secondary/unexamined'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import type { RouteData } from './routeCalls'

export type CardKind = 'decide' | 'pending' | 'cleared' | 'flag' | 'warn' | 'redirect' | 'bad'

/** What the buttons of a card can ask of the scanner. */
export interface ScannerActions {
  record(): unknown
  queueScanOffline(): unknown
  openObserveSheet(): unknown
  openManualSheet(): unknown
  openDetail(reference: string): unknown
  stageReferralHandoff(data: RouteData): unknown
  tryAgain(): unknown
  cancelScan(): unknown
  nextTraveller(): unknown
  recordByHand(): unknown
}

export interface CardAction {
  label: string
  fn(scanner: ScannerActions): unknown
}

export interface CardRow {
  k: string
  v: string
  alert?: boolean
}

/** One outcome of a scan, in the words that are shown. */
export interface ResultCard {
  kind: CardKind
  nextAction:
    | 'DECIDE'
    | 'OFFLINE'
    | 'QUEUED'
    | 'CLEARED'
    | 'REFER'
    | 'REFERRAL_MISSING'
    | 'ALREADY'
    | 'BLOCKED'
    | 'WRONG_POE'
    | 'WRONG_COUNTRY'
    | 'INVALID'
    | 'FAILED'
    | 'VERIFY_ONLY'
  title: string
  ref: string
  notice?: string
  unexamined?: Unexamined | null
  rows?: CardRow[]
  body?: string
  foot: string
  /** Tells of an earlier scan of the same pass. */
  seen?: string
  /** It goes back to the scanner by itself. */
  dwell?: boolean
  /** The decision that it offers is a referral. */
  refer?: boolean
  /** How it is felt and heard. */
  signal?: 'saved' | 'cleared' | 'referred' | 'stop' | 'invalid'
  primary?: CardAction
  secondary?: CardAction
  /** The phone's back key runs this too. */
  cancel?: CardAction
}

const RECORDED = new Set<ResultCard['nextAction'] | undefined>([
  'QUEUED',
  'CLEARED',
  'REFER',
  'REFERRAL_MISSING',
])

/** The officer is done with the traveller of the card, and may have the next one at hand. */
export const isRecorded = (card: ResultCard | null) => RECORDED.has(card?.nextAction)

const LOOKS: [kind: CardKind, tone: Tone, icon: IconName][] = [
  ['decide', 'brand', 'person'],
  ['pending', 'info', 'offline'],
  ['cleared', 'success', 'check'],
  ['flag', 'danger', 'alert'],
  ['warn', 'warning', 'alert'],
  ['redirect', 'info', 'pin'],
  ['bad', 'danger', 'blocked'],
]

export function lookOf({ kind, refer }: { kind: string; refer?: boolean }) {
  const [, tone = 'neutral', icon = 'qrCode'] =
    LOOKS.find(([known]) => known === (refer ? 'flag' : kind)) ?? []
  return { tone, icon }
}
