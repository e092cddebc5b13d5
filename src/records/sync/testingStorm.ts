import { type AppServer, BASE_PATH } from '../../../app-server/appServer'
import { waitFor } from '../../../app-server/faults'
import { findById, findByUuid } from '../../../app-server/state'
import { isRecord } from '../guards'
import type { Random } from '../testingRandom'

export function uuidFrom(random: Random) {
  const digits = (count: number) =>
    Array.from({ length: count }, () => Math.floor(random() * 16).toString(16)).join('')
  return `${digits(8)}-${digits(4)}-4${digits(3)}-8${digits(3)}-${digits(12)}` as const
}

export function pick<T>(random: Random, choices: readonly T[]): T {
  const choice = choices[Math.floor(random() * choices.length)]
  if (choice === undefined) throw new Error('Nothing to pick from')
  return choice
}

type Serve = (request: Request) => Promise<Response>
type Trouble = (request: Request, serve: Serve) => Promise<Response>

const TROUBLE_SHARE = 0.4

const brokenConnection = () => new TypeError('Failed to fetch')

const refuse =
  (status: number, body: object = {}, headers: Record<string, string> = {}): Trouble =>
  async () =>
    Response.json(body, { status, headers })

const NOT_TAKEN: Trouble[] = [
  async () => {
    throw brokenConnection()
  },
  // Longer than the phone listens.
  async () => {
    await waitFor(30_000)
    throw brokenConnection()
  },
  refuse(500, { message: 'Server error' }),
  refuse(503),
  async () => new Response('<html>Sign in to this network</html>'),
  refuse(503, {}, { 'Retry-After': '5' }),
  refuse(429),
  refuse(429, {}, { 'Retry-After': '2' }),
  refuse(422, { message: 'Try later', error: { retryable: true } }),
]

const loseAnswer: Trouble = async (request, serve) => {
  await serve(request)
  throw brokenConnection()
}

/** The phone has given up on the request when the server takes it. */
const takeLate: Trouble = async (request, serve) => {
  await waitFor(15_000)
  return serve(request)
}

const refuseForGood = refuse(422, { message: 'This form cannot be accepted.' })

/** The reopening of an ended case goes before the case itself and must not come after it. */
const mayBeLate = (body: unknown) => isRecord(body) && body.record_version !== 0

/** Makes a slow network of the server, and troubles much of what the phone sends until it calms. */
export function raiseStorm(server: AppServer, random: Random) {
  const serve = server.fetch
  let isCalm = false
  server.fetch = async request => {
    const path = new URL(request.url).pathname.slice(BASE_PATH.length)
    if (path === '/client-logs') return serve(request)
    await waitFor(random() * 2000)
    if (isCalm || random() >= TROUBLE_SHARE) return serve(request)
    const body: unknown = await request
      .clone()
      .json()
      .catch(() => null)
    const trouble = pick(random, [
      ...NOT_TAKEN,
      loseAnswer,
      mayBeLate(body) ? takeLate : loseAnswer,
      refuseForGood,
      ...conflicts(server, path, body),
    ])
    return trouble(request, serve)
  }
  return {
    calm() {
      isCalm = true
    },
  }
}

/** Somebody else has saved the case: the server now holds a newer version than the phone sends. */
function changedElsewhere(server: AppServer, path: string): Trouble {
  const [, , id] = path.split('/')
  return (request, serve) => {
    const held = findById(server.state, 'secondary_screenings', id)
    if (held) held.record_version = Number(held.record_version) + 5
    return serve(request)
  }
}

/** A conflict may be odd but never a lie: nobody could bear with a server that denies what it has. */
function conflicts(server: AppServer, path: string, body: unknown): Trouble[] {
  if (!isRecord(body)) return []
  if (path.endsWith('/sync')) {
    return [
      changedElsewhere(server, path),
      refuse(409, { message: 'Conflict', error: { current_status: 'OPEN' } }),
      refuse(404, { message: 'Case not found.' }),
    ]
  }
  if (path !== '/primary-screenings') return [refuse(409, { message: 'Conflict' })]
  const held = findByUuid(server.state, 'primary_screenings', body.client_uuid)
  const isHeld = Number(held?.record_version) >= Number(body.record_version)
  return isHeld ? [refuse(409)] : []
}
