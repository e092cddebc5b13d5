import { type ChipReadRequest, EPassport } from '../scanner/ePassport'
import type { ChipProgress } from './chipProgress'
import { quietly } from './quietly'
import { cap } from './state'
import { subscription } from './subscription'

// The little that the engine must know of a chip read, to end one. The reading loads on demand.

interface ChipRun {
  /** What opens the chip; null while no read is wanted. */
  key: Omit<ChipReadRequest, 'readFace' | 'readExtras'> | null
  /** Further document numbers to try. */
  variants: string[]
  timers: ReturnType<typeof setTimeout>[]
  /** The next resume has to start the camera again. */
  cameraStopped: boolean
}

export const chipRun: ChipRun = { key: null, variants: [], timers: [], cameraStopped: false }
export const chipListeners = subscription()

export function setChip(change: Partial<ChipProgress>) {
  cap.nfc = { ...cap.nfc, ...change }
}

export function cancelChipTimers() {
  for (const timer of chipRun.timers.splice(0)) clearTimeout(timer)
}

export async function stopChip() {
  cancelChipTimers()
  chipRun.key = null
  chipRun.variants = []
  if (cap.nfc.state !== 'done') setChip({ state: 'idle' })
  await Promise.all([quietly(EPassport.stopRead()), chipListeners.close()])
}
