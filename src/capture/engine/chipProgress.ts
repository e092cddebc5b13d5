/*
 * Describes how far the reading of a document's chip has come and what it has yielded, and
 * supplies the blank state.
 */
import type { EPassportEvents } from '../scanner/ePassport'

export interface ChipProgress {
  state: 'idle' | 'unsupported' | 'disabled' | 'error' | 'arming' | 'armed' | 'reading' | 'done'
  percent: number
  message: string
  result: EPassportEvents['nfcResult'] | null
  face: EPassportEvents['nfcFace'] | null
  extras: EPassportEvents['nfcExtras'] | null
  error: EPassportEvents['nfcError'] | null
  /** Errors in this read. */
  attempts: number
  protocol: string | null
  stage?: string
  diag?: EPassportEvents['nfcDiag'] | null
  /** A chip was found since the read was last armed. */
  tagSeen?: boolean
  armedAt?: number
}

/**
 * Leaves stage, diag, tagSeen and armedAt out, so assigning this object clears them, while merging
 * it over an older state would keep them.
 */
export const idleChip = (): ChipProgress => ({
  state: 'idle',
  percent: 0,
  message: '',
  result: null,
  face: null,
  extras: null,
  error: null,
  attempts: 0,
  protocol: null,
})
