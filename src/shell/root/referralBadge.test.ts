/*
 * Fills the store with eight notifications and checks how many of them count as waiting for each
 * role. The watcher is started once for all cases, so setting `currentUser` is what brings a new
 * count, and the wait covers its asynchronous reads.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { AUTH_KEY, readSession } from '@/records/access/session'
import { STORES } from '@/records/database/stores'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { currentUser } from '@/shell/signIn/currentUser'
import { openReferrals, watchReferrals } from './referralBadge'

const HERE = { poe_code: 'Northgate', district_code: 'North', pheoc_code: 'N', country_code: 'QV' }
const REFERRAL = { notification_type: 'SECONDARY_REFERRAL', status: 'OPEN', ...HERE }

watchReferrals()

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  startPhone()
  const records = {
    open: REFERRAL,
    seen: { ...REFERRAL, status: 'IN_PROGRESS' },
    closed: { ...REFERRAL, status: 'CLOSED' },
    deleted: { ...REFERRAL, deleted_at: '2026-03-01 08:00:00' },
    notice: { ...REFERRAL, notification_type: 'ALERT' },
    nextPost: { ...REFERRAL, poe_code: 'Southgate' },
    nextDistrict: { ...REFERRAL, poe_code: 'Westgate', district_code: 'West' },
    abroad: { ...REFERRAL, poe_code: 'X', district_code: 'X', pheoc_code: 'X', country_code: 'QW' },
  }
  for (const [uuid, fields] of Object.entries(records)) {
    await keepRecord(STORES.NOTIFICATIONS, uuid, fields)
  }
})

// At the post only `open` and `seen` count, which makes 2. `district_code` lets `nextPost` in for
// 3, `pheoc_code` adds `nextDistrict` for 4. Without a country code `abroad` counts too, 5; with
// QV it drops out again.
it.each([
  ['SCREENER', HERE, 2],
  ['DISTRICT_SUPERVISOR', HERE, 3],
  ['PHEOC_OFFICER', HERE, 4],
  ['NATIONAL_ADMIN', {}, 5],
  ['NATIONAL_ADMIN', HERE, 4],
])('counts, from the sign-in on, what waits for a %s at %o', async (role_key, place, count) => {
  sessionStorage.setItem(AUTH_KEY, JSON.stringify({ id: 1, role_key, ...place }))
  currentUser.value = readSession()
  await vi.waitFor(() => expect(openReferrals.value).toBe(count))
})
