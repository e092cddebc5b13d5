/*
 * Checks whose rights the server judges a change by when administrators take turns on one phone,
 * and what the row shows after a refusal. The tests save under one administrator, often without a
 * network or an answer, then open the list as another. They compare the `user_id` of the bodies
 * sent, the stored row and the server's own state.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { closeScreens, press, setOnline, told, type } from '@/shell/testing'
import type { AppServer } from '../../../../app-server/appServer'
import {
  cardReads,
  editUser,
  interceptWrites,
  noAnswer,
  openUsers,
  rowBecomes,
  saveOffline,
  sentBodies,
  settled,
  storedRows,
  WAIT,
} from '../testing'

const POST_ADMIN = 5
const NATIONAL_ADMIN = 8

let server: AppServer
const onServer = (name: string) => server.state.accounts.find(({ username }) => username === name)

beforeEach(() => {
  server = startPhone()
})

test("a change that waits goes with its author's rights, whoever sends or repairs it", async () => {
  await openUsers('post')
  await editUser('Grace Phiri')
  await press(/^National Admin/)
  await saveOffline('Update User')
  setOnline(true)

  await openUsers('national')
  await told(
    'Upload rejected: This role ranks above your own. The record is kept — open it to fix and retry.',
  )
  await press('Repair All')
  await vi.waitFor(() => expect(sentBodies(server)).toHaveLength(2), WAIT)
  await cardReads('post', /Queued ERROR/)
  // The repair was pressed under the national administrator and still carries 5, because
  // `authorOf` prefers the `author_id` on the row to the user who sends.
  expect(sentBodies(server).map(({ user_id }) => user_id)).toEqual([POST_ADMIN, POST_ADMIN])
  expect(onServer('post')?.role_key).toBe('POE_ADMIN')

  // Saved anew by the national administrator, the same role goes out with 8 and is taken.
  await editUser('Grace Phiri')
  await press('Update User')
  await told('User updated and uploaded.')
  expect(sentBodies(server).at(-1)).toMatchObject({ user_id: NATIONAL_ADMIN })
})

test('a status that was saved without an answer goes with the rights of who changed it', async () => {
  await openUsers('district')
  const recover = interceptWrites(noAnswer)
  await press('Actions for Martha Chanda', /^Deactivate Account/)
  await told('Status saved offline.')
  // The failed try must be counted and over before writes get through again, or the first screen
  // could still deliver the status itself.
  await rowBecomes('national', { sync_attempt_count: 1 })
  await settled()
  closeScreens()
  recover()
  await openUsers('national')
  await told('This role ranks above your own.')
  await cardReads('national', /National Admin Uploaded$/)
  expect(onServer('national')?.is_active).toBe(true)
})

test('a status that the administrator may not change is as it was before', async () => {
  await openUsers('district')
  const [before] = await storedRows('national')
  await press('Actions for Martha Chanda', /^Deactivate Account/)
  await told('This role ranks above your own.')
  await cardReads('national', /National Admin Uploaded$/)
  // On a 403 `tellStatus` writes back the state from before the turn, `updated_at` included, so
  // the row does not pass for changed.
  expect(await storedRows('national')).toMatchObject([
    { is_active: true, sync_status: 'SYNCED', updated_at: before?.updated_at },
  ])
})

test("a status joins another user's waiting change only once the server has taken it", async () => {
  await openUsers('post')
  await editUser('Amina Kato')
  await type('Phone', '555')
  await saveOffline('Update User')

  await openUsers('national')
  const recover = interceptWrites(noAnswer)
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await told('Status not changed.')
  // The pattern ends at Pending, so a card that also read INACTIVE would fail here.
  await cardReads('screener', /Pending$/)

  recover()
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await told('User deactivated.')
  await cardReads('screener', /Pending INACTIVE/)
  setOnline(true)
  await told('User uploaded successfully.')
  // The status went by its own call with 8, the phone number later with its author's 5. One body
  // for both would have lent one user's rights to the other's change.
  expect(sentBodies(server).map(({ user_id }) => user_id)).toEqual([NATIONAL_ADMIN, POST_ADMIN])
  expect(onServer('screener')).toMatchObject({ phone: '555', is_active: false })
})
