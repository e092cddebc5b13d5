import { readSession } from '../access/session'
import { type JsonAnswer, type RequestOptions, requestJson } from './requestJson'

/** For what may be asked again without harm. */
export const ADMIN_READ_TIMEOUT_MS = 30_000

/**
 * `requestJson` in the name of the signed-in user (`user_id` in the query). A write has no time
 * limit: given up and sent again, it might be taken twice.
 */
export function adminApi(path: string, options: RequestOptions = {}): Promise<JsonAnswer> {
  const query = { user_id: readSession()?.id, ...options.query }
  const isRead = !options.method && options.body === undefined
  return requestJson(path, { timeoutMs: isRead ? ADMIN_READ_TIMEOUT_MS : null, ...options, query })
}
