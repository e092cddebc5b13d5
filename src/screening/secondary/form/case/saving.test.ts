/*
 * Drives the open case form through its screen and then compares what the stores and session
 * storage hold. Before each test a desk is started, a referral for Grace Okello is stored and the
 * form is opened, so a test that needs other data beforehand closes the screens and opens the form
 * again. The tests follow an answer on its three ways out of the form: a step that saves, a draft
 * that waits, and leaving with or without a decision. Versions are checked along the way, because
 * they show whether a save took place and what it was built on.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { dbGet, dbGetAll, dbPut } from '@/records/database/operations'
import { consoleOutput } from '@/records/logger/consoleOutput'
import * as bootstrap from '@/records/server/bootstrap'
import { keepRecord } from '@/records/sync/testing'
import {
  actAs,
  appears,
  closeScreens,
  goTo,
  press,
  pressBackKey,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import {
  analyse,
  answerButton,
  atStep,
  changeStoredCase,
  decideToIsolate,
  failNextPut,
  fieldValue,
  keepCase,
  openForm,
  openStep,
  REFERRAL,
  refer,
  reload,
  startDesk,
  stored,
} from '../testing'

/**
 * Spelt out here, so that a change of the key under which drafts are stored shows up as a failure.
 */
const DRAFT = `ss_draft_full_${REFERRAL}`
const FORM = `/secondary-screening/${REFERRAL}`

/**
 * Shared by the tests and by arrivesAt. One that opens the form anew must assign it again, or the
 * path is read from a router that is no longer in use.
 */
let router: Awaited<ReturnType<typeof openForm>>

beforeEach(async () => {
  startDesk()
  vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
  await refer({}, { traveler_full_name: 'Grace Okello' })
  router = await openForm()
})
// Runs after a failed test as well, so faked timers do not leak into the next one.
afterEach(() => void vi.useRealTimers())

/**
 * Polls, as the toast appears some time after the press. A part of its message is enough.
 */
const toast = (text: string) =>
  vi.waitFor(() => expect(document.querySelector('ion-toast')?.message).toContain(text))
const arrivesAt = (path: string) =>
  vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path))

/**
 * Waiting for the next step means that the save is through, so the stores can be read straight
 * afterwards.
 */
async function saveIdentity() {
  await press('Save & continue')
  await atStep('Symptoms')
}

describe('the step saves', () => {
  it('open the case with answers missing, and store no country row without a country', async () => {
    // The server's id is put on the referral behind the form's back. Finding 12 again after the
    // save shows that the save did not write an older copy over it.
    await dbPut('notifications', { ...(await dbGet('notifications', REFERRAL)), server_id: 12 })
    // One letter is below the minimum of two. The step saves all the same, and the complaint waits
    // until the officer comes back to it.
    await type('Full Name *', 'G')
    // Two country rows are added and only the second is filled, so exactly one travel row, ZW, may
    // be stored.
    await press('Add Country', 'Add Country', 'Country 2', /Zimbabwe/)
    await saveIdentity()
    expect(await stored()).toMatchObject({
      secondaryCase: { case_status: 'IN_PROGRESS', traveler_full_name: 'G', record_version: 2 },
      referral: { status: 'IN_PROGRESS', server_id: 12, record_version: 2 },
      travel: [{ country_code: 'ZW' }],
    })
    await press('Back')
    await appears('Traveller full name is required (min 2 characters).')
  })

  it('build on what the sync engine has stored meanwhile', async () => {
    await saveIdentity()
    // Stands for an upload between two steps. The next save must count on from the stored 5 to 6,
    // not from the version that the form saw last, and must keep the id while marking the case
    // unsent again.
    await changeStoredCase({ record_version: 5, id: 7, sync_status: 'SYNCED' })
    await type('Temperature (°C)', '38.2')
    await press('Next')
    await atStep('Exposures')
    const { secondaryCase, symptoms } = await stored()
    expect(secondaryCase).toMatchObject({
      record_version: 6,
      id: 7,
      temperature_value: 38.2,
      sync_status: 'UNSYNCED',
    })
    // Nobody pressed Fever: the row follows from 38.2 °C, and it has an onset date of its own.
    expect(symptoms.find(row => row.symptom_code === 'fever')?.onset_date).toMatch(/^\d{4}-/)
  })

  it('do not reopen a case that was closed from the queue', async () => {
    await saveIdentity()
    // Changes the store alone, so the open form does not know of it until it tries to save.
    await changeStoredCase({ case_status: 'CLOSED' })
    await press('Cough', 'Next')
    await appears('Case already closed')
    expect(await stored()).toMatchObject({ secondaryCase: { case_status: 'CLOSED' }, symptoms: [] })
  })

  it('stay on step 1 after a failed write, and make up for a failed step 2 in step 3', async () => {
    // The failure holds for one write, so the same button succeeds at the second press. Without a
    // stored case there is nothing to go on with, hence the form stays on step 1.
    failNextPut('secondary_screenings')
    await press('Save & continue')
    await toast('This step was not saved · Try again')
    await atStep('Identity')
    await saveIdentity()
    failNextPut('secondary_symptoms')
    await press('Cough', 'Next')
    await atStep('Exposures')
    // The version is still 2, so the case row was not raised without its symptoms: the two are
    // written together or not at all.
    expect(await stored()).toMatchObject({ secondaryCase: { record_version: 2 }, symptoms: [] })
    // Saving step 3 carries the cough along that step 2 could not store.
    await analyse()
    expect((await stored()).presence).toEqual({ cough: 1 })
  })

  it('hold up a temperature that cannot be, on every way but step 1', async () => {
    await openStep(2)
    // The comma counts as a decimal point: 39,5 is stored as 39.5.
    await type('Temperature (°C)', '39,5')
    await analyse()
    await decideToIsolate()
    await openStep(2)
    await type('Temperature (°C)', '395')
    // Each way on leads back to the reading with the focus in its field, and the 39.5 stored
    // earlier stays while 395 stands in the form.
    const refused = async (step: number, button: string) => {
      await openStep(step)
      await press(button)
      await atStep('Symptoms')
      await appears('Check the reading: 25 to 45 °C')
      expect(document.activeElement).toBe(document.querySelector('input.figure'))
      expect((await stored()).secondaryCase.temperature_value).toBe(39.5)
    }
    await refused(2, 'Next')
    await refused(3, 'Analyse →')
    await refused(5, 'Save & Disposition')
    // Step 1 saves although the impossible reading is still there. Emptying the field then stores
    // null, so the old 39.5 does not linger.
    await openStep(1)
    await saveIdentity()
    await type('Temperature (°C)', '')
    await press('Headache', 'Next')
    await atStep('Exposures')
    expect((await stored()).secondaryCase.temperature_value).toBeNull()
  })

  it('refuse a user who is no longer active', async () => {
    // The account changes after the form was opened, so it is the save itself that has to look at
    // the session.
    actAs({ is_active: false })
    await press('Save & continue')
    await toast('Session expired. Please log in again.')
  })
})

describe('the draft', () => {
  it('is written once, two seconds after the last keystroke', async () => {
    // Only these two are faked. Dates and other clocks run on, which the rest of the form may
    // need.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    for (const occupation of ['N', 'Nu', 'Nurse']) {
      await type('Occupation', occupation)
      // One millisecond short of the delay after each keystroke. Nearly six seconds go by without
      // a draft, because every keystroke starts the two seconds afresh.
      vi.advanceTimersByTime(1999)
    }
    expect(sessionStorage.getItem(DRAFT)).toBeNull()
    vi.advanceTimersByTime(1)
    // A seq of 1 shows that the three keystrokes led to a single write.
    expect(JSON.parse(sessionStorage.getItem(DRAFT) ?? '')).toMatchObject({
      seq: 1,
      profile: { traveler_occupation: 'Nurse' },
    })
  })

  it('brings unsaved answers back, the temperature with its fever', async () => {
    await type('Occupation', 'Nurse')
    await openStep(2)
    await type('Temperature (°C)', '39.5')
    // One tap answers yes and a second one no, so Nausea ends as 0 and Cough as 1 with an onset
    // two days back.
    await press('Cough', '−2 days', 'Nausea', 'Nausea')
    await openStep(3)
    answerButton('dead body', 'Yes')?.click()
    await reload()
    await appears('Draft saved')
    await analyse()
    const { secondaryCase, presence, symptoms, exposures } = await stored()
    expect(secondaryCase).toMatchObject({ traveler_occupation: 'Nurse', temperature_value: 39.5 })
    // 39.5 °C sets the high fever and answers the ordinary fever with no; the two are not both
    // present.
    expect(presence).toEqual({ fever: 0, high_fever: 1, cough: 1, nausea: 0 })
    const onset = symptoms.find(row => row.symptom_code === 'cough')?.onset_date
    // At least 48 hours have passed since the midnight that began the day before yesterday. The
    // bound of 46 leaves room for an hour lost to a clock change.
    expect(Date.now() - new Date(`${onset}T00:00`).getTime()).toBeGreaterThan(46 * 3_600_000)
    expect(exposures).toContainEqual(
      expect.objectContaining({ exposure_code: 'CONTACT_DEAD_BODY', response: 'YES' }),
    )
  })

  it('does not bring back an answer that was withdrawn just before a save', async () => {
    await saveIdentity()
    await press('Cough', 'Headache')
    // Makes the form write its draft at once, with Cough and Headache both answered yes.
    window.dispatchEvent(new Event('pagehide'))
    // Two more taps lead Cough from yes over no to no answer at all. The draft written a moment
    // ago still says yes and must not win over this save after the reload.
    await press('Cough', 'Cough', 'Next')
    await atStep('Exposures')
    await reload()
    await openStep(2)
    expect(shown('li > [aria-pressed=true]')).toEqual(['Headache Yes'])
  })

  it.each([
    '{not json',
    '{"profile":{"traveler_gender":7},"symptoms":{"cough":null},"decision":[]}',
  ])('is harmless when it reads %s', async text => {
    // The first text does not parse. The second does, but has a number, a null and a list where
    // other shapes belong; either way the form starts as if there were no draft.
    sessionStorage.setItem(DRAFT, text)
    await reload()
    await appears('Not saved yet')
    expect(fieldValue('Full Name')).toBe('Grace Okello')
  })
})

describe('leaving', () => {
  it('asks nothing when only the form has chosen the one channel that the server offers', async () => {
    // Has to be in place before the form opens, since the form makes its choice of channel by
    // itself. That is why the one from beforeEach is closed first.
    vi.spyOn(bootstrap, 'channelConfigured').mockImplementation(channel => channel === 'EMAIL')
    closeScreens()
    router = await openForm()
    await press('Back to referral queue')
    await arrivesAt('/NotificationsCenter')
  })

  it('asks about an edit that still waits for its draft, and not after a save', async () => {
    await type('Occupation', 'Nurse')
    // Comes within the two seconds, when no draft has been written yet, so the question cannot
    // depend on a stored draft.
    await pressBackKey()
    await press('Stay')
    await vi.waitFor(() => expect(textOf()).not.toContain('Unsaved edits'))
    expect(router.currentRoute.value.path).toBe(FORM)
    await saveIdentity()
    await press('Back to referral queue')
    await arrivesAt('/NotificationsCenter')
  })

  it.each([
    ['Discard edits', 'Grace Okello'],
    ['Keep draft', 'Somebody Else'],
  ])('with "%s" shows %s on return, and raises no version', async (choice, name) => {
    await saveIdentity()
    await press('Back')
    await type('Full Name *', 'Somebody Else')
    // Not awaited here: the navigation stays pending until the question is answered, and waiting
    // for it now would hang the test.
    const leaving = goTo('/home')
    await press(choice)
    await leaving
    // A kept name reaches the stored case as well, but the version stays at 2, so keeping a draft
    // does not count as a save.
    expect((await stored()).secondaryCase).toMatchObject({
      traveler_full_name: name,
      record_version: 2,
    })
    await goTo(FORM)
    await vi.waitFor(() => expect(shown('.screen__hero .title')).toEqual([name]))
  })

  it('says so where the phone cannot keep the draft, and stays', async () => {
    await saveIdentity()
    await press('Back')
    await type('Occupation', 'Nurse')
    // Any write to web storage now throws, as on a full phone.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('QuotaExceededError')
    })
    document.dispatchEvent(new Event('visibilitychange'))
    const leaving = goTo('/home')
    await press('Keep draft')
    // The navigation settles even when it is refused; the path tells that the officer is still on
    // the form.
    await leaving
    await told('This phone could not keep the draft · Save this step, then leave')
    expect(router.currentRoute.value.path).toBe(FORM)
    expect(textOf()).toMatch(/Not saved yet · v2/)
  })

  it('for another traveller asks too, and takes nothing along', async () => {
    await keepRecord('notifications', 'referral-2', {
      status: 'OPEN',
      primary_screening_id: 'none',
      traveler_full_name: 'John Moyo',
    })
    await type('Occupation', 'Nurse')
    const leaving = goTo('/secondary-screening/referral-2')
    await press('Keep draft')
    await leaving
    await vi.waitFor(() => expect(shown('.screen__hero .title')).toEqual(['John Moyo']))
    await saveIdentity()
    // The occupation typed for the first traveller must not slip into the second one's case. It
    // stays behind in the draft under the first referral's key.
    expect((await stored()).secondaryCase).toMatchObject({
      notification_id: 'referral-2',
      traveler_occupation: null,
    })
    expect(sessionStorage.getItem(DRAFT)).toContain('Nurse')
  })

  it('without screening closes case and referral, and asks nothing more', async () => {
    await press('Close without screening', 'Traveller left')
    await arrivesAt('/NotificationsCenter')
    // No step was saved before, so closing creates the case and closes it in one go, with the name
    // that was prefilled.
    expect(await stored()).toMatchObject({
      secondaryCase: {
        case_status: 'CLOSED',
        disposition_details: 'Closed without screening: Traveller left',
        traveler_full_name: 'Grace Okello',
        record_version: 2,
      },
      referral: { status: 'CLOSED' },
    })
  })

  // biome-ignore format: a way a line
  it.each([
    ['Traveller left', '38.2', ['Nurse', 38.2], { vomiting: 1, fever: 1, high_fever: 0 }],
    ['Traveller left', '382', ['Nurse', undefined], { vomiting: 1 }],
    ['Opened by mistake', '38.2', [undefined, undefined], {}],
  ])('as "%s" keeps of what was not saved, with %s °C, %j on the case', async (reason, reading, kept, signs) => {
    // Of 38.2 °C both the reading and its fever are kept. 382 is out of range, so it is dropped
    // with any fever, while Nurse and Vomiting stay. A case opened by mistake keeps none of it.
    await type('Occupation', 'Nurse')
    await openStep(2)
    await press('Vomiting')
    await type('Temperature (°C)', reading)
    await press('Close without screening', reason)
    // This reason asks one thing more: whether to close the referral or to go back to the queue.
    if (reason === 'Opened by mistake') await press('Close the referral')
    await arrivesAt('/NotificationsCenter')
    const { secondaryCase, presence } = await stored()
    const { case_status, traveler_occupation, temperature_value } = secondaryCase
    expect([case_status, traveler_occupation, temperature_value]).toEqual(['CLOSED', ...kept])
    expect(presence).toEqual(signs)
    expect(sessionStorage.getItem(DRAFT)).toBeNull()
  })

  it('without screening keeps a corrected sign, and the fever of a corrected temperature', async () => {
    // The case and its signs must be stored before the form reads them, so the form that is
    // already open has to go.
    closeScreens()
    await keepCase({ temperature_value: 38.7, temperature_unit: 'C' })
    for (const symptom_code of ['cough', 'fever', 'vomiting']) {
      const row = { symptom_code, is_present: 1, onset_date: null }
      await keepRecord('secondary_symptoms', symptom_code, {
        ...row,
        secondary_screening_id: 'case-1',
      })
    }
    router = await openForm()
    await openStep(2)
    await press('Cough')
    await type('Temperature (°C)', '38.4')
    await press('Close without screening', 'Traveller left')
    await arrivesAt('/NotificationsCenter')
    const { secondaryCase, presence } = await stored()
    expect(secondaryCase.temperature_value).toBe(38.4)
    // One tap turns the stored yes for Cough into 0. From 38.4 °C follow a fever and no high
    // fever, and Vomiting, which nobody touched, keeps its 1.
    expect(presence).toEqual({ cough: 0, fever: 1, high_fever: 0, vomiting: 1 })
  })

  it('after the wrong card was opened leads back to the queue, where the traveller still waits', async () => {
    await press('Close without screening', 'Opened by mistake')
    await appears('Nobody has examined this traveller.')
    await press('Back to the queue')
    await arrivesAt('/NotificationsCenter')
    // Opening the form and backing out leaves no case behind, and the referral is still open for
    // the next officer.
    expect(await dbGetAll('secondary_screenings')).toEqual([])
    expect(await dbGet('notifications', REFERRAL)).toMatchObject({ status: 'OPEN' })
  })
})
