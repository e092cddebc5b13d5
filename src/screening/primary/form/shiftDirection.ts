import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { TravelDirection } from '@/records/kinds/codes'
import type { CaptureState } from '../captureState'
import { DIRECTION_OPTIONS } from './captureForm'

const STORAGE_KEY = 'ps.shift.direction'
/** A shift later the officer is asked to confirm the direction. */
const SHIFT_DIRECTION_MS = 12 * 60 * 60_000

interface ShiftDirectionMemory {
  v: unknown
  /** When it was chosen or confirmed, in epoch milliseconds. */
  at: number
}

export function readShiftDirection(): ShiftDirectionMemory | null {
  const stored = parseJson(deviceStorage.get(STORAGE_KEY))
  return isRecord(stored) && stored.v ? { v: stored.v, at: Number(stored.at) || 0 } : null
}

export function rememberShiftDirection(v: TravelDirection) {
  const memory: ShiftDirectionMemory = { v, at: Date.now() }
  deviceStorage.set(STORAGE_KEY, JSON.stringify(memory))
}

/** Starts a traveller with the direction of the one before. */
export function applyShiftDirection(state: CaptureState) {
  const memory = readShiftDirection()
  const option = DIRECTION_OPTIONS.find(({ value }) => value === memory?.v)
  state.shiftConfirmed = false
  if (!memory || !option) return
  state.form.direction = option.value
  state.shiftConfirmed = Date.now() - memory.at < SHIFT_DIRECTION_MS
}
