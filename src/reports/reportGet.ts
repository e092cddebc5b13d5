import { isRecord, recordList } from '@/records/guards'
import { type JsonAnswer, type Query, requestJson } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'

const DASHBOARD_TIMEOUT_MS = 15_000

/** Why figures did not come; the status is 0 when no answer did. */
export interface LoadFailure {
  status: number
  message: string
}

/** Asks for figures, which the server takes longer to work out than records. */
export function reportGet(path: string, query: Query, signal?: AbortSignal) {
  return requestJson(path, { query, signal, timeoutMs: DASHBOARD_TIMEOUT_MS })
}

/** Null for an answer that brings figures; a success without any does not mean that there are none. */
export function loadFailureOf(answer: JsonAnswer): LoadFailure | null {
  const { accepted, data, failure, status, message, statusText } = answer
  if (isRecord(data) ? Object.keys(data).length > 0 : recordList(data)) return null
  if (accepted) return { status: 0, message: t('The answer of the server could not be read') }
  if (failure === 'timeout') return { status, message: t('No answer within 15 seconds') }
  if (failure) return { status, message: t('Could not reach the server') }
  return { status, message: message || statusText || t('The server did not answer') }
}

export function loadFailureText({ status, message }: LoadFailure): string {
  return status ? tf('The server answered {status}: {message}', { status, message }) : message
}
