import { shallowReactive } from 'vue'
import type { ResultCard } from './route/resultCard'

export const SCANNER_PATH = '/self-screening/scan'

export type CameraProblemState = 'denied' | 'nocam' | 'insecure' | 'error'
export type ScreenState =
  'init' | 'scanning' | 'resting' | 'verifying' | 'result' | 'neterror' | CameraProblemState

export type SheetName = 'manual' | 'options' | 'history' | 'observe' | 'selfscreen'

/** From another screen, with what the officer has found of the traveller there. */
export interface HandedPass {
  pass: string
  celsius: number | null
  /** Null unless the officer sees any; empty while none is picked. */
  symptoms: string[] | null
}

/** What the camera, the verification and the screen share. */
export interface ScanState {
  screen: ScreenState
  card: ResultCard | null
  /** What the connection card or the camera's card says. */
  problemText: string
  /** The status line while scanning, in English. */
  coach: string
  sheet: SheetName | null
  detailReference: string | null
  lastAccepted: { text: string; at: number } | null
  cameFromPrimary: boolean
  /** From primary screening, while the pass before it is still being recorded. */
  waitingPass: HandedPass | null
  /** A scan is being written, on the server or on the phone. */
  recording: boolean
  /** A referral is being handed to the case form. */
  busy: boolean
}

export function newScanState() {
  return shallowReactive<ScanState>({
    screen: 'init',
    card: null,
    problemText: '',
    coach: '',
    sheet: null,
    detailReference: null,
    lastAccepted: null,
    cameFromPrimary: false,
    waitingPass: null,
    recording: false,
    busy: false,
  })
}

/** While this holds, nothing that happens to the camera changes what the screen shows. */
export function isHandlingPass({ screen }: ScanState) {
  return screen === 'verifying' || screen === 'result' || screen === 'neterror'
}
