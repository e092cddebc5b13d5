import { dbGet, dbGetAllByIndex } from '@/records/database/operations'
import { isSent } from '@/records/database/serverCopies'
import { STORES, type StoreName } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import type { UserId } from '@/records/kinds/codes'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { type JsonObject, type RequestOptions, requestJson } from '@/records/server/requestJson'
import {
  CHILD_LISTS,
  readServerCase,
  replacedBy,
  type ServerCase,
  storeServerCase,
} from '@/records/serverCase'
import type { ServerId } from '@/records/sync/syncFields'
import { readCount } from '@/records/values'
import { filledFields } from '../../listedRows'
import { serverIdOf } from '../../rowSync'
import { type SecondaryRegisterRow, toRegisterRow } from '../rows'

type ChildLists = Record<(typeof CHILD_LISTS)[number]['list'], JsonObject[]>

/** The open case: its row, the other fields of its record, its lists and its linked records. */
export type SecondaryCaseDetail = SecondaryRegisterRow &
  ChildLists &
  JsonObject & {
    /** The phone has no more of the case than a list tells, or an older version of the rest. */
    lacksFindings?: boolean
  }

export function detailOfRow(row: SecondaryRegisterRow): SecondaryCaseDetail {
  const lists = { symptoms: [], exposures: [], actions: [], samples: [], travel_countries: [] }
  return { ...row, ...lists, suspected_diseases: [] }
}

export const linkedRecord = (value: unknown) => (isRecord(value) ? value : null)

export const rankOf = (disease: JsonObject) => readCount(disease.rank_order) || 1

/** What cannot be read counts as not there. */
async function storedRecord<S extends StoreName>(store: S, key: string | null) {
  return key ? dbGet(store, key).catch(() => null) : null
}

export const storedCase = (key: string) => storedRecord(STORES.SECONDARY_SCREENINGS, key)

/** The case as the phone holds it, under the fields of the row that it was opened from. */
export async function readStoredDetail(row: SecondaryRegisterRow): Promise<SecondaryCaseDetail> {
  const { client_uuid } = row
  const [stored, notification, primary_screening, ...lists] = await Promise.all([
    storedCase(client_uuid),
    storedRecord(STORES.NOTIFICATIONS, row.notification_id),
    storedRecord(STORES.PRIMARY_SCREENINGS, row.primary_screening_id),
    ...CHILD_LISTS.map(async ({ list, store }) => {
      const rows = dbGetAllByIndex(store, 'secondary_screening_id', client_uuid)
      return [list, await rows.catch(() => [])] as const
    }),
  ])
  return {
    ...stored,
    ...detailOfRow(row),
    ...Object.fromEntries(lists),
    id: (stored && serverIdOf(stored)) ?? row.id,
    notification,
    primary_screening,
    lacksFindings: !stored || (isSent(stored) && stored.full_copy_version !== undefined),
  }
}

/**
 * The phone may know the traveller's one case by another uuid. A server that was set up anew gives
 * the same number to somebody else's.
 */
export function isSameCase(answer: ServerCase, row: SecondaryRegisterRow) {
  const { client_uuid, primary_screening_id } = answer
  return client_uuid === row.client_uuid || primary_screening_id === row.primary_screening_id
}

/**
 * Keeps the server's case: over the phone's, which may have another uuid, or over the row where the
 * phone has none.
 */
export function keepWholeCase(answer: ServerCase, row: SecondaryRegisterRow) {
  const { time, day, searchText, stage, hasStatus, ...base } = row
  return storeServerCase(answer, { caseUuid: row.client_uuid, base })
}

export function askForCase(id: ServerId, userId: UserId, options?: RequestOptions) {
  const path = `/screening-records/${encodeURIComponent(id)}`
  return requestJson(path, { ...options, query: { user_id: userId } })
}

/** The whole case; null whenever the server does not give it. */
export async function fetchCaseDetail(id: ServerId, userId: UserId, options?: RequestOptions) {
  return readServerCase((await askForCase(id, userId, options)).data)
}

/** The vital signs and the traveller's details that a list's copy lacked: the score needs them. */
export function filledIn(shown: SecondaryCaseDetail, whole: SecondaryCase) {
  const { notification, primary_screening } = shown
  return { ...whole, ...toRegisterRow(shown), notification, primary_screening }
}

/** What only the server knows of a case. */
export function serversLinks(answer: ServerCase): JsonObject {
  return {
    ...filledFields(answer, ['opener_name', 'notification', 'primary_screening', 'alert']),
    opener_role: answer.opener_role,
    server_received_at: answer.server_received_at,
  }
}

/** The lists in which the server's rows take the place of the phone's. */
export function serversLists(answer: ServerCase): Partial<ChildLists> {
  const replaced = CHILD_LISTS.map(({ list }) => [list, replacedBy(answer, list)] as const)
  return Object.fromEntries(replaced.filter(([, rows]) => rows))
}
