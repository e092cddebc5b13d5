import { reactive } from 'vue'
import type { AuthSession } from '@/records/access/session'
import type { TravelDirection } from '@/records/kinds/codes'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { BoardingPassCapture } from './documents/documentCapture'
import type { ScannedDocument } from './documents/scannedDocument'
import { type CaptureForm, captureFormDefaults, type FieldErrors } from './form/captureForm'
import type { FilledJourney } from './form/carriedJourney'
import type { FilledPart } from './journey/journeyAutofill'
import { emptyJourney, type JourneyDetails } from './journey/journeyDetails'
import type { RecentJourney } from './journey/recentJourney'
import type { ReturningTraveller } from './knownTravellers/returningTraveller'
import type { CaptureStep } from './steps'

export type CaptureTab = 'capture' | 'records' | 'queue'

export interface CaptureOverlayAction {
  label: string
  primary?: boolean
  testid: string
  run: () => void
}

/** The card that tells how a save went. One with actions stays until one of them is used. */
export interface CaptureOverlayCard {
  kind: 'cleared' | 'flag'
  title: string
  /** Label, value, and whether the value is a reason to act. */
  rows: { k: string; v: string; alert?: boolean }[]
  foot: string
  actions?: CaptureOverlayAction[]
}

export type SavedScreening = PrimaryScreeningRecord & { notification?: ReferralNotification }
export type QueuedReferral = ReferralNotification & { primary: PrimaryScreeningRecord | null }

interface UserState {
  session: AuthSession | null
  activeTab: CaptureTab
}

/** What belongs to the traveller on the form and is gone with the next one. */
interface TravellerState {
  form: CaptureForm
  journey: JourneyDetails
  /** Codes in the order chosen. */
  quickSymptoms: string[]
  fieldErrors: FieldErrors
  whoListOpen: boolean

  pasteOpen: boolean
  pasteText: string
  pasteError: string
  /** Read, but not yet on the form. */
  pendingDocument: ScannedDocument | null
  scannedDocument: ScannedDocument | null
  /** In the order scanned. */
  boardingPasses: BoardingPassCapture[]
  /** What was last filled in of the journey, for the officer to change. */
  filledJourney: FilledJourney
  /** Parts of it that are still the last traveller's. */
  carriedParts: FilledPart[]
  /** The reference of a pass that could not be used: the passport no longer leads there. */
  passGivenUp: string
  /** The health pass that last went to the scanner, and what the officer had found by then. */
  passedOn: { token: string; found: string }
  /** What a boarding pass has filled in. */
  passFilled: { origin: string; conveyanceId: string; airport: string | null }
  /** What earlier visits have filled in, and the traveller whom it is taken to belong to. */
  returningFilled: { email: string; phone: string; travellerKey: string }
  returningTraveller: ReturningTraveller | null

  started: boolean
  /** A save was refused: what is missing is marked from then on. */
  triedSave: boolean
  activeStep: CaptureStep | null
  unmetListOpen: boolean
  /** On the clock that never jumps (`performance.now`), as `viewOpenedAt`. */
  firstInputAt: number | null
}

interface ShiftState {
  shiftConfirmed: boolean
  /** When the form was ready for this traveller. */
  viewOpenedAt: number
  recentJourney: RecentJourney
  /** The latest lookup and the latest scan: what an older one finds is dropped. */
  lookupSequence: number
  scanSequence: number
}

interface ScannerState {
  /** The scanner is made the first time it opens and kept from then on. */
  scannerLoaded: boolean
  scannerOpen: boolean
  scannerStarting: boolean
}

interface SaveState {
  saving: boolean
  saveCooldown: boolean
  lastSaved: SavedScreening | null
  overlay: CaptureOverlayCard | null
  viewError: string
}

interface CounterState {
  todayTotal: number
  todaySymptomatic: number
  todaySynced: number
  unsentCount: number
  openReferralCount: number
  syncing: boolean
}

interface RecordsTabState {
  recordRows: PrimaryScreeningRecord[]
  recordTotal: number
  /** From 0. */
  recordPage: number
  symptomFilter: 'ALL' | 'YES' | 'NO'
  syncFilter: 'ALL' | 'UNSYNCED'
  directionFilter: 'ALL' | TravelDirection
  /** One of `RECORD_PERIODS`, or the chosen day. */
  periodLabel: string
  customDay: string
  filterSheetOpen: boolean
  /** What the date input holds. */
  pickedDay: string
  openRecord: PrimaryScreeningRecord | null
}

interface ReferralsTabState {
  queueRows: QueuedReferral[]
  /** What the list goes on with after the rows that are shown. */
  queueRest: ReferralNotification[]
  queueFilter: 'OPEN' | 'ALL'
  openReferral: QueuedReferral | null
}

interface VoidState {
  voidSheetOpen: boolean
  voiding: boolean
  voidReason: string
  voidTarget: PrimaryScreeningRecord | null
}

/**
 * All that the capture view shows and its operations change. Its texts, like those derived from it,
 * are ready to show: they are translated already.
 */
export interface CaptureState
  extends UserState,
    TravellerState,
    ShiftState,
    ScannerState,
    SaveState,
    CounterState,
    RecordsTabState,
    ReferralsTabState,
    VoidState {}

export function blankTraveller(): TravellerState {
  return {
    form: captureFormDefaults(),
    journey: emptyJourney(),
    quickSymptoms: [],
    fieldErrors: {},
    whoListOpen: false,

    pasteOpen: false,
    pasteText: '',
    pasteError: '',
    pendingDocument: null,
    scannedDocument: null,
    boardingPasses: [],
    filledJourney: { origin: '', conveyanceType: '', conveyanceId: '' },
    carriedParts: [],
    passGivenUp: '',
    passedOn: { token: '', found: '' },
    passFilled: { origin: '', conveyanceId: '', airport: null },
    returningFilled: { email: '', phone: '', travellerKey: '' },
    returningTraveller: null,

    started: false,
    triedSave: false,
    activeStep: null,
    unmetListOpen: false,
    firstInputAt: null,
  }
}

export function createCaptureState(): CaptureState {
  return reactive<CaptureState>({
    ...blankTraveller(),
    session: null,
    activeTab: 'capture',

    shiftConfirmed: false,
    viewOpenedAt: performance.now(),
    recentJourney: { conveyance: null, addresses: [] },
    lookupSequence: 0,
    scanSequence: 0,

    scannerLoaded: false,
    scannerOpen: false,
    scannerStarting: false,

    saving: false,
    saveCooldown: false,
    lastSaved: null,
    overlay: null,
    viewError: '',

    todayTotal: 0,
    todaySymptomatic: 0,
    todaySynced: 0,
    unsentCount: 0,
    openReferralCount: 0,
    syncing: false,

    recordRows: [],
    recordTotal: 0,
    recordPage: 0,
    symptomFilter: 'ALL',
    syncFilter: 'ALL',
    directionFilter: 'ALL',
    periodLabel: 'Today',
    customDay: '',
    filterSheetOpen: false,
    pickedDay: '',
    openRecord: null,

    queueRows: [],
    queueRest: [],
    queueFilter: 'OPEN',
    openReferral: null,

    voidSheetOpen: false,
    voiding: false,
    voidReason: '',
    voidTarget: null,
  })
}
