import { IDBFactory } from 'fake-indexeddb'
import { vi } from 'vitest'
import type { AppServer, AppServerOptions } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { readSession } from '../access/session'
import { heldRows, letGo, storesWithHeldRows } from '../database/heldRows'
import { dbGet, dbPut } from '../database/operations'
import type { StoreName } from '../database/stores'
import { newRecordEnvelope } from '../recordEnvelope'
import { sqlTimestamp } from '../time/timestamps'
import { engineState } from './engineState'
import type { SyncRecord, SyncStore } from './syncFields'

/** A new phone whose screener has just signed in, and the server that it talks to. */
export function startPhone(setUp?: AppServerOptions): AppServer {
  localStorage.clear()
  globalThis.indexedDB = new IDBFactory()
  restartPhone()
  return connectAppServer('screener', setUp)
}

/** Only what is stored outlives a run of the application. */
export function restartPhone() {
  globalThis.__POE_CENTRAL_DB__ = null
  const fresh = { flushing: false, serverPauseUntil: 0, listenMs: 0, bootRearmDone: false }
  Object.assign(engineState, fresh)
  for (const store of storesWithHeldRows()) letGo(store, [...(heldRows(store)?.keys() ?? [])])
}

/** From now on the store refuses whatever would take space, as a browser does: at the commit. */
export function fillPhone() {
  const { put } = IDBObjectStore.prototype
  return vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    ...written
  ) {
    const request = put.apply(this, written)
    const abort: unknown = Reflect.get(this.transaction, '_abort')
    request.addEventListener('success', () => {
      if (typeof abort === 'function') abort.call(this.transaction, 'QuotaExceededError')
    })
    return request
  })
}

/** Lets the server take whatever is sent to paths that begin with `path`. */
export function acceptAll(server: AppServer, path: string, data: object = { id: 7 }) {
  server.fail(path, { status: 200, body: { success: true, data } }, Number.POSITIVE_INFINITY)
}

/** The requests of the sync engine; the client log uploads by itself. */
export function syncRequests(server: AppServer) {
  return server.requests.filter(({ path }) => path !== '/client-logs')
}

/** Those that change something: the engine also looks at what the server holds. */
export function sentRequests(server: AppServer) {
  return syncRequests(server).filter(({ method }) => method !== 'GET')
}

/** What the server requires of each kind. */
const REQUIRED: Partial<Record<StoreName, object>> = {
  primary_screenings: { captured_at: '2026-03-01 08:00:00' },
  secondary_screenings: {
    notification_id: 'referral',
    primary_screening_id: 'screening',
    opened_by_user_id: 1,
    case_status: 'IN_PROGRESS',
  },
  alerts: { alert_code: 'VHF', secondary_screening_id: '12' },
  alert_followups: { action_code: 'CALL' },
  self_screen_routes: { public_ref: 'QVABC', token: 'QVABC.0123456789abcdef', user_id: 1 },
  poe_notification_contacts: { full_name: 'Amina Kato', level: 'POE' },
}

/** Keeps an unsent record that the server would take, but for the fields given. */
export async function keepRecord(store: StoreName, client_uuid: string, fields: object = {}) {
  const record = newRecordEnvelope(readSession(), {
    client_uuid,
    ...REQUIRED[store],
    ...fields,
  })
  await dbPut(store, record)
  return record
}

export async function storedRecord(store: SyncStore, clientUuid: string): Promise<SyncRecord> {
  const record = await dbGet(store, clientUuid)
  if (!record) throw new Error(`No record ${clientUuid} in ${store}`)
  return record
}

/** Does something while the next request is on its way. */
export function whileSending(work: () => Promise<unknown>) {
  const send = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    globalThis.fetch = send
    await work()
    return send(input, init)
  }
}

/** As the phone stores a time. */
export const minutesAgo = (minutes: number) => sqlTimestamp(Date.now() - minutes * 60_000)
