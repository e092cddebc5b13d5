/*
 * Writes case messages to the console with a mark and a time, and passes them to the logger: notes
 * as breadcrumbs, warnings and errors as reports.
 */
import { consoleOutput } from '@/records/logger/consoleOutput'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'

function line(mark: string, message: string, data: unknown) {
  // The slice keeps the UTC time to the millisecond, such as 09:30:15.123.
  const text = `[SS][${new Date().toISOString().slice(11, 23)}] ${mark} ${message}`
  return data === undefined ? [text] : [text, data]
}

const note = (mark: string) => (message: string, data?: object) => {
  console.debug(...line(mark, message, data))
  logger.breadcrumb('secondary', message, data)
}

/** Past the logger's own ear on the console, which would report each line a second time. */
const report = (mark: string, level: 'WARN' | 'ERROR') => (message: string, cause?: unknown) => {
  // An Error is cut down to its text; other causes pass unchanged.
  const data = cause instanceof Error ? { message: errorText(cause) } : cause
  consoleOutput[level === 'WARN' ? 'warn' : 'error'](...line(mark, message, data))
  logger.report('CASE_SAVE_FAILED', `[SS] ${message}`, data ?? null, level)
}

export const caseLog = {
  info: note('ℹ'),
  ok: note('✓'),
  warn: report('⚠', 'WARN'),
  error: report('✖', 'ERROR'),
}
