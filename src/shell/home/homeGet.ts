import { APP_CONFIG } from '@/records/appConfig'
import { isRecord } from '@/records/guards'
import { withTimeout } from '@/records/server/withTimeout'
import type { HomeAudience } from './homeCache'

/** The `data` of an answer, null without one. */
export type HomeAnswer = Record<string, unknown> | null

/** The `data` of the server's answer; null after any failure and with nobody signed in. */
export async function homeGet(path: string, { user_id, scope }: HomeAudience): Promise<HomeAnswer> {
  if (!user_id) return null
  const user = `${path.includes('?') ? '&' : '?'}user_id=${encodeURIComponent(user_id)}`
  const url = `${globalThis.SERVER_URL ?? ''}${path}${user}${scope}`
  try {
    const body: unknown = await withTimeout(APP_CONFIG.SYNC_TIMEOUT_MS, async signal => {
      const response = await fetch(url, { headers: { Accept: 'application/json' }, signal })
      return response.ok ? response.json() : null
    })
    return isRecord(body) && body.success === true && isRecord(body.data) ? body.data : null
  } catch {
    return null // The page keeps its figures; the next read tries again.
  }
}
