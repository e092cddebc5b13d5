import type { Hono } from 'hono'
import type { ServerState } from '../state'

export function referenceRoutes(_app: Hono, _state: ServerState) {}
