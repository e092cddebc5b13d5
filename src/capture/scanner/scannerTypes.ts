import type { ScannedBarcode } from '@/recognition/barcodes/scannedBarcode'
import type { MrzChecks, MrzLayout, MrzReading } from '@/recognition/mrz/mrzReading'
import type { OcrLine } from '@/recognition/ocrLine'

export type ScanMode = 'auto' | 'mrz' | 'barcode' | 'photo'
export type AnalysisResolution = '720p' | '1080p'
export type EnhanceMode = 'auto' | 'color' | 'gray' | 'bw' | 'original'
export type Rotation = 0 | 90 | 180 | 270

/** Eight numbers: x and y of four corners as fractions of the picture, clockwise from top left. */
export type Quad = readonly number[]

export interface CameraOptions {
  mode: ScanMode
  resolution: AnalysisResolution
  edgeDetection: boolean
}

export interface StillOptions {
  crop: boolean
  enhance: EnhanceMode
  /** Frames to take, 1 to 5. */
  burst: number
}

/** A straightened and enhanced picture. `pictureAddress` makes its paths showable. */
export interface ProcessedPicture {
  path: string
  /** A data address, which needs no release. */
  thumbnail?: string
  quad?: Quad | null
  quadSource?: 'detected' | 'live' | 'manual' | 'none'
  enhance?: EnhanceMode
}

export interface CaptureShot extends ProcessedPicture {
  id: string
  /** The uncropped picture. */
  rawPath?: string
  rawWidth?: number
  rawHeight?: number
  /** The further frames of the burst. */
  passes?: { path: string }[]
}

export interface ProcessRequest {
  rawPath: string
  /** Null takes the whole picture. */
  quad: Quad | null
  enhance: EnhanceMode
  rotate: Rotation
  /** The shot whose processed picture is replaced: its earlier `path` is gone afterwards. */
  id: string
}

export interface OcrRequest {
  path: string
  /** Also read other scripts than Latin. */
  extended: boolean
  issuer: string | null
  requestId: string
  barcodeOnly?: boolean
}

export interface OcrAnswer {
  text: string
  lines: OcrLine[]
  mrz: MrzReading | null
  barcodes: ScannedBarcode[]
  /** An `ocrExtended` event with the request's id will follow. */
  extendedPending: boolean
  session?: string | null
}

export interface AnalysisRate {
  /** How long text has been read for, from the first completed pass. */
  ms: number
  /** Passes a second in that time. */
  fps: number
  totalMemMb: number
  lowRam: boolean
}

export interface FrameQuality {
  /** Mean brightness, 0 to 255. */
  luma: number
  /** The share of burnt-out highlights. */
  clipped: number
  /** Print is blurred below 3.5. */
  sharpness: number
  width: number
  height: number
}

export interface PartialMrz {
  layout: MrzLayout
  issuingState: string
  documentNumber: string
  checks: Partial<MrzChecks>
}

type InSession<Fields> = Fields & { session?: string | null }

export interface DocScannerEvents {
  /** Only a reading that two frames agree on. */
  mrz: MrzReading
  mrzPartial: InSession<PartialMrz>
  mrzProgress: InSession<{ stable: number; needed: number }>
  ocrText: InSession<{ lines: OcrLine[] }>
  ocrExtended: InSession<{ lines: OcrLine[]; scripts: string[]; requestId: string }>
  barcode: ScannedBarcode
  quality: InSession<FrameQuality>
  /** The phone is hot from 3 on. */
  thermal: { status: number }
  docQuad: InSession<{ found: boolean; p?: Quad }>
  volumeKey: undefined
  cameraError: { code: string; generation: number }
  cameraRecovered: { generation: number }
}

export interface ListenerHandle {
  remove(): Promise<void>
}

export interface Listenable<Events> {
  addListener<Name extends keyof Events>(
    name: Name,
    handler: (event: Events[Name]) => void,
  ): Promise<ListenerHandle>
}

/** The camera and all that reads its pictures. Every failure is an error with a message. */
export interface DocScannerPlugin extends Listenable<DocScannerEvents> {
  /** A refusal's message holds "permission"; any other begins with a "camera-" code. */
  start(options: CameraOptions): Promise<{ torch: boolean; generation?: number }>
  /** Also ends a start that is still under way. */
  stop(): Promise<void>
  /** No live event comes until `resume`; pictures can still be read and processed. */
  pause(): Promise<void>
  resume(): Promise<void>
  setMode(options: CameraOptions): Promise<void>
  setTorch(options: { on: boolean }): Promise<void>
  /** Fractions of the camera's frame. */
  focusAt(point: { x: number; y: number }): Promise<void>
  startSession(): Promise<{ session: string }>
  endSession(): Promise<void>
  capture(options: StillOptions): Promise<CaptureShot>
  ocrImage(request: OcrRequest): Promise<OcrAnswer>
  processDocument(request: ProcessRequest): Promise<ProcessedPicture>
  discard(options: { paths: string[] }): Promise<{ deleted: number }>
  getAnalysisRate(): Promise<AnalysisRate>
}
