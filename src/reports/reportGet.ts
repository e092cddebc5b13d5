import { isRecord, recordList } from '@/records/guards'
import { askPatiently } from '@/records/server/askPatiently'
import type { JsonAnswer, Query } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'

/** Why figures did not come; the status is 0 when no answer did. */
export interface LoadFailure {
  status: number
  message: string
}

/** What a load of figures runs with: see `useLatest`. */
export interface Load {
  signal: AbortSignal
  goOn: () => void
}

export function reportGet(path: string, query: Query, { signal, goOn }: Load) {
  return askPatiently(path, { query, signal }, goOn)
}

export const noAnswer = (): LoadFailure => ({ status: 0, message: t('The server did not answer') })

/** Null for an answer that brings figures; a success without any does not mean that there are none. */
export function loadFailureOf(answer: JsonAnswer): LoadFailure | null {
  const { accepted, data, failure, status, message, statusText } = answer
  if (isRecord(data) ? Object.keys(data).length > 0 : recordList(data)) return null
  if (accepted) return { status: 0, message: t('The answer of the server could not be read') }
  if (failure === 'timeout') return noAnswer()
  if (failure) return { status, message: t('Could not reach the server') }
  return { status, message: message || statusText || t('The server did not answer') }
}

export function loadFailureText({ status, message }: LoadFailure): string {
  return status ? tf('The server answered {status}: {message}', { status, message }) : message
}
