import { TAXONOMY_CODES } from '@/records/diagnosticCodes'
import { isRecord } from '@/records/guards'
import { logger } from '@/records/logger/logger'
import { askPatiently } from '@/records/server/askPatiently'
import {
  isUnrefused,
  type JsonAnswer,
  type JsonObject,
  type Query,
  type RequestFailure,
  requestJson,
} from '@/records/server/requestJson'
import { trimmedText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { currentUser } from '@/shell/signIn/currentUser'
import { dotted } from '@/shell/wording'

declare global {
  /** A moment that the server is to take for the present, when a follow-up is rehearsed. */
  var __FU_NOW: string | undefined
}

const TIMEOUT_MS = 15_000

export interface FollowupFailure {
  /** Why nothing came; null when something did. */
  reason: RequestFailure | null
  /** Of the server's refusal; 0 when what came was not the server's, such as a sign-in page. */
  status: number
  serverText: string
}

export type FollowupAnswer =
  { failure: null; body: JsonObject; data: JsonObject } | { failure: FollowupFailure }

interface FollowupRequest {
  query?: Query
  /** Makes it a POST. */
  body?: JsonObject
  signal?: AbortSignal
  /** Makes it a question for `askPatiently`: nobody has to wait for its answer. */
  goOn?: () => void
  /** Whether `data` has what was asked for. An answer without it is a failure, and not "nobody". */
  isWhole?(data: JsonObject): boolean
}

/** Asks below `/follow-up/`, in the user's name; the parts of the path are encoded here. */
export async function followupApiRequest(
  path: readonly string[],
  { query, body, signal, goOn, isWhole }: FollowupRequest = {},
): Promise<FollowupAnswer> {
  const user_id = currentUser.value?.id
  const address = `/follow-up/${path.map(encodeURIComponent).join('/')}`
  const options = {
    query: { ...query, user_id, _now: globalThis.__FU_NOW },
    body: body && { ...body, user_id },
    headers: { 'Content-Type': 'application/json' },
    signal,
  }
  const answer = goOn
    ? await askPatiently(address, options, goOn)
    : await requestJson(address, { ...options, timeoutMs: TIMEOUT_MS })
  if (!isUnrefused(answer)) return { failure: failureOf(answer) }
  const data = isRecord(answer.body?.data) ? answer.body.data : {}
  if (isWhole && !isWhole(data)) return { failure: { reason: null, status: 0, serverText: '' } }
  return { failure: null, body: answer.body ?? {}, data }
}

function failureOf({ ok, status, body, failure }: JsonAnswer): FollowupFailure {
  const { message, error, data } = body ?? {}
  const texts = [message, isRecord(error) ? error.message : error, isRecord(data) && data.error]
  const serverText = texts.map(trimmedText).find(Boolean) ?? ''
  return { reason: failure, status: ok && !body ? 0 : status, serverText }
}

function failureMessage({ reason, status, serverText }: FollowupFailure) {
  if (reason === 'timeout') return t('The server did not answer')
  return status ? serverText || `HTTP ${status}` : t('The request failed')
}

const foundNoNetwork = ({ reason }: FollowupFailure) => !isOnline.value || reason === 'network'

export const connectionNeededText = () => t('A connection is needed. Try again when online.')

export function followupActionErrorText(failure: FollowupFailure) {
  return foundNoNetwork(failure) ? connectionNeededText() : failureMessage(failure)
}

export function followupLoadErrorText(failure: FollowupFailure) {
  const { reason, status, serverText } = failure
  if (reason === 'timeout') return failureMessage(failure)
  if (foundNoNetwork(failure)) return t('No connection · Connect and try again')
  if (!status) return failureMessage(failure)
  return dotted(tf('The server answered {status}', { status }), serverText)
}

/** Writes a failed load into the client log, and gives its words for the screen. */
export function reportFailedLoad(what: string, failure: FollowupFailure, extra: object = {}) {
  const text = followupLoadErrorText(failure)
  const facts = { ...extra, status: failure.status || null }
  logger.report(TAXONOMY_CODES.CASE_OPEN_FAILED, `follow-up ${what} failed: ${text}`, facts)
  return text
}
