/*
 * Signs users in, gives the app its start-up settings and acknowledges client logs. Login finds
 * the account, checks the password and then the active flag, and only after that writes the login
 * time and the device secret to the shared state.
 */
import { randomBytes } from 'node:crypto'
import type { Hono } from 'hono'
import { refuse, success } from '../answers'
import { hasPassword } from '../passwords'
import type { ServerState } from '../state'
import { serverTime } from '../time'

const ENUMS = {
  primary_screenings: { direction: ['ENTRY', 'EXIT', 'TRANSIT'] },
  alerts: { routed_to_level: ['POE', 'DISTRICT', 'PHEOC', 'NATIONAL'] },
}

export function authRoutes(app: Hono, state: ServerState) {
  app.post('/auth/login', async c => {
    const { login, password } = await c.req.json<{ login?: string; password?: string }>()
    // Only the typed name is trimmed and lowercased, so a stored username or email matches only if
    // it is in lower case.
    const name = login?.trim().toLowerCase()
    const account = state.accounts.find(
      ({ username, email }) => name === username || name === email,
    )
    if (!account || !hasPassword(state, account, password)) {
      return refuse(c, 401, 'Wrong username or password.', {
        hint: 'Check both and try again, or ask your supervisor for a new password.',
      })
    }
    // Comes after the password check, so only someone who knows the password learns that the
    // account is deactivated.
    if (!account.is_active) {
      return refuse(c, 403, 'This account has been deactivated.', {
        hint: 'Ask your administrator to activate it again.',
      })
    }
    account.last_login_at = serverTime()
    const deviceId = c.req.header('X-Device-Id') ?? ''
    // A known device keeps its secret from one login to the next. A new one gets 32 random bytes,
    // written as 64 hex digits.
    const secret = state.deviceSecrets.get(deviceId) ?? randomBytes(32).toString('hex')
    state.deviceSecrets.set(deviceId, secret)
    return success(c, account, { device: { id: deviceId, secret } })
  })

  app.get('/bootstrap', c => {
    // The quotes belong to the tag: user_id=5 gives "bootstrap-5" with them. A client that sends
    // it back gets a 304 without a body.
    const etag = `"bootstrap-${c.req.query('user_id')}"`
    if (c.req.header('If-None-Match') === etag) return c.body(null, 304)
    c.header('ETag', etag)
    return success(c, {
      device: { id: c.req.header('X-Device-Id') },
      channels: { EMAIL: { configured: true }, SMS: { configured: false } },
      enums: ENUMS,
    })
  })

  app.post('/client-logs', c => success(c, null))
}
