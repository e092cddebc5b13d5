/*
 * Runs a fixed series of checks on the session, the device database, the server and the stored
 * records, and yields each result before the next check starts. A check returns a finding with a
 * status and a text, and one of them adds a repair that the caller may run. Checks only read;
 * records change only through that repair. An error within a check becomes a warning, so the
 * series goes on to its end.
 */
import { readSession } from '@/records/access/session'
import { APP_CONFIG } from '@/records/appConfig'
import { probeDb } from '@/records/database/connection'
import { dbCountByIndex, dbGet, dbGetAllByIndex } from '@/records/database/operations'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { transact } from '@/records/database/transact'
import { errorText } from '@/records/logger/errorText'
import { requestJson } from '@/records/server/requestJson'
import type { SyncRecord, SyncStore } from '@/records/sync'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { type CentreStore, SENDABLE_STORES, SYNC_CENTRE_STORES } from './centreStores'
import { isQuarantined } from './storeStats'

/**
 * Bounds the wait for the server, which would otherwise hold up the checks after it.
 */
const SERVER_LIMIT_MS = 4000

/**
 * A finding may carry its own repair. Here it is only offered: the caller decides whether to call
 * run, and shows doneText afterwards.
 */
interface Finding {
  status: 'ok' | 'warn' | 'fail'
  detail: string
  fix?: { label: string; run(): Promise<void>; doneText: string }
}

export interface SyncSelfCheck extends Finding {
  id: string
  title: string
}

const ok = (detail: string): Finding => ({ status: 'ok', detail })
const warn = (detail: string): Finding => ({ status: 'warn', detail })
const fail = (detail: string): Finding => ({ status: 'fail', detail })

function checkSession() {
  const user = readSession()
  if (!user) return fail(t('No AUTH_DATA is held in session storage. Please log in again.'))
  return ok(
    tf('User {name} ({role})', { name: user.username || user.id, role: user.role_key ?? '—' }),
  )
}

async function checkDeviceStore() {
  try {
    // The count itself is not used. What matters is whether the database opens and answers through
    // its index.
    await dbCountByIndex(STORES.PRIMARY_SCREENINGS, 'sync_status', 'SYNCED')
    return ok(tf('Read/write OK against {name}.', { name: APP_CONFIG.DB_NAME }))
  } catch (error) {
    return fail(tf('Device store error: {message}', { message: errorText(error) }))
  }
}

/**
 * A version of 0 is turned into null as well, and so is reported as unreadable, not as too old.
 */
const readDbVersion = async () => (await probeDb()).version || null

async function checkSchema() {
  const n = await readDbVersion()
  const min = APP_CONFIG.MIN_SCHEMA_VERSION
  if (n === null) return warn(t('Could not read DB version.'))
  // A database newer than the minimum passes too: with a minimum of 5, versions 5 and 6 are fine
  // and 4 fails.
  return n >= min
    ? ok(tf('DB is at v{n} · app expects ≥ v{min}.', { n, min }))
    : fail(
        tf(
          'DB is at v{n}; app expects ≥ v{min}. Reload the app so that the database upgrade runs.',
          { n, min },
        ),
      )
}

async function checkServer() {
  // Being offline is no fault of the server, so this warns without making a request.
  if (!isOnline.value) return warn(t('Device is offline — skipping server check.'))
  const server = globalThis.SERVER_URL ?? ''
  // Without a session the request still goes out, with 0 as the user id.
  const { accepted, status, failure, failureText } = await requestJson('/home/summary', {
    query: { user_id: readSession()?.id ?? 0 },
    timeoutMs: SERVER_LIMIT_MS,
  })
  // The failure has to be looked at before the status. A server that answered but did not accept
  // the request gives only a warning.
  if (failure)
    return fail(
      tf('Could not reach {server}: {reason}', { server, reason: failureText || failure }),
    )
  return accepted
    ? ok(`HTTP ${status} · ${server}`)
    : warn(tf('HTTP {status} · server responded but not OK', { status }))
}

async function checkParents() {
  // Follow-ups are counted by alert first, so that each alert is looked up once. If 5 of them name
  // the same missing alert, one lookup adds 5 to the result.
  const tasksByAlert = new Map<string, number>()
  for await (const slice of allRecords(STORES.ALERT_FOLLOWUPS)) {
    for (const { alert_client_uuid: alert } of slice) {
      if (alert) tasksByAlert.set(alert, (tasksByAlert.get(alert) ?? 0) + 1)
    }
  }
  let n = 0
  // Follow-ups without an alert uuid never entered the map and are not counted as orphans.
  for (const [alert, tasks] of tasksByAlert) if (!(await dbGet(STORES.ALERTS, alert))) n += tasks
  return n === 0
    ? ok(t('No orphan follow-ups detected.'))
    : warn(
        tf(
          '{n} follow-up(s) belong to an alert that is not in the device store. They will stay UNSYNCED until the parent alert arrives.',
          { n },
        ),
      )
}

async function countWhere(
  stores: readonly CentreStore[],
  status: string,
  matches: (record: SyncRecord) => boolean,
) {
  let count = 0
  // The stores are read one after another, and just the number of matches is kept from each.
  for (const { key } of stores) {
    count += (await dbGetAllByIndex(key, 'sync_status', status)).filter(matches).length
  }
  return count
}

async function checkQuarantine() {
  // The limit behind isQuarantined is infinite, so no finite number of attempts is counted here.
  const n = await countWhere(SENDABLE_STORES, 'FAILED', isQuarantined)
  return n === 0
    ? ok(t('Zero quarantined records.'))
    : warn(tf('{n} record(s) are in quarantine.', { n }))
}

async function checkKeys() {
  // An empty client_uuid counts as missing, like an absent one.
  const n = await countWhere(SYNC_CENTRE_STORES, 'UNSYNCED', record => !record.client_uuid)
  return n === 0
    ? ok(t('Every UNSYNCED record carries a client_uuid.'))
    : fail(tf('{n} record(s) missing client_uuid — manual cleanup required.', { n }))
}

/**
 * Either of the two ids is enough to show that the server knows the record.
 */
const isStuck = ({ sync_status, id, server_id }: SyncRecord) =>
  sync_status === 'SYNCED' && !id && !server_id

/** The record is judged again as it is stored now: its id may have come since the check. */
function requeue(store: SyncStore, clientUuid: string) {
  // Reading and writing share one transaction, so the decision and the change rest on the same
  // stored record.
  return transact(store, async tx => {
    const record = await tx.get(store, clientUuid)
    if (!record || !isStuck(record)) return
    // The spread keeps every other field. The synced version is cleared along with the status, so
    // the record no longer claims that a version of it was sent.
    tx.put(store, {
      ...record,
      sync_status: 'UNSYNCED',
      last_synced_record_version: undefined,
      updated_at: sqlTimestampNow(),
    })
  })
}

async function checkServerIds(): Promise<Finding> {
  // Holds only store and uuid, not the records: the repair reads each one anew.
  const stuck: [SyncStore, string][] = []
  // Stores without an endpoint are passed over.
  for (const { key } of SENDABLE_STORES.filter(({ endpoint }) => endpoint)) {
    for await (const slice of allRecords(key)) {
      for (const record of slice) if (isStuck(record)) stuck.push([key, record.client_uuid])
    }
  }
  if (stuck.length === 0) return ok(t('Every SYNCED record carries a server id.'))
  async function run() {
    // One record at a time, each in its own transaction. If one fails, those before it have
    // already been handled and the error goes to the caller of run.
    for (const [store, clientUuid] of stuck) await requeue(store, clientUuid)
  }
  return {
    ...warn(
      tf(
        '{n} record(s) are marked SYNCED but have no server id. They will be retried on next sync.',
        { n: stuck.length },
      ),
    ),
    fix: { label: t('Re-queue'), run, doneText: t('Stuck-SYNCED records flipped to UNSYNCED') },
  }
}

/**
 * The order here is the order in which findings appear. Titles are the source texts and are
 * translated when a finding is yielded, not when the module loads.
 */
const CHECKS: [id: string, title: string, check: () => Finding | Promise<Finding>][] = [
  ['session', 'Authenticated session', checkSession],
  ['store', 'Device store connectivity', checkDeviceStore],
  ['schema', 'Schema version', checkSchema],
  ['server', 'Server reachability', checkServer],
  ['parents', 'Parent-child coherence', checkParents],
  ['quarantine', 'Quarantine status', checkQuarantine],
  ['keys', 'Idempotency keys present', checkKeys],
  ['ids', 'Sync-state coherence', checkServerIds],
]

/** Tests the road of a record from the session to the server; gives each finding as it is made. */
export async function* runSyncSelfChecks(): AsyncGenerator<SyncSelfCheck> {
  for (const [id, title, check] of CHECKS) {
    // Starting from a resolved promise means that an error thrown at once by a synchronous check
    // is caught in the same way as a rejected promise.
    const finding = await Promise.resolve()
      .then(check)
      .catch(error => warn(tf('Scan failed: {message}', { message: errorText(error) })))
    yield { id, title: t(title), ...finding }
  }
}
