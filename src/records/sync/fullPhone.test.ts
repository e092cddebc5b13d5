/*
 * Plays through a phone whose storage is full, against an app server that runs inside the test.
 * Records are kept first, then the storage fills up, and a flush must still send them and remember
 * the ids and states that came back. From there one test restarts the phone, which forgets those
 * answers and sends again; the other edits a record and then frees space, after which the database
 * must hold everything.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { rowsOf } from '../../../app-server/state'
import { getDb } from '../database/connection'
import { dbCountByIndex, dbGetAll } from '../database/operations'
import { phoneSpace } from '../database/space'
import { STORES } from '../database/stores'
import { transact } from '../database/transact'
import { resultOf } from '../database/transactions'
import { countWaitingWork, waitingWork } from '../waitingWork'
import { flushAll } from './flush/flush'
import { fillPhone, keepRecord, restartPhone, startPhone, storedRecord } from './testing'

const { PRIMARY_SCREENINGS, NOTIFICATIONS, SECONDARY_SCREENINGS, SECONDARY_SYMPTOMS, ALERTS } =
  STORES
/**
 * The order fixes the positions in `onServer()`: screening, referral, case, alert.
 */
const SENT = [PRIMARY_SCREENINGS, NOTIFICATIONS, SECONDARY_SCREENINGS, ALERTS] as const

let server: AppServer

// The phone looks for space by a timer that outlives a test.
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

beforeEach(() => {
  for (const channel of ['log', 'debug'] as const) vi.spyOn(console, channel).mockReturnValue()
  server = startPhone()
})

/**
 * The records refer to each other by their local ids: referral and case name the screening,
 * symptom and alert name the case. Both tests call this before `fillPhone`, while writes still
 * succeed.
 */
async function keepFiledTraveller() {
  const ofScreening = { primary_screening_id: 'screening' }
  const notification_type = 'SECONDARY_REFERRAL'
  await keepRecord(PRIMARY_SCREENINGS, 'screening', {
    gender: 'FEMALE',
    symptoms_present: 1,
    referral_created: 1,
  })
  await keepRecord(NOTIFICATIONS, 'referral', {
    ...ofScreening,
    notification_type,
    status: 'CLOSED',
  })
  await keepRecord(SECONDARY_SCREENINGS, 'case', {
    ...ofScreening,
    case_status: 'CLOSED',
    risk_level: 'CRITICAL',
    final_disposition: 'ISOLATED',
    dispositioned_at: '2026-03-01 09:00:00',
  })
  const symptom = { symptom_code: 'vomiting', is_present: 1, secondary_screening_id: 'case' }
  await keepRecord(SECONDARY_SYMPTOMS, 'symptom', symptom)
  await keepRecord(ALERTS, 'alert', { secondary_screening_id: 'case' })
}

const onServer = () => SENT.map(store => rowsOf(server.state, store).length)

async function expectAllSent() {
  // One flush has to be enough, although the later records wait for the server ids of their
  // parents: the passes go parents first.
  await flushAll()
  // Holds after the restart too: what is sent a second time must not become a second row.
  expect(onServer()).toEqual([1, 1, 1, 1])
  for (const store of SENT) {
    const ids = rowsOf(server.state, store).map(row => row.id)
    expect((await dbGetAll(store)).map(row => row.id)).toEqual(ids)
    expect(await dbCountByIndex(store, 'sync_status', 'UNSYNCED')).toBe(0)
  }
  await countWaitingWork()
  expect(waitingWork.value?.total).toBe(0)
}

test('a full phone sends what it holds, knows what the server said, and asks again after a restart', async () => {
  await keepFiledTraveller()
  fillPhone()
  await expectAllSent()
  const requests = server.requests.length
  // With nothing due, a flush makes no request. This shows that the phone knows the answers of the
  // first flush even while its storage is full.
  await flushAll()
  expect(server.requests).toHaveLength(requests)

  restartPhone()
  // The answers did not survive the restart, so the alert is back in the state in which it was
  // kept.
  expect(await storedRecord(ALERTS, 'alert')).toMatchObject({ sync_status: 'UNSYNCED' })
  await expectAllSent()
})

test('an edit after that keeps the server’s id, or is refused; and space takes all into the store', async () => {
  await keepFiledTraveller()
  const full = fillPhone()
  await flushAll()
  // Writes and reads back in the same transaction, so the returned gender is the one the edit
  // itself sees.
  const edit = (fields: object) =>
    transact(PRIMARY_SCREENINGS, async tx => {
      const stored = await tx.get(PRIMARY_SCREENINGS, 'screening')
      if (stored) tx.put(PRIMARY_SCREENINGS, { ...stored, ...fields, record_version: 2 })
      return (await tx.get(PRIMARY_SCREENINGS, 'screening'))?.gender
    })
  // The edit has to fail visibly instead of being held back for later: `MALE` must not turn up in
  // the store at the end.
  await expect(edit({ gender: 'MALE' })).rejects.toMatchObject({ name: 'QuotaExceededError' })
  expect(phoneSpace.value).toBe('full')

  full.mockRestore()
  expect(await edit({ gender: 'OTHER' })).toBe('OTHER')
  // Moves the faked clock so that the phone looks for space again; the outcome is then awaited,
  // since it need not be there at once.
  await vi.advanceTimersByTimeAsync(30_000)
  await vi.waitFor(() => expect(phoneSpace.value).toBe('regained'))
  const db = await getDb()
  // Reads the object store directly, not through `dbGetAll`, so that the checks see what the
  // database itself holds.
  const stored = (store: string) => resultOf(db.transaction(store).objectStore(store).getAll())
  const [screening] = rowsOf(server.state, PRIMARY_SCREENINGS)
  // The id came while the phone was full and the gender from the edit afterwards, so neither write
  // may have overwritten the other.
  expect(await stored(PRIMARY_SCREENINGS)).toMatchObject([{ id: screening?.id, gender: 'OTHER' }])
  expect(await stored(ALERTS)).toMatchObject([{ sync_status: 'SYNCED' }])
  expect(await stored(STORES.SYNC_BATCHES)).toEqual([])
})
