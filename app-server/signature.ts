import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { createMiddleware } from 'hono/factory'
import { refuse } from './answers'
import type { ServerState } from './state'

function expectedSignature(secret: string, time: string, deviceId: string, body: string) {
  const digest = createHash('sha256').update(body).digest('hex')
  return createHmac('sha256', secret).update(`${time}.${deviceId}.${digest}`).digest('hex')
}

function isSame(a: string, b: string) {
  return a.length === b.length && timingSafeEqual(Buffer.from(a), Buffer.from(b))
}

/**
 * Refuses a write whose signature is wrong. One without a signature passes: a device that has not
 * signed in online since its start holds no secret yet.
 */
export function checkSignature(state: ServerState) {
  return createMiddleware(async (c, next) => {
    const header = c.req.header('X-Device-Signature')
    if (!header) return next()
    const deviceId = c.req.header('X-Device-Id') ?? ''
    const [, time = '', signature = ''] = /^t=(\d+),v1=([0-9a-f]{64})$/.exec(header) ?? []
    const secret = state.deviceSecrets.get(deviceId)
    const body = await c.req.raw.clone().text()
    if (secret && isSame(signature, expectedSignature(secret, time, deviceId, body))) return next()
    return refuse(c, 401, 'The signature of this device is not valid.', {
      code: 'DEVICE_SIGNATURE',
    })
  })
}
