import { isRecord } from '@/records/guards'
import { type JsonObject, type Query, requestJson } from '@/records/server/requestJson'
import { t } from '@/shell/language/translate'

const TIMEOUT_MS = 20_000

export interface AlertAnswer {
  /** The server says that it succeeded. */
  ok: boolean
  /** 0 when the server itself was not heard. */
  status: number
  body: JsonObject | null
  data: unknown
  message: string
}

interface AlertRequest {
  /** 0 for nobody. */
  uid: number
  body?: JsonObject
  query?: Query
}

/** One request to the alert API, which wants its user in header, query and body. Never fails. */
export async function alertApiRequest(
  method: 'GET' | 'POST' | 'PATCH',
  path: string,
  { uid, body, query }: AlertRequest,
): Promise<AlertAnswer> {
  const answer = await requestJson(path, {
    method,
    query: { ...query, user_id: uid || null },
    headers: { 'Content-Type': 'application/json', ...(uid && { 'X-User-Id': String(uid) }) },
    body: body && { user_id: uid, actor_user_id: uid, ...body },
    timeoutMs: TIMEOUT_MS,
  })
  // A 2xx that neither accepts nor refuses is a public network's sign-in page.
  const isStranger = answer.ok && !answer.accepted && answer.body?.success !== false
  if (answer.status !== 0 && !isStranger) return { ...answer, ok: answer.accepted }
  const message = t('Network error')
  const failure = { success: false, message, error: { code: 'NETWORK' } }
  return { ok: false, status: 0, body: failure, data: undefined, message }
}

export function errorOf({ body }: AlertAnswer): JsonObject | null {
  return isRecord(body?.error) ? body.error : null
}

export type Verdict = 'done' | 'blocked' | 'alreadyClosed' | 'conflict' | 'unreachable' | 'refused'

/** What an answer means for a write of this kind. */
export function verdictOn(kind: string, answer: AlertAnswer): Verdict {
  if (answer.ok) return 'done'
  if (errorOf(answer)?.code === 'BLOCKS_CLOSURE') return 'blocked'
  if (answer.status === 409) {
    const isSettledByClose = kind === 'acknowledge' || kind === 'close'
    return isSettledByClose && /closed|terminal/i.test(answer.message)
      ? 'alreadyClosed'
      : 'conflict'
  }
  return answer.status === 0 || answer.status >= 500 ? 'unreachable' : 'refused'
}

/** The server has understood the write and does not take it, which asking again hardly changes. */
export const isRefusal = ({ ok, status }: AlertAnswer) =>
  !ok && status !== 0 && status !== 429 && status < 500
