import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import type { PrimaryScreeningPayload } from '@/records/sync/payloads/primaryScreeningPayload'
import { parseSqlTimestamp, parseTimestamp } from '@/records/time/timestamps'
import { findById, findByUuid, type Row, type ServerState } from '../state'

/** Stands as the device of a screening that the server made from a scanned pass. */
export const PASS_DEVICE = 'self-screen-scan'

/** A screening as the phone sends it, and what only the server knows of it. */
export interface ScreeningFields extends Partial<PrimaryScreeningPayload> {
  client_uuid: string
  /** Missing unless the screening was voided. */
  record_status?: 'VOIDED'
  void_reason?: string
  voided_at?: string
  voided_by_user_id?: number
  /** The pass that the screening was made from, and what the traveller declared on it. */
  public_ref?: string
  self_screen_snapshot?: SelfScreenDeclaration
}

export type ScreeningRow = Row<'primary_screenings'>

/** Phones name a screening by its uuid, or by its server id when they only hold a copy. */
export function findScreening(state: ServerState, uuidOrId: unknown) {
  const table = 'primary_screenings'
  return findByUuid(state, table, uuidOrId) ?? findById(state, table, uuidOrId)
}

/** Epoch milliseconds. A scanned pass is captured by the server's clock, all others in UTC. */
export function capturedAt({ captured_at, device_id }: ScreeningRow) {
  return device_id === PASS_DEVICE
    ? parseTimestamp(captured_at, 'server')
    : parseSqlTimestamp(captured_at)
}

export function isVoided(screening: ScreeningRow) {
  return screening.record_status === 'VOIDED'
}
