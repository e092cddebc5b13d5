import type { Hono } from 'hono'
import type { ServerState } from '../state'

export function recordRoutes(_app: Hono, _state: ServerState) {}
