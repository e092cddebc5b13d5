import { Hono } from 'hono'
import { withFaults } from './faults'

const HEALTH = {
  status: 'ok',
  checks: {
    db: { ok: true, active_apps: 1 },
    bundles: { active: 1, last_activation: '2026-06-01T08:00:00Z' },
    disk: { pct_used: 12 },
  },
}

/** Plays the update service as far as the update test panel asks it. It hands out no bundles. */
export function createUpdateService(basePath: string) {
  const app = new Hono().basePath(basePath)
  app.get('/api/v1/healthz', c => c.json(HEALTH))
  app.get('/api/v1/admin/apps', c => {
    const reason = c.req.header('Authorization') ? 'invalid_bearer' : 'missing_bearer'
    return c.json({ reason }, 401)
  })
  return withFaults(basePath, app.fetch)
}
