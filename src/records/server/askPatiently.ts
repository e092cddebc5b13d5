import { APP_CONFIG } from '../appConfig'
import { type JsonAnswer, type RequestOptions, requestJson } from './requestJson'

/** On a weak line an answer takes that long. */
export const PATIENCE_MS = 30_000

/**
 * `requestJson` for what nobody has to wait for. Whoever waits all the same hears by `goOn` when the
 * usual time limit has passed, and goes on as without an answer; the question stays open.
 */
export async function askPatiently(
  path: string,
  options: Omit<RequestOptions, 'timeoutMs'>,
  goOn: () => unknown = () => {},
): Promise<JsonAnswer> {
  const timer = setTimeout(goOn, APP_CONFIG.SYNC_TIMEOUT_MS)
  try {
    return await requestJson(path, { ...options, timeoutMs: PATIENCE_MS })
  } finally {
    clearTimeout(timer)
  }
}
