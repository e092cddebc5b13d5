import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { TravelDirection, UserId } from '@/records/kinds/codes'
import type { CaptureState } from '../captureState'
import { directionsAt } from './captureForm'

const STORAGE_KEY = 'ps.shift.direction'
/** A shift later the officer is asked to confirm the direction. */
const SHIFT_DIRECTION_MS = 12 * 60 * 60_000

interface ShiftDirectionMemory {
  v: unknown
  /** When it was chosen or confirmed, in epoch milliseconds. */
  at: number
  /** Whose shift it is. */
  by: string
}

export function readShiftDirection(): ShiftDirectionMemory | null {
  const stored = parseJson(deviceStorage.get(STORAGE_KEY))
  if (!isRecord(stored) || !stored.v) return null
  return { v: stored.v, at: Number(stored.at) || 0, by: String(stored.by) }
}

export function rememberShiftDirection(v: TravelDirection, userId: UserId | undefined) {
  const memory: ShiftDirectionMemory = { v, at: Date.now(), by: String(userId) }
  deviceStorage.set(STORAGE_KEY, JSON.stringify(memory))
}

/** Starts a traveller with the direction of the one before. Another officer's is to be confirmed. */
export function applyShiftDirection(state: CaptureState) {
  const memory = readShiftDirection()
  const option = directionsAt(state.session?.poe_type).find(({ value }) => value === memory?.v)
  state.shiftConfirmed = false
  if (!memory || !option) return
  state.form.direction = option.value
  const isOwn = memory.by === String(state.session?.id)
  state.shiftConfirmed = isOwn && Date.now() - memory.at < SHIFT_DIRECTION_MS
}
