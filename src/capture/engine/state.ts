import { shallowReactive } from 'vue'
import type { IdentityDraft } from '@/recognition/identityDraft'
import type { Guidance } from '../guidance/guideCapture'
import type { TrackedQuad } from '../guidance/quadTracker'
import type { CaptureShot, FrameQuality, PartialMrz, ScanMode } from '../scanner/scannerTypes'
import { type ChipProgress, idleChip } from './chipProgress'

export interface CaptureHint {
  text: string
  kind: 'info' | 'ok' | 'warn'
}

export type DocumentRole = 'primary' | 'visa' | 'boarding' | 'health' | 'supporting'

export interface AttachedDocument {
  role: DocumentRole
  draft: IdentityDraft
  /** Of its stored photo, once it is saved. */
  evidenceName: string | null
  shot: CaptureShot | null
}

interface CameraState {
  running: boolean
  paused: boolean
  mode: ScanMode
  torch: boolean
  torchAvailable: boolean
  thermal: number
  cameraError: string | null
  /** The scanner's id of the present capture session, which its events carry. */
  session: string | null
  /** A still is being taken or read. */
  busy: boolean
  burstCount: number
}

/** Changes with every frame. */
interface PreviewState {
  hint: CaptureHint
  quality: FrameQuality | null
  /** Frames that agree on the machine-readable zone. */
  progress: { stable: number; needed: number }
  partial: PartialMrz | null
  quad: TrackedQuad | null
  guidance: Guidance
  /** From 0 to 1: how near the automatic capture is. */
  autoProgress: number
}

/** Belongs to one traveller's document, and is dropped before the next. */
interface DocumentState {
  draft: IdentityDraft | null
  evidence: CaptureShot | null
  /** The photo whose crop the officer is checking. */
  editor: CaptureShot | null
  /** Photo passes still to run. */
  reading: number
  /** Other than Latin, in the order in which they were found. */
  scripts: readonly string[]
  extendedPending: boolean
  attached: readonly AttachedDocument[]
  nfc: Readonly<ChipProgress>
  /** Milliseconds from the beginning to each milestone. */
  timing: Readonly<Record<string, number>>
}

const stoppedCamera = (): CameraState => ({
  running: false,
  paused: false,
  mode: 'auto',
  torch: false,
  torchAvailable: false,
  thermal: 0,
  cameraError: null,
  session: null,
  busy: false,
  burstCount: 0,
})

export const nothingInView = (): Omit<PreviewState, 'hint' | 'quality'> => ({
  progress: { stable: 0, needed: 2 },
  partial: null,
  quad: null,
  autoProgress: 0,
  guidance: { instruction: 'findDocument', ready: false, progress: 0, reason: '' },
})

export const blankPreview = (): PreviewState => ({
  ...nothingInView(),
  hint: { text: '', kind: 'info' },
  quality: null,
})

export const noDocumentYet = (): DocumentState => ({
  draft: null,
  evidence: null,
  editor: null,
  reading: 0,
  scripts: [],
  extendedPending: false,
  attached: [],
  nfc: idleChip(),
  timing: {},
})

/**
 * What the capture screens show; there is one camera, so there is one of these. Members are
 * replaced, never changed in place, so that a frame redraws only what reads its members.
 */
export const cap = shallowReactive({ ...stoppedCamera(), ...blankPreview(), ...noDocumentYet() })
