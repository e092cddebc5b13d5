import type { Ref } from 'vue'
import type { TravelDirection } from '@/records/kinds/codes'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { defineScreenState } from '@/shell/screen/screenState'
import type { CaptureState, CaptureTab } from './captureState'
import type { DocumentCaptureResult } from './documents/documentCapture'
import type { FieldErrors } from './form/captureForm'
import type { followUpVerdict, UnmetRequirement } from './journey/journeyGaps'
import type { CaptureStep, GapsByStep, StepState } from './steps'

/** What follows from the state. */
export interface CaptureDerived {
  readonly canScreen: boolean
  /** The directions that the point of entry offers. */
  readonly directionOptions: readonly { value: TravelDirection; label: string }[]
  readonly parsedTemperature: number | null
  readonly temperatureBand: 'crit' | 'warn' | 'normal' | null
  readonly followUp: ReturnType<typeof followUpVerdict>
  readonly unmetRequirements: UnmetRequirement[]
  /** Keys of the unmet requirements, once a save was refused. */
  readonly missingKeys: string[]
  readonly isBlank: boolean
  /** The identity card stands in for the step "who". */
  readonly identityReady: boolean
  readonly steps: CaptureStep[]
  readonly stepGaps: GapsByStep
  readonly stepStates: Record<CaptureStep, StepState>
  readonly referralPriority: ReferralNotification['priority']
  /** Empty while the traveller is not symptomatic. */
  readonly priorityReason: string
}

export interface StepOperations {
  /** To be called at every input of the officer on this traveller. */
  markStarted(): void
  typeInstead(): void
  toggleStep(step: CaptureStep): void
  /** Past either end it closes the sheet. */
  moveStep(delta: 1 | -1): void
  /** Whenever the focus leaves a control of the form card or of the step sheet. */
  onFormFocusOut(): void
  jumpToField(key: string): void
  clearFieldError(key: keyof FieldErrors): void
  chooseDirection(direction: TravelDirection): void
}

export interface HealthOperations {
  markSymptomatic(): void
  setSymptoms(value: 1 | 0): void
  toggleQuickSymptom(code: string): void
  onTemperatureInput(): void
  /** On leaving the input; false when the reading was refused and cleared. */
  checkTemperature(): boolean
}

export interface IdentityOperations {
  readPastedText(): void
  /** Puts `pendingDocument` on the form. */
  applyScannedDocument(mode?: 'SCAN' | 'PASTE'): void
  openDocumentScanner(): Promise<void>
  onScanResult(result: DocumentCaptureResult | null): Promise<void>
  /** On leaving the name input. */
  lookupReturningTraveller(): Promise<void>
}

export interface SaveOperations {
  submitCapture(): Promise<void>
  clearForNextTraveller(): void
  closeOverlay(): void
  syncCaptureView(): Promise<void>
  loadStats(): Promise<void>
}

export interface ListOperations {
  recordsLoading: Readonly<Ref<boolean>>
  queueLoading: Readonly<Ref<boolean>>
  switchTab(tab: CaptureTab): void
  /** From the first page, unless told to keep the page. */
  loadRecords(resetPage?: boolean): Promise<void>
  choosePeriod(label: string): void
  chooseDay(day: string): void
  cycleDirectionFilter(): void
  loadQueue(): Promise<void>
  showMoreReferrals(): Promise<void>
}

export interface VoidOperations {
  voidLastSaved(): void
  voidRecord(record: PrimaryScreeningRecord): void
  confirmVoid(): Promise<void>
}

export interface NavigationOperations {
  /** Without a token the officer scans the pass there. */
  openPassScanner(token?: string): void
  openSecondaryScreening(referralUuid: string | null | undefined): void
}

/** The capture view: its state, what follows from it, and everything that can be done there. */
export interface Capture
  extends StepOperations,
    HealthOperations,
    IdentityOperations,
    SaveOperations,
    ListOperations,
    VoidOperations,
    NavigationOperations {
  state: CaptureState
  derived: CaptureDerived
}

/** The page makes the capture once and hands it down to the components that draw it. */
export const [provideCapture, useCapture] = defineScreenState((capture: Capture) => capture)
