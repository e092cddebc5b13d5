import { dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { UserId } from '@/records/kinds/codes'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { requestJson } from '@/records/server/requestJson'
import {
  isUnfiledListCopy,
  readServerCase,
  type ServerCase,
  storeServerCase,
} from '@/records/serverCase'
import { compareByTimeDesc } from '@/records/time/timeText'
import { looseText, readCount } from '@/records/values'

/** All that a case may name its referral by. */
export interface ReferralKeys {
  client_uuid: string
  server_uuid?: string | null
  id?: number | string | null
  server_id?: number | string | null
}

/** The keys in the index `notification_id`, the phone's own first. 7 and "7" are two keys there. */
export function caseKeysOf({ client_uuid, server_uuid, id, server_id }: ReferralKeys) {
  const ids = [id, server_id].flatMap(key => (key ? [String(key), readCount(key)] : []))
  return [...new Set([client_uuid, server_uuid, ...ids].flatMap(key => key || []))]
}

/**
 * The cases of a referral on this phone, without the deleted: those under its own uuid first, then
 * those under the server's keys, the last changed first under each. A list's copies are among them.
 */
export async function casesOfReferral(referral: ReferralKeys): Promise<SecondaryCase[]> {
  const underEachKey = await Promise.all(
    caseKeysOf(referral).map(key =>
      dbGetAllByIndex(STORES.SECONDARY_SCREENINGS, 'notification_id', key),
    ),
  )
  return underEachKey.flatMap(cases =>
    cases.filter(({ deleted_at }) => !deleted_at).sort(compareByTimeDesc('updated_at')),
  )
}

/** The newest case that can be worked on. */
export async function workableCaseOf(referral: ReferralKeys): Promise<SecondaryCase | null> {
  return (await casesOfReferral(referral)).find(stored => !isUnfiledListCopy(stored)) ?? null
}

/** Asks the server for the case of a referral; `answer` tells why there is none. Never throws. */
export async function fetchCaseOfReferral(
  { client_uuid, server_uuid }: ReferralKeys,
  userId: UserId | null | undefined,
  timeoutMs: number,
) {
  const uuid = encodeURIComponent(server_uuid || client_uuid)
  const answer = await requestJson(`/secondary-screenings/by-notification/${uuid}`, {
    query: { user_id: userId },
    timeoutMs,
  })
  return { answer, serverCase: readServerCase(answer.data) }
}

/** Keeps the server's case, under the uuid of the phone's where that has the same server id. */
export async function storeCaseOfReferral(serverCase: ServerCase, referral: ReferralKeys) {
  const own = (await casesOfReferral(referral)).find(
    ({ id }) => id && looseText(id) === looseText(serverCase.id),
  )
  return storeServerCase(serverCase, {
    caseUuid: own?.client_uuid,
    referralUuid: referral.client_uuid,
  })
}
