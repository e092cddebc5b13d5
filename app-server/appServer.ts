import { Hono } from 'hono'
import { type Fault, FaultPlan, waitFor } from './faults'
import { seedPractice } from './practice/world'
import { ROUTES } from './routes/all'
import { checkSignature } from './signature'
import { newServerState, type ServerState } from './state'

export const BASE_PATH = '/staging/api'

export interface SeenRequest {
  method: string
  /** Below the base path, with its query. */
  path: string
  body: unknown
}

export interface AppServer {
  /** Rejects like a broken connection when a fault says so. */
  fetch(request: Request): Promise<Response>
  state: ServerState
  /** Every request that arrived, faults included, in order. */
  requests: SeenRequest[]
  /** Plans a fault for the next requests whose path begins with `path`, such as "/alerts". */
  fail(path: string, fault: Fault, times?: number): void
  /** Forgets the planned faults. */
  recover(): void
}

export interface AppServerOptions {
  /** Begins with the practice world instead of empty tables. */
  practice?: boolean
  /** Goes on from where an earlier server ended. */
  state?: ServerState
}

function readBody(text: string): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return text
  }
}

/** Plays the part of the app server: same answers, state in memory, faults on request. */
export function createAppServer(options: AppServerOptions = {}): AppServer {
  const { practice = false, state = newServerState() } = options
  if (practice) seedPractice(state)
  const faults = new FaultPlan()
  const requests: SeenRequest[] = []

  const app = new Hono().basePath(BASE_PATH)
  app.use(checkSignature(state))
  for (const addRoutes of ROUTES) addRoutes(app, state)
  app.notFound(c => c.json({ success: false, message: 'Not found.' }, 404))

  async function fetch(request: Request): Promise<Response> {
    const { pathname, search } = new URL(request.url)
    const path = pathname.slice(BASE_PATH.length) + search
    const body = readBody(await request.clone().text())
    requests.push({ method: request.method, path, body })

    const fault = faults.take(path)
    if (fault?.delayMs) await waitFor(fault.delayMs)
    if (fault?.drop) throw new TypeError('Failed to fetch')
    if (fault?.status) {
      return Response.json(fault.body ?? { success: false, message: `Fault ${fault.status}` }, {
        status: fault.status,
        headers: fault.headers,
      })
    }
    const response = await app.fetch(request)
    response.headers.set('Date', new Date().toUTCString())
    if (fault?.loseAnswer) throw new TypeError('Failed to fetch')
    return response
  }

  return {
    fetch,
    state,
    requests,
    fail: (path, fault, times = 1) => faults.add(path, fault, times),
    recover: () => faults.clear(),
  }
}
