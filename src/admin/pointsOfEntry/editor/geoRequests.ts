import { readSession } from '@/records/access/session'
import { recordsIn } from '@/records/guards'
import { row, texts } from '@/records/rowReader'
import { ADMIN_READ_TIMEOUT_MS } from '@/records/server/adminApi'
import { type JsonAnswer, type JsonObject, requestJson } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { t } from '@/shell/language/translate'
import type { PointOfEntry } from '../../places'

export interface GeoFailure {
  message: string
  /** Empty where the server did not refuse. */
  status: number | ''
}

const readGeoPoe = row({
  ...texts('id', 'external_id', 'poe_code', 'poe_name', 'poe_type', 'province_id', 'district_id'),
  ...texts('border_country', 'gazette_source', 'created_at', 'updated_at'),
  payload: row(texts('critical_details', 'source_url')),
  is_major_entry: isFlagSet,
  is_recommended_osbp: isFlagSet,
  is_national_level: isFlagSet,
  is_active: isFlagSet,
})

/** The server's own row of a point of entry; its `external_id` is the `id` in the bundle. */
export type GeoPoeRow = ReturnType<typeof readGeoPoe>

function failureOf({ ok, status, body, message, failure, failureText }: JsonAnswer): GeoFailure {
  if (failure) return { message: failureText || t('The server did not answer'), status: '' }
  if (ok && !body) return { message: t('The answer did not come from the server.'), status: '' }
  return { message: message || `HTTP ${status}`, status }
}

/**
 * Asks below "/geo/". Reads name no user; a write names them first, a deletion in its query. As in
 * `adminApi`, a write has no time limit: it might be taken after the screen has said otherwise.
 */
export async function geoRequest(
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE',
  path: string,
  body?: JsonObject,
): Promise<{ data?: unknown; failure?: GeoFailure }> {
  if (!globalThis.SERVER_URL?.replace(/\/+$/, '')) {
    return { failure: { message: t('Server URL not configured'), status: '' } }
  }
  const user_id = readSession()?.id
  const answer = await requestJson(`/geo/${path}`, {
    method,
    query: method === 'DELETE' ? { user_id } : undefined,
    body: body && { user_id, ...body },
    credentials: 'omit',
    timeoutMs: method === 'GET' ? ADMIN_READ_TIMEOUT_MS : null,
  })
  return answer.accepted ? { data: answer.data } : { failure: failureOf(answer) }
}

export async function listCollection(collection: string, country: string) {
  const path = `${collection}?country=${encodeURIComponent(country)}`
  const { data, failure } = await geoRequest('GET', path)
  return { rows: recordsIn(data), failure }
}

/** The server's copy of a row of the bundle: by its id, else by its code and name. */
export async function findServerPoe(poe: PointOfEntry, country: string) {
  const { rows, failure } = await listCollection('poes', country)
  const copies = rows.map(readGeoPoe)
  const copy =
    copies.find(({ external_id }) => external_id && external_id === poe.id) ??
    copies.find(({ poe_code, poe_name }) => poe_code === poe.poe_code && poe_name === poe.poe_name)
  return { copy: copy ?? null, failure }
}
