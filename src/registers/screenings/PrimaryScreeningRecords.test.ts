/*
 * Drives the primary screening register through its buttons, cards and messages, with records
 * stored on the phone on one side and an `AppServer` on the other. Each test starts from a new
 * phone and server, puts rows on the phone with `keep` or on the server with `screenElsewhere`,
 * and then opens the register. The checks read the screen, the stored records and the requests
 * that the server received. Delays and faults come from `server.fail`, so late, refused and
 * unusable answers can be met in a chosen order.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { commitsTo } from '@/records/database/commits'
import { dbGet, dbGetAll } from '@/records/database/operations'
import { lastServerSyncKey } from '@/records/storageKeys'
import { flushAll } from '@/records/sync'
import { keepRecord, minutesAgo, whileSending } from '@/records/sync/testing'
import { formatDateTime } from '@/records/time/timeText'
import {
  appears,
  closeScreens,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { refer } from '../../../app-server/rows/referrals'
import { reviseRow, rowsOf } from '../../../app-server/state'
import {
  cardOf,
  catchExports,
  eventually,
  expectNothingToSend,
  keepNamed,
  LOGIN_PAGE,
  lists,
  many,
  named,
  names,
  openSettled,
  queriesOf,
  SCREENINGS_PATH,
  screenElsewhere,
  startRegisterPhone,
} from '../testing'

const STORE = 'primary_screenings'
const UNSENT = { sync_status: 'UNSYNCED' }
/**
 * Still unsent, and marked because a refusal is kept with it: the register has to show it as
 * needing attention and must still be able to send it.
 */
const PARKED = { ...UNSENT, needs_attention: true, last_sync_error: 'HTTP 422' }

let server: AppServer
beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue()
  server = startRegisterPhone()
})

const openRegister = (query = '', who?: string) => openSettled(SCREENINGS_PATH + query, who)
const keep = (...rows: Record<string, unknown>[]) => keepNamed(STORE, rows)
const stored = (name: string) => dbGet(STORE, name)
/**
 * The register's list requests in the order they were made: `pages()[2]` is the third, `at(-1)`
 * the latest.
 */
const pages = () => queriesOf(server, '/primary-records')

describe('without a network', () => {
  beforeEach(() => setOnline(false))

  // Well, Ill and Hot make the total of 3. Twice is listed but adds to no figure of the bar,
  // although it has symptoms, because it is voided. Deleted and Other post do not appear. Hot's
  // 101.3°F is 38.5°C and so a fever, and its FAILED state joins Well's UNSYNCED to make 2
  // unsynced.
  test('the post’s screenings are counted, and each figure is a filter', async () => {
    await keep(
      named('Well', UNSENT),
      named('Ill', { symptoms_present: 1, referral_created: 1 }),
      named('Hot', { temperature_value: 101.3, temperature_unit: 'F', sync_status: 'FAILED' }),
      named('Twice', { record_status: 'VOIDED', symptoms_present: 1 }),
      named('Deleted', { deleted_at: minutesAgo(1) }),
      named('Other post', { poe_code: 'Elsewhere' }),
    )
    await openRegister()
    await lists('Well', 'Ill', 'Hot', 'Twice')
    expect(shown('.stats-bar')).toEqual([
      '3 Total 1 Symptomatic 1 Referred 1 Fever ≥38° 2 Unsynced',
    ])
    await appears('Offline · showing the 4 records saved on this phone')

    await press(/Fever ≥38°/)
    await lists('Hot')
    expect(cardOf('Hot')).toContain('101.3°F')
    await press('Remove the filter Fever only', /Unsynced$/)
    await lists('Well')
    await press(/Total$/, 'Voided 1')
    await lists('Twice')
    expect(server.requests).toEqual([])
  })

  // The 20 older rows lie behind 150 newer ones, beyond a first page of 100. A filter that looked
  // through the loaded rows alone would find none of them.
  test('filters and search reach past the newest hundred', async () => {
    const yesterday = many(20, 'Earlier', { captured_at: minutesAgo(24 * 60) })
    await keep(...many(150, 'Today'), ...yesterday)
    await openRegister()
    await press('Filters', 'Yesterday')
    await eventually(() => expect(names()).toHaveLength(20))
    expect(find('Load more')).toBeUndefined()

    await press('All time', 'Male')
    await press('Filters')
    await appears('100+ results')
    await press('Remove the filter Male')
    // The words come in another order and case than in the name, since each is looked for by
    // itself. Today 150 also lies past the loaded hundred.
    await type('Search records', '150 today')
    await lists('Today 150')
    await type('Search records', 'nobody')
    await appears('Nothing on this phone matches')
  })

  // The list grows to 300 rows and then stays at that size: the last 50 push out the newest 50,
  // leaving Row 51 to Row 350. The export label says 350 throughout, so it does not follow what is
  // loaded.
  test('a full list gives up its newest rows for older ones', async () => {
    await keep(...many(350, 'Row'))
    await openRegister()
    expect(find('Export 350 loaded records')).toBeDefined()
    for (const loaded of [200, 300]) {
      await press('Load more')
      await appears(`showing ${loaded} of the 350 records`)
    }
    await press('Load more')
    await eventually(() => expect(names()[0]).toBe('Row 51'))
    expect(find('Export 350 loaded records')).toBeDefined()
    expect(find('Load more')).toBeUndefined()
    await press('Older records shown. Back to the newest')
    await eventually(() => expect(names()[0]).toBe('Row 1'))
  }, 30_000)

  // He and She have symptoms, She and Eve are female. Male is the officer's own choice and returns
  // after a visit to the home screen. The link's symptom filter shows He and She for that one
  // visit and leaves the remembered Male untouched.
  test('what the officer has chosen outlasts a visit elsewhere, what a link has set does not', async () => {
    const [ill, female] = [{ symptoms_present: 1 }, { gender: 'FEMALE' }]
    await keep(named('He', ill), named('She', { ...ill, ...female }), named('Eve', female))
    await openRegister()
    await press('Filters', 'Male')
    await goTo('/home')
    await goTo(SCREENINGS_PATH)
    await lists('He')

    await goTo('/home')
    await goTo(`${SCREENINGS_PATH}?from=dashboard&symptoms=1&period=today`)
    await lists('He', 'She')
    expect(find('Back')).toBeDefined()
    await goTo('/home')
    await goTo(SCREENINGS_PATH)
    await lists('He')

    await goTo('/home')
    // A link with a search starts from cleared filters, so the remembered Male does not hide She
    // and Eve, while `open` brings up the sheet of He.
    await goTo(`${SCREENINGS_PATH}?q=e&open=He`)
    await lists('He', 'She', 'Eve')
    await appears('Record #—')
    // Female is pressed on the linked page, but by the officer, so it replaces Male as the choice
    // that is remembered.
    await press('Close', 'Female')
    await lists('She', 'Eve')
    await openRegister()
    await lists('She', 'Eve')
    await press(/Total$/)
    await goTo('/home')
    await goTo(SCREENINGS_PATH)
    await lists('He', 'She', 'Eve')
  })

  // The link asks for COMPLETED as well, which keeps out the voided Twice although it matches the
  // symptoms and the day.
  test('the figure of another screen opens as many rows as it counts', async () => {
    const ill = { symptoms_present: 1 }
    await keep(named('Ill', ill), named('Twice', { ...ill, record_status: 'VOIDED' }))
    await openRegister('?from=report&period=today&symptoms=1')
    await lists('Ill')
    await appears('1+ result')
  })

  test('a new morning has other screenings of today', async () => {
    await keep(named('Last evening'))
    await openRegister()
    await press('Filters', 'Today')
    await lists('Last evening')
    // The clock moves a day and the timers then run for 30 seconds, so the open register has to
    // notice the new date without being opened again.
    vi.setSystemTime(Date.now() + 24 * 3_600_000)
    vi.advanceTimersByTime(30_000)
    await eventually(() => expect(shown('.stats-bar').join()).toContain('0 Total'))
    expect(names()).toEqual([])
  })

  test('the next user, of another post, sees none of the rows', async () => {
    await keep(named('Ours'))
    await openRegister()
    await lists('Ours')
    await openScreen(SCREENINGS_PATH, { id: 11, poe_code: 'Elsewhere' })
    await appears('No records on this phone')
  })
})

describe('the server’s rows', () => {
  test('are listed and opened, and never sent back', async () => {
    const contact = { phone_number: '+260 977', destination_address_text: '4 Lake Road' }
    refer(server.state, screenElsewhere(server, 'Listed', { symptoms_present: 1, ...contact }))
    await openRegister()
    await lists('Listed')
    expect(await stored('Listed')).toMatchObject({ device_id: 'SERVER', full_copy_version: 0 })
    await press('Listed')
    await appears(/Contact Phone \+260 977 Email — Address 4 Lake Road .*Referral Chain/)
    await eventually(async () => expect(await dbGetAll('notifications')).toHaveLength(1))
    await expectNothingToSend(server)
  })

  // Three of the four server rows are revised, so Equal has the stored version and the others a
  // higher one. The newer copy changes the gender of Unsent and Failed, but Unsent keeps its
  // unsent state and attention mark, and Voided keeps its status and reason.
  test('change a stored record only from a higher version, and undo no work of the phone', async () => {
    await keep(
      named('Equal'),
      named('Unsent', PARKED),
      named('Failed', { sync_status: 'FAILED' }),
      named('Voided', { record_status: 'VOIDED', void_reason: 'Entered twice' }),
    )
    screenElsewhere(server, 'Equal')
    for (const name of ['Unsent', 'Failed', 'Voided']) reviseRow(screenElsewhere(server, name), {})
    await openRegister()
    // The card shows the server's Female while the stored record of the same version stays MALE.
    // Waiting for the card also ensures that the answer was handled before the store is read.
    await eventually(() => expect(cardOf('Equal')).toContain('Female'))

    expect(await dbGetAll(STORE)).toMatchObject([
      { client_uuid: 'Equal', gender: 'MALE' },
      { client_uuid: 'Failed', gender: 'FEMALE', sync_status: 'SYNCED' },
      { client_uuid: 'Unsent', gender: 'FEMALE', sync_status: 'UNSYNCED' },
      { client_uuid: 'Voided', record_status: 'VOIDED', void_reason: 'Entered twice' },
    ])
    expect(cardOf('Unsent')).toMatch(/Needs attention$/)
  })

  test('are asked for by the filters, and a slow answer does not undo a later one', async () => {
    screenElsewhere(server, 'She')
    screenElsewhere(server, 'He', { gender: 'MALE', temperature_value: 39 })
    await openRegister()
    await eventually(() => expect(pages()).toHaveLength(2))
    // One answer is held back for 300 ms and claims 900 rows on 9 pages. The period is pressed
    // first and meets this answer; the temperature filter then asks again and is answered sooner.
    // Were the late answer applied, Load more would appear.
    server.fail('/primary-records?', {
      delayMs: 300,
      status: 200,
      body: { success: true, data: { total: 900, pages: 9 } },
    })
    await press('Filters', '7 days', '≥38.5 (High)')
    await lists('He')
    await new Promise(resolve => setTimeout(resolve, 400))

    expect(find(/^Load more/)).toBeUndefined()
    // Seven days up to 10 March begin at local midnight on the 4th, which is 22:00 UTC on the 3rd,
    // so the list is asked for from 2026-03-03. The period has no end of its own, hence no
    // `date_to`.
    expect(pages().at(-1)).toMatchObject({ date_from: '2026-03-03', temp_min: '38.5' })
    expect(pages().at(-1)).not.toHaveProperty('date_to')
    // The server's rows are filtered again here, but its statistics are shown as they come.
    const days = { date_from: '2026-03-04', date_to: '2026-03-10' }
    // The statistics take calendar days without turning them into UTC, and always get an end, here
    // today.
    expect(queriesOf(server, '/primary-records/stats').at(-1)).toMatchObject(days)
    await press(/^Show analytics 0% symptomatic · 7 days/)
    await appears(/Male 1 .*Female 1 .*Last 7 days .*4 5 6 7 8 9 10 .*Sent: 2/)
  })

  // A hundred newer rows fill the first page, and Hot, nine minutes old, lies behind them. The
  // loaded rows hold no fever, so the filter has to reach the server as `temp_min`. A reading of
  // exactly 38 counts as a fever.
  test('with a fever are asked for where only they are shown', async () => {
    screenElsewhere(server, 'Hot', { temperature_value: 38, captured_at: minutesAgo(9) })
    for (const { traveler_full_name: name } of many(100, 'Well')) screenElsewhere(server, name)
    await openRegister()
    await eventually(() => expect(names()).toHaveLength(100))
    await press(/Fever ≥38°/)
    await lists('Hot')
    expect(pages().at(-1)).toMatchObject({ temp_min: '38' })
  })

  // The voided row is listed and has its own count, but stays out of the total of 1, as it does
  // for an officer with a post.
  test('are counted for a supervisor, who has no post of their own', async () => {
    screenElsewhere(server, 'Ill', { symptoms_present: 1 })
    screenElsewhere(server, 'Twice', { record_status: 'VOIDED' })
    await openRegister('', 'district')
    await lists('Ill', 'Twice')
    expect(shown('.stats-bar')).toEqual([
      '1 Total 1 Symptomatic 0 Referred 0 Fever ≥38° 0 Unsynced',
    ])
    expect(find('Voided 1')).toBeDefined()
  })

  test('come each minute while the register is shown; an idle pull writes nothing', async () => {
    const stamp = () => localStorage.getItem(lastServerSyncKey(1))
    await openRegister()
    await eventually(() => expect(pages()).toHaveLength(2))
    const [first, commits] = [stamp(), commitsTo(STORE)]
    vi.advanceTimersByTime(60_000)
    await eventually(() => expect(pages()[2]).toMatchObject({ updated_after: first }))
    // An idle pull still moves the mark on, so the next one asks from a later time, while the
    // unchanged commit count shows that no record was written.
    await eventually(() => expect(stamp()).not.toBe(first))
    expect(commitsTo(STORE)).toBe(commits)

    screenElsewhere(server, 'New')
    vi.advanceTimersByTime(60_000)
    await lists('New')

    await goTo('/home')
    // The network goes and returns on another screen and a minute passes, yet no pull may start
    // there. The 4 requests are the two of the opening, the idle one and the one that brought New.
    setOnline(false)
    await goTo('/about')
    setOnline(true)
    vi.advanceTimersByTime(60_000)
    await new Promise(resolve => setTimeout(resolve, 600))
    expect(pages()).toHaveLength(4)
  })

  // A lost connection, an error, a 200 that is not the app's answer, and an accepted answer whose
  // parts are of the wrong kind. The last one gets past the `success` check, so the parts
  // themselves must be checked when they are read.
  test.each([
    { drop: true },
    { status: 500 },
    LOGIN_PAGE,
    { status: 200, body: { success: true, data: { items: [7, {}], series: 'x', today: [] } } },
  ])('may fail to come (%o): the phone’s stay, and a refresh recovers', async fault => {
    await keep(named('Ours', { id: 5 }))
    screenElsewhere(server, 'Theirs', { captured_at: minutesAgo(9) })
    server.fail('/primary-records', fault, Number.POSITIVE_INFINITY)
    await openRegister()
    await press('Ours')
    await appears('Capture Timeline')
    await press('Close')
    await lists('Ours')
    server.recover()
    await press('Refresh')
    await lists('Ours', 'Theirs')
  })
})

describe('opening a screening of this phone', () => {
  async function referHere() {
    const fields = { traveler_full_name: 'Mine', gender: 'MALE', captured_at: minutesAgo(1) }
    await keepRecord(STORE, 'Mine', { ...fields, symptoms_present: 1, referral_created: 1 })
    await keepRecord('notifications', 'own', { primary_screening_id: 'Mine', status: 'OPEN' })
    await flushAll()
  }

  async function openMine() {
    await openRegister('?open=Mine')
    await press('Clinical')
    await appears('Void This Record')
    // Gives a late write, caused by opening the record, time to happen before the store is read.
    await new Promise(resolve => setTimeout(resolve, 50))
  }

  test('does not double its referral', async () => {
    await referHere()
    await openMine()
    expect(await dbGetAll('notifications')).toMatchObject([{ client_uuid: 'own' }])
  })

  test.each([
    ['an unsent edit', { ...UNSENT, gender: 'FEMALE' }],
    ['its void', { sync_status: 'SYNCED', record_status: 'VOIDED', void_reason: 'Entered twice' }],
  ])('does not undo %s', async (_, change) => {
    await referHere()
    // The change is made after sending, so the server still holds the older copy and its answer
    // disagrees with the phone. The phone's edit or void has to survive it.
    await keep({ ...(await stored('Mine')), ...change })
    await openMine()
    expect(await stored('Mine')).toMatchObject(change)
  })
})

test('a void changes the phone’s record only when the server says that it is done', async () => {
  const fields = { symptoms_present: 1, captured_at: minutesAgo(90) }
  const screening = screenElsewhere(server, 'Twice', fields)
  refer(server.state, screening)
  await openRegister()
  await press('Twice', 'Clinical', 'Void This Record')
  // Spaces around a reason do not count towards its length: this one has 9 characters without them
  // and 11 with them.
  await type('Void Reason', ' too short ')
  expect(find('Confirm Void')).toHaveProperty('disabled', true)
  await type('Void Reason', ' Entered twice ')

  setOnline(false)
  await press('Confirm Void')
  await told('Device is offline. Connect to void this record.')
  setOnline(true)
  // A status of 200 does not prove the void. Without the app's own confirmation the record stays
  // COMPLETED and the button can be pressed again.
  server.fail(`/primary-records/${screening.id}/void`, LOGIN_PAGE)
  await press('Confirm Void')
  await told('Could not void the record · The server answered 200 · Try again')
  expect(await stored('Twice')).toMatchObject({ record_status: 'COMPLETED' })

  await press('Confirm Void')
  await told('Record voided successfully. Linked referral closed.')
  const voided = { record_status: 'VOIDED', void_reason: 'Entered twice', record_version: 2 }
  // `screening` is the row in the server's state, so it has changed with the void. Both sides end
  // at version 2 with the trimmed reason.
  expect([screening, await stored('Twice')]).toMatchObject([voided, voided])
  expect(cardOf('Twice')).toContain('Voided')
  expect(find('Confirm Void')).toBeUndefined()

  // Who looks at it later, with and without a network, reads when that was.
  const story = `Voided ${formatDateTime(minutesAgo(0))} Entered twice .* Status Closed`
  await press('Overview')
  await appears(new RegExp(story))
  // Each round moves the clock on by an hour, so a text built from the current time would no
  // longer match. The second look after 50 ms catches an answer that replaces what the sheet
  // showed first.
  for (const online of [true, false]) {
    vi.setSystemTime(Date.now() + 3_600_000)
    setOnline(online)
    await press('Close', 'Twice')
    await appears(new RegExp(story))
    await new Promise(resolve => setTimeout(resolve, 50))
    expect(textOf()).toMatch(new RegExp(story))
  }
  server.requests.length = 0
  await expectNothingToSend(server)
})

describe('what was asked for before a void, and comes after it, does not undo it', () => {
  /** Answers to `path` are on their way for a while, but for the void's own. */
  async function voidAfterAsking(path: string, ...buttons: string[]) {
    const { id } = screenElsewhere(server, 'Twice')
    await openRegister()
    await lists('Twice')
    // The empty fault gives the void no delay, so its answer overtakes those that wait 700 ms on
    // the broader path.
    server.fail(`/primary-records/${id}/void`, {})
    server.fail(path, { answerMs: 700 }, Number.POSITIVE_INFINITY)
    await press('Twice', 'Clinical', 'Void This Record', ...buttons)
    await type('Void Reason', 'Entered twice')
    await press('Confirm Void')
    await told('Record voided successfully. Linked referral closed.')
  }

  test('in the list and in the file', async () => {
    const files = catchExports()
    await voidAfterAsking('/primary-records', 'Refresh', 'Export records · last 90 days')
    // The void is confirmed while the export is still under way, so there is no file yet. Its rows
    // were asked for before the void, and the file must say VOIDED all the same.
    expect(files).toEqual([])
    await told('Exported 1 record, last 90 days')
    await eventually(() => expect(find('Refresh')).toHaveProperty('disabled', false))
    expect(files[0]?.lines.join()).toContain('VOIDED')
    expect(cardOf('Twice')).toContain('Voided')
  })

  test('in its sheet', async () => {
    // The closing slash delays the record's own request but not the list. The wait of 800 ms then
    // outlasts the 700 ms of that delay.
    await voidAfterAsking('/primary-records/')
    await new Promise(resolve => setTimeout(resolve, 800))
    expect(shown('ion-modal').join()).toContain('Entered twice')
    expect(find('Void This Record')).toBeUndefined()
  })
})

describe('sending', () => {
  test('all takes every unsent screening of the post, loaded or not', async () => {
    await keep(...many(130, 'Waiting', UNSENT))
    await openRegister()
    await press('Send all now')
    await vi.waitFor(() => expect(find('All sent')).toBeDefined())
    await told('130 sent')
    expect(rowsOf(server.state, STORE)).toHaveLength(130)
  }, 60_000)

  test('all ends with its user: what is left does not go out in their name', async () => {
    await keep(...many(3, 'Waiting', UNSENT))
    await openRegister()
    // The screens close while the first record is on its way. That one is finished, and the other
    // two stay on the phone.
    whileSending(async () => closeScreens())
    await press('Send all now')
    await told('1 sent')
    expect(rowsOf(server.state, STORE)).toHaveLength(1)
  })

  test('a refused one needs attention until it goes through', async () => {
    await keep(named('Fine', UNSENT), named('Refused', PARKED))
    await openRegister()
    await press(/Needs attention$/)
    await appears('1 record needs attention')
    // The fault meets one of the two sends, hence 1 sent and 1 not sent yet. Unlike the stored
    // 422, a 500 is no refusal of the record, so the attention panel goes and the record waits for
    // another try.
    server.fail('/primary-screenings', { status: 500 })
    await press('Send all now')
    await told('1 sent, 1 not sent yet')
    expect(shown('.attention-panel')).toEqual([])

    await press('Will try again')
    await told('Record sent.')
    await press('All sent')
    await told('All records are already synced.')
  })

  // The other post's screening cannot be sent from this register but still waits on the phone, so
  // the button must not turn to All sent.
  test('never says that all is sent while the phone holds what is not', async () => {
    await keep(named('Sent'), named('Other post', { ...UNSENT, poe_code: 'Elsewhere' }))
    await openRegister()
    await press('1 not sent')
    await told('Nothing to send here. Still waiting on this phone: 1')
    expect(find('All sent')).toBeUndefined()
  })

  test('a settled one is left alone, and says so', async () => {
    // The settled version equals the record's version. This outweighs the unsent state and the
    // attention mark, both on the card and in sending.
    const settled = { ...PARKED, referral_created: 1, record_version: 2, settled_version: 2 }
    await keep(named('Settled one', settled))
    await openRegister()
    await press('All sent')
    await told('All records are already synced.')
    expect(cardOf('Settled one')).toMatch(/Settled$/)
    await press('Settled one')
    await appears('Settled. It stays on this phone and is not sent to the server.')
    expect(server.requests.filter(({ method }) => method === 'POST')).toEqual([])
  })

  test('a card does not go on waiting when the engine has sent its record', async () => {
    await keep(named('Waiting', UNSENT))
    await openRegister()
    await eventually(() => expect(pages()).toHaveLength(2))
    // The engine sends the record without the register's button. The next press must find nothing
    // left to send and bring the card up to date.
    await flushAll()
    await press('Send all now')
    await told('All records are already synced.')
    expect(cardOf('Waiting')).toMatch(/Sent$/)
  })
})

describe('an export', () => {
  const EXPORT = 'Export records · last 90 days'

  test('holds the server’s rows of the last 90 days, or else the phone’s', async () => {
    const files = catchExports()
    // In the file, 22:10 UTC on 9 March is 00:10 on the 10th. Ninety days up to 10 March begin on
    // 11 December, and 21:59:59 UTC on the 10th is the last second before that, so Day 91 is left
    // out.
    const midnight = { captured_at: '2026-03-09 22:10:00' }
    const fields = { traveler_full_name: '=1+1', temperature_value: 37, ...midnight }
    screenElsewhere(server, 'key', fields)
    screenElsewhere(server, 'Day 91', { captured_at: '2025-12-10 21:59:59' })
    await openRegister()
    await lists('=1+1', 'Day 91')
    await press(EXPORT)
    await told('Exported 1 record, last 90 days')
    // The apostrophe before `=1+1` makes a spreadsheet take the name as text and not as a formula.
    expect(files).toMatchObject([
      {
        name: 'primary-screenings-2026-03-10.csv',
        lines: [
          "2026-03-10 00:10:00,'=1+1,FEMALE,37 C,no,no,COMPLETED,SYNCED,Joseph Mwale,Northgate Land Post,key",
        ],
      },
    ])

    const cut = { success: true, data: [], truncated: true, exported: 500, total_in_window: 720 }
    server.fail('/primary-records/export', { status: 200, body: cut })
    await press(EXPORT)
    await told('Exported 0 records (first 500 of 720), last 90 days')
    // With an unusable answer the phone's copies are exported instead. They include Day 91, so
    // there are 2 records rather than 1.
    server.fail('/primary-records/export', LOGIN_PAGE)
    await press(EXPORT)
    await told('Exported 2 records from this phone; the server export did not answer')

    await type('Search records', 'Nobody')
    await press('Export filtered records · last 90 days')
    await told('Exported 0 records, last 90 days')
  })

  test('holds everybody whom the filters let pass, and says where the server has cut', async () => {
    const files = catchExports()
    await keep(named('Unsent', { ...UNSENT, temperature_value: 39 }))
    // Hot is the oldest of 5001 server rows and falls outside the limit of 5000. The phone adds
    // its own Unsent, so 5001 records are written although the server has cut one, and the message
    // tells from when on the rows are complete.
    screenElsewhere(server, 'Hot', { temperature_value: 39, captured_at: minutesAgo(9) })
    for (const { traveler_full_name: name } of many(5000, 'Well')) screenElsewhere(server, name)
    await openRegister()
    await press(EXPORT)
    const since = formatDateTime(minutesAgo(1))
    const missing = `Travellers before ${since} are missing`
    await told(`Exported 5001 records (first 5000 of 5001), last 90 days · ${missing}`)

    // With the fever filter the server's matches stay far below the limit, so Hot is no longer cut
    // off.
    await press(/Fever ≥38°/, 'Export filtered records · last 90 days')
    await told('Exported 2 records, last 90 days')
    expect(files[1]?.lines.map(line => line.split(',')[1])).toEqual(['Unsent', 'Hot'])
  }, 20_000)

  test('that the device does not take is told as a failure', async () => {
    catchExports({ shared: false })
    await openRegister()
    await press(EXPORT)
    await told(
      'Could not export · This device would not accept the file for saving or sharing. · Try again',
    )
  })
})
