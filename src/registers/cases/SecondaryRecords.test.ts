/*
 * Drives the case register as an officer does, against a simulated server and the phone's own
 * database. Cases enter from two sides: `keep` writes them to the phone, and `examineElsewhere`
 * puts them on the server, from where the list, the pull or an opened case brings them over. The
 * tests then compare the cards on screen, the stored rows and the requests sent. Much of it guards
 * one rule: what the server tells must not overwrite work that the phone has not sent yet.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { RouteLocation } from 'vue-router'
import { dbGet, dbGetAll, dbPut } from '@/records/database/operations'
import { CASE_PULL_MARKER_KEY } from '@/records/storageKeys'
import { flushAll } from '@/records/sync'
import { minutesAgo } from '@/records/sync/testing'
import { appears, find, goTo, press, setOnline, shown, textOf, told, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import type { CaseRow } from '../../../app-server/rows/cases'
import {
  CASES_PATH,
  cardOf,
  catchExports,
  eventually,
  examineElsewhere,
  expectNothingToSend,
  keepNamed,
  LOGIN_PAGE,
  lists,
  many,
  named,
  names,
  openSettled,
  queriesOf,
  startRegisterPhone,
} from '../testing'

const STORE = 'secondary_screenings'
const COUGH = { symptom_code: 'cough', is_present: 1 }

let server: AppServer
beforeEach(() => {
  server = startRegisterPhone()
})

const openRegister = (query = '', who?: string) => openSettled(CASES_PATH + query, who)
const keep = (...rows: Record<string, unknown>[]) => keepNamed(STORE, rows)
const stored = (name: string) => dbGet(STORE, name)
const pages = () => queriesOf(server, '/screening-records')
const marker = () => localStorage.getItem(CASE_PULL_MARKER_KEY)

/** The phone's copy of a case that the server has. */
function copyOf(held: CaseRow, fields: object) {
  // The server's id goes in twice, as `id` and as `server_id`, which ties the phone's row to the
  // server's case. `fields` is spread last, so a test can override anything, even the case status.
  const { id, notification_id, primary_screening_id, opened_by_user_id, case_status } = held
  const keys = { id, server_id: id, notification_id, primary_screening_id, opened_by_user_id }
  return named(held.traveler_full_name ?? '', { ...keys, case_status, ...fields })
}

// Five rows are kept but four are counted, because the case of the other post does not belong to
// this register. Each of the others differs in risk, status, sync state or date, so that every
// filter has something to leave out.
describe('without a network', () => {
  beforeEach(async () => {
    setOnline(false)
    await keep(
      named('Low', { risk_level: 'LOW', case_status: 'OPEN', sync_status: 'UNSYNCED' }),
      named('No status'),
      named('Released', {
        risk_level: 'CRITICAL',
        case_status: 'DISPOSITIONED',
        final_disposition: 'RELEASED_NO_CONDITION',
      }),
      named('January', {
        risk_level: 'CRITICAL',
        case_status: 'CLOSED',
        syndrome_classification: 'ACUTE_HAEMORRHAGIC_FEVER',
        opened_at: '2026-01-15 12:00:00',
      }),
      named('Other post', { poe_code: 'Elsewhere' }),
    )
  })

  test('cases stand by day and risk, and tabs, figures and the panel narrow them', async () => {
    await openRegister()
    await lists('Released', 'Low', 'No status', 'January')
    expect(shown('.stats-bar')).toEqual(['4 Total 2 Critical 0 High 1 Active 1 Unsynced'])
    await appears('Offline — 4 cached records')

    // The Closed tab takes both DISPOSITIONED and CLOSED, hence Released and January.
    await press('Closed 2')
    await lists('Released', 'January')
    await press('Closed 2', /Active$/)
    await lists('Low', 'No status')
    await appears('Active (open or in progress)')
    await press(/Unsynced$/)
    await lists('Low')

    // Total drops the narrowing by the figures pressed before, so the panel's filters start from
    // all four cases.
    await press(/Total$/, 'Filters')
    await type('Disposition', 'RELEASED')
    await lists('Released')
    await press('Clear all filters', 'Filters')
    await type('Syndrome', 'VHF')
    // Months count from 0, so '0' is January.
    await type('Month', '0')
    await lists('January')
    await press('Filters')
    expect(shown('.active-filters')).toEqual(['VHF Jan 1+ result'])
    await press('Remove date filter', 'Remove syndrome filter')
    // The words may match in different fields: 'critical' is the risk level and 'haemorrhagic' is
    // part of the syndrome. Released is critical too, but lacks the second word.
    await type('Search records', 'critical haemorrhagic')
    await lists('January')
  })

  test('filters and search reach past the newest fifty', async () => {
    // The sixty newer cases push January, the oldest, out of the first fifty. Filter and search
    // find it only if they look through the whole store and not just the cases already listed.
    await keep(...many(60, 'Newer', { opened_at: minutesAgo(30) }))
    await openRegister()
    await press('Filters')
    await type('Month', '0')
    await lists('January')
    await press('Clear all filters')
    await type('Search records', 'haemorrhagic january')
    await lists('January')
  })

  test('a drill-down lasts for one visit', async () => {
    // The risk matches in lower case too. January is also critical, but it is CLOSED and so falls
    // to the status filter.
    await openRegister('?risk=critical&status=DISPOSITIONED&period=7d')
    await lists('Released')
    await goTo('/home')
    await goTo(CASES_PATH)
    await lists('Released', 'Low', 'No status', 'January')
  })

  test('an export holds what is listed, and a failed one says so', async () => {
    const files = catchExports()
    // The stored time is exported two hours later, in the phone's local time: 22:10 on 9 March
    // becomes 00:10 on 10 March, so the day changes as well. The disease column takes its code
    // from `top_disease`.
    const fields = { opened_at: '2026-03-09 22:10:00', top_disease: { disease_code: 'mpox' } }
    await keep(named('@home', { risk_level: 'HIGH', ...fields }))
    await openRegister('?risk=HIGH')
    await press('Export 1 loaded record')
    await told('Exported 1 record')
    expect(files[0]?.lines).toEqual([
      "2026-03-10 00:10:00,'@home,,HIGH,OPEN,,,mpox,SYNCED,,Northgate Land Post,@home",
    ])
    catchExports({ shared: false })
    await press('Export 1 loaded record')
    await told(
      'Could not export the cases · This device would not accept the file for saving or sharing. · Try again',
    )
  })
})

describe('a listed case', () => {
  test('is kept as a partial copy, is whole once opened, and is never sent back', async () => {
    examineElsewhere(server, 'Theirs', { symptoms: [COUGH], oxygen_saturation: 85 })
    await openRegister()
    await lists('Theirs')
    // Version 0 marks a copy that came from the list alone and has never been whole. Once the case
    // is opened online, the mark is gone.
    expect(await stored('Theirs')).toMatchObject({ full_copy_version: 0 })
    await expectNothingToSend(server)

    setOnline(false)
    await press('Theirs')
    for (const tab of ['Traveler', 'Clinical', 'Exposures', 'Risk factors']) {
      await press(tab)
      await appears('The findings of this case are not on this phone.')
      // Missing findings must not be read as normal ones. A score, a clearance or a "no data" line
      // here would tell the officer something that the phone does not know.
      expect(textOf()).not.toMatch(/Factor score|Standard clearance|No \w+ data/)
    }
    await press('Close')
    setOnline(true)

    await press('Theirs', 'Clinical 1')
    await appears(/85% SpO2 .*Cough/)
    await press('Risk factors')
    await appears(/17 Factor score.*Critical Hypoxemia \(SpO2 85%\)/)
    await press('Audit')
    await appears('Screener Joseph Mwale')
    const whole = await stored('Theirs')
    // The whole case replaces the partial copy: the oxygen value is now stored, the mark is gone,
    // and the symptoms lie in a store of their own. Taking all this over must not queue anything
    // for sending.
    expect([whole?.oxygen_saturation, whole?.full_copy_version]).toEqual([85, undefined])
    expect(await dbGetAll('secondary_symptoms')).toMatchObject([COUGH])
    await expectNothingToSend(server)
  })

  test('is found by its document, which no list tells', async () => {
    // Only part of the number is typed, and the space in 'ZN 4471' does not matter. The second
    // case shows that the search really narrows the list.
    examineElsewhere(server, 'Theirs', { travel_document_number: 'ZN 4471' })
    examineElsewhere(server, 'Other')
    await openRegister()
    await type('Search records', '4471')
    await lists('Theirs')
  })

  const UNSENT = { sync_status: 'UNSYNCED' }
  const PARKED = { ...UNSENT, needs_attention: true }
  // The two sides differ in version and in risk level, so the stored row and the word on the card
  // both tell which side won.
  const NEWER = { record_version: 5, risk_level: 'HIGH' }
  const KEPT = { record_version: 4, risk_level: 'LOW' }

  // biome-ignore format: a case a line
  test.each([
    ['a sent one follows, knowing its other fields to be older', {}, {}, { ...NEWER, full_copy_version: 4 }],
    ['an unsent one stays', UNSENT, {}, { ...KEPT, ...UNSENT }, 'Low'],
    ['a failed one stays', { sync_status: 'FAILED' }, {}, { ...KEPT, sync_status: 'FAILED' }, 'Low'],
    ['a parked filing stays', { ...PARKED, case_status: 'CLOSED' }, {}, { ...KEPT, case_status: 'CLOSED' }, 'Closed Low'],
    ['the same version changes nothing', {}, { record_version: 4 }, KEPT],
    ['a filing is taken at any version', { case_status: 'IN_PROGRESS' }, { case_status: 'CLOSED', record_version: 2 }, { ...NEWER, case_status: 'CLOSED', record_version: 2 }],
    ['the officer’s code stays', { final_disposition: 'DECEASED_AT_POE' }, { final_disposition: 'OTHER' }, { ...NEWER, final_disposition: 'DECEASED_AT_POE' }],
  ])('over a stored one: %s', async (_, onPhone, onServer, expected, shownAs = 'High') => {
    // In the first row the phone takes version 5 from the list and notes 4 as the version of its
    // last whole copy, since the fields that the list leaves out are still that old. A closed case
    // from the server wins even with version 2 against 4. At an equal version the store keeps LOW,
    // while the card is expected to show the server's High.
    const held = examineElsewhere(server, 'Both', { ...NEWER, ...onServer })
    await keep(copyOf(held, { ...KEPT, pulse_rate: 80, ...onPhone }))
    await openRegister()
    await eventually(() => expect(cardOf('Both')).toContain(shownAs))
    // The pulse rate stands only in the phone's copy, so it shows that taking over a list row
    // merges fields and does not replace the record.
    expect(await stored('Both')).toMatchObject({ ...expected, pulse_rate: 80 })
  })

  test('does not wipe an unsent edit when it is opened', async () => {
    const held = examineElsewhere(server, 'Edited', { record_version: 4, symptoms: [COUGH] })
    await keep(copyOf(held, { ...UNSENT, record_version: 4, officer_notes: 'Mine' }))
    // A symptom is a row of its own, tied to its case by `secondary_screening_id`. Headache on the
    // phone against cough on the server tells whose findings are shown.
    const headache = { symptom_code: 'headache', is_present: 1, secondary_screening_id: 'Edited' }
    await dbPut('secondary_symptoms', { client_uuid: 'own', ...headache })
    const before = await stored('Edited')
    await openRegister('?open=Edited')
    // `copyOf` passes on the opener's id but no name, so the screener's name is the sign that the
    // server's answer has arrived. Only then does it mean something that the phone's row and
    // symptoms are unchanged.
    await press('Audit')
    await appears('Screener Joseph Mwale')
    await press('Clinical 1')
    await appears('Headache')
    expect(await stored('Edited')).toEqual(before)

    await flushAll()
    // `held` is the server's own row, so it shows what was sent. The phone's symptoms replace the
    // server's list: headache stands there alone and cough is gone.
    expect(held).toMatchObject({ officer_notes: 'Mine', symptoms: [{ symptom_code: 'headache' }] })
  })

  test('that was told before the phone’s newer one came to the server takes the place of nothing', async () => {
    const held = examineElsewhere(server, 'Both', { ...NEWER, symptoms: [COUGH] })
    // The phone is at version 6 with nothing unsent, and the server still tells version 5. Here
    // the version alone has to protect the phone's copy and its symptoms, as no unsent mark does.
    await keep(copyOf(held, { record_version: 6, risk_level: 'LOW' }))
    const headache = { symptom_code: 'headache', is_present: 1, secondary_screening_id: 'Both' }
    await dbPut('secondary_symptoms', { client_uuid: 'own', ...headache })
    await openRegister('?open=Both')
    await press('Audit')
    await appears('Screener Joseph Mwale')
    expect(cardOf('Both')).toContain('Low')
    await press('Clinical 1')
    await appears('Headache')
  })

  test.each([
    { drop: true },
    { status: 500 },
    LOGIN_PAGE,
    { status: 200, body: { success: true, data: [] } },
  ])('may fail to come (%o): the phone’s cases stay, and more can be asked for', async fault => {
    await keep(named('Ours', { id: 900 }))
    examineElsewhere(server, 'Theirs', { opened_at: minutesAgo(9) })
    // The fault lasts for two requests, which are those the page makes on opening. Waiting for
    // both below uses it up, so that "Load more" gets a real answer.
    server.fail('/screening-records', fault, 2)
    await openRegister('?open=Ours')
    await appears('Case Timeline')
    await eventually(() => expect(server.requests).toHaveLength(2))
    await press('Close')
    expect(find('Export 1 loaded record')).toBeDefined()
    await press('Load more')
    await lists('Ours', 'Theirs')
  })
})

test('without a post of their own, a supervisor’s figures count the loaded cases', async () => {
  examineElsewhere(server, 'Critical', { risk_level: 'CRITICAL' })
  examineElsewhere(server, 'Closed', { case_status: 'CLOSED' })
  await openRegister('', 'district')
  await lists('Critical', 'Closed')
  expect(shown('.stats-bar')).toEqual(['2 Total 1 Critical 0 High 1 Active 0 Unsynced'])
  expect(find('Closed 1')).toBeDefined()
  await appears('Counts the records loaded on this phone. The server may hold more.')
  await press(/^1 Critical$/)
  await lists('Critical')
  // Pressing a figure narrows the list but not the figures, which go on counting all the loaded
  // cases.
  expect(shown('.stats-bar')).toEqual(['2 Total 1 Critical 0 High 1 Active 0 Unsynced'])
})

describe('the pull', () => {
  test('brings what changed, each case with the sync state of its record', async () => {
    // Opened 90 minutes ago, this case comes after the fifty others and is not listed at first.
    // Its card can appear only through the pull.
    const parked = { sync_status: 'UNSYNCED', needs_attention: true, opened_at: minutesAgo(90) }
    await keep(...many(50, 'Loaded'), named('Parked', parked))
    await openRegister()
    await eventually(() => expect(marker()).not.toBeNull())
    expect(names()).not.toContain('Parked')

    examineElsewhere(server, 'Parked')
    // Read before the clock moves, because the pull moves the marker on. The request must carry
    // this earlier value.
    const updated_after = marker()
    vi.advanceTimersByTime(60_000)
    await eventually(() => expect(cardOf('Parked')).toMatch(/Needs attention$/))
    expect(pages().at(-1)).toEqual({ user_id: '1', page: '1', per_page: '50', updated_after })
  })

  test.each([
    ['is empty', { items: [], pages: 0 }, 1],
    ['has more than 20 pages', { items: [], pages: 45 }, 20],
  ])('that %s moves the marker', async (_, data, asked) => {
    await openRegister()
    // Opening the register makes two requests, so the pull under test begins at index 2. With 45
    // pages announced it stops after 20, at index 21, and the next pull begins at index 22 with
    // page 1.
    await eventually(() => expect(pages()).toHaveLength(2))
    await eventually(() => expect(marker()).not.toBeNull())
    const first = marker()
    server.fail('/screening-records', { status: 200, body: { success: true, data } }, 99)
    vi.advanceTimersByTime(60_000)
    await eventually(() => expect(pages()).toHaveLength(2 + asked))
    // The next pull begins only after this one, and asks from the marker on.
    await eventually(() => {
      vi.advanceTimersByTime(60_000)
      expect(pages()[2 + asked]?.page).toBe('1')
    })
    // A different marker shows that the pull before it counted as finished, even though it brought
    // no cases or stopped at its limit. Otherwise each pull would ask for the same span again.
    expect(pages()[2 + asked]?.updated_after).not.toBe(first)
  })
})

describe('a link', () => {
  test('opens a case by its server id, and is forgotten before the form opens', async () => {
    const held = examineElsewhere(server, 'Linked')
    // The linked case is not closed, so these filters would hide it. The link must open it all the
    // same.
    const router = await openRegister('?status=CLOSED&risk=LOW')
    await goTo(`${CASES_PATH}?status=CLOSED&risk=LOW&open=${held.id}`)
    await appears(`Case #${held.id}`)
    await eventually(async () =>
      expect(await stored('Linked')).toMatchObject({ sync_status: 'SYNCED' }),
    )
    // Keeps the address that each navigation leaves. The last one is the register as left for the
    // form, and it must have lost `open`, or going back would open the case again.
    const left: string[] = []
    router.afterEach((_: unknown, from: RouteLocation) => void left.push(from.fullPath))
    await press('Continue screening →')
    await eventually(() =>
      expect(router.currentRoute.value.path).toBe(`/secondary-screening/${held.notification_id}`),
    )
    expect(left.at(-1)).not.toContain('open=')
  })

  test('that the server did not answer opens its case the next time', async () => {
    const { id } = examineElsewhere(server, 'Linked')
    server.fail('/screening-records', { drop: true }, 99)
    await openRegister(`?open=${id}`)
    await told('Unable to open record.')
    // The same link is followed again after a visit to another page. It works only if the failed
    // attempt was not remembered as done.
    server.recover()
    await goTo('/profile')
    await goTo(`${CASES_PATH}?open=${id}`)
    await appears(`Case #${id}`)
  })

  test.each([
    [true, 'Case not found. It is not on this phone and the server does not have it.'],
    [false, 'Case not found. It is not on this phone, and the phone is offline.'],
  ])('to a deleted case says so (online: %s)', async (online, text) => {
    setOnline(online)
    // The row is still on the phone, but its deletion date makes it count as absent. The message
    // then depends on whether the server could be asked.
    await keep(named('Deleted', { id: 900, deleted_at: minutesAgo(1) }))
    await openRegister('?open=900')
    await appears(text)
    await press('Dismiss')
    expect(textOf()).not.toContain(text)
  })
})

test('never says that every case has been sent while the phone holds one that is not', async () => {
  const unsent = { sync_status: 'UNSYNCED', record_version: 2 }
  const ours = examineElsewhere(server, 'Ours')
  // The case of the other post is unsent but not listed here. After `flushAll` has sent ours, the
  // button has nothing left to send in this register, yet the message must still count the other
  // one.
  await keep(copyOf(ours, unsent), named('Other post', { ...unsent, poe_code: 'Elsewhere' }))
  await openRegister()
  await flushAll()
  await press('Sync All Now')
  await told('Nothing to send here. Still waiting on this phone: 1')
})

test('sending all tallies what became of each case, and a parked one can be tried again', async () => {
  const unsent = { sync_status: 'UNSYNCED', record_version: 2 }
  const [sent, waiting, refused] = ['Sent', 'Waiting', 'Refused'].map(name =>
    examineElsewhere(server, name),
  )
  if (!sent || !waiting || !refused) throw new Error('No cases')
  await keep(...[sent, waiting, refused].map(held => copyOf(held, unsent)))
  // A server error leaves the case waiting for another try, while the 403 below parks it until the
  // officer acts. Hence the tally of one sent, one to try again and one that needs attention.
  server.fail(`/secondary-screenings/${waiting.id}/`, { status: 500 })
  server.fail(`/secondary-screenings/${refused.id}/`, {
    status: 403,
    body: { message: 'Forbidden.' },
  })
  await openRegister()
  await press('Sync All Now')
  await told('1 sent, 1 will try again, 1 needs attention.')

  await press('1 Needs attention')
  await appears('1 case needs attention')
  // The refusal was set for one request only, so this second attempt goes through without
  // `recover`. Success must also clear the attention mark, not just send the case.
  await press('Try again')
  await told('Sent.')
  await eventually(() => expect(find('1 Needs attention')).toBeUndefined())
  expect(cardOf('Refused')).toMatch(/Sent$/)
})
