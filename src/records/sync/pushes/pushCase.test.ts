/*
 * Follows a case from the phone to the server: opening, sending, joining a colleague's findings,
 * conflicts, parking and the referral that goes with it. The tests put a row on the test server
 * and a record on the phone, then send and compare both sides. Some set faults for coming
 * requests, others wrap the server's fetch to change the row at a chosen moment. The helpers share
 * one server, which is started afresh with the screening on it before each test.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { caseOf } from '../../../../app-server/rows/cases'
import { insertRow, type Row, rowsOf } from '../../../../app-server/state'
import { readSession } from '../../access/session'
import { dbDelete } from '../../database/operations'
import { STORES } from '../../database/stores'
import { codeOf } from '../../whoseAnswer'
import { CLIENT_ERROR_FLOOR_MS } from '../attempt/waits'
import { flushAll } from '../flush/flush'
import { syncRecordNow } from '../sendNow/sendNow'
import { onSyncEvent } from '../syncEvents'
import {
  keepRecord,
  sentRequests,
  startPhone,
  storedRecord,
  syncRequests,
  whileSending,
} from '../testing'

const { NOTIFICATIONS, SECONDARY_SCREENINGS, SECONDARY_SYMPTOMS } = STORES

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
  insertRow(server.state, 'primary_screenings', { client_uuid: 'screening' })
})

const keepCase = (fields: object = {}) => keepRecord(SECONDARY_SCREENINGS, 'case', fields)
const storedCase = () => storedRecord(SECONDARY_SCREENINGS, 'case')
const sendCase = () => syncRecordNow(SECONDARY_SCREENINGS, 'case')
/**
 * Looks are left out here, so a test can ask that nothing was sent although the server was asked.
 */
const sentBodies = () => sentRequests(server).map(({ body }) => body)
const heldCase = () => rowsOf(server.state, SECONDARY_SCREENINGS)[0]

/** A case that is open on the server, at this status and version there. */
async function keepOpenedCase(held: object, fields: object = {}): Promise<Row> {
  // The server's row is made first because the phone's record needs its id. The returned row is
  // the live one: tests change it to act as a colleague and read it again after the send.
  const row = insertRow(server.state, SECONDARY_SCREENINGS, { client_uuid: 'case', ...held })
  await keepCase({ id: row.id, server_id: row.id, record_version: 3, ...fields })
  return row
}

describe('a new case', () => {
  it('is opened, then sent whole with its rows', async () => {
    await keepCase({ officer_notes: 'Calm' })
    const row = { symptom_code: 'fever', is_present: 1, secondary_screening_id: 'case' }
    await keepRecord(SECONDARY_SYMPTOMS, 'row', row)
    await flushAll()
    expect(heldCase()).toMatchObject({
      officer_notes: 'Calm',
      symptoms: [{ symptom_code: 'fever', is_present: 1 }],
    })
    expect(await storedCase()).toMatchObject({ sync_status: 'SYNCED', id: heldCase()?.id })
  })

  // In the second row both user fields are emptied, and 0 counts as no user.
  it.each([
    ['notification_id', { notification_id: null }],
    ['opened_by_user_id', { opened_by_user_id: 0, created_by_user_id: null }],
  ])('stays due while its %s is missing', async (field, fields) => {
    await keepCase(fields)
    await flushAll()
    expect(await storedCase()).toMatchObject({
      last_sync_error: `phase1 missing ${field}`,
      needs_attention: false,
    })
    // This list includes looks, so the server must not even be asked about an incomplete case.
    expect(syncRequests(server)).toEqual([])
  })
})

// Each fault leaves open what the server holds. The last has status 200, but the page of a
// network's sign-in is no answer from the server.
it.each([
  { drop: true },
  { status: 408 },
  { status: 429 },
  { status: 503, headers: { 'Retry-After': '60' } },
  { status: 200, body: '<html>Sign in to this network</html>' },
])('sends nothing while the server does not say what it holds: %o', async fault => {
  // One case has a server id and is looked up by it; 'new' has none and is looked up by its
  // referral. The fault is therefore set on both paths.
  await keepOpenedCase({})
  await keepRecord(SECONDARY_SCREENINGS, 'new')
  server.fail('/screening-records/', fault)
  server.fail('/secondary-screenings/by-notification/', fault)
  await sendCase()
  await syncRecordNow(SECONDARY_SCREENINGS, 'new')
  expect(sentRequests(server)).toEqual([])
  // The case stays due, with a time for the next attempt, and asks nothing of the officer.
  expect(await storedCase()).toMatchObject({
    needs_attention: false,
    next_sync_attempt_at: expect.any(String),
  })
})

it('reopens an ended case before it sends it', async () => {
  await keepOpenedCase({ case_status: 'CLOSED' }, { case_status: 'CLOSED', officer_notes: 'Left' })
  expect(await sendCase()).toMatchObject({ ok: true })
  // The order matters: first the reopening at version 0, then the whole case at the phone's
  // version 3, which ends it again.
  expect(sentBodies()).toMatchObject([
    { case_status: 'IN_PROGRESS', record_version: 0 },
    { case_status: 'CLOSED', record_version: 3 },
  ])
  expect(heldCase()).toMatchObject({ case_status: 'CLOSED', officer_notes: 'Left' })
})

describe('a case of which the server holds a newer copy', () => {
  it('is raised above it and sent once more', async () => {
    // The server holds 7 and the phone 3, so the case must go up to 7 + 1 = 8 to be accepted. The
    // phone then notes 8 as its synced version, too.
    await keepOpenedCase({ record_version: 7 }, { officer_notes: 'Mine' })
    expect(await sendCase()).toMatchObject({ ok: true })
    expect(heldCase()).toMatchObject({ record_version: 8, officer_notes: 'Mine' })
    expect(await storedCase()).toMatchObject({ record_version: 8, last_synced_record_version: 8 })
  })

  it('is not taken for sent when it cannot be raised', async () => {
    await keepOpenedCase({ record_version: 7 })
    const events: string[] = []
    const stopListening = onSyncEvent(name => events.push(name))
    // The record vanishes while the first send is under way, so there is nothing left to raise.
    // The refused send must then count as an error, with no event and no second request.
    whileSending(() => dbDelete(SECONDARY_SCREENINGS, 'case'))
    expect(await flushAll()).toMatchObject({ secondaryP2: { pushed: 0, errored: 1 } })
    stopListening()
    expect(events).not.toContain('secondary-phase2')
    expect(sentRequests(server)).toHaveLength(1)
  })
})

describe('what a colleague has found since', () => {
  const sign = (symptom_code: string) => ({ symptom_code, is_present: 1 })

  /** Both phones have gone on from version 3; this one has found a cough, under the server's key. */
  async function keepFinding(held: object, fields: object = {}) {
    const { poe_code } = readSession() ?? {}
    const row = { ...sign('cough'), client_uuid: 'srv-sym-1', secondary_screening_id: 'case' }
    await keepRecord(SECONDARY_SYMPTOMS, 'srv-sym-1', row)
    // Version 3 was the last one sent and the cough was answered at version 4, so that answer is
    // still the phone's alone.
    const own = { record_version: 4, last_synced_record_version: 3, unsent_answers: { cough: 4 } }
    const ofScreening = { primary_screening_id: 'screening', poe_code }
    return keepOpenedCase({ ...ofScreening, ...held }, { ...own, ...fields })
  }
  // Sorted, since the order in which the signs are joined does not matter.
  const signs = () => caseOf(server.state, 'screening')?.symptoms?.map(codeOf).sort()

  // Version 3 is also what this phone sent last, so the version alone does not show that the rows
  // differ. In the third row the server's bleeding has id 1, which matches the key 'srv-sym-1' of
  // the phone's cough; neither may replace the other.
  it.each([
    ['a newer version', 5, undefined],
    ['the version that this phone has sent, too', 3, undefined],
    ['a row with the key of the officer’s', 5, 1],
  ])('joins the officer’s own answers where it came with %s', async (_, record_version, id) => {
    await keepFinding({ record_version, symptoms: [{ id, ...sign('bleeding') }] })
    expect(await sendCase()).toMatchObject({ ok: true })
    expect(signs()).toEqual(['bleeding', 'cough'])
  })

  it('joins them also when it arrives between the look and the send', async () => {
    const held = await keepFinding({ record_version: 3 })
    // The real fetch is taken out before it is replaced, or the wrapper would call itself.
    const { fetch } = server
    server.fetch = request => {
      // The colleague's save lands just before the phone's first send is handled. It lifts the row
      // from 3 to 5, so the condition fails for the second send and the save is not repeated.
      if (request.method === 'POST' && held.record_version === 3) {
        Object.assign(held, { record_version: 5, symptoms: [sign('bleeding')] })
      }
      return fetch(request)
    }
    expect(await sendCase()).toMatchObject({ ok: true })
    expect(signs()).toEqual(['bleeding', 'cough'])
  })

  const cough = (is_present: number) => ({ ...sign('cough'), is_present })
  // biome-ignore format: a case a line
  it.each([
    ['is sent again after a save of the same version', 3, { record_version: 4, symptoms: [] }, [cough(1)], 3],
    ['is sent again after a newer save that lacks it', 3, { record_version: 6, symptoms: [] }, [cough(1)], 3],
    ['gives way to a newer save that answers otherwise', 3, { record_version: 6, symptoms: [cough(0)] }, [cough(0)], 2],
    ['is not asked about on a good line', 1, { record_version: 4, symptoms: [] }, [], 1],
  ])('may come while the line is slow: the officer’s own %s', async (_, seconds, theirs, symptoms, looks) => {
    // Only the date is faked: promises and timers run as usual, while the clock moves by hand.
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    const held = await keepFinding({ record_version: 3 })
    const { fetch } = server
    server.fetch = async request => {
      const answer = await fetch(request)
      // Version 4 is the phone's own save. The colleague's save replaces it after the server has
      // answered, so the phone was told of a success that no longer holds.
      if (request.method === 'POST' && held.record_version === 4) Object.assign(held, theirs)
      // Every request seems to take this long: 3 seconds make a slow line, 1 second a good one.
      vi.setSystemTime(Date.now() + seconds * 1000)
      return answer
    }
    await sendCase()
    expect(held.symptoms).toMatchObject(symptoms)
    // One look comes before the send. A slow line adds one after it, and a case that is sent again
    // is looked at once more, which makes three.
    expect(server.requests.filter(({ method }) => method === 'GET')).toHaveLength(looks)
  })

  const analysed = { cough: 4, risk_level: 0 }
  // The server always starts at CRITICAL and the phone at LOW. LOW wins only where the two differ
  // over the cough alone, which the officer has corrected; a colleague's bleeding keeps the graver
  // risk. The last row has no risk_level among the unsent answers, so the phone has no analysis of
  // its own to set against the server's.
  it.each([
    ['gives way to a correction', 3, cough(0), analysed, 'LOW'],
    ['gives way to one whose first save was never noted', 5, cough(0), analysed, 'LOW'],
    ['stays with a colleague’s finding', 3, sign('bleeding'), analysed, 'CRITICAL'],
    ['stays with a colleague’s newer finding', 5, sign('bleeding'), analysed, 'CRITICAL'],
    ['stays where only a colleague has analysed', 5, sign('cough'), { cough: 4 }, 'CRITICAL'],
  ])('weighs the risk: a graver one %s', async (_, record_version, found, unsent, risk_level) => {
    const held = await keepFinding(
      { record_version, risk_level: 'CRITICAL', symptoms: [found] },
      { risk_level: 'LOW', unsent_answers: unsent },
    )
    await sendCase()
    expect(held.risk_level).toBe(risk_level)
    // The phone must end with the same risk as the server, or it would go on showing its own LOW.
    expect(await storedCase()).toMatchObject({ risk_level, sync_status: 'SYNCED' })
  })

  it('is nothing where the server holds what this phone has sent last', async () => {
    await keepFinding({ record_version: 3 })
    await sendCase()
    // The server's 3 is the phone's last synced version, so 4 is sent as it is and not raised any
    // further.
    expect(await storedCase()).toMatchObject({ record_version: 4, last_synced_record_version: 4 })
  })
})

it('opens a case again that the server has lost, but only once', async () => {
  // No row on the server has the id 70, so the look finds nothing. The phone drops the id but
  // remembers it as stale, which is how a second loss can be told from the first.
  await keepCase({ id: 70 })
  await sendCase()
  expect(await storedCase()).toMatchObject({ id: null, stale_server_id: 70 })

  const lost = { status: 404, body: { message: 'Case not found.' } }
  // It has no case of the referral either, and then loses the new one.
  server.fail('/secondary-screenings/', lost, 2)
  await flushAll()
  // The case has been opened anew by now, and the message must name that new id, not 70.
  const { id } = heldCase() ?? {}
  expect(await storedCase()).toMatchObject({
    needs_attention: true,
    last_sync_error: `The server cannot find this case (server id ${id}), even after it was sent again.`,
  })
})

describe('a conflict', () => {
  // Without an argument the body carries only its message, so the phone has to look for itself at
  // what the server holds.
  const conflict = (error?: object) => ({ status: 409, body: { message: 'Conflict', error } })

  it('is a success when the server says nothing, but holds the case', async () => {
    await keepOpenedCase({ case_status: 'IN_PROGRESS' })
    server.fail('/secondary-screenings/', conflict())
    expect(await sendCase()).toMatchObject({ ok: true })
    expect(await storedCase()).toMatchObject({ server_case_status: 'IN_PROGRESS' })
  })

  // The columns are the phone's status, the error in the answer and the expected reason. The
  // server's 'closed' must read as CLOSED in the message. The last row gives no status at all, and
  // a look finds a row with another key.
  it.each([
    [
      'is behind',
      'CLOSED',
      { current_status: 'DISPOSITIONED' },
      'The server holds this case as DISPOSITIONED and did not accept the change to CLOSED.',
    ],
    [
      'holds it as ended',
      'IN_PROGRESS',
      { current_status: 'closed' },
      'The server holds this case as CLOSED and did not accept the change to IN_PROGRESS.',
    ],
    [
      'holds another case under this id',
      'CLOSED',
      undefined,
      'The server refused this case and did not confirm that it holds it.',
    ],
  ])(
    'parks the case at the third time when the server %s',
    async (_, case_status, error, reason) => {
      await keepOpenedCase({ client_uuid: 'another' }, { case_status })
      for (const strike of [1, 2, 3]) {
        // An ended case is reopened first.
        if (case_status === 'CLOSED') server.fail('/secondary-screenings/', { status: 500 })
        // Faults are used up in the order in which they are set. For a CLOSED case the 500 meets
        // the reopening and the 409 meets the whole case, which is sent all the same.
        server.fail('/secondary-screenings/', conflict(error))
        await sendCase()
        const isLast = strike === 3
        // The first two conflicts promise another send and only the third asks for attention. The
        // streak of refusals stays at 0, as conflicts are counted apart.
        expect(await storedCase()).toMatchObject({
          needs_attention: isLast,
          last_sync_error: isLast ? reason : `${reason} It will be sent again.`,
          _4xx_streak: 0,
        })
      }
    },
  )
})

it('keeps what is found after a colleague’s close, and sends the filing that comes meanwhile', async () => {
  const { poe_code = '' } = readSession() ?? {}
  // These details mark a close without screening, so the message says "(not screened)" instead of
  // naming a disposition and a risk.
  const closed = { case_status: 'CLOSED', final_disposition: 'OTHER' }
  const disposition_details = 'Closed without screening: Duplicate'
  const held = await keepOpenedCase({ ...closed, disposition_details, poe_code })
  expect(await sendCase()).toMatchObject({ state: 'parked', code: 'SYNC_CONFLICT_409' })
  expect(await storedCase()).toMatchObject({
    case_status: 'IN_PROGRESS',
    last_sync_error:
      'Another officer has ended this case (not screened). Your findings are kept on this phone only. Continue the case and file it.',
  })

  // The second round starts from an open case at version 4; the filing is saved as version 5 while
  // version 4 is being handled.
  await keepCase({ id: held.id, record_version: 4 })
  const filing = { case_status: 'CLOSED', final_disposition: 'ISOLATED', risk_level: 'CRITICAL' }
  let filed: ReturnType<typeof sendCase> | undefined
  whileSending(async () => {
    await keepCase({ id: held.id, record_version: 5, ...filing })
    filed = sendCase()
  })
  // This has to finish first, as `filed` is set only while it runs. The filing's own send is then
  // awaited, and it must replace the colleague's close on the server.
  await sendCase()
  expect(await filed).toMatchObject({ ok: true })
  expect(held).toMatchObject(filing)
})

describe('a case that a colleague files between the look and the send', () => {
  const FILED = { case_status: 'CLOSED', final_disposition: 'RELEASED', risk_level: 'LOW' }

  async function sendMeanwhile(fields: object) {
    const { poe_code = '' } = readSession() ?? {}
    const held = await keepOpenedCase({ case_status: 'IN_PROGRESS', poe_code }, fields)
    const { fetch } = server
    // The look has still seen the case as IN_PROGRESS; the filing is written just before the
    // phone's send is handled.
    server.fetch = request => {
      if (request.method === 'POST') Object.assign(held, FILED)
      return fetch(request)
    }
    await sendCase()
    // Holds for both tests: whatever the phone had, the colleague's filing stays on the server
    // unchanged.
    expect(held).toMatchObject(FILED)
    return storedCase()
  }

  it('becomes the colleague’s where it was open', async () => {
    expect(await sendMeanwhile({})).toMatchObject({ ...FILED, sync_status: 'SYNCED' })
  })

  it('stays on the phone where it was filed, too', async () => {
    // Both have filed, with different decisions. The phone keeps ISOLATED_ADMITTED and is parked,
    // while the message names the colleague's RELEASED and LOW.
    const own = { case_status: 'CLOSED', final_disposition: 'ISOLATED_ADMITTED' }
    expect(await sendMeanwhile(own)).toMatchObject({
      ...own,
      needs_attention: true,
      last_sync_error_code: 'SYNC_CONFLICT_409',
      last_sync_error:
        'Another officer filed this case first (RELEASED, LOW risk). Your filing is kept on this phone only.',
    })
  })
})

describe('the referral of a sent case', () => {
  // The referral is found through the screening that it shares with the case, so both must name
  // the same one.
  const keepReferral = (fields: object) =>
    keepRecord(NOTIFICATIONS, 'referral', { primary_screening_id: 'screening', ...fields })
  const referralStatus = async () => (await storedRecord(NOTIFICATIONS, 'referral')).sync_status

  // The columns are the referral's status, the case's status, the referral's server id and the
  // expected sync status. The referral counts as sent only if it has an id and is open or ended
  // just as the case is.
  it.each([
    ['is sent, too, while both are open', 'IN_PROGRESS', 'IN_PROGRESS', 9, 'SYNCED'],
    ['is sent, too, once both have ended', 'CLOSED', 'CLOSED', 9, 'SYNCED'],
    ['is left to the queue where only the case has ended', 'IN_PROGRESS', 'CLOSED', 9, 'UNSYNCED'],
    ['is left to the queue without a server id', 'CLOSED', 'CLOSED', null, 'UNSYNCED'],
  ])('%s', async (_, status, case_status, id, sync_status) => {
    await keepReferral({ status, id })
    await keepOpenedCase({}, { case_status })
    expect(await sendCase()).toMatchObject({ ok: true })
    expect(await referralStatus()).toBe(sync_status)
  })

  it('is made up for where an older release has left it unsent', async () => {
    await keepReferral({ status: 'CLOSED', id: 9 })
    // The case itself already counts as synced, so the flush has to put the referral right without
    // waiting for a new change to the case.
    await keepCase({
      id: 4,
      case_status: 'CLOSED',
      sync_status: 'SYNCED',
      last_synced_record_version: 1,
    })
    await flushAll()
    expect(await referralStatus()).toBe('SYNCED')
  })
})

it('waits minutes after the server broke on a whole case', async () => {
  await keepOpenedCase({})
  server.fail('/secondary-screenings/', { status: 500 })
  const { retryAt } = await sendCase()
  // retryAt is a point in time, so the present is taken off to get the wait. Half the floor is
  // enough here, which leaves the exact length open.
  const wait = Date.parse(String(retryAt)) - Date.now()
  expect(wait).toBeGreaterThan(CLIENT_ERROR_FLOOR_MS / 2)
})
