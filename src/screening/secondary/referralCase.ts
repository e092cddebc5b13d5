import { dbGet, dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import type { UserId } from '@/records/kinds/codes'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { referralUuidPath } from '@/records/referralUuid'
import { isServersWord, requestJson } from '@/records/server/requestJson'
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

/** Where the server tells by which uuid it knows a referral that was made on this phone. */
async function pathToUuid(referralUuid: string) {
  const referral = await dbGet(STORES.NOTIFICATIONS, referralUuid)
  const screening =
    referral && (await dbGet(STORES.PRIMARY_SCREENINGS, referral.primary_screening_id))
  return referralUuidPath(referral, screening)
}

/** Asks the server for the case of a referral; `answer` tells why there is none. Never throws. */
export async function fetchCaseOfReferral(
  { client_uuid, server_uuid }: ReferralKeys,
  userId: UserId | null | undefined,
  timeoutMs: number,
) {
  const ask = (path: string) => requestJson(path, { query: { user_id: userId }, timeoutMs })
  const path = server_uuid ? null : await pathToUuid(client_uuid).catch(() => null)
  const told = path ? await ask(path) : null
  if (told && !isServersWord(told)) return { answer: told, serverCase: null }
  const toldUuid = isRecord(told?.data) ? looseText(told.data.notification_uuid) : ''
  const uuid = encodeURIComponent(server_uuid || toldUuid || client_uuid)
  const answer = await ask(`/secondary-screenings/by-notification/${uuid}`)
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
