/*
 * Checks what a new record carries from the user, the clock and the device, and that record and
 * device ids hold up where the browser offers less: no `randomUUID`, or storage that refuses to
 * write. The tests swap globals and the clock, which are put back after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { detectPlatform, getDeviceId } from './device'
import type { PrimaryScreeningRecord } from './kinds/primaryScreening'
import { newClientUuid, newRecordEnvelope } from './recordEnvelope'

beforeEach(() => localStorage.clear())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a new record tells who made it, where and on which device', () => {
  vi.useFakeTimers({ now: Date.parse('2024-03-01T08:09:10.999Z') })
  // The id 0 and the empty `poe_code` must survive as they are, since only null and undefined
  // become null; the district is left out to show that.
  const user = { id: 0, role_key: 'SCREENER', country_code: 'QV', poe_code: '' }
  const record = newRecordEnvelope(user, { record_version: 4, direction: 'ENTRY' })
  // The 999 ms are cut off, not rounded up to second 11.
  expect(record).toMatchObject({
    created_by_user_id: 0,
    created_by_role: 'SCREENER',
    country_code: 'QV',
    district_code: null,
    poe_code: '',
    device_id: localStorage.getItem('qw_poe_device_id'),
    platform: 'WEB',
    sync_status: 'UNSYNCED',
    record_version: 4,
    direction: 'ENTRY',
    created_at: '2024-03-01 08:09:10',
    updated_at: '2024-03-01 08:09:10',
  })
  expect(newRecordEnvelope(null)).toMatchObject({ created_by_user_id: null, record_version: 1 })
  // @ts-expect-error: a screening's own fields have to be given.
  const incomplete: PrimaryScreeningRecord = { ...newRecordEnvelope(null) }
  expect(incomplete).not.toHaveProperty('gender')
})

test('every record has an identity of its own, also on an insecure page', () => {
  // Version 4 shows in the third group, and the fourth starts with 8, 9, a or b. The fallback
  // picks that digit by the low two bits of byte 8: 0xf6 & 3 is 2, which gives `a`.
  const uuid = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/
  // Without `randomUUID` the fallback has to build the id from random bytes. `getRandomValues`
  // stays bound to the real `crypto`, as it throws when called on another object.
  const insecure = { getRandomValues: crypto.getRandomValues.bind(crypto) }
  const made = [newClientUuid(), newClientUuid()]
  vi.stubGlobal('crypto', insecure)
  made.push(newClientUuid(), newClientUuid())
  for (const id of made) expect(id).toMatch(uuid)
  expect(new Set(made).size).toBe(4)
})

test('the device keeps its id, for the run even when it cannot be stored', () => {
  const refusal = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const id = getDeviceId()
  expect(id).toMatch(/^HALVERN-[\dA-Z]+-[\dA-Z]{1,6}$/)
  expect(getDeviceId()).toBe(id)
  refusal.mockRestore()
  // Once storage works again, the id from memory is still the one in use, and this call also
  // stores it.
  expect(getDeviceId()).toBe(id)
  expect(localStorage.getItem('qw_poe_device_id')).toBe(id)
})

// The Android text also contains `Linux` and the iPhone one `Mac OS X`, so those words alone must
// not decide.
test.each([
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8)', 'ANDROID'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 'IOS'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'WEB'],
])('%s is %s', (userAgent, platform) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent)
  expect(detectPlatform()).toBe(platform)
})
