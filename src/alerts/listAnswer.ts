/*
 * Takes an answer about alerts apart: its readable rows, its data and, where it brought no list,
 * the reason in words.
 */
import { isRecord } from '@/records/guards'
import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { readAlertRow } from './alertRow'

/**
 * A row that cannot be read is dropped, and the others stay.
 */
export const readAlertRows = (items: unknown[]) => items.flatMap(item => readAlertRow(item) ?? [])

export const dataOf = ({ data }: JsonAnswer) => (isRecord(data) ? data : {})

/** Why an answer brought no list. */
export function listErrorText({ accepted, failure, status, statusText, message }: JsonAnswer) {
  if (failure === 'timeout') return t('The server did not answer')
  if (failure) return t('No connection to the server')
  // Without a failure, an accepted answer gets here only because its content was of no use.
  if (accepted) return t('The answer of the server could not be read')
  const reason = message || statusText || t('The request was refused')
  return tf('The server answered {status}: {reason}', { status, reason })
}
