/*
 * Measures how soon the alert of a seriously ill traveller reaches the server over bad lines. One
 * phone, one server and one held clock serve the whole run, and time moves on only where the test
 * passes it. For each line, travellers are screened, examined and filed, and the wait for the
 * alert is held against the limit of that line. The line is recovered and the phone settled before
 * the next traveller. At the end nothing may be missing and nothing may be there twice.
 */
import { expect, it } from 'vitest'
import { findByUuid, rowsOf } from '../app-server/state'
import { signInAs } from '../app-server/testing'
import type { AuthSession } from './records/access/session'
import { dbGet } from './records/database/operations'
import { STORES } from './records/database/stores'
import { kick, startSyncEngine, syncPrimaryNow, syncRecordNow } from './records/sync'
import { keepRecord, startPhone } from './records/sync/testing'
import type { MadeRecord } from './records/sync/testingOfficer'
import { holdClock, missing, pass, settle } from './records/sync/testingShift'
import { fileCase, openCase, saveCase } from './screening/secondary/form/case/caseWrites'
import { buildAlert } from './screening/secondary/form/disposition/localAlert'
import { layLine } from './testingLine'

const { PRIMARY_SCREENINGS, NOTIFICATIONS, SECONDARY_SCREENINGS, ALERTS } = STORES
const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

/** In how many minutes each alert is there; after an hour on a silent line, from its end. */
const LINES = [
  ['slow', 2],
  ['lossy', 6],
  ['silent', 2],
] as const

/** More travellers on each line: `TRAVELLERS=50 npx vitest run alertOnSlowLine`. */
const TRAVELLERS = Number(process.env.TRAVELLERS ?? 3)
/**
 * Real time, unlike the limits above: 3 travellers would come to 60 seconds and get the floor of
 * 120, while 50 get 1,000 seconds.
 */
const TIME_LIMIT_MS = Math.max(120_000, TRAVELLERS * 20_000)

/** Screens, examines and files a bleeding traveller without a pause, as the screens do. */
async function fileBleedingTraveller(user: AuthSession, name: string) {
  const screening = await keepRecord(PRIMARY_SCREENINGS, `screening of ${name}`, {
    captured_by_user_id: user.id,
    traveler_full_name: name,
    gender: 'FEMALE',
    symptoms_present: 1,
    referral_created: 1,
  })
  await keepRecord(NOTIFICATIONS, `referral of ${name}`, {
    notification_type: 'SECONDARY_REFERRAL',
    primary_screening_id: screening.client_uuid,
    status: 'OPEN',
  })
  // Not awaited, here and below: the officer goes on working while the record is still on its way,
  // and a silent line must not hold up the filing.
  void syncPrimaryNow(screening.client_uuid)
  await pass(10 * SECOND)

  // Read again because the sync may have changed the referral in the past ten seconds; opening the
  // case has to start from its present state.
  const known = await dbGet(NOTIFICATIONS, `referral of ${name}`)
  if (!known) throw new Error('The referral is gone')
  const { referral, secondaryCase: opened } = await openCase(user, known, 'FEMALE')
  const bleeding = {
    client_uuid: `bleeding of ${name}`,
    symptom_code: 'bleeding',
    is_present: 1,
    onset_date: null,
    details: null,
  } as const
  const secondaryCase = await saveCase(opened, { fields: {}, rows: { symptoms: [bleeding] } })
  void syncRecordNow(SECONDARY_SCREENINGS, opened.client_uuid)
  await pass(10 * SECOND)

  const fields = { risk_level: 'CRITICAL', officer_notes: 'Bleeds from the gums' } as const
  // No syndrome is given and no disease is found below, so the critical risk alone has to raise
  // the alert.
  const decision = { ...fields, syndrome_classification: '' }
  const grounds = { decision, result: null, disease: undefined }
  const alert = buildAlert(user, opened.client_uuid, grounds)
  if (!alert) throw new Error('A critical risk raises an alert')
  await fileCase({ secondaryCase, referral, alert, fields })
  kick('after-disposition')
  // The alert is pushed only after the attempt for its case has ended.
  void syncRecordNow(SECONDARY_SCREENINGS, opened.client_uuid).then(() =>
    syncRecordNow(ALERTS, alert.client_uuid),
  )
  // These are held against the server at the end. The referral is not among them, but its store is
  // counted there.
  return {
    alertUuid: alert.client_uuid,
    made: [
      { store: PRIMARY_SCREENINGS, ...screening },
      { store: SECONDARY_SCREENINGS, ...opened },
      { store: ALERTS, ...alert },
    ],
  }
}

it(
  'the alert of a bleeding traveller soon reaches the server, once and whole',
  async () => {
    holdClock()
    const server = startPhone()
    const user = signInAs(server, 'secondary')
    startSyncEngine()
    layLine(server, 'silent')
    await pass(HOUR)
    // With nothing to send, a whole hour may not cost a single request.
    expect(server.requests, 'of an idle phone').toEqual([])

    const made: MadeRecord[] = []
    for (const [line, mostMinutes] of LINES) {
      for (let seed = 1; seed <= TRAVELLERS; seed += 1) {
        const name = `traveller ${seed} of a ${line} line`
        // The seed differs for each traveller, so that a line does not treat them all alike.
        layLine(server, line, seed)
        const { alertUuid, ...filed } = await fileBleedingTraveller(user, name)
        made.push(...filed.made)
        if (line === 'silent') {
          // Forgets the requests of the filing, so that only those of the silent hour are counted.
          // Fewer than 60 means less than one a minute on average.
          server.requests.length = 0
          await pass(HOUR)
          expect(server.requests.length, name).toBeLessThan(60)
          // Ends the silence first, so that the wait below is measured from here.
          server.recover()
        }

        const isThere = () => findByUuid(server.state, ALERTS, alertUuid) !== undefined
        // The hour is only the longest wait; the limit is that of the line, such as 6 minutes for
        // a lossy one.
        expect(await pass(HOUR, isThere), name).toBeLessThan(mostMinutes * MINUTE)
        server.recover()
        await settle()
      }
    }

    expect(await missing(server, made)).toEqual([])
    for (const store of [PRIMARY_SCREENINGS, NOTIFICATIONS, SECONDARY_SCREENINGS, ALERTS]) {
      // An exact count: with 3 lines and 3 travellers each store holds 9 rows, and a record sent
      // twice under another identity would make 10.
      expect(rowsOf(server.state, store)).toHaveLength(LINES.length * TRAVELLERS)
    }
  },
  TIME_LIMIT_MS,
)
