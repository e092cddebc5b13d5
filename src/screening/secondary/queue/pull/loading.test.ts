/*
 * Drives the queue loader against a simulated server and the phone's own store, and checks what is
 * stored, listed, counted and told. A test first lays down local rows, server referrals or
 * prepared answers, then starts a queue and pulls through it, and at last reads the store, the
 * list or the log of requests. Prepared answers are used up in the order they were given, one for
 * each request, after which the server answers from its own state. The order of these steps
 * therefore decides which pull gets which answer.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { notifyReferralReceived } from '@/alerts/notices/alertNotifier'
import { readSession } from '@/records/access/session'
import { commitsTo } from '@/records/database/commits'
import { dbGet, dbGetAll } from '@/records/database/operations'
import { QUEUE_PULL_MARKER_KEY } from '@/records/storageKeys'
import { flushAll, syncPrimaryNow } from '@/records/sync'
import { kickRuns } from '@/records/sync/flush/kick'
import { keepRecord, minutesAgo, startPhone, whileSending } from '@/records/sync/testing'
import { setOnline } from '@/shell/testing'
import type { AppServer } from '../../../../../app-server/appServer'
import { closeReferral, referralOf } from '../../../../../app-server/rows/referrals'
import { createQueueList } from '../queueList'
import {
  keepReferrals,
  pendingReferrals,
  referElsewhere,
  referralCounts,
  storedReferral,
} from '../testing'
import { createQueueLoader } from './loading'

// A pull that waited for the notice to end would hang, so the tests that bring new referrals also
// show that it goes on without it.
vi.mock('@/alerts/notices/alertNotifier', () => ({
  // It never ends, as when it stands at the question for permission.
  notifyReferralReceived: vi.fn(() => new Promise(() => {})),
}))

// A run that one test asks for would begin in a later one, whose own run then does nothing.
kickRuns(async () => {})

let server: AppServer
// The mocked notifier is shared by all tests, and some count its calls. `mockClear` drops the
// calls but keeps the promise that stays pending.
beforeEach(() => {
  server = startPhone()
  vi.mocked(notifyReferralReceived).mockClear()
  vi.spyOn(console, 'info').mockImplementation(() => {})
})

function startQueue(fields = {}) {
  const user = { ...readSession(), ...fields }
  const list = createQueueList(user)
  const loader = createQueueLoader({ user, list, ended: new AbortController().signal })
  // The second timer is set after the loader's own, so the pull has begun by the time the sign is
  // read. Without that wait, `pulling` would still be false from before and the poll would seem
  // done at once.
  async function poll() {
    loader.backgroundSync(0)
    await new Promise(resolve => setTimeout(resolve))
    await vi.waitFor(() => expect(loader.pulling.value).toBe(false))
  }
  const names = () => list.queueRows.value.map(row => row.traveler_full_name)
  return { ...loader, list, poll, names, load: loader.loadReferralQueue }
}

/**
 * Despite the name `fail`, status 200 makes this a normal answer, given in place of the server's
 * own for the next `times` requests.
 */
function answer(data: object, times = 1) {
  server.fail('/referral-queue', { status: 200, body: { success: true, data } }, times)
}

const pulls = () =>
  server.requests
    .filter(({ path }) => path.startsWith('/referral-queue'))
    .map(({ path }) => new URLSearchParams(path.split('?')[1]))

/**
 * The notification points to the screening by `primary_screening_id`, which is how the two belong
 * together. Both stay on the phone until a test flushes them.
 */
async function referHere() {
  await keepRecord('primary_screenings', 'screening', {
    symptoms_present: 1,
    referral_created: 1,
    gender: 'MALE',
  })
  await keepRecord('notifications', 'mine', {
    notification_type: 'SECONDARY_REFERRAL',
    primary_screening_id: 'screening',
    status: 'OPEN',
  })
}

function servedReferral() {
  const referral = referralOf(server.state, 'screening')
  if (!referral) throw new Error('The server has no referral')
  return referral
}

describe('the pull', () => {
  test('two pulls at once store a new referral once, in UTC, and tell of it once', async () => {
    const { referral } = referElsewhere(server, 'Ada', 39, 10)
    const queue = startQueue()
    // Neither of these two looks at `isPulling`, so both ask the server and both bring the same
    // new item to the store.
    await Promise.all([queue.load(), queue.manualRefresh()])

    const stored = await storedReferral(referral.client_uuid)
    expect(stored).toMatchObject({ id: referral.id, priority: 'CRITICAL', device_id: 'SERVER' })
    expect(stored.created_at).toBe(stored.captured_at)
    expect(await pendingReferrals()).toBe(0)
    expect(vi.mocked(notifyReferralReceived).mock.calls).toEqual([
      [
        {
          notification_id: referral.id,
          traveler_label: 'Ada',
          poe_label: stored.poe_code,
          urgency: 'CRITICAL',
        },
      ],
    ])
  })

  test('a referral made here follows the server, as one row and without a notice', async () => {
    await referHere()
    await flushAll('test')
    closeReferral(servedReferral())
    const queue = startQueue()
    await queue.poll()

    expect(await dbGetAll('notifications')).toMatchObject([
      { client_uuid: 'mine', status: 'CLOSED', server_uuid: servedReferral().client_uuid },
    ])
    expect(queue.list.queueRows.value).toMatchObject([{ notification_status: 'CLOSED' }])
    expect(await pendingReferrals()).toBe(0)
    expect(notifyReferralReceived).not.toHaveBeenCalled()

    // The second poll gets the same facts again. It must write nothing, and `toBe` demands the
    // very same array, so the list is not even rebuilt.
    const commits = commitsTo('notifications')
    const shown = queue.list.queueRows.value
    await queue.poll()
    expect(commitsTo('notifications')).toBe(commits)
    expect(queue.list.queueRows.value).toBe(shown)
  })

  test('it settles a referral whose first answer was lost', async () => {
    await referHere()
    server.fail('/primary-screenings', { loseAnswer: true })
    await flushAll('test')
    server.fail('/primary-records', { status: 500 })
    await syncPrimaryNow('screening')
    expect(await dbGet('primary_screenings', 'screening')).toMatchObject({ sync_status: 'SYNCED' })
    await flushAll('test')
    // The screening counts as sent while its referral still hangs with an error. No flush follows,
    // so it is the pull that has to give the row its server id and clear the error.
    expect(await referralCounts()).toMatchObject({ pending: 1, withError: 1 })

    await startQueue().poll()
    expect(await referralCounts()).toMatchObject({ pending: 0, withError: 0 })
    expect(await dbGetAll('notifications')).toMatchObject([
      { client_uuid: 'mine', id: servedReferral().id },
    ])
  })

  const unsentClosed = { status: 'CLOSED', sync_status: 'UNSYNCED', record_version: 3 }
  // Each case holds a name, fields of the stored row, fields of the server's item, and what the
  // row must hold afterwards. In the first two, version 3 meets a stored 4: its priority is
  // ignored, but its CLOSED is taken, and the row stays at 4.
  test.each([
    [
      'an older item changes nothing',
      { record_version: 4 },
      { record_version: 3, priority: 'HIGH' },
      { priority: 'NORMAL' },
    ],
    [
      'but closes',
      { record_version: 4 },
      { record_version: 3, notification_status: 'CLOSED' },
      { status: 'CLOSED', record_version: 4 },
    ],
    [
      'what has arrived is not tried again',
      { status: 'CLOSED', last_sync_error: 'awaiting server reconciliation' },
      { notification_status: 'CLOSED' },
      { last_sync_error: null },
    ],
    [
      'a null ends a claim',
      { assigned_user_id: 9 },
      { record_version: 2, assigned_user_id: null, traveler_full_name: null },
      { assigned_user_id: null, traveler_full_name: 'r' },
    ],
    ['silence does not', { assigned_user_id: 9 }, { record_version: 2 }, { assigned_user_id: 9 }],
    [
      'what was closed here stays so',
      unsentClosed,
      { record_version: 4, priority: 'HIGH' },
      { ...unsentClosed, record_version: 4, priority: 'HIGH' },
    ],
    [
      'also in an adoption',
      unsentClosed,
      { notification_uuid: 'theirs', primary_uuid: 'of-r' },
      { status: 'CLOSED', id: 5, server_uuid: 'theirs' },
    ],
    [
      'a second referral of the screening is left out',
      { id: 4 },
      { notification_uuid: 'theirs', primary_uuid: 'of-r', notification_status: 'CLOSED' },
      { status: 'OPEN', id: 4 },
    ],
  ])('%s', async (_, row, item, result) => {
    await keepReferrals({ client_uuid: 'r', ...row })
    // By default the item has the stored row's uuid and the id 5. The adoption cases name another
    // uuid and match through `primary_uuid` instead: a row without an id takes 5, while one that
    // already has 4 stays as it is. The result is an array of one, so a second row would fail the
    // test.
    answer({
      items: [{ notification_uuid: 'r', notification_id: 5, notification_status: 'OPEN', ...item }],
    })
    await startQueue().manualRefresh()
    expect(await dbGetAll('notifications')).toMatchObject([result])
  })

  test('it asks for the changes since five minutes before a marker that can be trusted', async () => {
    const { referral } = referElsewhere(server, 'Ada', 37, 60)
    // Eight days is past the seven that a marker may be old, so the first poll drops it and asks
    // without `updated_after`.
    localStorage.setItem(QUEUE_PULL_MARKER_KEY, minutesAgo(8 * 24 * 60))
    const queue = startQueue()
    await queue.poll()
    await queue.poll()

    // The server's time carries no zone and is two hours ahead of UTC, so the offset is added
    // before parsing. A change at 12:00 there is 10:00 in UTC, and the next pull asks from 09:55.
    const since = new Date(Date.parse(`${referral.updated_at}+02:00`) - 5 * 60_000).toISOString()
    expect(pulls().map(query => query.get('updated_after'))).toEqual([null, since])
  })

  test('after a night it takes in all changes, or asks for them again', async () => {
    await keepReferrals({ client_uuid: 'seen', id: 5 })
    const marker = new Date().toISOString()
    localStorage.setItem(QUEUE_PULL_MARKER_KEY, marker)
    const seen = { notification_uuid: 'seen', notification_status: 'CLOSED' }
    const queue = startQueue()
    // The first page arrives and the second fails, which makes the whole pull count as unanswered.
    // Were the marker moved on after page one, the changes on page two would be passed over next
    // time.
    answer({ items: [{ notification_uuid: 'new' }], pages: 2 })
    server.fail('/referral-queue', { status: 503 })
    await queue.poll()
    expect(localStorage.getItem(QUEUE_PULL_MARKER_KEY)).toBe(marker)

    answer({ items: [{ notification_uuid: 'new' }], pages: 2 })
    answer({ items: [seen], pages: 2 })
    await queue.poll()
    expect(await storedReferral('seen')).toMatchObject({ status: 'CLOSED' })
  })

  test('only an answer counts as a refresh', async () => {
    server.fail('/referral-queue', { status: 500 }, 3)
    const queue = startQueue()
    // A pull ends at its first page without an answer, so these three use up the three failures
    // one by one and the poll after them reaches the server.
    for (const pull of [queue.load, queue.poll, queue.manualRefresh]) await pull()
    expect(queue.lastRefreshAt.value).toBeNull()
    await queue.poll()
    expect(queue.lastRefreshAt.value).not.toBeNull()
  })

  test('what a full phone cannot store is shown, counted and told of once, and asked for again', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const waits = referElsewhere(server, 'Waits', 39, 10)
    const queue = startQueue()
    await queue.load()
    const marker = () => localStorage.getItem(QUEUE_PULL_MARKER_KEY)
    const markerBefore = marker()
    // The real `put` has to be taken before the spy replaces it; it is what later gives the phone
    // its room back.
    const { put } = IDBObjectStore.prototype
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError')
    })

    referElsewhere(server, 'Ada', 39)
    waits.begin()
    await queue.poll()
    await queue.showStored()
    await queue.load()
    await queue.poll()
    expect(queue.names()).toEqual(['Ada', 'Waits'])
    const counts = { openCount: 1, criticalOpenCount: 1, inProgressCount: 1, closedCount: 0 }
    expect(queue.list.counts).toEqual(counts)
    // One notice came from the first load and one from the new referral, though three pulls
    // brought that one. The marker stays where it was because the rows were not stored.
    expect(notifyReferralReceived).toHaveBeenCalledTimes(2)
    expect(marker()).toBe(markerBefore)

    // With room again, the poll still asks from the old marker and so gets the earlier referral
    // once more. It is stored now without a new notice; the third notice is for the one just
    // added.
    full.mockImplementation(put)
    referElsewhere(server, 'Ben')
    await queue.poll()
    expect((await dbGetAll('notifications')).map(row => row.traveler_full_name).sort()).toEqual([
      'Ada',
      'Ben',
      'Waits',
    ])
    expect(queue.list.counts).toEqual({ ...counts, openCount: 2 })
    expect(notifyReferralReceived).toHaveBeenCalledTimes(3)
  })

  test('of seven pages it reads five, purges nothing, and goes on with the sixth', async () => {
    await keepReferrals({ client_uuid: 'far back' })
    // The answers name no page, so the loader goes by the number it asked for. No items and a
    // total of 0 would look like an empty queue, but five pages of seven are not the whole, and
    // the stored row must stay.
    answer({ items: [], total: 0, pages: 7 }, 6)
    const queue = startQueue()
    await queue.load()
    await queue.loadMore()
    expect(
      pulls()
        .map(query => query.get('page'))
        .join(),
    ).toBe('1,2,3,4,5,6')
    expect(queue.names()).toEqual(['far back'])
  })
})

describe('the list', () => {
  test('closed referrals push nobody out, however many and urgent they were', async () => {
    setOnline(false)
    const closed = Array.from({ length: 1200 }, (_, index) => ({
      client_uuid: `closed-${index}`,
      status: 'CLOSED',
      priority: 'CRITICAL',
    }))
    await keepReferrals(...closed, { client_uuid: 'waits', created_at: minutesAgo(90) })
    const queue = startQueue()
    await queue.load()
    expect(queue.names()).toHaveLength(200)
    // Seven local pages of 200 would cover all 1201 rows, yet the list stops at 1000 and keeps the
    // waiting one on top. The counts still tell of all 1200 closed ones.
    for (let page = 1; page <= 6; page += 1) await queue.loadMore()

    expect(queue.names()).toHaveLength(1000)
    expect(queue.names()[0]).toBe('waits')
    expect(queue.list.counts).toMatchObject({ openCount: 1, closedCount: 1200 })
  })

  test.each([
    [{}, ['abroad', 'full', 'here']],
    [{ role_key: 'NATIONAL_ADMIN', poe_code: null }, ['elsewhere', 'full', 'here']],
    [{ poe_code: null }, []],
  ])('a user with %j sees %j', async (user, names) => {
    setOnline(false)
    // With a post, the post decides and the country does not; the national role goes by country,
    // where lower case and an empty code pass. A user with neither sees nothing. Of the two rows
    // for one screening the fuller is shown, in spite of the other's higher version.
    await keepReferrals(
      { client_uuid: 'here', country_code: 'qvk' },
      { client_uuid: 'abroad', country_code: 'QW' },
      { client_uuid: 'elsewhere', country_code: '', poe_code: 'Other Post' },
      { client_uuid: 'failed', sync_status: 'FAILED' },
      { client_uuid: 'bare', primary_screening_id: 'twice', record_version: 9 },
      { client_uuid: 'full', primary_screening_id: 'twice', gender: 'MALE' },
    )
    const queue = startQueue(user)
    // Unlike `load`, this runs no repairs first, so the rows are judged just as they were stored.
    await queue.manualRefresh()
    expect(queue.names().sort()).toEqual(names)
  })

  test('a referral is closed once the copy of its case is filed and sent', async () => {
    await keepReferrals({ client_uuid: 'filed', id: 1 }, { client_uuid: 'unsent', id: 2 })
    const filed = {
      case_status: 'DISPOSITIONED',
      dispositioned_at: 'then',
      last_synced_record_version: 1,
    }
    await keepRecord('secondary_screenings', 'a', {
      ...filed,
      notification_id: 1,
      sync_status: 'SYNCED',
    })
    // This case is dispositioned like the other but lacks the SYNCED mark, so its referral stays
    // open. The closed one takes its `closed_at` from the case's `dispositioned_at`.
    await keepRecord('secondary_screenings', 'b', { ...filed, notification_id: '2' })
    const queue = startQueue()
    await queue.showStored()
    expect(queue.list.queueRows.value).toMatchObject([
      { notification_uuid: 'unsent', notification_status: 'OPEN' },
      { notification_uuid: 'filed', notification_status: 'CLOSED', closed_at: 'then' },
    ])
  })
})

describe('purge and repairs', () => {
  // A purged row stays in the store with `deleted_at` set, which is why it can still be read here
  // and can come back later.
  const isDeleted = async (uuid: string) => Boolean((await storedReferral(uuid)).deleted_at)

  test('what the server has no more goes with its case, and comes back with it', async () => {
    const { referral } = referElsewhere(server, 'Ada')
    await keepReferrals(
      { client_uuid: referral.client_uuid, id: referral.id },
      { client_uuid: 'unsent', sync_status: 'UNSYNCED' },
    )
    await keepRecord('secondary_screenings', 'case', { notification_id: referral.id })
    await keepRecord('secondary_symptoms', 'fever', { secondary_screening_id: 'case' })
    await keepRecord('secondary_symptoms', 'old', {
      secondary_screening_id: 'case',
      deleted_at: 'before',
    })
    // The case comes first, then its symptoms. The last value stays true throughout: a symptom
    // deleted before the purge must not return with the others.
    const deletions = async () =>
      [...(await dbGetAll('secondary_screenings')), ...(await dbGetAll('secondary_symptoms'))].map(
        row => Boolean(row.deleted_at),
      )

    const queue = startQueue()
    // This one answer leaves the referral out; the next load gets the server's own, which has it
    // again. The unsent row survives, as the server cannot know of it yet.
    answer({ items: [], total: 0 })
    await queue.load()
    expect(queue.names()).toEqual(['unsent'])
    expect(await deletions()).toEqual([true, true, true])

    await queue.load()
    expect(queue.names()).toHaveLength(2)
    expect(await deletions()).toEqual([false, false, true])
  })

  const item = { notification_uuid: 'other' }
  // Each answer leaves doubt whether the server still has the row. Two equal items against a total
  // of 2 are just one referral, so another is unaccounted for; and id 7 under a new uuid is still
  // the stored row's id.
  test.each([
    ['no list', { items: null, total: 0 }],
    ['fewer rows than the total', { items: [item], total: 2 }],
    ['one row twice in place of another', { items: [item, item], total: 2 }],
    ['its id under another uuid', { items: [{ ...item, notification_id: 7 }], total: 1 }],
  ])('an answer with %s deletes nothing', async (_, data) => {
    await keepReferrals({ client_uuid: 'r', id: 7 })
    answer(data)
    await startQueue().load()
    expect(await isDeleted('r')).toBe(false)
  })

  test('a referral that is delivered while the pull is on its way stays', async () => {
    await referHere()
    answer({ items: [], total: 0 })
    // Has to be set up before the load, as the delivery must fall between the question and its
    // empty answer. The row is SYNCED by the time the purge looks, but was not when the pull
    // began.
    whileSending(() => flushAll('test'))
    await startQueue().load()
    expect(await storedReferral('mine')).toMatchObject({ sync_status: 'SYNCED' })
    expect(await isDeleted('mine')).toBe(false)
  })

  test('of two equal referrals the same one lives, also after a purge; foreign ones go', async () => {
    const twin = { primary_screening_id: 'same' }
    await keepReferrals(
      { client_uuid: 'a', ...twin },
      { client_uuid: 'b', ...twin },
      { client_uuid: 'foreign', country_code: 'QW' },
      { client_uuid: 'wrongly deleted', country_code: 'KAVELIA', deleted_at: minutesAgo(5) },
    )
    const queue = startQueue()
    // Offline loads repeat the repairs, and the same twin has to win each time. Online the server
    // has none of these rows and the list empties; the last offline load shows the same two again,
    // not the other twin.
    for (const online of [false, false, false, true, false]) {
      setOnline(online)
      await queue.load()
      expect(queue.names().sort()).toEqual(online ? [] : ['a', 'wrongly deleted'])
    }
    expect(await isDeleted('foreign')).toBe(true)
    expect(await pendingReferrals()).toBe(0)
  })
})
