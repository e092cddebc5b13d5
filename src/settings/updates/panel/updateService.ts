import { buildSettings } from '@/buildSettings'
import { isRecord } from '@/records/guards'
import { settleWithin } from '../../settleWithin'

export const HEALTH_PATH = '/api/v1/healthz'
export const ADMIN_PATH = '/api/v1/admin/apps'

const fieldsOf = (value: unknown) => (isRecord(value) ? value : {})

/** Without an address the paths would lead to the application's own site, which answers too. */
export function requireUpdateService() {
  if (!buildSettings.updateServer) throw new Error('Not configured')
  return buildSettings.updateServer
}

/** Asks without credentials. The limit covers the body; `json` throws when that is none. */
export function askUpdateService(
  method: 'GET' | 'HEAD',
  path: string,
  limitMs: number,
  label?: string,
) {
  async function ask() {
    const response = await fetch(requireUpdateService() + path, {
      method,
      headers: method === 'GET' ? { Accept: 'application/json' } : {},
      credentials: 'omit',
      cache: 'no-store',
    })
    const text = await response.text()
    return { ok: response.ok, status: response.status, json: () => fieldsOf(JSON.parse(text)) }
  }
  return settleWithin(ask(), limitMs, label)
}

/** The fields of a health answer as they came, and which of those that matter are not as expected. */
export function readHealth({ status, checks }: Record<string, unknown>) {
  const check = (name: string) => fieldsOf(fieldsOf(checks)[name])
  const { ok: dbOk, active_apps: activeApps } = check('db')
  const { active: bundlesActive, last_activation: lastActivation } = check('bundles')
  const { pct_used: diskPct } = check('disk')
  const found = {
    db: typeof dbOk === 'boolean',
    bundles: typeof bundlesActive === 'number',
    disk: typeof diskPct === 'number',
  }
  return {
    status,
    dbOk,
    activeApps,
    bundlesActive,
    lastActivation,
    diskPct,
    shapeOk: found.db && found.bundles,
    missingFields: Object.entries(found).flatMap(([name, isFound]) => (isFound ? [] : name)),
  }
}

export type Health = ReturnType<typeof readHealth>

export const healthText = ({ status, bundlesActive, dbOk }: Health) =>
  `status=${status} bundles.active=${bundlesActive ?? 'MISSING'} db.ok=${dbOk}`
