/*
 * Opens the profile screen on a simulated phone and reads what it shows as text. The account part
 * comes from the session alone, while the activity figures are counted from screenings put into
 * the phone's store beforehand. Each test starts with a fresh phone and server from beforeEach.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { readSession } from '@/records/access/session'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { formatTime } from '@/records/time/timeText'
import { appears, openScreen, press, shown, textOf } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'

let server: AppServer

beforeEach(() => {
  server = startPhone()
})

test('shows the account and its permissions without asking the server', async () => {
  const router = await openScreen('/profile', 'screener')
  expect(shown('.who')).toEqual(['AK Amina Kato @screener SCREENER'])
  expect(textOf()).toMatch(/Phone — User ID 1 Last Login — .* POE Northgate Land Post/)
  expect(shown('.my-permissions li')).toEqual(
    expect.arrayContaining(['Primary Screening Yes', 'Manage Users No']),
  )
  await press('Find my administrator')
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe('/directory?role=POE_ADMIN'),
  )
  // Checked last, so that it covers the move to the directory as well as the profile.
  expect(server.requests).toEqual([])
})

test('has a word for whatever the account lacks', async () => {
  await openScreen('/profile', { full_name: null, name: '', username: null, role_key: null })
  expect(shown('.who')).toEqual(['U User @unknown Officer'])
})

// A stored time without a zone is read as two hours ahead of UTC, so 09:07 equals 07:07Z; text
// that is no time is shown as it stands.
test.each([
  [
    '2026-03-05 09:07:00',
    new RegExp(`Last Login .*05.* 2026.* ${formatTime('2026-03-05T07:07Z')}`),
  ],
  ['last week', /Last Login last week/],
])('shows the last sign-in %j', async (last_login_at, text) => {
  await openScreen('/profile', { last_login_at })
  expect(textOf()).toMatch(text)
})

// The first four rows count. The third belongs to user 1 because captured_by_user_id wins over
// created_by_user_id, and the one with a null captured_at is a screening that adds no active day.
// Flags may be numbers or strings: '1' is symptomatic, '0' is no referral.
test("counts the user's own screenings, but no voided or deleted one", async () => {
  const screenings = [
    { symptoms_present: 1, referral_created: 1 },
    { symptoms_present: '1', referral_created: '0', captured_at: '2026-03-01 23:00:00' },
    { captured_by_user_id: '1', created_by_user_id: 2, captured_at: '2026-03-02 08:00:00' },
    { captured_at: null },
    { captured_by_user_id: 2, symptoms_present: 1 },
    { record_status: 'VOIDED', captured_at: '2026-03-03 08:00:00' },
    { deleted_at: '2026-03-04 09:00:00', symptoms_present: 1 },
  ]
  for (const [key, fields] of screenings.entries()) {
    await keepRecord('primary_screenings', `s${key}`, fields)
  }
  await openScreen('/profile')
  await appears('My Activity 4 Screenings 2 Symptomatic 1 Referrals 2 Active Days')
})

test('counts nothing while the store cannot be read', async () => {
  // The failed read makes loadMyActivity return null, which must show as dashes and not as zeros.
  vi.spyOn(IDBObjectStore.prototype, 'getAll').mockImplementation(() => {
    throw new DOMException('Broken', 'UnknownError')
  })
  await openScreen('/profile')
  await appears('My Activity — Screenings — Symptomatic — Referrals — Active Days')
})

test('keeps the session when the sign-out is not confirmed', async () => {
  await openScreen('/profile')
  await press('Sign Out')
  await appears('Unsynced records stay on this device')
  await press('Cancel')
  expect(readSession()).not.toBeNull()
})
