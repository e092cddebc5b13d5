/*
 * Checks when a case from the server is laid over the one the phone holds, and what of the phone's
 * own survives. Records are put into the stores first, then the fixed answer goes through
 * `readServerCase` and `storeServerCase`, and the stores are read back. The answer is an open case
 * of version 5, so the outcome hangs on the version and sync marks kept beforehand.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../app-server/appServer'
import { dbGetAll } from './database/operations'
import { storeServerRows } from './database/serverCopies'
import { STORES } from './database/stores'
import { asListCopy, isUnfiledListCopy, readServerCase, storeServerCase } from './serverCase'
import { flushAll } from './sync'
import { keepRecord, startPhone, syncRequests } from './sync/testing'

const { SECONDARY_SCREENINGS: CASES, SECONDARY_SYMPTOMS, SECONDARY_EXPOSURES } = STORES

/**
 * The two links are the server's numbers, while the phone links by its own keys: 41 or 40 must not
 * replace those of a case it already holds.
 */
const ANSWER = {
  id: 7,
  client_uuid: 'case',
  notification_id: 41,
  primary_screening_id: 40,
  record_version: 5,
  case_status: 'IN_PROGRESS',
  final_disposition: 'OTHER',
  pulse_rate: 88,
  updated_at: '2026-03-01 10:00:00',
  symptoms: [{ id: 1, symptom_code: 'fever', is_present: 1 }],
  exposures: [],
}

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  server = startPhone()
})

function store(options?: Parameters<typeof storeServerCase>[1]) {
  const serverCase = readServerCase(ANSWER)
  if (!serverCase) throw new Error('No case')
  return storeServerCase(serverCase, options)
}

async function keepCase(fields: object) {
  await keepRecord(CASES, 'case', { final_disposition: 'DECEASED_AT_POE', ...fields })
  await keepRecord(SECONDARY_SYMPTOMS, 'mine', { secondary_screening_id: 'case' })
  await keepRecord(SECONDARY_EXPOSURES, 'mine', { secondary_screening_id: 'case' })
}

test('a sent case takes the server’s fields and rows, and keeps its links and the officer’s code', async () => {
  await keepCase({ sync_status: 'SYNCED', record_version: 3, last_synced_record_version: 3 })
  await store()
  // Storing the same answer again must not double the symptom, whose key is made from its id:
  // `srv-sym-` and 1.
  await store()
  expect(await dbGetAll(CASES)).toMatchObject([
    {
      server_id: 7,
      pulse_rate: 88,
      updated_at: '2026-03-01 08:00:00',
      notification_id: 'referral',
      primary_screening_id: 'screening',
      final_disposition: 'DECEASED_AT_POE',
    },
  ])
  expect(await dbGetAll(SECONDARY_SYMPTOMS)).toMatchObject([{ client_uuid: 'srv-sym-1' }])
  // The answer's empty list clears nothing here, because the case is still open; only a filed one
  // empties the phone's rows that way.
  expect(await dbGetAll(SECONDARY_EXPOSURES)).toMatchObject([{ client_uuid: 'mine' }])
  await flushAll()
  expect(syncRequests(server)).toEqual([])
})

// Version 3 with 2 last synced holds an unsent edit; version 6 is sent, but beats the answer's 5.
test.each([
  ['unsent', { record_version: 3 }],
  ['unsent', { sync_status: 'SYNCED', record_version: 3, last_synced_record_version: 2 }],
  ['newer', { sync_status: 'SYNCED', record_version: 6 }],
])('nothing is written over a case that is %s: %o', async (outcome, fields) => {
  await keepCase(fields)
  const before = await dbGetAll(CASES)
  expect(await store()).toEqual({ outcome, record: before[0] })
  expect(await dbGetAll(CASES)).toEqual(before)
  expect(await dbGetAll(SECONDARY_SYMPTOMS)).toMatchObject([{ client_uuid: 'mine' }])
})

test('a case that was opened for the traveller while the server answered stays the only one', async () => {
  const own = await keepRecord(CASES, 'own')
  // The keys differ, `own` and `case`, so only the lookup by referral finds the unsent case.
  expect(await store({ referralUuid: 'referral' })).toEqual({ outcome: 'unsent', record: own })
  expect(await dbGetAll(CASES)).toEqual([own])
})

test('a list’s copy is no case to work on until the whole one is stored', async () => {
  const row = { ...ANSWER, _fromCache: false }
  await storeServerRows(CASES, [row], (_stored, listed) => asListCopy(listed))
  expect((await dbGetAll(CASES)).map(isUnfiledListCopy)).toEqual([true])

  const { record } = await store({ referralUuid: 'referral' })
  expect(isUnfiledListCopy(record)).toBe(false)
  expect(record.notification_id).toBe('referral')
  // The key itself has to be gone, not just hold undefined.
  expect(record).not.toHaveProperty('_fromCache')
})
