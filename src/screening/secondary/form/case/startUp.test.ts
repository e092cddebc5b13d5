/*
 * Follows the form from its opening to the point where the officer can work: what it prefills for
 * a new case, what it resumes, and what it takes from the server. The sources are laid out first,
 * as rows on the phone or as answers of the server, and then the form is opened; the order
 * matters, since a source that appears later is treated as news for an officer at work. The tests
 * then read the screen, save through the steps and compare the stores. Repeated throughout is the
 * rule that later news fills gaps, but does not undo what the officer has answered or withdrawn.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { dbGet, dbGetAll, dbPut, dbPutBatch } from '@/records/database/operations'
import { currentTrail } from '@/records/logger/breadcrumbs'
import { consoleOutput } from '@/records/logger/consoleOutput'
import { acceptAll } from '@/records/sync/testing'
import {
  appears,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../../../app-server/appServer'
import { travellerNamed } from '../../../../../app-server/practice/namedTravellers'
import { signInAs } from '../../../../../app-server/testing'
import {
  analyse,
  answerButton,
  atStep,
  decideToIsolate,
  failNextPut,
  fieldValue,
  file,
  keepCase,
  openForm,
  openStep,
  REFERRAL,
  refer,
  reload,
  startDesk,
  stored,
  withChips,
} from '../testing'

let server: AppServer
beforeEach(() => {
  // Groups that need the practice travellers start a second desk and assign it here, so that
  // faults and requests belong to the server in use.
  server = startDesk()
})

const pressed = () => shown('li > [aria-pressed=true]')
/**
 * The uuids come from the place in the list, so a second call for the same store would overwrite
 * the first one's rows. The fields of a row come last and win over both defaults.
 */
const rowsOfCase = (rows: object[]) =>
  rows.map((row, place) => ({
    client_uuid: `row-${place}`,
    secondary_screening_id: 'case-1',
    ...row,
  }))

describe('a new case', () => {
  it('is prefilled from the screening, marks what it filled, and stores nothing yet', async () => {
    // Every plain object inherits something called constructor, so a careless lookup of this chip
    // would find a value that is no symptom.
    await refer({ temperature_value: 39.5, ...withChips('respiratory', 'fever', 'constructor') })
    await openForm()
    await appears(/Open Case New.*Female · 39.5°C.*From primary Filled from scan Not saved yet/)
    expect(shown('.filled label.field__label')).toContain('Full Name *')
    // The name ends as it began, but the mark is gone: being touched by the officer counts, not
    // being different.
    await type('Full Name *', 'Grace Okellos')
    await type('Full Name *', 'Grace Okello')
    expect(shown('.filled label.field__label')).not.toContain('Full Name *')
    await openStep(2)
    // The chip says fever, yet 39.5 °C decides for High Fever and answers Fever with no.
    await appears(/Fever NO .* High Fever YES .* 4 present/)
    expect(await dbGetAll('secondary_screenings')).toEqual([])
    // The breadcrumb must report at least one question, so an empty catalogue does not pass
    // unnoticed.
    const trail = currentTrail().find(({ message }) => message === 'Exposure catalogue')
    expect(trail?.data).toMatch(/"questions":[1-9]/)
  })

  it('takes a declaration in, also its answers under retired codes', async () => {
    // The name has spaces around it, one country comes twice in different case, and one is written
    // out as a name. The declaration also denies the bleeding that the screener's chip reports.
    const self_screen = {
      traveller_full_name: ' Grace A. Okello ',
      visited_country_codes: ['cd', 'CD', 'Kenya'],
      symptom_responses: [
        { symptom_code: 'cough', is_present: true },
        { symptom_code: 'bleeding', is_present: false },
      ],
      exposure_codes: ['SEXUAL_CONTACT'],
      temperature: { celsius: 38.4 },
    }
    await refer(withChips('bleeding'), { self_screen })
    await openForm()
    await openStep(3)
    expect(answerButton('Direct or indirect contact', 'Yes')?.getAttribute('aria-pressed')).toBe(
      'true',
    )
    // The declared contact came in as a yes under its present code. The officer's no must replace
    // it, not stand beside it.
    answerButton('Direct or indirect contact', 'No')?.click()
    await analyse()
    // The spaces are trimmed, cd and CD become one visit and Kenya, which is no code, is left out.
    // Bleeding is 1 because the screener's yes outweighs the traveller's no.
    expect(await stored()).toMatchObject({
      secondaryCase: { traveler_full_name: 'Grace A. Okello', temperature_value: 38.4 },
      travel: [{ country_code: 'CD', travel_role: 'VISITED' }],
      presence: { fever: 1, cough: 1, bleeding: 1 },
      exposures: [{ exposure_code: 'CONTACT_PERSON_INFECTIOUS', response: 'NO' }],
    })
  })

  // biome-ignore format: a case a line
  it.each([
    ['the screener’s answer, not the passport', { traveler_origin_country_code: 'COD', countries_visited_json: '["UG","KEN"]' }, {}, 'CD', ['KE', 'UG']],
    ['nothing that the traveller could not tell', { traveler_origin_country_code: 'UNKNOWN' }, {}, null, []],
    ['nothing where nobody asked', {}, {}, null, []],
    ['the declared start, and the screener’s other one as a visit', { traveler_origin_country_code: 'CD', countries_visited_json: ['KE'] }, { from_country_code: 'UG', visited_country_codes: ['KE', 'RW'] }, 'UG', ['CD', 'KE', 'RW']],
  ])('takes for the journey %s', async (_, screening, self_screen, start, visited) => {
    // Three-letter codes become two-letter ones, COD to CD and KEN to KE, and the list may be an
    // array or JSON text. Where the traveller declares UG as the start, the screener's CD is not
    // lost but joins the visits.
    await refer(screening, { self_screen })
    await openForm()
    await press('Save & continue')
    await atStep('Symptoms')
    // The marks of what was filled must outlast a save and a reload.
    await reload()
    await openStep(1)
    expect(shown('.filled label.field__label')).toContain('Full Name *')
    // The nationality TZ is the same in each case and is not taken for a start of the journey,
    // which stays null where nothing was told.
    const { secondaryCase, travel } = await stored()
    expect([
      secondaryCase.traveler_nationality_country_code,
      secondaryCase.journey_start_country_code,
      travel.map(row => row.country_code).sort(),
    ]).toEqual(['TZ', start, visited])
  })

  it('fills only the gaps from a declaration that arrives while the officer is at work', async () => {
    // The phone already has this declaration; the server's copy adds the email and comes a second
    // and a half late, while the officer works.
    const self_screen = { phone: '0970', public_ref: 'QVA', symptom_codes: ['cough', 'bleeding'] }
    await refer({}, { self_screen })
    server.fail('/notifications/by-uuid/', {
      status: 200,
      body: {
        success: true,
        data: { self_screen: { ...self_screen, email: 'grace@example.org' } },
      },
      delayMs: 1500,
    })
    setOnline(true)
    await openForm()
    // An emptied field is an answer too. The late declaration brings the same number again and
    // must not put it back.
    await type('Phone Number', '')
    await openStep(2)
    // Bleeding was declared as yes, so two taps lead over no to no answer, which has to stay as it
    // is.
    await press('Bleeding', 'Bleeding')
    await openStep(5)
    await press(/^Traveller consents/)
    await openStep(1)
    // The email can only come from the late answer. Once it shows, the checks below say something
    // about what that answer did to the rest.
    await vi.waitFor(() => expect(fieldValue('Email')).toBe('grace@example.org'))
    expect(fieldValue('Phone Number')).toBe('')
    await openStep(2)
    expect(pressed()).toEqual(['Cough Self-screened Yes'])
    await openStep(5)
    expect(find(/^Traveller consents/)?.querySelector('input')?.checked).toBe(false)
  })

  it('gets the declaration that only the server has, which is no edit to ask about', async () => {
    await refer()
    acceptAll(server, '/notifications/by-uuid/', {
      self_screen: { phone: '0970', public_ref: 'QVA' },
    })
    setOnline(true)
    const router = await openForm()
    await appears('Declared by traveller · QVA')
    expect(fieldValue('Phone Number')).toBe('0970')
    // The declaration is stored on the referral without raising its version, as nobody has edited
    // anything.
    expect(await dbGet('notifications', REFERRAL)).toMatchObject({
      record_version: 1,
      self_screen: { phone: '0970' },
    })
    // Fields filled by the declaration are no edits, so leaving goes through without a question.
    await goTo('/home')
    expect(router.currentRoute.value.path).toBe('/home')
  })

  it('warns of another post, whose district it proposes, and tells when the referral is nowhere', async () => {
    await refer({}, { poe_code: 'Eastbrook Land Post' })
    await openForm()
    await appears('This referral belongs to Eastbrook Land Post.')
    const chosen = [...document.querySelectorAll('select')].map(({ value }) => value)
    expect(chosen).toContain('Eastbrook District')

    vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
    setOnline(true)
    // The slash and the question mark would change the request's path if they went out as they
    // are. The log below shows that the request still went to the by-uuid address.
    await openForm(encodeURIComponent('../x?y'))
    await appears('Notification Not Found')
    expect(find('Close without screening')).toBeUndefined()
    expect(server.requests.map(({ path }) => path)).toContainEqual(
      expect.stringMatching(/^\/notifications\/by-uuid\/.+x/),
    )
  })
})

describe('a referral that only the server has', () => {
  const open = () => {
    // Runs inside each test after the desk has been started, so the traveller is looked up on the
    // server of that test.
    vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
    return openForm(travellerNamed(server.state, 'Josué Kitenge').referral.client_uuid)
  }
  beforeEach(() => {
    server = startDesk({ practice: true })
  })

  it('comes by itself when the network returns', async () => {
    await open()
    await appears('Notification Not Found')
    // Nobody presses anything here: the return of the network alone makes the form look again.
    setOnline(true)
    await appears('Josué Kitenge')
  })

  it('is not stored beside the phone’s own referral of the traveller', async () => {
    const { referral, screening } = travellerNamed(server.state, 'Josué Kitenge')
    // The phone knows the same traveller under a uuid of its own. The shared screening ties the
    // two together, and the type matters, since only a secondary referral is accepted as the
    // match.
    await refer(
      {},
      { primary_screening_id: screening.client_uuid, notification_type: 'SECONDARY_REFERRAL' },
    )
    setOnline(true)
    await open()
    await appears('Traveler Identity')
    // Still one referral. It keeps the phone's uuid and has noted the server's beside it, so later
    // questions can use the one that the server knows.
    expect(await dbGetAll('notifications')).toMatchObject([
      { client_uuid: REFERRAL, server_uuid: referral.client_uuid },
    ])
  })

  it.each([
    { status: 500 },
    { status: 200, body: '<html>Sign in to the network</html>' },
    { status: 200, body: { success: true, data: { notification: [7] } } },
  ])('comes at the second try after the answer %j', async fault => {
    setOnline(true)
    // The last of these answers is well formed on the outside, but its notification is a list and
    // not a record, so it counts as no referral.
    server.fail('/notifications', fault)
    await open()
    await press('Try again')
    await appears('Josué Kitenge')
  })
})

describe('a case that was begun before the phone had the screening', () => {
  const waiting = () => travellerNamed(server.state, 'Edwin Mazuba')
  // Read from the store and not from the form, to tell what was really saved.
  const temperature = () => stored().then(({ secondaryCase }) => secondaryCase.temperature_value)

  beforeEach(async () => {
    server = startDesk({ practice: true })
    await dbPut('notifications', { ...waiting().referral, sync_status: 'SYNCED' })
    await openForm(waiting().referral.client_uuid)
    await openStep(2)
    // Offline and without the screening, the officer says yes to Headache and, with two taps, no
    // to Cough. The analysis knows of no temperature yet.
    await press('Headache', 'Cough', 'Cough')
    await analyse()
    await appears('Low')
  })

  it.each([
    ['while the form is open', async () => setOnline(true)],
    [
      'after a new start',
      async () => {
        // Without the draft the form has to build on the stored case alone.
        sessionStorage.removeItem(`ss_draft_full_${waiting().referral.client_uuid}`)
        setOnline(true)
        await reload(waiting().referral.client_uuid)
      },
    ],
  ])('takes in what the screener has found when the network returns %s', async (_, comeAshore) => {
    await comeAshore()
    await appears('Male · 38.1°C')
    await openStep(2)
    // The officer never answered the temperature, so the screener's reading may fill it, and
    // Fatigue joins the officer's own Headache.
    await vi.waitFor(() => expect(fieldValue('Temperature')).toBe('38.1'))
    expect(pressed()).toEqual(expect.arrayContaining(['Headache Yes', 'Fatigue From primary Yes']))
    await analyse()
    expect(await temperature()).toBe(38.1)

    // Now the officer has seen it, and takes it back for good.
    await openStep(2)
    // From now on the empty field is the officer's decision. The screening on the phone still says
    // 38.1, but neither the saved case nor a fresh start without a draft may bring it back.
    await type('Temperature (°C)', '')
    await analyse()
    sessionStorage.removeItem(`ss_draft_full_${waiting().referral.client_uuid}`)
    await reload(waiting().referral.client_uuid)
    await openStep(2)
    expect([fieldValue('Temperature'), await temperature()]).toEqual(['', null])
  })
})

it('without the screening the form takes the fever from the referral, and tells what it lacks', async () => {
  server = startDesk({ practice: true })
  const { screening, referral } = travellerNamed(server.state, 'Josué Kitenge')
  // Set on the server before the queue is fetched, so that the phone learns of it with the list of
  // referrals.
  screening.temperature_value = 39.4
  setOnline(true)
  await openScreen('/NotificationsCenter')
  await appears('39.4 °C')
  // The line goes after the list has come and before the form asks for the whole screening, so the
  // fever is known and the signs are not.
  setOnline(false)
  await openForm(referral.client_uuid)
  await appears('What was noted at primary screening is not on this phone.')
  await openStep(2)
  await press('Headache')
  await analyse()
  expect((await stored()).secondaryCase).toMatchObject({
    temperature_value: 39.4,
    risk_level: 'MEDIUM',
  })

  setOnline(true)
  await openStep(2)
  // When the notice goes the screening has arrived, and the bleeding that the referral did not
  // mention appears with it.
  await vi.waitFor(() => expect(textOf()).not.toContain('is not on this phone'))
  expect(pressed()).toContain('Bleeding From primary Yes')
})

describe('a phone without room', () => {
  it('uses the screening all the same', async () => {
    server = startDesk({ practice: true })
    vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
    const { referral } = travellerNamed(server.state, 'Edwin Mazuba')
    await dbPut('notifications', { ...referral, sync_status: 'SYNCED' })
    // The write of the fetched screening fails. The form must then work with the fetched copy
    // itself, which is why the reading shows although the store stays empty.
    failNextPut('primary_screenings')
    setOnline(true)
    await openForm(referral.client_uuid)
    await appears('Male · 38.1°C')
    await openStep(2)
    expect(fieldValue('Temperature')).toBe('38.1')
    expect(await dbGetAll('primary_screenings')).toEqual([])
  })
})

describe('a case that is opened again', () => {
  it('is analysed again, and filed with its suspected diseases', async () => {
    await refer({ temperature_value: 39.5, ...withChips('bleeding') })
    await openForm()
    await analyse()
    // Removes the draft, so the form reads symptoms and step from the stored case. It opens at the
    // analysis, which has to be worked out anew before filing.
    sessionStorage.removeItem(`ss_draft_full_${REFERRAL}`)
    await reload()
    await atStep('Analysis')
    await decideToIsolate()
    await file()
    const { suspected, presence, alerts } = await stored()
    // The fever signs follow from 39.5 °C after reopening just as before: high fever yes, fever
    // no.
    expect(presence).toEqual({ fever: 0, high_fever: 1, bleeding: 1 })
    expect([suspected.length, alerts.length]).toEqual([3, 1])
  })

  it('reads older codes and an infant’s age, and skips deleted rows', async () => {
    await refer({ temperature_value: 39.5 }, { server_id: 12 })
    // The case names its referral by the server's number 12 and not by its uuid, and it carries an
    // older disposition and a time without a zone.
    await keepCase({
      notification_id: 12,
      traveler_age_years: 0.5,
      arrival_datetime: '2026-03-01 08:15:00',
      temperature_value: 37.2,
      final_disposition: 'QUARANTINED',
    })
    // An older code for fever, and a cough that was deleted. Only the fever may turn up in the
    // form and in the filed case.
    await dbPutBatch(
      'secondary_symptoms',
      rowsOfCase([
        { symptom_code: 'low_grade_fever', is_present: 1 },
        { symptom_code: 'cough', is_present: 1, deleted_at: '2026-03-01 09:00:00' },
      ]),
    )
    // Two older action codes, of which one row under a present code remains after filing.
    await dbPutBatch(
      'secondary_actions',
      rowsOfCase([
        { action_code: 'MASK_GIVEN', is_done: 1 },
        { action_code: 'PPE_USED', is_done: 1 },
      ]),
    )
    await openForm()
    await atStep('Exposures')
    await openStep(1)
    // The half year is kept as 0.5 and shown in months; rounding it would make the infant zero or
    // one year old.
    await appears('6 months old')
    expect(fieldValue('Arrival Date/Time')).toBe('2026-03-01T08:15')
    await analyse()
    await openStep(5)
    await file()
    const filed = await stored()
    expect(filed.presence).toEqual({ fever: 1 })
    // The case now names the referral by its uuid, and QUARANTINED has become ISOLATED_ADMITTED.
    expect(filed).toMatchObject({
      secondaryCase: {
        notification_id: REFERRAL,
        traveler_age_years: 0.5,
        final_disposition: 'ISOLATED_ADMITTED',
      },
      actions: [{ action_code: 'ISOLATION_PRECAUTIONS' }],
    })
  })

  it.each([
    ['deleted', { deleted_at: '2026-03-01 09:00:00' }],
    ['only a list’s copy', { full_copy_version: 0, sync_status: 'SYNCED' }],
  ])('is neither resumed nor saved into when it is %s', async (_, fields) => {
    await refer()
    await keepCase(fields)
    // Taken before the form opens, so the comparison at the end shows that not a single field was
    // touched.
    const kept = await dbGet('secondary_screenings', 'case-1')
    await openForm()
    await appears('Open Case New')
    await press('Save & continue')
    await atStep('Symptoms')
    // The save made a case of its own beside the one that could not be resumed.
    expect(await dbGetAll('secondary_screenings')).toHaveLength(2)
    expect(await dbGet('secondary_screenings', 'case-1')).toEqual(kept)
  })

  it('is the last changed of several, however its time is written', async () => {
    await refer()
    // Compared as plain text, the earlier time would win, because the T sorts after the space in
    // the other one. They have to be compared as times.
    await keepCase({ traveler_full_name: 'Earlier', updated_at: '2026-03-01T08:00:00.000Z' })
    await keepCase({ traveler_full_name: 'Later', updated_at: '2026-03-01 09:00:00' }, 'case-2')
    await openForm()
    expect(shown('.screen__hero .title')).toEqual(['Later'])
  })

  it('shows only its guard once it is closed', async () => {
    await refer()
    await keepCase({ case_status: 'DISPOSITIONED' })
    const router = await openForm()
    // A case with a decision is shown by its guard alone; the form's way to close is gone, and the
    // case can be looked up in the records.
    await appears('Case already dispositioned')
    expect(find('Close without screening')).toBeUndefined()
    await press('Open in Records')
    await vi.waitFor(() =>
      expect(router.currentRoute.value.fullPath).toBe('/primary-screening/records?open=case-1'),
    )
  })
})

it.each([
  ['secondary', 0],
  ['data', 1],
])('its guard tells %s that nobody has examined the traveller', async (username, links) => {
  await refer()
  // The disposition OTHER is there only because a closed case needs one. The guard must tell the
  // reason and not present it as a medical decision.
  await keepCase({
    case_status: 'CLOSED',
    final_disposition: 'OTHER',
    disposition_details: 'Closed without screening: Traveller left',
  })
  signInAs(server, username)
  await openForm()
  await appears(/Closed without screening: Traveller left Nobody has examined this traveller/)
  expect(textOf()).not.toContain('final disposition')
  // Both users read the same text, but the link to primary screening is offered to one of them
  // only.
  expect(shown('a[href="/PrimaryScreening"]')).toHaveLength(links)
})

describe('the server’s copy of the case', () => {
  it.each([
    [
      'replaces a sent one, with one row a symptom',
      { sync_status: 'SYNCED' },
      'Server Name',
      ['Headache Yes'],
    ],
    ['never replaces unsent work', { sync_status: 'UNSYNCED' }, 'Phone Name', ['Cough Yes']],
    [
      'is ignored when it is older',
      { sync_status: 'SYNCED', record_version: 6 },
      'Phone Name',
      ['Cough Yes'],
    ],
  ])('%s', async (_, fields, name, symptoms) => {
    await refer()
    // The stored version is 3 against the server's 5. The fields come last, so the third case
    // raises it to 6 and the server's copy is then the older one.
    await keepCase({ traveler_full_name: 'Phone Name', record_version: 3, ...fields })
    await dbPut(
      'secondary_symptoms',
      rowsOfCase([{ symptom_code: 'cough', is_present: 1 }])[0] ?? {},
    )
    acceptAll(server, '/secondary-screenings/by-notification/', {
      id: 7,
      client_uuid: 'case-1',
      record_version: 5,
      case_status: 'IN_PROGRESS',
      traveler_full_name: 'Server Name',
      symptoms: [{ symptom_code: 'headache', is_present: true }],
    })
    // Goes online only after the phone's case is stored and the answer is laid out, so the two
    // meet while the form opens.
    setOnline(true)
    await openForm()
    await openStep(2)
    expect([shown('.screen__hero .title')[0], pressed()]).toEqual([name, symptoms])
    // Where the server's case is taken, its headache replaces the phone's cough instead of being
    // added to it.
    expect((await stored()).symptoms).toHaveLength(1)
  })

  it('lets the officer go on with what a colleague began, and fetches a missing screening', async () => {
    server = startDesk({ practice: true })
    const { referral, screening, secondaryCase } = travellerNamed(server.state, 'Tendai Marufu')
    // Only the referral is put on the phone. The screening and the colleague's case both have to
    // be fetched.
    await dbPut('notifications', { ...referral, sync_status: 'SYNCED' })
    setOnline(true)
    await openForm(referral.client_uuid)
    expect(textOf()).toMatch(/Case in Progress Uploaded.*Tendai Marufu.*38.3°C/)
    // The screening is marked as sent, so it is not uploaded again, and as referred, which the
    // server does not say itself.
    expect(await dbGet('primary_screenings', screening.client_uuid)).toMatchObject({
      sync_status: 'SYNCED',
      record_status: 'COMPLETED',
      referral_created: 1,
    })
    // The -1 matches no length, so the test fails if the practice traveller should have no
    // symptoms.
    expect((await stored()).symptoms).toHaveLength(secondaryCase?.symptoms?.length ?? -1)
  })
})
