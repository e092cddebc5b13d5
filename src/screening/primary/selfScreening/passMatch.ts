import { withoutFiller } from '@/recognition/mrz/characters'
import { isRecord } from '@/records/guards'
import type { UserId } from '@/records/kinds/codes'
import { requestJson } from '@/records/server/requestJson'
import { upperCode } from '@/records/values'
import type { ScannedDocument } from '../documents/scannedDocument'
import { provenZoneFields } from './provenZoneFields'

const MATCH_TIMEOUT_MS = 3000

/** A traveller as the check digits of a passport prove them. */
export interface ProvenIdentity {
  document_number: string
  nationality: string
  /** YYYY-MM-DD */
  date_of_birth: string
}

export type PassMatch = { match: 'one'; public_ref: string } | { match: 'none' | 'many' }

/**
 * Whom to look for among the self-screening passes. Null unless the scanned lines prove the number
 * and the birth date on the form: a misread passport must not open another traveller's pass.
 */
export function passMatchPayload(
  doc: ScannedDocument | null | undefined,
  lines: readonly string[] | null | undefined,
): ProvenIdentity | null {
  if (doc?.source !== 'FOLIOSCAN_MRZ' || !lines) return null
  const zone = provenZoneFields(lines)
  if (!zone) return null

  const number = withoutFiller(zone.number)
  const nationality = upperCode(doc.nationality_iso3) || withoutFiller(zone.nationality)
  const agrees =
    number === upperCode(doc.passport_no) &&
    /^\d{4}-\d{2}-\d{2}$/.test(doc.dob_iso) &&
    doc.dob_iso.slice(2).replaceAll('-', '') === zone.birth
  if (!agrees || !/^[A-Z0-9]{3,}$/.test(number) || !/^[A-Z]{1,3}$/.test(nationality)) return null
  return { document_number: number, nationality, date_of_birth: doc.dob_iso }
}

function isPassMatch(data: unknown): data is PassMatch {
  if (!isRecord(data)) return false
  const { match, public_ref: ref } = data
  if (match === 'one') return typeof ref === 'string' && /^[A-Za-z0-9_-]{4,64}$/.test(ref)
  return match === 'none' || match === 'many'
}

/** Asks the server for the traveller's pass. Null when it gives no usable answer in time. */
export async function matchSelfScreening(
  identity: ProvenIdentity | null,
  userId: UserId | null | undefined,
): Promise<PassMatch | null> {
  if (!identity || !globalThis.SERVER_URL || !userId) return null
  const { data } = await requestJson('/self-screenings/match', {
    body: { user_id: userId, ...identity },
    timeoutMs: MATCH_TIMEOUT_MS,
  })
  return isPassMatch(data) ? data : null
}
