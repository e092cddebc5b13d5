/*
 * Runs followReferrals against the test server and checks three promises: an interrupted reading
 * resumes at the lost page, new referrals are announced by the queue and not by the follower, and
 * one user's finished reading does not count for the next. The requests the server has recorded
 * serve as evidence for the pages and times asked for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { notifyReferralReceived } from '@/alerts/notices/alertNotifier'
import { readSession } from '@/records/access/session'
import { startPhone } from '@/records/sync/testing'
import { clearSessionDrafts } from '@/shell/signIn/sessionDrafts'
import type { AppServer } from '../../../../app-server/appServer'
import { followReferrals, isCopyCurrent } from './followReferrals'
import { createQueueLoader } from './pull/loading'
import { createQueueList } from './queueList'
import { keepReferrals, referElsewhere, storedReferral } from './testing'

// Replaced by a mock so that the notices can be counted; its calls are cleared before each test.
vi.mock('@/alerts/notices/alertNotifier', () => ({ notifyReferralReceived: vi.fn() }))

let server: AppServer
beforeEach(() => {
  server = startPhone()
  vi.mocked(notifyReferralReceived).mockClear()
})

const asked = (field: string) =>
  server.requests
    .filter(({ path }) => path.startsWith('/referral-queue'))
    .map(({ path }) => new URLSearchParams(path.split('?')[1]).get(field))

/**
 * Uses the server's fail hook to give a successful answer of its own choosing, for the given
 * number of requests.
 */
function answer(data: object, times = 1) {
  server.fail('/referral-queue', { status: 200, body: { success: true, data } }, times)
}

test('a reading goes on after a lost page until everybody was heard of; later ones take all changes', async () => {
  await keepReferrals({ client_uuid: 'a', id: 7 }, { client_uuid: 'b', id: 8 })
  const closed = (uuid: string) => ({ notification_uuid: uuid, notification_status: 'CLOSED' })

  answer({ items: [], pages: 9 }, 3)
  // Page 4 is lost here, so the first call ends after pages 1 to 3 have been taken in.
  server.fail('/referral-queue', { status: 503 })
  await followReferrals()
  answer({ items: [closed('a')], pages: 9 }, 2)
  answer({ items: [closed('b')], pages: 9 })
  await followReferrals()
  // Page 4 is asked for twice. 'a' is heard of there and again on page 5, 'b' on page 6, and the
  // reading stops at 6 of 9 because nobody is left unheard.
  expect(asked('page').join()).toBe('1,2,3,4,4,5,6')
  expect(await storedReferral('b')).toMatchObject({ status: 'CLOSED' })

  answer({ items: [], pages: 2 }, 2)
  await followReferrals()
  expect(asked('page').slice(7).join()).toBe('1,2')
  // The seven requests of the whole reading carry no updated_after; the two of the next reading
  // do.
  expect(asked('updated_after').map(Boolean)).toEqual([...Array(7).fill(false), true, true])
})

test('it tells nobody of a new referral, and the queue then does so once', async () => {
  const { referral } = referElsewhere(server, 'Ada', 39)
  await followReferrals()
  expect(await storedReferral(referral.client_uuid)).toMatchObject({ status: 'OPEN' })
  expect(notifyReferralReceived).not.toHaveBeenCalled()

  const user = readSession() ?? {}
  const list = createQueueList(user)
  const queue = createQueueLoader({ user, list, ended: new AbortController().signal })
  // The new loader already has a refresh time, although it has not loaded anything itself.
  expect(queue.lastRefreshAt.value).not.toBeNull()
  await queue.loadReferralQueue()
  await followReferrals()
  await queue.manualRefresh()
  expect(list.queueRows.value).toMatchObject([{ traveler_full_name: 'Ada' }])
  // Once in all: the follower and the refresh after the first load add no second notice.
  expect(notifyReferralReceived).toHaveBeenCalledOnce()
})

test('what the last user heard does not vouch for the copy of the next one', async () => {
  await followReferrals()
  expect(isCopyCurrent.value).toBe(true)
  clearSessionDrafts()
  expect(isCopyCurrent.value).toBe(false)
})
