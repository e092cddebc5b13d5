/*
 * Drives the users screen against a stand-by server and checks that accounts changed on the phone
 * reach it once, whole and without undoing other people's work. Most tests follow one path: open
 * the screen, change something, disturb the line or the answers, then compare the server's state
 * with the stored rows and the cards. `server` is shared by the helpers and replaced before each
 * test, so nothing carries over in it. Faults have to be set before the step that sends, and
 * lifted before the step that should succeed. The last two tests call the ordering and clock
 * functions directly, without a screen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dbGet, dbPut } from '@/records/database/operations'
import { fillPhone, startPhone } from '@/records/sync/testing'
import { appears, closeScreens, press, setOnline, textOf, told, type } from '@/shell/testing'
import { holdTime, type Line, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../../../app-server/appServer'
import {
  cardReads,
  editorCloses,
  editUser,
  enterNewUser,
  holdWrites,
  interceptWrites,
  noAnswer,
  openUsers,
  PASSWORD,
  pullDown,
  refusal,
  rowBecomes,
  saveOffline,
  sentBodies,
  settled,
  storedRows,
  WAIT,
} from '../testing'
import { deviceTimes, orderAccounts, readAccount } from './account'
import { USERS } from './storedAccounts'

const MINUTE = 60_000

let server: AppServer
/**
 * Looks the account up anew at each call and gives the server's own object, so a test can assign
 * to it to play another administrator. Where there is none it gives undefined: the `?? {}` at such
 * assignments then changes nothing, and the expectation that follows fails.
 */
const onServer = (name: string) => server.state.accounts.find(({ username }) => username === name)

beforeEach(() => {
  server = startPhone()
})
// The retry test replaces the timers. Left in place, they would stop the timeouts of the tests
// after it.
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Leaves the editor open and unsaved, so that the caller decides how the change is saved.
 */
async function changePhone(phone: string) {
  await editUser('Amina Kato')
  await type('Phone', phone)
}

async function changePhoneOffline() {
  await changePhone('555')
  await saveOffline('Update User')
}

test('a password ends with the screen: the account then waits until it is typed again', async () => {
  await openUsers()
  await enterNewUser()
  await saveOffline('Create User')
  // Closing the screen clears `pendingPasswords`, while the row stays in the store. The next
  // upload therefore finds an account without `id` or password.
  closeScreens()
  setOnline(true)
  await openUsers()
  await appears(/1 Damaged Record Detected .* Password not in session memory/)
  // `startAttempt` marks such a row FAILED and `upload` returns before `send`, so not even a
  // futile request may show here.
  expect(sentBodies(server)).toEqual([])

  await editUser('Mercy Daka')
  await type('[type=password]', PASSWORD)
  await press('Update User')
  await appears('Account created')
  expect(onServer('m.daka')).toBeDefined()
})

test("a create whose answer was lost takes the server's account in its place", async () => {
  await openUsers()
  await enterNewUser()
  server.fail('/users', { loseAnswer: true })
  await press('Create User', "I've stored it")
  await editorCloses()
  // With the list down as well, the phone cannot find out that the server already has the account.
  // The row must go on waiting, with one attempt counted, and not be marked as refused over its
  // own user name.
  server.fail('/users?', { status: 500 }, Number.POSITIVE_INFINITY)
  await press('Sync all pending')
  await settled()
  await rowBecomes('m.daka', { sync_status: 'UNSYNCED', sync_attempt_count: 1 })
  server.recover()
  await press('Sync all pending')
  await told('User already on server — record reconciled.')
  // The server starts with 8 accounts, so the new one has id 9 and the key `srv-9`. A single row
  // shows that the one made here has gone.
  expect(await storedRows('m.daka')).toMatchObject([
    { client_uuid: 'srv-9', sync_status: 'SYNCED' },
  ])
})

/** Opens the row made here, and only then lets the server's list show its twin. */
async function renameMercy() {
  await editUser('Mercy Daka')
  server.recover()
  await type('Full Name *', 'Mercy Phiri')
  await type('[type=password]', PASSWORD)
}

// Each `change` has to call `server.recover()` itself, directly or through `renameMercy`: the list
// fails without end until then, and the lost create could not be matched to its account.
test.each([
  [
    'with its status changed since',
    async () => {
      await press('Actions for Mercy Daka', /^Deactivate Account/)
      await told('Status updated offline. Will sync when server available.')
      server.recover()
      await press('Sync all pending')
    },
    { is_active: false },
  ],
  [
    'with its status changed before the screen was left',
    async () => {
      await press('Actions for Mercy Daka', /^Deactivate Account/)
      await told('Status updated offline. Will sync when server available.')
      closeScreens()
      server.recover()
      await openUsers()
    },
    { is_active: false },
  ],
  [
    'edited since',
    async () => {
      await renameMercy()
      await press('Update User')
    },
    { full_name: 'Mercy Phiri' },
  ],
  [
    'edited since without a network',
    async () => {
      await renameMercy()
      await saveOffline('Update User')
      setOnline(true)
    },
    { full_name: 'Mercy Phiri' },
  ],
])('a create whose answer was lost, %s, goes on as an update', async (_, change, fields) => {
  await openUsers()
  await enterNewUser()
  server.fail('/users?', { status: 500 }, Number.POSITIVE_INFINITY)
  server.fail('/users', { loseAnswer: true })
  await press('Create User', "I've stored it")
  await editorCloses()
  await change()
  await vi.waitFor(() => expect(onServer('m.daka')).toMatchObject(fields), WAIT)
  await cardReads('m.daka', /#9 .* Uploaded/)
  // 8 accounts at the start and one create make 9. A tenth would mean that the change went out as
  // a second create.
  expect(server.state.accounts).toHaveLength(9)
})

// `screener` already belongs to Amina Kato. The name clash alone must not lead to a merge: her row
// and the refused one both stay, which makes two, and the refused one carries the advice added to
// the server's reason.
test("somebody else's account of that user name is not taken for the new one", async () => {
  await openUsers()
  await enterNewUser('screener')
  await saveOffline('Create User')
  setOnline(true)
  await told('Upload rejected: This username is already in use.')
  await appears(/Mercy Daka This username is already in use\. Choose a different username/)
  expect(await storedRows('screener')).toHaveLength(2)
})

test.each([
  ['no answer', noAnswer],
  ['a 429', refusal(429)],
  ['a 500', refusal(500)],
])(
  'after %s an upload is tried every 10 s; the third makes it damaged until repaired',
  async (_, answer) => {
    await openUsers()
    await changePhoneOffline()
    // Faked before the phone goes online, so that the retry timer starts on this clock.
    // `shouldAdvanceTime` lets the clock also run along with real time, without which the waiting
    // helpers could hang.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    const recover = interceptWrites(answer)
    setOnline(true)
    for (const sync_attempt_count of [1, 2, 3]) {
      // The count goes up before the request is sent, so `settled` is needed before looking at the
      // screen.
      await rowBecomes('screener', { sync_status: 'UNSYNCED', sync_attempt_count })
      await settled()
      expect(textOf().includes('1 Damaged Record Detected')).toBe(sync_attempt_count === 3)
      // No step after the third attempt: what succeeds below must come from the repair, which sets
      // the count back to 0 and uploads at once.
      if (sync_attempt_count < 3) vi.advanceTimersByTime(10_000)
    }

    recover()
    await press('Repair All')
    await told('1 record repaired.')
    await rowBecomes('screener', { sync_status: 'SYNCED' })
    expect(onServer('screener')?.phone).toBe('555')
  },
)

test.each<[string, string, Line, () => Promise<unknown>]>([
  ['an edit', 'screener', 'slow', () => changePhone('555')],
  ['an edit', 'screener', 'lossy', () => changePhone('555')],
  ['a new account', 'm.daka', 'slow', enterNewUser],
  ['a new account', 'm.daka', 'lossy', enterNewUser],
])('%s (%s) gets out on a %s line, once', async (_, username, line, enter) => {
  await openUsers()
  holdTime()
  await enter()
  layLine(server, line)
  await press(/^(Update|Create) User/)
  expect(await pass(MINUTE, () => textOf().includes('Saved offline.'))).toBeLessThan(9000)
  // The form has given up waiting by now, but the account has not. These two minutes leave room
  // for the uploads in the background.
  await pass(2 * MINUTE)
  expect(await storedRows(username)).toMatchObject([{ sync_status: 'SYNCED' }])
  expect(onServer(username)?.phone).toBe(username === 'screener' ? '555' : null)
  // An edit leaves the 8 accounts as they are and a create makes 9, even if an answer was lost and
  // the create was sent again.
  expect(server.state.accounts).toHaveLength(username === 'screener' ? 8 : 9)
})

test('on a silent line an upload under way holds up the administrator for 8 s at most', async () => {
  await openUsers()
  await changePhoneOffline()
  holdTime()
  layLine(server, 'silent')
  setOnline(true)
  // Gives the upload time to take hold of the account. The status change then has to wait in
  // `holding`, until its timer aborts the upload's question.
  await pass(1000)
  await press('Actions for Amina Kato', /^Deactivate Account/)
  expect(await pass(MINUTE, () => /@screener .*? INACTIVE/.test(textOf()))).toBeLessThan(9000)
})

test('a change that waits leaves a phone that has filled up since', async () => {
  await openUsers()
  await changePhoneOffline()
  // Filled only after the edit is stored. The upload still writes to the row before sending, to
  // count the attempt, and again after the answer. Both go through `markAccount`, and neither may
  // fail for lack of space.
  fillPhone()
  setOnline(true)
  await vi.waitFor(() => expect(onServer('screener')?.phone).toBe('555'), WAIT)
  await cardReads('screener', /Uploaded/)
})

test('a refused upload is not tried again by itself, and no load replaces it', async () => {
  await openUsers()
  await changePhoneOffline()
  const recover = interceptWrites(refusal(400, { errors: { phone: 'Too short.' } }))
  setOnline(true)
  // The reason `Too short.` loses its full stop before it is put into the sentence, which brings
  // its own.
  await told('Upload rejected: Too short. The record is kept — open it to fix and retry.')
  // Lifted before the screen opens again, so that a repeated upload would reach the server and
  // show up in `sentBodies`.
  recover()
  await openUsers()
  await rowBecomes('screener', {
    phone: '555',
    sync_status: 'FAILED',
    last_sync_error: 'Too short.',
  })
  expect(sentBodies(server)).toEqual([])
})

test('a refused edit of an account made here is not hidden by its twin from the server', async () => {
  await openUsers()
  await enterNewUser()
  await press('Create User', "I've stored it")
  await editorCloses()
  await settled()
  await editUser('Mercy Daka')
  interceptWrites(refusal(422, { message: 'No.' }))
  await press('Update User')
  await appears('HTTP 422')
  // Storing the twin again raises its `record_version` by one. Several loads let it overtake the
  // row made here, whose refused edit must be shown all the same.
  for (let load = 0; load < 5; load++) await pullDown()
  await cardReads('m.daka', /Queued ERROR/)
})

test('deactivating reaches the server, and does not pass off a waiting edit as sent', async () => {
  await openUsers()
  await press('Actions for Ruth Banda', /^Deactivate Account/)
  await told('User deactivated.')
  await cardReads('secondary', /Uploaded INACTIVE/)
  // Compares the whole list: one request, with the status and none of the account's other fields.
  expect(sentBodies(server)).toEqual([{ is_active: 0, client_uuid: null, user_id: 8 }])

  await changePhoneOffline()
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await vi.waitFor(() => expect(onServer('screener')?.is_active).toBe(false), WAIT)
  // INACTIVE and Pending together: the server has the status, while the phone number still waits.
  await cardReads('screener', /Pending INACTIVE/)
  setOnline(true)
  await told('User uploaded successfully.')
  expect(onServer('screener')).toMatchObject({ phone: '555', is_active: false })
})

// `times` says how many requests meet the fault. One 404 is overcome by the second try; two take
// the change back, so the card ends at `Uploaded`; after two 503s the change stays and waits.
test.each([
  ['404 once', { status: 404 }, 1, /Uploaded INACTIVE/, false],
  ['404', { status: 404, body: { message: 'Not now.' } }, 2, /Screener Uploaded$/, true],
  ['503', { status: 503 }, 2, /Pending INACTIVE/, true],
])('a status answered with %s goes again alone', async (_, fault, times, card, is_active) => {
  await openUsers()
  server.fail('/users/1/status', fault, times)
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await vi.waitFor(() => expect(sentBodies(server)).toHaveLength(2), WAIT)
  await settled()
  await cardReads('screener', card)
  expect(onServer('screener')).toMatchObject({ is_active })
})

test('a status saved offline takes nothing back that a colleague has changed since', async () => {
  await openUsers()
  setOnline(false)
  const recover = interceptWrites(noAnswer)
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await told('Status saved offline.')
  // The phone still holds the old role and number. Sending the whole account would put them back,
  // so `send` stops after the status when `before_status` is set.
  Object.assign(onServer('screener') ?? {}, { role_key: 'POE_PRIMARY', phone: '555' })
  recover()
  setOnline(true)
  await told('User uploaded successfully.')
  expect(onServer('screener')).toMatchObject({
    is_active: false,
    role_key: 'POE_PRIMARY',
    phone: '555',
  })
  await cardReads('screener', /POE_PRIMARY Uploaded INACTIVE/)
})

// The status change raises `record_version` above that of the account sent. `markAccepted` then
// takes over only the id, here 9, and does not mark the row as uploaded.
test('a change made while the create is on its way learns the id and still waits', async () => {
  await openUsers()
  await enterNewUser()
  const release = holdWrites()
  await press('Create User', 'Close', 'Actions for Mercy Daka', /^Deactivate Account/)
  await told('Status updated offline. Will sync when server available.')
  release()
  await cardReads('m.daka', /#9 .* Pending INACTIVE/)
})

test("an edit does not undo what another administrator did since the account's last upload", async () => {
  await openUsers()
  await enterNewUser()
  await press('Create User', "I've stored it")
  await editorCloses()
  const [madeHere] = await storedRows('m.daka')
  // Puts the phone's own copy far ahead of its twin by version. The twin alone knows of the
  // deactivation, so an edit based on the higher version would send the account as active again.
  if (madeHere) await dbPut(USERS, { ...madeHere, record_version: 20 })
  Object.assign(onServer('m.daka') ?? {}, { is_active: false })
  await pullDown()
  await editUser('Mercy Daka')
  await type('Phone', '555')
  await press('Update User')
  await told('User updated and uploaded.')
  expect(onServer('m.daka')).toMatchObject({ phone: '555', is_active: false })
})

// The key `dashboard_cache:8` falls between the two ranges that `readAccounts` asks for. The row
// `dead` names server account 1 and must not count as a ninth. The copy must also survive
// unchanged, though its status looks like that of a waiting account.
test("the dashboards' copies in the same store are no accounts", async () => {
  const copy = { client_uuid: 'dashboard_cache:8', sync_status: 'UNSYNCED' }
  await dbPut(USERS, copy)
  await dbPut(USERS, { client_uuid: 'dead', server_user_id: '1', sync_status: 'SYNCED' })
  await openUsers()
  await appears('All 8 users uploaded')
  expect(await dbGet(USERS, copy.client_uuid)).toMatchObject(copy)
})

test("an account is listed once: the server's first, the newest first", () => {
  const syncedAt = (time: string) => ({ sync_status: 'SYNCED', synced_at: `2026-03-01 ${time}` })
  const rows = [
    { client_uuid: 'a', created_at: '2026-05-01' },
    { client_uuid: 'b', id: 1, record_version: 2 },
    { client_uuid: 'c', server_id: 2, record_version: 3, created_at: '2026-02-01' },
    { client_uuid: 'd' },
    { client_uuid: 'srv-1', id: 1, record_version: 2, created_at: '2026-01-01' },
    { client_uuid: 'srv-2', id: 2, record_version: 1 },
    { client_uuid: 'e', id: 3, record_version: 1, ...syncedAt('08:00:01') },
    { client_uuid: 'srv-3', id: 3, record_version: 9, ...syncedAt('08:00:00') },
    { client_uuid: 'srv-4', id: 4, record_version: 1, ...syncedAt('08:00:00') },
    { client_uuid: 'x', id: 4, record_version: 9, ...syncedAt('08:00:00') },
  ]
  const keys = orderAccounts(rows.map(readAccount)).map(account => account.client_uuid)
  // For id 1 the versions are equal and the `srv-` row wins; for id 2 version 3 beats 1. For id 3
  // the later `synced_at` outweighs version 9, and for id 4 equal times favour the `srv-` row
  // despite its lower version. Accounts without an id follow, so `a` comes late although it is the
  // newest.
  expect(keys).toEqual(['c', 'srv-1', 'e', 'srv-4', 'a', 'd'])
})

// The server's clock is two hours ahead of the phone's here, so its 10:00 reads 08:00. A waiting
// change stamps `updated_at` on the phone, and a row made here has both times from the phone; the
// last login is the server's in all three cases.
test.each([
  ['srv-1', 'SYNCED', '08', '08'],
  ['srv-1', 'UNSYNCED', '08', '10'],
  ['made-here', 'SYNCED', '10', '10'],
])(
  'the times of %s, %s, are read on the clock that wrote them',
  (client_uuid, sync_status, created, updated) => {
    const at = (hour: string) => `2026-03-01 ${hour}:00:00`
    const times = { created_at: at('10'), updated_at: at('10'), last_login_at: at('10') }
    expect(deviceTimes(readAccount({ client_uuid, sync_status, ...times }))).toEqual({
      created: at(created),
      updated: at(updated),
      lastLogin: at('08'),
    })
  },
)
