/*
 * Checks that a status, role or place reaches the server just when it was changed on the phone,
 * and that an edit of something else leaves a colleague's newer values alone. The tests write the
 * colleague's change straight into the server's state, disturb the line or the answers, and wait
 * until server and card agree. Later ones follow deactivations through retries, refusals, a silent
 * line and a closed screen, for one account and for several.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { appears, closeScreens, find, press, setOnline, shown, told, type } from '@/shell/testing'
import { holdTime, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../../../app-server/appServer'
import {
  cardReads,
  editorCloses,
  editUser,
  interceptWrites,
  noAnswer,
  openUsers,
  refusal,
  saveOffline,
  settled,
  WAIT,
} from '../testing'

let server: AppServer
const accountOf = (name: string) => server.state.accounts.find(({ username }) => username === name)
/**
 * Changes the server behind the phone's back: the phone learns of it only by asking again.
 */
const colleagueSets = (fields: object) => Object.assign(accountOf('screener') ?? {}, fields)
const serverHas = (name: string, fields: object) =>
  vi.waitFor(() => expect(accountOf(name)).toMatchObject(fields), WAIT)

beforeEach(() => {
  server = startPhone()
})

/**
 * Faults stay on until the editor has closed, so the save itself cannot get through. After
 * `recover` the next upload can.
 */
async function saveUnanswered(answer: () => Promise<Response> | Response) {
  const recover = interceptWrites(answer)
  await press('Update User')
  await appears(/Saved offline\. Will upload when/)
  await editorCloses()
  recover()
}

/**
 * Each way runs `colleague` after the editor was opened and before the upload that gets through,
 * so the form holds values that are out of date by then.
 */
const WAYS_TO_SAVE: [string, (colleague: () => unknown) => Promise<unknown>][] = [
  [
    'at once',
    async colleague => {
      colleague()
      await press('Update User')
    },
  ],
  [
    'without a network',
    async colleague => {
      await saveOffline('Update User')
      colleague()
      setOnline(true)
    },
  ],
  [
    'while the server answers 503',
    async colleague => {
      await saveUnanswered(refusal(503))
      colleague()
      await press('Sync all pending')
    },
  ],
  [
    'without an answer, and sent from a screen opened later',
    async colleague => {
      await saveUnanswered(noAnswer)
      closeScreens()
      colleague()
      await openUsers()
    },
  ],
]

test.each(WAYS_TO_SAVE)("an edit saved %s leaves a colleague's status alone", async (_, save) => {
  await openUsers()
  await editUser('Amina Kato')
  await settled()
  await type('Phone', '555')
  await save(() => colleagueSets({ is_active: false }))
  // The form still held an active account. As the edit did not set the status, `sendAccount` reads
  // the list first and sends the `false` it finds there.
  await serverHas('screener', { phone: '555', is_active: false })
  await cardReads('screener', /Uploaded INACTIVE/)
})

test.each(WAYS_TO_SAVE)('an edit saved %s gives no role or place back', async (_, save) => {
  // The account starts with another role than the colleague gives it later, so an upload that sent
  // the form's own role would show.
  colleagueSets({ role_key: 'POE_ADMIN' })
  await openUsers()
  await editUser('Amina Kato')
  await settled()
  await type('Phone', '555')
  const places = { district_code: 'Northgate District', poe_code: 'Millstream Land Post' }
  const taken = { role_key: 'SCREENER', assignment: expect.objectContaining(places) }
  await save(() =>
    colleagueSets({
      role_key: 'SCREENER',
      assignment: { ...accountOf('screener')?.assignment, ...places },
    }),
  )
  await serverHas('screener', { phone: '555', ...taken })
  await cardReads('screener', /Millstream Land Post Screener Uploaded$/)
})

test.each(WAYS_TO_SAVE)('what is changed in the editor and saved %s arrives', async (_, save) => {
  // Starting inactive makes the click on Active a real change. No colleague acts here: the values
  // set in the editor must win over those on the server.
  colleagueSets({ is_active: false })
  await openUsers()
  await editUser('Amina Kato')
  await settled()
  find('Active', document.querySelector('[aria-label="Account Status"]') ?? undefined)?.click()
  await press(/^District Supervisor/)
  await save(() => {})
  await serverHas('screener', { is_active: true, role_key: 'DISTRICT_SUPERVISOR' })
  await cardReads('screener', /District Supervisor Uploaded$/)
})

// In each case `askAccount` finds no account, so no update may go. A refused or empty list is no
// verdict on the edit: `Math.max(403, 500)` and `Math.max(200, 500)` both give 500, and the edit
// waits instead of counting as refused.
test.each([
  { status: 500 },
  { status: 403 },
  { drop: true },
  { status: 200, body: '<html>' },
  { status: 200, body: { success: true, data: { items: [] } } },
])('an edit waits while the server does not tell the status: %j', async fault => {
  await openUsers()
  await editUser('Amina Kato')
  await settled()
  await type('Phone', '555')
  colleagueSets({ is_active: false })
  // Only the list request fails, and for good. The update itself could get through, so the `null`
  // phone below shows that none was sent.
  server.fail('/users?', fault, Number.POSITIVE_INFINITY)
  await press('Update User')
  await appears(/Saved offline\. Will upload when/)
  await cardReads('screener', /Pending/)
  expect(accountOf('screener')).toMatchObject({ phone: null })

  await editorCloses()
  server.recover()
  await press('Sync all pending')
  await serverHas('screener', { phone: '555', is_active: false })
})

test.each([noAnswer, refusal(503)])(
  'a deactivation that the server did not take goes again by itself (%#)',
  async answer => {
    await openUsers()
    // The first write lifts the fault before it gets its bad answer, so just that one fails.
    // `recover` is set by then, as the callback runs only once a write comes.
    const recover = interceptWrites(() => {
      recover()
      return answer()
    })
    await press('Actions for Amina Kato', /^Deactivate Account/)
    await serverHas('screener', { is_active: false })
    await cardReads('screener', /Uploaded INACTIVE/)
  },
)

test('a deactivation arrives although the edit beside it is refused', async () => {
  await openUsers()
  await editUser('Amina Kato')
  // Another account has this user name, so the edit is refused with 409 and stays on the row. A
  // retry that sent the whole account would meet the 409 again; the status has to go by its own
  // call.
  await type('Username *', 'primary')
  await press('Update User')
  await appears('HTTP 409')
  await press('Close')
  await editorCloses()
  server.fail('/users/1/status', { status: 503 })
  await press('Actions for Amina Kato', /^Deactivate Account/)
  await serverHas('screener', { is_active: false })
})

async function deactivateTogether(...names: string[]) {
  await press('Select', ...names.map(name => new RegExp(`^${name}`)), 'Deactivate')
  // The list has a Deactivate button too, so the click waits for the alert and searches only
  // inside it.
  await vi.waitFor(() => expect(shown('ion-alert')).toHaveLength(1), WAIT)
  find('Deactivate', document.querySelector('ion-alert') ?? undefined)?.click()
}

test('a change of several names in the end whom the server has not changed', async () => {
  await openUsers('district')
  // Account 1 never gets an answer, while account 2 loses one try and succeeds later. Martha
  // Chanda's status is refused by rank, so the notice names her and Amina Kato but not Joseph
  // Mwale.
  server.fail('/users/1/status', { drop: true }, Number.POSITIVE_INFINITY)
  server.fail('/users/2/status', { drop: true })
  await deactivateTogether('Amina Kato', 'Joseph Mwale', 'Martha Chanda', 'Ruth Banda')
  await told('Not changed on the server: Amina Kato, Martha Chanda')
  expect(
    ['screener', 'primary', 'national', 'secondary'].map(name => accountOf(name)?.is_active),
  ).toEqual([true, false, true, false])
})

test('a change of several keeps the administrator for 8 s a try on a silent line', async () => {
  await openUsers()
  holdTime()
  layLine(server, 'silent')
  await deactivateTogether('Amina Kato', 'Joseph Mwale')
  await pass(2000)
  // Select comes back once `bulkSetActive` has left select mode, so this measures how long the
  // administrator is kept.
  expect(await pass(120_000, () => find('Select') !== undefined)).toBeLessThan(33_000)
  await told('Not changed on the server: Amina Kato, Joseph Mwale')
  await pass(60_000) // What is still asked and shown ends before the next test.
})

test('a change of several outlasts the screen', async () => {
  await openUsers()
  // These answers never come, so the bulk change is still under way when the screen closes.
  const recover = interceptWrites(() => new Promise<Response>(() => {}))
  await deactivateTogether('Amina Kato', 'Joseph Mwale')
  // The phone stores the turned status before it tells the server. Once the card shows it, the
  // screen opened next can send it from the row.
  await cardReads('primary', /Pending INACTIVE/)
  closeScreens()
  recover()
  await openUsers()
  await serverHas('screener', { is_active: false })
  await serverHas('primary', { is_active: false })
})
