import { Hono } from 'hono'
import { type FaultyServer, withFaults } from './faults'
import { seedPractice } from './practice/world'
import { ROUTES } from './routes/all'
import { checkSignature } from './signature'
import { newServerState, type ServerState } from './state'

export const BASE_PATH = '/staging/api'

export interface AppServer extends FaultyServer {
  state: ServerState
}

export interface AppServerOptions {
  /** Begins with the practice world instead of empty tables. */
  practice?: boolean
  /** Goes on from where an earlier server ended. */
  state?: ServerState
}

/** Plays the part of the app server: same answers, state in memory, faults on request. */
export function createAppServer(options: AppServerOptions = {}): AppServer {
  const { practice = false, state = newServerState() } = options
  if (practice) seedPractice(state)

  const app = new Hono().basePath(BASE_PATH)
  app.use(checkSignature(state))
  for (const addRoutes of ROUTES) addRoutes(app, state)
  app.notFound(c => c.json({ success: false, message: 'Not found.' }, 404))

  return { ...withFaults(BASE_PATH, app.fetch), state }
}
