import type { Hono } from 'hono'
import type { ServerState } from '../state'

export function homeRoutes(_app: Hono, _state: ServerState) {}
