import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'

export function success(
  c: Context,
  data: unknown,
  more: { meta?: unknown; [field: string]: unknown } = {},
) {
  return c.json({ success: true, message: 'OK', data, ...more })
}

export interface RefusalDetail {
  reason?: string
  hint?: string
  validation_errors?: Record<string, string[]>
  code?: string
  retryable?: boolean
  retry_after?: number
  [field: string]: unknown
}

export function refuse(
  c: Context,
  status: ContentfulStatusCode,
  message: string,
  error?: RefusalDetail,
) {
  return c.json({ success: false, message, ...(error && { error }) }, status)
}
