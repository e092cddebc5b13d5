import { readSession } from '../session'
import { type JsonAnswer, type RequestOptions, requestJson } from './requestJson'

/** `requestJson` in the name of the signed-in user (`user_id` in the query), without a time limit. */
export function adminApi(path: string, options: RequestOptions = {}): Promise<JsonAnswer> {
  const query = { user_id: readSession()?.id, ...options.query }
  return requestJson(path, { timeoutMs: null, ...options, query })
}
