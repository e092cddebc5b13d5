/*
 * Runs a whole capture desk against the device's database, with a fixed clock and no connection at
 * the start, and checks the record list, the referral queue, the counters and voiding. Tests write
 * rows straight into the stores, then ask the desk to load and read the outcome from its state.
 * Calls that return no promise are followed by waiting until the state is as expected. The desk is
 * opened afresh before each test and closed after it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { asServerCopy, dbGet, dbGetAll, dbPutBatch } from '@/records/database/operations'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { asListCopy } from '@/records/serverCase'
import { setOnline } from '@/shell/testing'
import { type Desk, fillTraveller, openDesk, POE } from '../testing'
import { recordPeriodRange } from './recordsTab'

/** 10:00 on 10 March at the home calendar's clock. */
const NOW = Date.parse('2026-03-10T08:00:00Z')

let desk: Desk

beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  // Only Date is faked. Real timers must go on, since the database and the waiting in these tests
  // depend on them.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  // Offline before the desk opens, so that what a test saves stays UNSYNCED until it goes online
  // itself.
  setOnline(false)
  desk = await openDesk()
})
afterEach(() => {
  desk.close()
  vi.useRealTimers()
})

/**
 * Counts on through the whole file, so no two rows share a client_uuid and overwrite one another.
 */
let lastNumber = 0
/**
 * A sent, completed entry without symptoms at this desk's own post; a test names only what
 * differs.
 */
const screening = (captured_at: string, fields: Partial<PrimaryScreeningRecord> = {}) => ({
  client_uuid: `screening-${++lastNumber}`,
  poe_code: POE,
  captured_at,
  symptoms_present: 0,
  sync_status: 'SYNCED',
  record_status: 'COMPLETED',
  traveler_direction: 'ENTRY',
  ...fields,
})
const referral = (fields: Partial<ReferralNotification>) => ({
  client_uuid: `referral-${++lastNumber}`,
  poe_code: POE,
  status: 'OPEN',
  priority: 'NORMAL',
  ...fields,
})
/**
 * Writes past the desk, which shows such rows only after its next load. A row with a known
 * client_uuid replaces the stored one.
 */
const keepScreenings = (rows: object[]) => dbPutBatch('primary_screenings', rows)
const keepReferrals = (rows: object[]) => dbPutBatch('notifications', rows)

// No time is passed, so today comes from the faked clock. Both ends count: 4 to 10 March are seven
// days. The last row has a label that is no period, so the chosen day applies.
it.each([
  ['Today', '', { from: '2026-03-10', to: '2026-03-10' }],
  ['Yesterday', '', { from: '2026-03-09', to: '2026-03-09' }],
  ['Last 7 days', '', { from: '2026-03-04', to: '2026-03-10' }],
  ['2026-02-01', '2026-02-01', { from: '2026-02-01', to: '2026-02-01' }],
])('%s lists the right days', (label, customDay, days) => {
  expect(recordPeriodRange(label, customDay)).toEqual(days)
})

describe('the records', () => {
  const times = () => desk.state.recordRows.map(({ captured_at }) => captured_at)

  // The home calendar is two hours ahead of the stored UTC times, so 10 March begins at 22:00 on
  // the 9th: 21:59:59 is still yesterday and 22:30 is today. A voided record stays in the list,
  // while deleted ones and those of another post are left out.
  it('of a day are those of the home calendar, the newest first', async () => {
    await keepScreenings([
      screening('2026-03-09 21:59:59'),
      screening('2026-03-09 22:30:00', { server_id: 12 }),
      screening('2026-03-10 07:00:00', { record_status: 'VOIDED' }),
      screening('2026-03-10 07:10:00', { deleted_at: '2026-03-10 07:20:00' }),
      screening('2026-03-10 07:20:00', { poe_code: 'Elsewhere' }),
    ])
    await desk.loadRecords()
    expect(times()).toEqual(['2026-03-10 07:00:00', '2026-03-09 22:30:00'])
    // The id is null where no server id is known, and is taken from server_id where only that is
    // set.
    expect(desk.state.recordRows.map(({ id }) => id)).toEqual([null, 12])
    desk.choosePeriod('Yesterday')
    await vi.waitFor(() => expect(times()).toEqual(['2026-03-09 21:59:59']))
  })

  it('are filtered and paged', async () => {
    const rows = Array.from({ length: 120 }, (_, index) =>
      screening(`2026-03-10 07:00:${String(index % 60).padStart(2, '0')}`),
    )
    await keepScreenings([
      ...rows,
      screening('2026-03-10 06:00:00', { sync_status: 'UNSYNCED', symptoms_present: 1 }),
      screening('2026-03-10 06:00:01', { sync_status: 'FAILED', traveler_direction: 'EXIT' }),
    ])
    // The third page, counted from 0. Passing false keeps it, where a plain load would go back to
    // the first: 122 records less two pages of 50 leave 22.
    desk.state.recordPage = 2
    await desk.loadRecords(false)
    expect([desk.state.recordTotal, desk.state.recordRows.length]).toEqual([122, 22])

    // Stands for exactly this status; the FAILED record is not listed with it.
    desk.state.syncFilter = 'UNSYNCED'
    await desk.loadRecords()
    expect([desk.state.recordPage, times()]).toEqual([0, ['2026-03-10 06:00:00']])
    // Filters add up: the only unsent record has symptoms, so nothing is left.
    desk.state.symptomFilter = 'NO'
    await desk.loadRecords()
    expect(times()).toEqual([])
    Object.assign(desk.state, { syncFilter: 'ALL', symptomFilter: 'ALL' })
    // Two steps lead from ALL over ENTRY to EXIT. Both start a load that is not awaited, and the
    // later one has to win.
    desk.cycleDirectionFilter()
    desk.cycleDirectionFilter()
    await vi.waitFor(() => expect(times()).toEqual(['2026-03-10 06:00:01']))
  })

  it('show their last page when the one in view is gone', async () => {
    const waiting = Array.from({ length: 60 }, () =>
      screening('2026-03-10 07:00:00', { sync_status: 'UNSYNCED' }),
    )
    await keepScreenings(waiting)
    Object.assign(desk.state, { syncFilter: 'UNSYNCED', recordPage: 1 })
    await desk.loadRecords(false)
    expect(desk.state.recordRows).toHaveLength(10)
    // Of 60 unsent records 40 are now sent, so the 20 left fill only the first page, and the
    // second, which was in view, must give way to it.
    await keepScreenings(waiting.slice(20).map(row => ({ ...row, sync_status: 'SYNCED' })))
    await desk.loadRecords(false)
    expect([desk.state.recordPage, desk.state.recordRows.length]).toEqual([0, 20])
  })
})

// Urgency goes before time: the CRITICAL referral leads although it is a day older, and the two
// HIGH ones follow, newest first. One screening is found by its UUID, one by the server number 77,
// held as text in the referral and as a number in the record, and "gone" is found by neither.
it('lists the open referrals by urgency with their screenings', async () => {
  const first = screening('2026-03-10 06:00:00')
  await keepScreenings([
    first,
    screening('2026-03-10 06:00:00', { id: 77, traveler_full_name: 'B' }),
  ])
  await keepReferrals([
    referral({ priority: 'HIGH', created_at: '2026-03-10 06:00:00', primary_screening_id: '77' }),
    referral({ priority: 'HIGH', created_at: '2026-03-10 07:00:00', primary_screening_id: 'gone' }),
    referral({
      priority: 'CRITICAL',
      created_at: '2026-03-09 06:00:00',
      primary_screening_id: first.client_uuid,
    }),
    referral({ status: 'CLOSED' }),
    referral({ deleted_at: '2026-03-10 07:00:00' }),
  ])
  await desk.loadQueue()
  await desk.loadStats()
  const rows = desk.state.queueRows
  expect(rows.map(({ priority }) => priority)).toEqual(['CRITICAL', 'HIGH', 'HIGH'])
  expect(rows.map(({ primary }) => primary?.client_uuid ?? null)).toEqual([
    first.client_uuid,
    null,
    expect.any(String),
  ])
  expect(desk.state.openReferralCount).toBe(3)
  // Adds the closed referral to the three open ones; the deleted one stays out here too.
  desk.state.queueFilter = 'ALL'
  await desk.loadQueue()
  expect(desk.state.queueRows).toHaveLength(4)
})

it('shows a long queue by and by, however often more is asked for', async () => {
  const rows = Array.from({ length: 120 }, (_, index) =>
    referral({ created_at: `2026-03-10 07:00:${String(index % 60).padStart(2, '0')}` }),
  )
  // Has no creation time, yet comes first by its priority.
  await keepReferrals([...rows, referral({ priority: 'HIGH' })])
  await desk.loadQueue()
  expect(desk.state.queueRows[0]?.priority).toBe('HIGH')
  // Both calls start from the same rest, so only one may add its 50 rows: 50 + 50 = 100. The other
  // has to drop what it read.
  await Promise.all([desk.showMoreReferrals(), desk.showMoreReferrals()])
  expect(desk.state.queueRows).toHaveLength(100)
  await desk.showMoreReferrals()
  const shown = new Set(desk.state.queueRows.map(({ client_uuid }) => client_uuid))
  // Counting distinct ids shows that no referral was added twice: 100 + 21 = 121.
  expect([shown.size, desk.state.queueRest]).toEqual([121, []])

  // Somebody new moves nobody who is shown out of sight.
  desk.state.activeTab = 'queue'
  // Older than all the others of its priority, so it sorts to the end and belongs in the rest,
  // while the 121 rows on view stay.
  await keepReferrals([referral({ created_at: '2026-03-10 06:00:00' })])
  await desk.loadStats()
  await vi.waitFor(() => expect(desk.state.queueRest).toHaveLength(1))
  expect(desk.state.queueRows).toHaveLength(121)
})

it('shows only what was asked for last, and nothing once the screen has ended', async () => {
  await keepScreenings([screening('2026-03-09 07:00:00'), screening('2026-03-10 07:00:00')])
  await keepReferrals([referral({ primary_screening_id: '77' }), referral({ status: 'CLOSED' })])
  desk.state.queueFilter = 'ALL'
  // These loads are still running when the filter and the period change below; whatever they read
  // must not end up on the screen.
  const loads = [desk.loadRecords(), desk.loadQueue()]
  desk.state.queueFilter = 'OPEN'
  desk.choosePeriod('Yesterday')
  await Promise.all([...loads, desk.loadQueue()])
  // The load that choosePeriod starts hands back no promise, so its end is seen from the loading
  // flag.
  await vi.waitFor(() => expect(desk.recordsLoading.value).toBe(false))
  const captured = desk.state.recordRows.map(({ captured_at }) => captured_at)
  expect([captured, desk.state.queueRows.length]).toEqual([['2026-03-09 07:00:00'], 1])

  const late = [desk.loadRecords(), desk.loadQueue()]
  // Keeps the arrays themselves. The toBe checks below then notice any later assignment, even of
  // equal rows.
  const { recordRows, queueRows } = desk.state
  desk.close()
  await Promise.all(late)
  expect(desk.state.recordRows).toBe(recordRows)
  expect(desk.state.queueRows).toBe(queueRows)
})

it('counts the day, what waits to be sent, and who waits to be seen', async () => {
  await keepScreenings([
    screening('2026-03-09 21:00:00', { sync_status: 'UNSYNCED' }),
    screening('2026-03-09 22:30:00', { symptoms_present: 1 }),
    screening('2026-03-10 07:00:00', { sync_status: 'FAILED' }),
    screening('2026-03-10 07:00:00', { sync_status: 'UNSYNCED', record_status: 'VOIDED' }),
    screening('2026-03-10 07:00:00', { sync_status: 'UNSYNCED', deleted_at: 'now' }),
    screening('2026-03-10 07:00:00', { sync_status: 'UNSYNCED', poe_code: 'Elsewhere' }),
  ])
  await desk.loadStats()
  const counts = () => {
    const { todayTotal, todaySymptomatic, todaySynced, unsentCount, openReferralCount } = desk.state
    return [todayTotal, todaySymptomatic, todaySynced, unsentCount, openReferralCount]
  }
  // Two of today count, at 22:30 (00:30 at home) and the FAILED one; the voided record does not.
  // Three wait to be sent: yesterday's, the failed and the voided one, since a void has to be sent
  // as well.
  expect(counts()).toEqual([2, 1, 1, 3, 0])

  // A save adds to the counts what a new count finds.
  fillTraveller(desk)
  desk.setSymptoms(1)
  desk.toggleQuickSymptom('pain')
  await desk.submitCapture()
  // One save with symptoms raises the total, the symptomatic, the unsent and the open referrals by
  // one each, and leaves the sent ones alone.
  expect(counts()).toEqual([3, 2, 1, 4, 1])
  // A full recount has to agree with what the save added, or the counters would jump at the next
  // refresh.
  await desk.loadStats()
  expect(counts()).toEqual([3, 2, 1, 4, 1])

  desk.state.saveCooldown = false
  // 22:01 UTC is 00:01 on 11 March at home, so the next save is the first of a new day.
  vi.setSystemTime('2026-03-10T22:01:00Z')
  fillTraveller(desk, 'FIRST OF THE DAY')
  await desk.submitCapture()
  expect(desk.state.overlay?.foot).toBe(`1 today on this phone · ${POE}`)
  // The day's counts start again, while the unsent and the open referrals carry over from the day
  // before.
  expect(counts()).toEqual([1, 0, 0, 5, 1])
})

it('keeps the list on the screen true to the counters above it', async () => {
  fillTraveller(desk)
  desk.setSymptoms(1)
  desk.toggleQuickSymptom('pain')
  await desk.submitCapture()
  desk.switchTab('records')
  await vi.waitFor(() => expect(desk.state.recordRows).toMatchObject([{ sync_status: 'UNSYNCED' }]))
  // Nothing is reloaded by hand here: the row has to change by itself once the record is sent.
  setOnline(true)
  await vi.waitFor(() => expect(desk.state.recordRows).toMatchObject([{ sync_status: 'SYNCED' }]))

  desk.switchTab('queue')
  await vi.waitFor(() => expect(desk.state.queueRows).toHaveLength(1))
  const [seen] = await dbGetAll('notifications')
  // Changed behind the desk's back, so only the reading on entering the screen can find it. The
  // referral then no longer fits the filter for open ones.
  await keepReferrals([{ ...seen, status: 'IN_PROGRESS' }])
  await desk.lifecycle.enter()
  await vi.waitFor(() => expect(desk.state.queueRows).toEqual([]))
})

describe('a void', () => {
  const REASON = 'Entered twice'

  // Runs after the outer setup, so the desk is open. The save with a symptom leaves one screening
  // and one open referral, and the void sheet is left open with blanks around the reason.
  beforeEach(async () => {
    fillTraveller(desk)
    desk.setSymptoms(1)
    desk.toggleQuickSymptom('pain')
    await desk.submitCapture()
    desk.voidLastSaved()
    desk.state.voidReason = ` ${REASON} `
  })

  async function stored() {
    const [screening] = await dbGetAll('primary_screenings')
    const referrals = await dbGetAll('notifications')
    return { screening, referrals }
  }

  it('of another phone’s screening is due as well', async () => {
    const listed = asListCopy({ ...(await stored()).screening })
    // Puts the screening back as a copy from the server, no longer as one that waits to be sent.
    // The void must mark it UNSYNCED, or it would never leave this phone.
    await keepScreenings([asServerCopy(listed)])
    await desk.confirmVoid()
    expect((await stored()).screening).toMatchObject({
      record_status: 'VOIDED',
      sync_status: 'UNSYNCED',
    })
  })

  it('takes the screening and its open referrals along', async () => {
    const { screening } = await stored()
    const primary_screening_id = screening?.client_uuid
    // Closed before the void, so its closing time must survive; only the open referral may be
    // changed.
    const closed = referral({ primary_screening_id, status: 'CLOSED', closed_at: 'before' })
    await keepReferrals([closed])
    await desk.confirmVoid()

    const { screening: voided, referrals } = await stored()
    expect(voided).toMatchObject({
      record_status: 'VOIDED',
      void_reason: REASON,
      record_version: 2,
      sync_status: 'UNSYNCED',
    })
    // Version 2 marks the referrals that the void has touched, and the match also fixes their
    // number at one.
    expect(referrals.filter(({ record_version }) => record_version === 2)).toMatchObject([
      { status: 'CLOSED', closed_at: '2026-03-10 08:00:00' },
    ])
    expect(await dbGet('notifications', closed.client_uuid)).toEqual(closed)
    // Gives Vue's pending updates a turn before the state is read.
    await nextTick()
    const { voidSheetOpen, voidReason, lastSaved, todayTotal, openReferralCount } = desk.state
    expect([voidSheetOpen, voidReason, lastSaved?.record_status]).toEqual([false, '', 'VOIDED'])
    expect([todayTotal, openReferralCount]).toEqual([0, 0])

    // The reason of a void is final, also for who still sees the record as it was.
    desk.voidLastSaved()
    expect(desk.state.voidSheetOpen).toBe(false)
    // This copy was read before the void and still says COMPLETED, so only a look at the stored
    // record can stop a second void.
    if (screening) desk.voidRecord(screening)
    desk.state.voidReason = 'Another reason'
    await desk.confirmVoid()
    expect(desk.state.voidSheetOpen).toBe(false)
    expect((await stored()).screening).toEqual(voided)
  })

  it('shows at once in the list of records', async () => {
    desk.state.activeTab = 'records'
    await desk.loadRecords()
    await desk.confirmVoid()
    await vi.waitFor(() =>
      expect(desk.state.recordRows).toMatchObject([{ record_status: 'VOIDED' }]),
    )
  })

  it('changes nothing when it cannot change all', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    const before = await stored()
    const put = IDBObjectStore.prototype.put
    // A function and not an arrow, because the store being written is known only through this.
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      row,
    ) {
      // Only the referral's write fails. The screening must then go back to what it was as well,
      // or it would be voided with its referral still open.
      if (this.name === 'notifications') throw new Error('No space left')
      return put.call(this, row)
    })
    await desk.confirmVoid()
    expect(await stored()).toEqual(before)
    // The sheet stays open with the reason in it, so that the user can try again without typing.
    expect([desk.state.voidSheetOpen, desk.state.voidReason.trim()]).toEqual([true, REASON])
  })

  it('needs a reason of ten letters', async () => {
    // Eleven characters with the blanks around them but nine without, which is one too few.
    desk.state.voidReason = ' 9 letters '
    await desk.confirmVoid()
    expect((await stored()).screening?.record_status).toBe('COMPLETED')
  })
})
