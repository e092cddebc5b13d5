import { vi } from 'vitest'
import { holdTime } from '@/testingLine'
import type { AppServer } from '../../../app-server/appServer'
import { type Row, rowsOf } from '../../../app-server/state'
import { dbCountByIndex, dbGetAllByIndex } from '../database/operations'
import { STORES } from '../database/stores'
import { randomFrom } from '../testingRandom'
import { valueAt } from './attempt/serverCalls'
import { engineState } from './engineState'
import { startSyncEngine } from './flush/schedule'
import { SYNC_NOW_STORES } from './pushes/registry'
import type { SyncRecord, SyncStore } from './syncFields'
import { startPhone, storedRecord } from './testing'
import { type MadeRecord, Officer } from './testingOfficer'
import { raiseStorm, uuidFrom } from './testingStorm'

/** Another or a longer storm: `SEED=7 RECORDS=10000 npx vitest run everyRecordArrives`. */
export const SEED = Number(process.env.SEED ?? 1)
export const RECORDS = Number(process.env.RECORDS ?? 300)
export const TIME_LIMIT_MS = Math.max(240_000, RECORDS * 800)
const MINUTE = 60_000

const { PRIMARY_SCREENINGS, SECONDARY_SCREENINGS, ALERTS, ALERT_FOLLOWUPS } = STORES

const EDITED_FIELDS: Partial<Record<SyncStore, string[]>> = {
  primary_screenings: ['traveler_full_name'],
  secondary_screenings: ['officer_notes', 'case_status'],
  aggregated_submissions: ['notes'],
}

/** From now on the test holds the clock and every chance, whose numbers it gets. */
export function holdClock() {
  holdTime(Date.parse('2026-03-01T08:00:00Z'))
  for (const level of ['log', 'debug'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  const random = randomFrom(SEED)
  vi.spyOn(Math, 'random').mockImplementation(random)
  vi.spyOn(crypto, 'randomUUID').mockImplementation(() => uuidFrom(random))
  return random
}

/** An officer, a phone and a server in a storm. */
export function beginShift() {
  const random = holdClock()
  const server = startPhone()
  const storm = raiseStorm(server, random)
  const officer = new Officer(random, server)
  startSyncEngine()

  /** Works until all records are made, with whatever else goes on meanwhile; then the storm ends. */
  async function work(meanwhile?: () => unknown) {
    while (officer.made.length < RECORDS) {
      await officer.doSomething()
      await meanwhile?.()
      await pass(random() * 3000)
    }
    storm.calm()
    await settle()
  }

  return { random, server, storm, officer, work }
}

/** As `pass` of `testingLine`, but quicker: for hours in which no screen is open. */
export async function pass(most: number, until = () => false) {
  const start = Date.now()
  while (Date.now() - start < most && !until()) {
    vi.advanceTimersByTime(isBusy() ? 50 : 500)
    for (let turn = 0; turn < 5; turn += 1) await new Promise(resolve => setImmediate(resolve))
  }
  return Date.now() - start
}

function isBusy() {
  return engineState.flushing || engineState.inFlightPushes.size > 0
}

/** Every wait is over, nothing is on its way, and more time would send no more. */
export async function settle() {
  let before: number
  do {
    before = await unsentCount()
    await pass(10 * MINUTE)
    while (isBusy()) await pass(50)
  } while ((await unsentCount()) < before)
}

async function unsentCount() {
  const counts = SYNC_NOW_STORES.map(store => dbCountByIndex(store, 'sync_status', 'UNSYNCED'))
  return (await Promise.all(counts)).reduce((sum, count) => sum + count)
}

interface MissingRecord {
  store: SyncStore
  record: SyncRecord
  flaws: string[]
}

/** The records that are not on the server as they are on the phone. */
export async function missing(
  server: AppServer,
  made: readonly MadeRecord[],
): Promise<MissingRecord[]> {
  const found: MissingRecord[] = []
  for (const { store, client_uuid } of made) {
    const record = await storedRecord(store, client_uuid)
    const flaws = await flawsOf(server, store, record)
    if (flaws.length > 0) found.push({ store, record, flaws })
  }
  return found
}

async function flawsOf(server: AppServer, store: SyncStore, record: SyncRecord) {
  const rows = rowsOf(server.state, store).filter(row => row.client_uuid === record.client_uuid)
  const [row] = rows
  if (!row || rows.length > 1) return [`${rows.length} rows`]

  const checks = {
    unsent: record.sync_status !== 'SYNCED',
    'before its parent': !(parentOf(server, store, row) < row.id),
    'without its symptoms': !(await hasSameSymptoms(store, record, row)),
  }
  return [
    ...(EDITED_FIELDS[store] ?? []).filter(field => valueAt(record, field) !== row[field]),
    ...Object.entries(checks).flatMap(([flaw, isTrue]) => (isTrue ? [flaw] : [])),
  ]
}

/** The server numbers its rows as they come; 0 for a record without a parent. */
function parentOf(server: AppServer, store: SyncStore, row: Row): number {
  if (store === ALERTS) return Number(row.secondary_screening_id)
  if (store === ALERT_FOLLOWUPS) return Number(row.alert_id)
  if (store !== SECONDARY_SCREENINGS) return 0
  const screenings = rowsOf(server.state, PRIMARY_SCREENINGS)
  return screenings.find(({ client_uuid }) => client_uuid === row.primary_screening_id)?.id ?? NaN
}

async function hasSameSymptoms(store: SyncStore, { client_uuid }: SyncRecord, row: Row) {
  if (store !== SECONDARY_SCREENINGS) return true
  const here = await dbGetAllByIndex(
    STORES.SECONDARY_SYMPTOMS,
    'secondary_screening_id',
    client_uuid,
  )
  const there = Array.isArray(row.symptoms) ? row.symptoms : []
  const codesOf = (rows: unknown[]) => rows.map(symptom => valueAt(symptom, 'symptom_code')).join()
  return codesOf(here) === codesOf(there)
}
