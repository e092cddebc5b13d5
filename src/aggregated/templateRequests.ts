import { readSession } from '@/records/access/session'
import { adminApi } from '@/records/server/adminApi'
import type { RequestOptions } from '@/records/server/requestJson'

export const TEMPLATES = '/aggregated-templates'

/** A change to a template or a column. The server wants to be told its author in the body too. */
export function sendChange(method: RequestOptions['method'], path: string, fields: object = {}) {
  return adminApi(path, { method, body: { user_id: readSession()?.id, ...fields } })
}
