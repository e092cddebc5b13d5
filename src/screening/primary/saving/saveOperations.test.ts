/*
 * Saves travellers through a whole desk and checks both what the store holds and what the screen
 * shows afterwards. Three rules run through the tests: a screening and its referral are stored
 * together or not at all, a failure keeps the form only when nothing was stored, and a save shows
 * nothing once its session is over. To reach the moments in between, the tests break a store, hold
 * up the database, or sign out or leave while a save is under way.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { watch } from 'vue'
import { AUTH_KEY } from '@/records/access/session'
import { APP_CONFIG } from '@/records/appConfig'
import { getDb } from '@/records/database/connection'
import { dbGetAll } from '@/records/database/operations'
import { CAPTURE_DRAFT_KEY } from '@/records/storageKeys'
import { clearSessionDrafts } from '@/shell/signIn/sessionDrafts'
import { actAs } from '@/shell/testing'
import { type Desk, fillTraveller, openDesk, openView, POE } from '../testing'

let desk: Desk

beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  desk = await openDesk()
})
afterEach(() => {
  desk.close()
  // Some tests fake the clock or the timeouts and leave it to this line to bring back the real
  // ones.
  vi.useRealTimers()
})

const screenings = () => dbGetAll('primary_screenings')
const referrals = () => dbGetAll('notifications')

function markSymptomatic(temperature = '') {
  desk.state.form.temp = temperature
  desk.setSymptoms(1)
  desk.toggleQuickSymptom('respiratory')
}

/**
 * Leaves the desk itself open, so a save that is under way runs on without its session.
 */
function signOut() {
  sessionStorage.removeItem(AUTH_KEY)
  clearSessionDrafts()
}

/** Lets the writes into one store fail until the test ends. */
function breakStore(name: string) {
  // Taken before the spy is in place; read later, it would be the spy, which would then call
  // itself.
  const put = IDBObjectStore.prototype.put
  // A plain function rather than an arrow, because `this` tells which store is written to.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    row,
  ) {
    if (this.name === name) throw new Error('No space left')
    return put.call(this, row)
  })
}

it('stores a traveller without symptoms, sends the record and is ready for the next one', async () => {
  fillTraveller(desk)
  desk.state.form.temp = '36.75'
  desk.state.form._passport_dob_iso = '1990-02-14'
  await desk.submitCapture()

  const [record, ...others] = await screenings()
  expect(others).toEqual([])
  expect(await referrals()).toEqual([])
  expect(record).toMatchObject({
    poe_code: POE,
    traveler_direction: 'ENTRY',
    traveler_full_name: 'ANNA BELL',
    traveler_dob: '1990-02-14',
    temperature_value: 36.75,
    temperature_unit: 'C',
    symptoms_present: 0,
    quick_symptoms_json: null,
    referral_created: 0,
    record_status: 'COMPLETED',
    capture_method: 'MANUAL',
    followup_required: 0,
    record_version: 1,
  })
  const { overlay, form, todayTotal, unsentCount } = desk.state
  expect(overlay?.title).toBe('Saved · cleared')
  // Rounded on the card alone; the record above keeps 36.75.
  expect(overlay?.rows).toContainEqual({ k: 'Temperature', v: '36.8 °C' })
  expect(overlay?.foot).toBe(`1 today on this phone · ${POE}`)
  // The cleared form has a direction and still counts as blank.
  expect([form.name, form.direction, desk.derived.isBlank]).toEqual(['', 'ENTRY', true])
  expect([todayTotal, unsentCount]).toEqual([1, 1])
  // The sending goes on after `submitCapture` has returned, so its outcome has to be waited for.
  await vi.waitFor(() => expect(desk.state.lastSaved?.sync_status).toBe('SYNCED'))
  await vi.waitFor(() => expect([desk.state.todaySynced, desk.state.unsentCount]).toEqual([1, 0]))
})

describe('a traveller with symptoms', () => {
  // The rows stand on both sides of each limit: 37.4 and 37.5, 38.45 and 38.5. Without a
  // temperature the symptoms alone lead to a referral, with the priority NORMAL.
  it.each([
    ['38.5', 'CRITICAL', '38.5°C'],
    ['38.45', 'HIGH', '38.5°C'],
    ['37.5', 'HIGH', '37.5°C'],
    ['37.4', 'NORMAL', '37.4°C'],
    ['', 'NORMAL', 'Not measured'],
  ])('at %j is referred as %s', async (temperature, priority, shown) => {
    const office = { province_code: 'Lakeside', pheoc_code: 'Lakeside PHEOC' }
    actAs(office)
    fillTraveller(desk)
    markSymptomatic(temperature)
    await desk.submitCapture()

    const [record] = await screenings()
    const [referral] = await referrals()
    expect(record).toMatchObject({ ...office, symptoms_present: 1, referral_created: 1 })
    expect(referral).toMatchObject({
      ...office,
      primary_screening_id: record?.client_uuid,
      primary_uuid: record?.client_uuid,
      status: 'OPEN',
      priority,
      reason_text:
        `Symptoms present. Direction: ENTRY. Sex: FEMALE. Temp: ${shown}. Priority: ${priority}. ` +
        `Traveler: ANNA BELL. POE: ${POE}. Officer: Amina Kato.`,
    })
    expect(desk.state.openReferralCount).toBe(1)
  })

  it('is stored whole or not at all, and can be saved again', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    // Only the timeouts stand still. The pause after a save then ends when the test says so, while
    // the store works on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    fillTraveller(desk)
    markSymptomatic()
    breakStore('notifications')
    await desk.submitCapture()
    // The screening is gone too, although only the store of the referrals failed.
    expect([await screenings(), await referrals()]).toEqual([[], []])
    expect(desk.state.viewError).toBe('Save failed: No space left. NOT saved — retry.')
    expect(desk.state.form.name).toBe('ANNA BELL')

    vi.mocked(IDBObjectStore.prototype.put).mockRestore()
    // The store works again, but this press falls into the pause after the failed save and stores
    // nothing. Once 1500 ms have passed, the next one does.
    await desk.submitCapture()
    expect(await screenings()).toEqual([])
    vi.advanceTimersByTime(1500)
    await desk.submitCapture()
    expect([await screenings(), await referrals()]).toMatchObject([[{}], [{}]])
    expect(desk.state.viewError).toBe('')
  })
})

it('does not call a stored traveller unsaved when something fails afterwards', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // Two things fail here once the traveller is stored: the call that starts the sending and,
  // below, the write of the day's count. Other keys still reach the real storage.
  globalThis.__SYNC_NOW__ = () => {
    throw new Error('No engine')
  }
  const { setItem } = Storage.prototype
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    if (key === APP_CONFIG.DAY_COUNT_CNT_KEY) throw new DOMException('Full', 'QuotaExceededError')
    setItem.call(this, key, value)
  })
  fillTraveller(desk)
  await desk.submitCapture()
  // This is a global, so it would otherwise still throw in the tests that follow.
  globalThis.__SYNC_NOW__ = undefined
  expect(await screenings()).toHaveLength(1)
  expect([desk.state.viewError, desk.derived.isBlank]).toEqual(['', true])
  expect(desk.state.lastSaved?.traveler_full_name).toBe('ANNA BELL')
})

it('saves nobody who was cleared while the store was held up', async () => {
  fillTraveller(desk)
  const connection = getDb()
  let release = () => {}
  // The save waits for its connection at this promise, which leaves time to clear the form between
  // the press and the write. `release` then hands out the connection taken before.
  globalThis.__POE_CENTRAL_DB__ = new Promise(resolve => {
    release = () => resolve(connection)
  })
  // Awaiting this here would never end, as `release` is called only further down.
  const pressed = desk.submitCapture()
  desk.clearForNextTraveller()
  release()
  await pressed
  expect([await screenings(), desk.state.saving, desk.state.viewError]).toEqual([[], false, ''])
})

it('leads to the first thing that is missing instead of saving', async () => {
  // One letter is too short for a name, so two things are missing, and the step that opens is that
  // of the first.
  fillTraveller(desk, 'A')
  desk.state.journey.origin = ''
  await desk.submitCapture()
  expect(await screenings()).toEqual([])
  expect(desk.derived.missingKeys).toEqual(['name', 'origin'])
  expect(desk.state.activeStep).toBe('who')

  fillTraveller(desk)
  // Everything else is complete here, so the temperature above 45 is what stops the save. It is
  // emptied as well, and the message repeats the value.
  desk.state.form.temp = '48'
  desk.setSymptoms(1)
  desk.toggleQuickSymptom('pain')
  await desk.submitCapture()
  expect(await screenings()).toEqual([])
  expect(desk.state.form.temp).toBe('')
  expect(desk.state.fieldErrors.temp).toBe('48°C exceeds survivable limit (max 45°C). Cleared.')
})

describe('a traveller who was saved in the last minutes', () => {
  async function answer(role: 'cancel' | 'confirm', meanwhile = () => {}) {
    // Only the date is faked, so the wait for the alert still runs in real time.
    vi.useFakeTimers({ toFake: ['Date'] })
    fillTraveller(desk)
    await desk.submitCapture()
    // Otherwise the pause after the first save would turn the second away before anything is
    // asked.
    desk.state.saveCooldown = false
    vi.setSystemTime(Date.now() + 20_000)

    // The same words in another order still count as the same traveller.
    fillTraveller(desk, 'Bell Anna')
    // Not awaited yet, since this save goes on only after the question has been answered.
    const saving = desk.submitCapture()
    const button = await vi.waitFor(() => {
      const found = document.querySelector<HTMLElement>(
        `ion-alert:not(.overlay-hidden) .alert-button-role-${role}`,
      )
      if (!found) throw new Error('Nothing was asked')
      return found
    })
    const question = document.querySelector('ion-alert .alert-message')?.textContent
    expect(question).toBe('ANNA BELL · ENTRY · saved 1 min ago. Save this as a second screening?')
    await desk.submitCapture() // A press while the question is open does nothing.
    // A save that waits for an answer does not count as under way.
    expect(desk.state.saving).toBe(false)
    meanwhile()
    button.click()
    await saving
    // The next test looks for an alert in the same document and must not find this one.
    document.querySelector('ion-alert')?.remove()
  }

  it('is shown instead of saved again', async () => {
    await answer('cancel')
    expect(await screenings()).toHaveLength(1)
    expect(desk.state.openRecord?.traveler_full_name).toBe('ANNA BELL')
    expect(desk.state.form.name).toBe('Bell Anna')
  })

  it('is not shown once the officer has signed out', async () => {
    await answer('cancel', signOut)
    expect(desk.state.openRecord).toBeNull()
  })

  it('is saved again when the officer insists', async () => {
    await answer('confirm')
    expect(await screenings()).toHaveLength(2)
  })
})

// The form is filled while the session is still good, so the save itself has to look at the
// session again. The refusal leaves the form as it was.
it.each([
  ['Session expired — log in again', () => sessionStorage.removeItem(AUTH_KEY)],
  ['Session expired — log in again', () => actAs({ is_active: false })],
  ['No permission to screen at this POE', () => actAs({ poe_code: null })],
])('refuses with %j when the session has changed under the form', async (error, change) => {
  fillTraveller(desk)
  change()
  await desk.submitCapture()
  expect(desk.state.viewError).toBe(error)
  expect(await screenings()).toEqual([])
  expect(desk.state.form.name).toBe('ANNA BELL')
})

it('finishes the write of a save that outlives its session, and shows nothing of it', async () => {
  fillTraveller(desk)
  markSymptomatic()
  // The synchronous flush reacts at the very moment when `saving` first changes. The microtask
  // then lets the running code get to its next wait, so the session ends in the middle of the save
  // and not before it.
  watch(
    () => desk.state.saving,
    () => queueMicrotask(signOut),
    { flush: 'sync', once: true },
  )
  await desk.submitCapture()
  expect([await screenings(), await referrals()]).toMatchObject([[{}], [{}]])
  expect(desk.state).toMatchObject({ lastSaved: null, overlay: null, viewError: '' })
})

// In the first row the draft is still that of the saved traveller and has to be gone. In the
// second it has come to hold somebody else and has to stay.
it.each([
  ['ANNA BELL', ''],
  ['OTTO LUND', 'OTTO LUND'],
])('a page that was left during its save finds the draft of %s as "%s"', async (drafted, found) => {
  fillTraveller(desk)
  const leave = () => {
    const draft = sessionStorage.getItem(CAPTURE_DRAFT_KEY) ?? ''
    // Changes the name and nothing else; for ANNA BELL the draft stays as it is.
    sessionStorage.setItem(CAPTURE_DRAFT_KEY, draft.replace('ANNA BELL', drafted))
    desk.close()
  }
  watch(() => desk.state.saving, leave, { flush: 'sync', once: true })
  await desk.submitCapture()
  expect(await screenings()).toMatchObject([{ traveler_full_name: 'ANNA BELL' }])
  const later = await openView()
  expect(later.state.form.name).toBe(found)
  later.close()
})

// Hidden characters alone make no name, nor does a single letter among them. Control characters
// and direction marks are dropped and a tab becomes a space, but the zero-width non-joiner in the
// last name stays, as it belongs to the spelling.
it.each([
  ['\u200B\u200B\u200B', null],
  ['A\u200D\u3164 \u0007', null],
  ['\u202EANNA\u0000\tBELL\u0007', 'ANNA BELL'],
  ['علی\u200Cرضا', 'علی\u200Cرضا'],
])('stores the name %j as %j, and nothing hidden in the address', async (typed, stored) => {
  fillTraveller(desk, typed)
  // The line break becomes a space, and the spaces left around the dropped characters shrink to
  // one.
  desk.state.journey.address = 'Hill\u0000 \u202E Road\n5'
  await desk.submitCapture()
  expect(desk.derived.missingKeys).toEqual(stored ? [] : ['name'])
  expect(await screenings()).toMatchObject(
    stored ? [{ traveler_full_name: stored, destination_address_text: 'Hill Road 5' }] : [],
  )
})
