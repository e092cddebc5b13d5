/*
 * Drives the war room screen of an alert against a test server, and checks both what is shown and
 * what is written. Before each test of the first group a fresh world of alerts is made; a test
 * opens the screen in some role, acts through the labels of its controls, then reads the screen,
 * the last toast or the last write. A colleague's work is imitated by changing the server's state
 * directly, so the screen has to ask again to learn of it. The second group opens no screen and
 * calls the functions that derive rows, labels and days from a case.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { setLang } from '@/shell/language/translate'
import { takePhoto } from '@/shell/plugins/takePhoto'
import {
  appears,
  find,
  openScreen,
  press,
  pressBackKey,
  setOnline,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import {
  acknowledgeAlert,
  addComment,
  addEvidence,
  closeAlert,
  logEvent,
  recordOutcome,
} from '../../../app-server/rows/alertWork'
import { readCaseFile } from '../lifecycle/caseFile/caseFile'
import { listCachedAlerts } from '../lifecycle/caseFile/caseFileCache'
import { flushAlertOutbox } from '../lifecycle/outbox/flush'
import { alertWrites, startWithAlerts } from '../lifecycle/testing'
import { eventually } from '../testing'
import {
  assessmentRows,
  contactRows,
  demographicsRows,
  journeyRows,
} from './caseRecord/caseDetails'
import { vitalTiles } from './frame/vitals'
import { timelineDays } from './panes/timelineDays'
import { travellerLabel } from './texts'

// Vitest lifts these calls above the imports, so the screen gets the mocks as well. `isTold` reads
// the calls of the toast, and the photo test decides what the camera answers.
vi.mock('@/shell/plugins/takePhoto')
vi.mock('@/shell/widgets/toasts')
vi.mock('../notices/alertNotifier')

/**
 * Replaced before each test of the first group. The helpers read it when they are called, so they
 * work on the current one.
 */
let world: ReturnType<typeof startWithAlerts>

/**
 * Returns once the routing heading is there, so a test in which the case does not load has to call
 * `openScreen` itself.
 */
async function enter({ id }: { id: number }, who: string) {
  const router = await openScreen(`/alerts/${id}/war-room`, who)
  await appears('Geography & routing')
  return router
}

/** Waits for a field of a sheet that is still opening. */
async function fill(label: string, text: string) {
  await press(label)
  await type(label, text)
}

/**
 * Looks at the latest toast alone: a later toast hides the expected one, and an older toast with
 * the same text passes if nothing was said since.
 */
const isTold = (text: string) =>
  vi.waitFor(() => expect(vi.mocked(castrelToast).mock.lastCall?.[0]).toBe(text))
/**
 * Undefined until a first write has reached the server.
 */
const lastWrite = () => alertWrites(world.server).at(-1)?.body
const sheetText = () => shown('ion-modal')[0]
/**
 * A sheet counts as shut once the named button can no longer be found, so the name must not occur
 * elsewhere on the screen.
 */
const isShut = (button: string) => vi.waitFor(() => expect(find(button)).toBeUndefined())

describe('the war room', () => {
  beforeEach(() => {
    world = startWithAlerts('pheoc')
  })

  // Each row holds the role, the alert, the one next step and whether there is a menu of more
  // actions. `as const` keeps the alert names literal, which lets `world[which]` pass the type
  // check.
  it.each([
    ['district', 'open', 'Add comment', false],
    ['pheoc', 'open', 'Acknowledge', true],
    ['pheoc', 'blocked', 'Close case', true],
    ['pheoc', 'closed', 'Add comment', false],
    ['national', 'closed', 'Reopen', true],
  ] as const)('offers %s on the %s alert "%s"', async (who, which, next, hasMore) => {
    await enter(world[which], who)
    expect(shown('.next-step')).toEqual([next])
    expect(Boolean(find('More actions'))).toBe(hasMore)
  })

  it("adds the server's rights to the phone's own", async () => {
    const data = { alert: world.open, permissions: { can_close: true } }
    // `fail` replaces the next answer whatever its status. This one is a success that allows
    // closing, and the officer at the post is then offered it.
    world.server.fail('/alerts', { status: 200, body: { success: true, data } })
    await enter(world.open, 'post')
    expect(shown('.next-step')).toEqual(['Close'])
  })

  it('shows the case without the symptoms that were denied, and leads to its register', async () => {
    const router = await enter(world.blocked, 'secondary')
    expect(textOf()).toMatch('4 symptoms 2 exposures')
    await press('Case file')
    await appears('1 suspected case')
    // A plain string must occur as one unbroken run, so a denied symptom between Weakness and
    // Exposures would break the match.
    expect(textOf()).toMatch('Symptoms · 4 Diarrhea Vomiting Severe dehydration Weakness Exposures')
    await press('Open')
    // A uuid is written with 36 characters, so the link names the case by its uuid and not by a
    // server number.
    expect(router.currentRoute.value.fullPath).toMatch(/^\/primary-screening\/records\?open=.{36}$/)
  })

  it('says once that there is no such alert, and shows no copy that it does not have', async () => {
    await openScreen('/alerts/999999/war-room', 'pheoc')
    await appears('Not found This case is no longer accessible.')
    expect(textOf()).not.toMatch('Showing only what is saved')
  })

  it('says why an alert cannot be shown, and tries again', async () => {
    // The fault is spent on one request, so Retry meets a server that answers normally.
    world.server.fail('/alerts', { status: 500, body: {} })
    await openScreen(`/alerts/${world.open.id}/war-room`, 'pheoc')
    await appears('Could not load Could not load case file.')
    await press('Retry')
    await appears('Bernard Chomba')
  })

  it('asks nothing more once it was left', async () => {
    // The delay keeps the case file on its way while the screen is left.
    world.server.fail(`/alerts/${world.open.id}/case-file`, { delayMs: 300 })
    const router = await openScreen(`/alerts/${world.open.id}/war-room`, 'pheoc')
    await router.push('/alerts/0/war-room')
    // The late answer still reaches the cache. Waiting for that matters, since before it the check
    // below would pass merely because nothing had happened yet.
    await vi.waitFor(() => expect(listCachedAlerts()).toHaveLength(1))
    await flushPromises()
    expect(world.server.requests.filter(({ path }) => /advisor|inbox/.test(path))).toEqual([])
  })

  it('draws every pane of a case file whose members have the wrong shape', async () => {
    // The first three entries are no objects at all, while the last is an object whose members
    // have the wrong types, so both the reading of items and that of their fields are tried.
    const odd = [null, 7, 'text', { id: {}, created_at: [], status: 3, confidence: 'much' }]
    const lists = ['followups', 'blockers', 'timeline', 'comments', 'evidence', 'breach_reports']
    const findings = ['suspected_diseases', 'symptoms', 'exposures', 'travel', 'samples', 'actions']
    const data = {
      ...Object.fromEntries([...lists, ...findings].map(name => [name, odd])),
      alert: { status: 4, risk_level: [], created_at: {}, traveler_gender: 1, country_code: 9 },
      screening: { temperature_value: 'warm', temperature_unit: 1, traveler_dob: {} },
      advisor: { recommendation: 'rest', rules_fired: odd },
      permissions: 'all',
    }
    world.server.fail('/alerts', { status: 200, body: { success: true, data } }, 3)
    await enter(world.open, 'pheoc')
    for (const tab of document.querySelectorAll<HTMLElement>('[role=tab]')) {
      tab.click()
      // The pane is drawn after the tap has been handled, so the pending promises must run before
      // its text is read.
      await flushPromises()
      expect(shown('[role=tabpanel]')[0]).toMatch(/\w/)
      expect(textOf()).not.toMatch(/undefined|NaN|\[object/)
    }
  })

  it('hides the fields of an untested case, and still sends what they held', async () => {
    await enter(world.open, 'pheoc')
    await press('More actions', /^Record outcome/)
    await fill('Lab status', 'POSITIVE')
    await type('Lab method', 'PCR')
    // The method has to be typed before this change, since its field is there only while the
    // status tells of a test.
    await type('Lab status', 'NOT_TESTED')
    expect(textOf()).not.toMatch('Lab method')
    await press(/Confirmed$/, 'Save outcome')
    await appears('Recorded outcome Confirmed Lab: Not tested')
    expect(lastWrite()).toMatchObject({ case_classification: 'CONFIRMED', lab_test_method: 'PCR' })
    expect(lastWrite()).not.toHaveProperty('source')
  })

  it('begins with the recorded outcome, and changes only what its officer changes', async () => {
    // Names the state and the alert on which the server's own functions act, past any request of
    // the phone.
    const deed = { state: world.server.state, alert: world.open }
    const why = { case_classification_reason: 'Two positive tests' }
    const confirmed = { case_classification: 'CONFIRMED', lab_status: 'POSITIVE', ihr_notified: 1 }
    await enter(world.open, 'pheoc')
    // Recorded after the case file was loaded, so the form can begin with this outcome only if the
    // phone has asked again.
    recordOutcome(deed, { ...confirmed, ...why })
    await press('More actions', /^Record outcome/)
    await fill('Notes', 'The family knows')
    await appears('IHR reference')
    await press('Save outcome')
    await isShut('Save outcome')
    const notes = 'The family knows'
    // The stored 1 of `ihr_notified` goes out as true. The other recorded values return unchanged
    // beside the new notes.
    expect(lastWrite()).toMatchObject({ ...confirmed, ...why, ihr_notified: true, notes })

    recordOutcome(deed, { ...confirmed, ...why, lab_status: 'NEGATIVE', notes: 'Tested again' })
    await press('More actions', /^Record outcome/)
    await press(/Discarded$/)
    await eventually(() => expect(find('Lab status', document)).toBeDefined())
    await press('Save outcome')
    await isShut('Save outcome')
    // Picking Discarded empties the reason, which explained the confirmation, but the lab status
    // and the notes stay as they were recorded.
    expect(lastWrite()).toMatchObject({
      case_classification: 'DISCARDED',
      case_classification_reason: '',
      lab_status: 'NEGATIVE',
      notes: 'Tested again',
    })
  })

  it('logs a breach once both its texts explain something', async () => {
    await enter(world.open, 'pheoc')
    // With both texts empty only the root cause is complained of; the plan gets its turn once the
    // cause is long enough.
    await press('More actions', /^Log SLA breach/, 'Log breach')
    await isTold('Root-cause text ≥10 chars.')
    await type('Root cause text (≥10 chars)', 'No signal all night')
    await press('Log breach')
    await isTold('Mitigation plan ≥10 chars.')
    await type('Mitigation plan (≥10 chars)', 'A second duty phone')
    await type('Elapsed hours', '30.5')
    await press('Log breach')
    await isShut('Log breach')
    // The phase and the target were not touched, so NOTIFY with 24 hours is what the form begins
    // with. The typed hours go out as a number.
    expect(lastWrite()).toMatchObject({ phase: 'NOTIFY', target_hours: 24, elapsed_hours: 30.5 })

    // The next breach has another cause.
    await press('More actions', /^Log SLA breach/, 'Log breach')
    // Had the form kept its texts, this press would have logged a second breach instead of
    // complaining.
    await isTold('Root-cause text ≥10 chars.')
  })

  it('keeps what was typed until the server has taken it', async () => {
    await enter(world.open, 'pheoc')
    await press('Comments')
    await type('Add a comment…', ' Seen ')
    world.server.fail('/alerts', { status: 403 })
    await press('Post')
    await isTold('Fault 403')
    // Nothing is typed again, so this can succeed only if the refusal left the text in the field.
    await press('Post')
    await appears(/Esther Tembo · .* Seen/)
    expect(document.querySelector('textarea')?.value).toBe('')

    await press('More actions', /^Escalate Route/)
    // Eleven characters with its spaces but nine without, so the minimum of ten is measured on the
    // trimmed text. The accepted reason below is nevertheless sent with its spaces.
    await fill('Reason (≥10 chars) *', ' Too short ')
    await press('Escalate')
    await isTold('Reason must be ≥10 chars.')
    await fill('Reason (≥10 chars) *', ' Long enough ')
    world.server.fail(`/alerts/${world.open.id}/escalate`, { status: 409 })
    await press('Escalate')
    await isTold('Fault 409')
    await press('Escalate')
    await isShut('Cancel')
    expect(lastWrite()).toMatchObject({ to_level: 'PHEOC', reason: ' Long enough ', notify: true })
  })

  it('hands no national alert down unless its officer picks a level', async () => {
    world.open.routed_to_level = 'NATIONAL'
    await enter(world.open, 'national')
    // An empty pick leaves the level that the form offers. The first round therefore stays at
    // NATIONAL, the second moves the alert to DISTRICT, and the third is offered PHEOC, the next
    // level up from there.
    for (const pick of ['', 'DISTRICT', '']) {
      await press('More actions', /^Escalate Route/)
      await fill('Reason (≥10 chars) *', 'Long enough')
      if (pick) await type('To level *', pick)
      await press('Escalate')
      await isShut('Cancel')
    }
    const levels = alertWrites(world.server).map(({ body }) => Object(body).to_level)
    expect(levels).toEqual(['NATIONAL', 'DISTRICT', 'PHEOC'])
  })

  it('queues a task whole, though its form is emptied', async () => {
    await enter(world.open, 'pheoc')
    setOnline(false)
    await press('Tasks', 'Add')
    await fill('Action label *', 'Call the family')
    await type('Due', '2027-01-05T14:30')
    await type('Blocks closure?', 'true')
    await press('Create')
    await appears('1 queued · offline')
    setOnline(true)
    // The typed date loses its T and gains seconds, the choice 'true' becomes a boolean, and the
    // officer's user id is added although no field asks for it.
    const task = {
      action_label: 'Call the family',
      due_at: '2027-01-05 14:30:00',
      blocks_closure: true,
      created_by_user_id: 7,
    }
    await vi.waitFor(() => expect(lastWrite()).toMatchObject(task))
  })

  it('shows what became of queued writes, once the outbox was gone through', async () => {
    const { open, server } = world
    const loads = () => server.requests.filter(({ path }) => /case-file/.test(path)).length
    await enter(open, 'national')
    await press('Comments')
    setOnline(false)
    await type('Add a comment…', 'Seen')
    await press('Post', 'More actions', /^Declare PHEIC/)
    await appears('2 queued · offline')
    // The alert is closed while two writes wait on the phone. Once online, the comment is still
    // taken, but the declaration is refused because of the close.
    closeAlert({ state: server.state, alert: open }, 'RESOLVED', null)
    const before = loads()
    setOnline(true)
    await appears('Declare PHEIC Refused by the server: This alert is already closed. Discard')
    await appears(/· .* Seen/)
    expect(textOf()).not.toMatch('Syncing')
    expect(shown('.next-step')).toEqual(['Reopen'])
    // A further pass through the outbox must not load the case again: two queued writes lead to
    // one load, not to one each.
    await flushAlertOutbox()
    await flushPromises()
    expect(loads()).toBe(before + 1)

    await press('Discard')
    await appears('Discard this change?')
    // A question that is still opening hears no answer.
    await eventually(() => {
      document.querySelector<HTMLElement>('ion-alert .alert-button-role-destructive')?.click()
      expect(textOf()).not.toMatch('Refused by the server')
    })
    // Discarding a refused write loads the case file once more, hence the second load since the
    // network came back.
    await eventually(() => expect(loads()).toBe(before + 2))
    expect(localStorage.getItem('ALERT_OUTBOX_V1')).toBe('[]')
  })

  it('loads what it could not load without a network, once', async () => {
    const { open, server } = world
    const loads = () => server.requests.filter(({ path }) => /case-file/.test(path)).length
    await enter(open, 'pheoc')
    setOnline(false)
    // Entered again without a network, the screen is drawn from what the phone has kept, and a
    // load remains owed.
    await enter(open, 'pheoc')
    closeAlert({ state: server.state, alert: open }, 'RESOLVED', null)
    const before = loads()
    setOnline(true)
    await appears('Closed')
    await eventually(() => expect(textOf()).not.toMatch('Refreshing'))
    // The owed load has been made by now, so losing and regaining the network must not cause
    // another.
    setOnline(false)
    setOnline(true)
    await flushPromises()
    expect(loads()).toBe(before + 1)
  })

  it('follows colleagues while no sheet is open, and moves nothing that its officer does', async () => {
    // Only the date and the intervals are faked. That lets `turn` fire the regular refresh at
    // will, while promises and plain timeouts run as usual.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
    onTestFinished(() => void vi.useRealTimers())
    const { open, server } = world
    const deed = { state: server.state, alert: open }
    const turn = () => vi.advanceTimersByTimeAsync(30_000)
    await enter(open, 'national')
    await press('Comments')
    await type('Add a comment…', 'Half a thou')
    acknowledgeAlert(deed)
    addComment(deed, 'The family knows')
    // The slow answer leaves a moment in which a notice of refreshing would show, so its absence
    // below means something.
    server.fail(`/alerts/${open.id}/case-file`, { delayMs: 100 })
    await turn()
    expect(textOf()).not.toMatch('Refreshing')
    await appears('The family knows')
    expect(shown('.next-step')).toEqual(['Close case'])
    expect(document.querySelector('textarea')?.value).toBe('Half a thou')

    await press('More actions', /^Escalate Route/)
    // Closed while the escalation sheet is open. A turn passes and the next step stays the same;
    // only after Cancel does the screen show that the alert is closed.
    closeAlert(deed, 'RESOLVED', null)
    await turn()
    await flushPromises()
    expect(shown('.next-step')).toEqual(['Close case'])
    await press('Cancel')
    await eventually(() => expect(shown('.next-step')).toEqual(['Reopen']))
  })

  it('keeps its advice and notices while the server fails to renew them', async () => {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
    onTestFinished(() => void vi.useRealTimers())
    const { blocked, server } = world
    await enter(blocked, 'pheoc')
    await press('Advisor')
    await appears('Next action')
    const advice = shown('[role=tabpanel]')
    const asked = () => server.requests.filter(({ path }) => /advisor/.test(path)).length
    const before = asked()
    server.fail(`/alerts/${blocked.id}/advisor`, { status: 503 })
    await vi.advanceTimersByTimeAsync(30_000)
    // Waits until the failing request was really made, as unchanged advice would prove nothing
    // before that.
    await eventually(() => expect(asked()).toBe(before + 1))
    await flushPromises()
    expect(shown('[role=tabpanel]')).toEqual(advice)
  })

  it("sends no colleague's words about a traveller to the translation service", async () => {
    // The language outlives a test, so it is set back even if an expectation fails.
    onTestFinished(() => setLang('en'))
    const case_classification_reason = 'His sister fell ill in Ngoma'
    const outcome = { case_classification: 'CONFIRMED', case_classification_reason }
    recordOutcome({ state: world.server.state, alert: world.blocked }, outcome)
    await enter(world.blocked, 'pheoc')
    await press('Close case', /^Resolved — recovered/, /^Skip/)
    setLang('fr')
    // The label has turned French while the colleague's sentence is still in the words that he
    // wrote.
    await appears(/Clôture : .* His sister fell ill in Ngoma/)
    // `getItem` gives null only for an absent key, so not even an empty queue may have been
    // stored.
    expect(localStorage.getItem('qw_poe_t_queue')).toBeNull()
  })

  it('closes in words, without a code', async () => {
    await enter(world.blocked, 'national')
    for (const step of ['Close case', /^Deceased/, /^Skip/]) {
      await press(step)
      // An empty sheet would pass the search for codes, so some text must be there first.
      await vi.waitFor(() => expect(sheetText()).toMatch(/\w/))
      // An underscore between two word characters gives away a code, such as NOT_TESTED.
      expect(sheetText()).not.toMatch(/\w_\w/)
    }
    expect(sheetText()).toMatch('Cholera')
  })

  it("goes one step back with the phone's back key, and keeps the close open", async () => {
    await enter(world.blocked, 'pheoc')
    await press('Close case', /^Deceased/, /^Skip/)
    await pressBackKey()
    // Skip had led past the blockers, so the first press of the back key returns to them and the
    // second to the choice of intent.
    expect(sheetText()).toMatch('Resolve blockers')
    await pressBackKey()
    expect(sheetText()).toMatch('Close — pick intent')
  })

  it('offers no close once a colleague has closed the alert', async () => {
    await enter(world.blocked, 'pheoc')
    // The screen was loaded before this, so it still offers the close, and only the press finds
    // out that it is too late.
    closeAlert({ state: world.server.state, alert: world.blocked }, 'RESOLVED', null)
    await press('Close case')
    await isTold('Alert was already closed — your device is now in sync.')
    await isShut('Cancel')
    expect(shown('.next-step')).toEqual(['Reopen'])
  })

  it('says first that a colleague has reopened the alert', async () => {
    await enter(world.blocked, 'pheoc')
    const deed = { state: world.server.state, alert: world.blocked }
    logEvent(deed, 'ALERT_REOPENED', 'A contact has fallen ill')
    await press('Close case')
    await isTold('A colleague has changed this alert since.')
    await isShut('Cancel')
    // This time the press gets through to the intents, so the first one has brought the screen up
    // to date.
    await press('Close case', /^Resolved — recovered/)
  })

  it('sends the numbers of a reassignment as numbers, once for two taps', async () => {
    await enter(world.open, 'pheoc')
    await press('More actions', /^Reassign owner/, 'Reassign')
    await isTold('owner_user_id required.')
    await type('New owner user_id *', '6')
    // Clicked directly, without waiting, so that the second tap lands before the first write is
    // answered.
    find('Reassign')?.click()
    find('Reassign')?.click()
    await isShut('Reassign')
    // The list must have exactly one entry, so a second write would fail. The typed '6' arrives as
    // a number, and the level that was not chosen as null.
    expect(alertWrites(world.server)).toMatchObject([{ body: { owner_user_id: 6, level: null } }])
  })

  it('attaches a photo, and links only to web pages', async () => {
    const deed = { state: world.server.state, alert: world.open }
    // This entry is counted among the evidence, but its address is no web page, so it must be
    // missing from the links read at the end.
    addEvidence(deed, { title: 'Trap', external_url: 'javascript:alert(1)' })
    await enter(world.open, 'secondary')
    // One answer for each press of the capture button: first a refusal, which leaves the sheet
    // open, then a photo.
    vi.mocked(takePhoto)
      .mockResolvedValueOnce({ problem: 'Cancelled' })
      .mockResolvedValueOnce({ address: 'blob:photo' })
    await press('Evidence 1', 'Attach', 'Capture photo')
    await isTold('Camera unavailable: Cancelled')
    await press('Capture photo')
    await isShut('Attach URL')
    expect(lastWrite()).toMatchObject({ file_ref: 'blob:photo', uploader_name: 'Ruth Banda' })

    await press('Attach', 'Attach URL')
    await isTold('Provide a https:// URL.')
    // The scheme must be recognised in capitals too; the browser gives it back in lower case in
    // `href`.
    await type('External URL (https)', 'HTTPS://lab.example/1')
    await press('Attach URL')
    // Three entries: the trap, the photo and this link.
    await appears('Evidence · 3')
    const links = [...document.querySelectorAll<HTMLAnchorElement>('[role=tabpanel] a')]
    expect(links.map(link => `${link.href} ${link.rel}`)).toEqual([
      'https://lab.example/1 noopener noreferrer',
    ])
  })
})

describe('what it derives', () => {
  // Goes through `readCaseFile`, so the derived rows get a screening in the shape that the screen
  // reads. `expect.fail` throws, which also rids the type of null.
  const screeningOf = (screening: object) => readCaseFile({ screening }).screening ?? expect.fail()

  // A temperature may come as text, and without a unit it is taken as Celsius. 102.2°F equals 39°C
  // and is a danger, while 98.6°F gets no band. The diastolic pressure of 0 counts as not
  // measured, so 120 stands alone.
  it.each([
    [{ temperature_value: 98.6, temperature_unit: 'F' }, '98.6°F'],
    [{ temperature_value: 102.2, temperature_unit: 'F' }, '102.2°F danger'],
    [{ temperature_value: '35.9' }, '35.9°C warning'],
    [{ pulse_rate: 120, respiratory_rate: 8 }, '120bpm danger,8/min warning'],
    [{ oxygen_saturation: 94, blood_pressure_systolic: 120, bp_diastolic: 0 }, '94%,120mmHg'],
  ])('bands the vital signs %j', (signs, expected) => {
    const tiles = vitalTiles(screeningOf(signs))
    const texts = tiles.map(({ value, unit, band }) => `${value}${unit} ${band?.tone ?? ''}`.trim())
    expect(texts.join()).toBe(expected)
  })

  it('shows a block of the case only for its leading fields', () => {
    // None of these fields is enough to open a block, not even the age of 0. Once the gender is
    // added, the demographics appear and the age shows as 0 months.
    const minor = { seat_number: '4A', emergency_contact_name: 'Ann', traveler_age_years: 0 }
    const blocks = [journeyRows, contactRows, demographicsRows]
    expect(blocks.flatMap(rowsOf => rowsOf(screeningOf(minor)))).toEqual([])
    const infant = demographicsRows(screeningOf({ ...minor, traveler_gender: 'F' }))
    expect(infant.map(row => row.value)).toEqual(['0 months old', 'Female'])
    // 0.17 years times 12 is 2.04, shown as 2 months.
    expect(travellerLabel({ traveler_gender: 'F', traveler_age_years: 0.17 })).toBe(
      'F · 2 months old',
    )
  })

  // A stored 0 may only mean that nobody looked, so it reads as None just where a triage category
  // is held, and with a mere case status there is no row. A 1 needs no such support.
  it.each([
    [{ emergency_signs_present: 0, case_status: 'OPEN' }, undefined],
    [{ emergency_signs_present: 0, triage_category: 'URGENT' }, 'None'],
    [{ emergency_signs_present: 1, case_status: 'OPEN' }, 'PRESENT'],
  ])('tells of emergency signs only where somebody judged them: %j', (held, value) => {
    const row = assessmentRows(screeningOf(held)).find(({ label }) => label === 'Emergency signs')
    expect(row?.value).toBe(value)
  })

  it('puts undated events first, then the days from today back', () => {
    // The empty text makes the undated event. The two March times do not stand side by side but
    // must share a day, and the current time is taken when the test runs, so that it falls on
    // today.
    const times = ['2026-03-02 12:00:00', new Date().toISOString(), '', '2026-03-02 11:00:00']
    const { timeline } = readCaseFile({ timeline: times.map(created_at => ({ created_at })) })
    expect(timelineDays(timeline).map(day => `${day.label}: ${day.items.length}`)).toEqual([
      'Undated: 1',
      'Today: 1',
      'Monday 02 Mar: 2',
    ])
  })
})
