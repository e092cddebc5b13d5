/*
 * Gathers what earlier screenings tell of one traveller into a ReturningTraveller, from either of
 * two sources. The device path searches the visit index, narrows the hits to one point of entry
 * and one person, and condenses them in summaryOf. The server path sends the same identity and
 * reshapes the reply in readAnswer. The two are independent, and the caller decides which to ask
 * first and how to combine them.
 */
import { isRecord } from '@/records/guards'
import type { UserId } from '@/records/kinds/codes'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { askPatiently } from '@/records/server/askPatiently'
import { compareByTimeDesc } from '@/records/time/timeText'
import { looseText } from '@/records/values'
import { documentKey } from './identityValues'
import type { ReturningTraveller } from './returningTraveller'
import { sameDocumentHolder, type TravellerIdentity, travellerKeyOf } from './travellerKey'
import type { VisitIndex } from './visitIndex'

/** Whom to look for: on this device, and with the user's id in front on the server. */
export type TravellerLookupRequest = Required<TravellerIdentity>

type Visit = PrimaryScreeningRecord

const isDiscarded = ({ record_status, deleted_at }: Visit) =>
  record_status === 'VOIDED' || Boolean(deleted_at)

/** What this device knows of a traveller from earlier screenings at the point of entry. */
export async function visitsOnDevice(
  traveller: TravellerLookupRequest,
  poeCode: string | null | undefined,
  index: VisitIndex,
): Promise<ReturningTraveller | null> {
  if (!poeCode) return null
  const key = travellerKeyOf(traveller)
  // The index is asked by traveller key and by document, because the same person may have been
  // stored under another key.
  const stored = await index.find([key, documentKey(traveller.travel_document_number)])
  const visits = stored.filter(visit => visit.poe_code === poeCode && !isDiscarded(visit))
  // An exact key settles the matter; the document is compared only when no visit has that key.
  const sameKey = visits.filter(({ traveller_key }) => traveller_key === key)
  if (sameKey.length > 0) return summaryOf(sameKey)

  const sameHolder = visits.filter(visit => sameDocumentHolder(traveller, visit))
  // Several keys are several people, and nobody can tell which of them it is.
  const keys = new Set(sameHolder.map(({ traveller_key }) => traveller_key))
  // Two visits under one key are summed up; one visit each under two keys gives null, as does no
  // visit at all.
  return keys.size === 1 ? summaryOf(sameHolder) : null
}

function summaryOf(visits: Visit[]): ReturningTraveller {
  // Sorting changes the array in place, which is harmless here because both callers pass a fresh
  // result of filter.
  const newestFirst = visits.sort(compareByTimeDesc('captured_at'))
  // Each field is searched separately: if the last visit has a phone but no email, the email comes
  // from the newest visit that has one.
  const newest = <Field extends keyof Visit>(field: Field) =>
    newestFirst.find(visit => visit[field])?.[field] ?? null
  return {
    visit_count: visits.length,
    last_seen_at: newestFirst[0]?.captured_at ?? null,
    last_poe_code: newestFirst[0]?.poe_code ?? null,
    email: newest('email'),
    phone_number: newest('phone_number'),
    address_text: newest('destination_address_text'),
    active_followup: null,
  }
}

/** What the server knows of a traveller: null when that is nothing, undefined without an answer. */
export async function visitsOnServer(
  traveller: TravellerLookupRequest,
  userId: UserId | undefined,
  signal: AbortSignal,
): Promise<ReturningTraveller | null | undefined> {
  const body = { user_id: userId, ...traveller }
  const { accepted, data } = await askPatiently('/travellers/lookup', { body, signal })
  // An accepted reply always yields a traveller or null, so undefined is left to mean that nothing
  // was learned.
  return accepted ? readAnswer(data) : undefined
}

function readAnswer(data: unknown): ReturningTraveller | null {
  // A reply of an unexpected shape is read as an unknown traveller instead of throwing.
  const { found, traveller } = isRecord(data) ? data : {}
  if (found !== true || !isRecord(traveller)) return null
  const text = (value: unknown) => (typeof value === 'string' && value ? value : null)
  const followup = traveller.active_followup
  // A count that is not a number becomes 0, and empty texts become null. A follow-up without an
  // end date stays an object, so it still shows as open.
  return {
    visit_count: Number(traveller.visit_count) || 0,
    last_seen_at: text(traveller.last_seen_at),
    last_poe_code: text(traveller.last_poe_code),
    email: text(traveller.email),
    phone_number: looseText(traveller.phone_number) || null,
    address_text: text(traveller.address_text),
    active_followup: isRecord(followup) ? { window_end: text(followup.window_end) } : null,
  }
}
