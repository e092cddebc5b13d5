import type { ChipExtras, ChipRead } from '@/recognition/mrz/chipRead'
import { addSilentListener, doNothing, failWith } from './fallbacks'
import { nativePlugin } from './nativePlugin'
import type { Listenable } from './scannerTypes'

export interface ChipQuirks {
  extendedLengthLies?: boolean
  slowController?: boolean
}

export interface ChipReadRequest {
  documentNumber: string
  /** YYMMDD, as `dateOfExpiry`. */
  dateOfBirth: string
  dateOfExpiry: string
  readFace: boolean
  readExtras: boolean
  quirks?: ChipQuirks
}

export interface ChipResult extends ChipRead {
  passiveAuth: ChipRead['passiveAuth'] & {
    state?: string
    cscaOk?: boolean
    signerError?: string | null
    trust?: { state?: string; revocationChecked?: boolean }
  }
  paceFailed?: boolean
  /** How long the reading took. */
  ms?: number
  dataGroups?: string[]
}

export interface EPassportEvents {
  /** The stage is "armed" while waiting and "tag" once a chip is found. */
  nfcProgress: { percent: number; message: string; stage: string }
  nfcDiag: { enabled?: boolean; readerOptionEnabled?: boolean }
  nfcResult: ChipResult
  nfcFace: { base64: string; mime?: string }
  nfcExtras: ChipExtras
  nfcDone: undefined
  /** `resumeAt` tells where the reading of the face stopped. */
  nfcError: { code: string; message?: string; resumeAt?: number }
}

export interface NfcStatus {
  supported: boolean
  enabled: boolean
  reading: boolean
  manufacturer?: string
  model?: string
}

export interface EPassportPlugin extends Listenable<EPassportEvents> {
  getStatus(): Promise<NfcStatus>
  openSettings(): Promise<void>
  startRead(request: ChipReadRequest): Promise<void>
  stopRead(): Promise<void>
}

/** A web view cannot talk to a document's chip. */
const withoutNfc: EPassportPlugin = {
  getStatus: async () => ({ supported: false, enabled: false, reading: false }),
  openSettings: doNothing,
  startRead: failWith('nfc-unsupported'),
  stopRead: doNothing,
  addListener: addSilentListener,
}

export const EPassport = nativePlugin<EPassportPlugin>('EPassport') ?? withoutNfc
