import { startPhone } from '@/records/sync/testing'
import { actAs } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { travellerNamed } from '../../../app-server/practice/namedTravellers'

/** Starts a phone on the practice world, with one alert of each status and an empty outbox. */
export function startWithAlerts(username: string) {
  const server = startPhone({ practice: true })
  readOutboxAgain()
  actAs(username)
  function alertOf(traveller: string) {
    const { alert } = travellerNamed(server.state, traveller)
    if (!alert) throw new Error(`${traveller} raised no alert`)
    return alert
  }
  return {
    server,
    open: alertOf('Bernard Chomba'),
    /** Acknowledged, with two blockers. */
    blocked: alertOf('Marceline Tshibanda'),
    closed: alertOf('Augustin Mbuyi'),
  }
}

/** Leaves only what storage holds, as a restart does. */
export function readOutboxAgain() {
  window.dispatchEvent(new StorageEvent('storage', { key: 'ALERT_OUTBOX_V1' }))
}

/** The writes on alerts and their tasks that reached the server, without their queries. */
export function alertWrites({ requests }: AppServer) {
  return requests
    .filter(({ method, path }) => method !== 'GET' && path.startsWith('/alert'))
    .map(({ path, body }) => ({ path: path.replace(/\?.*/, ''), body }))
}
