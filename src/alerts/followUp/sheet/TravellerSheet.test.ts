/*
 * Drives the traveller's sheet through the queue screen: its history, the answer form, contacts,
 * calls and failures. The tests put travellers on a test server, open the sheet from a row's menu
 * and read the screen or what was posted. Several hold a reply back or go offline, to check that
 * late answers, notices and the back key leave a started form intact.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import {
  appears,
  find,
  openScreen,
  press,
  pressBackKey,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../../app-server/appServer'
import { fillCheckin } from '../../../../app-server/rows/followUps'
import { rowsOf } from '../../../../app-server/state'
import { act, follow, holdBack, listBecomes, posted } from '../testing'

let server: AppServer
const open = () => openScreen('/FollowUpQueue', 'screener')
/**
 * The button is part of the open sheet, so its absence shows that the sheet is gone.
 */
const closes = () => vi.waitFor(() => expect(find('Record answer')).toBeUndefined())

async function openSheet(name: string, action: string) {
  await act(name, action)
  await vi.waitFor(() => expect(find('Record answer')).toBeDefined())
}

beforeEach(() => {
  server = startPhone()
})

test('the history shows each day, and keeps codes for the support section', async () => {
  // Answers up to day 17 give 17 days well; days 18 and 19 are the 2 without an answer, day 20 is
  // still open, and 1 of the 21 days is left.
  follow(server, 'Ada', { day: 20, answeredUntil: 17, deliveryError: 'SMS_ABSENT_SUBSCRIBER' })
  await open()
  await openSheet('Ada', 'Full history')
  await appears('Well 17 days · No answer 2 days')
  expect(shown('.days li')).toHaveLength(21)
  expect(textOf()).toMatch(/· 1 day left Did not answer the last 2 check-ins/)
  expect(textOf()).toMatch(/Not delivered The message could not be delivered/)
  // The raw codes are looked for in the last details element; the history above it puts the failed
  // delivery in words.
  expect(shown('details').at(-1)).toContain('DAILY_CHECKIN · SMS_ABSENT_SUBSCRIBER')
})

test('who left neither phone nor email is reached at an address', async () => {
  const { id } = follow(server, 'Ada', { phone: null })
  await open()
  await openSheet('Ada', 'Full history')
  await appears('Address The address stands in the screening register.')
  const data = { id, phone_e164: null, destination_address_text: '12 Lake Road, Kora' }
  // Replaces the reply to the next reading of the detail. Sending makes the sheet read it again,
  // and so the address replaces the hint.
  server.fail(`/follow-up/${id}?`, { status: 200, body: { success: true, data } })
  await press('Send now')
  await appears('Address 12 Lake Road, Kora')
})

test('a refused answer stays in the form; a saved one with symptoms raises an alert', async () => {
  follow(server, 'Ada')
  await open()
  await openSheet('Ada', 'Record: Has symptoms…')
  await press('Bleeding', 'Fever')
  // 38,5 with its comma left out: 385 lies above the limit of 45. The form keeps the chosen
  // symptoms, so correcting the number is enough.
  await type('Temperature, °C', '385')
  await press('Save answer')
  await told('The temperature must be a number from 30 to 45.')

  await type('Temperature, °C', '38,5')
  await press('Save answer')
  await told('Saved. An alert was raised for the district team.')
  await appears('Day 5 of 21 · Passed to an officer to call')
  // The comma typed above has become a point on its way to the server.
  expect(textOf()).toContain('Reported symptoms · Officer · Bleeding, Fever · 38.5 °C')
  expect(find('Save answer')).toBeUndefined()
  expect(rowsOf(server.state, 'alerts')).toMatchObject([{ alert_code: 'FOLLOWUP_SYMPTOMATIC' }])
})

test('symptoms that "Well" hides are not sent', async () => {
  follow(server, 'Ada')
  await open()
  await openSheet('Ada', 'Record: Has symptoms…')
  await press('Fever')
  await type('Temperature, °C', '39')
  // Choosing another outcome hides the symptoms without clearing them, so it is the building of
  // the answer that must leave them out.
  await press('Well', 'Save answer')
  await told('Answer saved')
  const answer = { outcome: 'OK', symptom_codes: [], temperature: null, user_id: 1 }
  expect(posted(server, 'outcome')).toEqual([answer])
})

test('an answer that is still on its way moves its own traveller, and no other’s form', async () => {
  follow(server, 'Ada')
  follow(server, 'Bea')
  await open()
  await openSheet('Ada', 'Full history')
  await appears('Earlier check-ins')
  // Returns a function that lets the reply through. Ada's save stays under way while her sheet is
  // closed and Bea's form is begun.
  const save = holdBack('/outcome')
  await press('Record answer', 'Well', 'Save answer', 'Close')
  await closes()
  await openSheet('Bea', 'Record: Has symptoms…')
  await press('Fever')

  save()
  // Ada's row leaves the list although the sheet now shows Bea, whose chosen symptom must survive
  // the late reply.
  await listBecomes(['Bea'])
  expect(shown('.chip[aria-pressed=true]')).toEqual(['Fever'])
})

test('an answer that was started stays over what colleagues do, until it is discarded', async () => {
  // Only intervals are faked, so that 30 seconds of following pass at once while timeouts run in
  // real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const ada = follow(server, 'Ada')
  await open()
  await openSheet('Ada', 'Record: Has symptoms…')
  await press('Fever')
  fillCheckin(server.state, ada, { day_no: 5, status: 'OK', answered_via: 'SMS' })
  await vi.advanceTimersByTimeAsync(30_000)
  // The history takes in the new check-in while the form beside it stays open.
  await appears('Said they are well · Text message')
  await press('Close', 'Keep editing')
  await vi.waitFor(() => expect(find('Keep editing')).toBeUndefined())
  expect(shown('.chip[aria-pressed=true]')).toEqual(['Fever'])
  // Closing asks again, since "Keep editing" left the started answer in place.
  await press('Close', 'Discard answer')
  await closes()
})

test("the phone's back key asks about a started answer while a notice says that it is unsent", async () => {
  follow(server, 'Ada')
  await open()
  await openSheet('Ada', 'Record: Has symptoms…')
  await press('Fever')
  setOnline(false)
  await press('Save answer')
  // The notice has to be up before the back key is pressed, as the test is about which of the two
  // the key acts on.
  await vi.waitFor(() => expect(shown('ion-toast')).toHaveLength(1))
  await pressBackKey()
  await press('Keep editing')
  expect(shown('.chip[aria-pressed=true]')).toEqual(['Fever'])
})

test('the back key closes the question about a started answer, also below a notice of a failure', async () => {
  follow(server, 'Ada')
  await open()
  await openSheet('Ada', 'Record: Has symptoms…')
  await press('Fever')
  // The save will fail with status 500, but not before the question is on screen; the notice then
  // comes up after the question.
  const answer = holdBack('/outcome', new Response(null, { status: 500 }))
  await press('Save answer')
  await pressBackKey()
  await vi.waitFor(() => expect(find('Keep editing')).toBeDefined())
  answer()
  await vi.waitFor(() => expect(shown('ion-toast')).toHaveLength(1))
  await pressBackKey()
  // The key closes the question and not the sheet, which counts as keeping the answer.
  await vi.waitFor(() => expect(find('Keep editing')).toBeUndefined())
  expect(shown('.chip[aria-pressed=true]')).toEqual(['Fever'])
})

test('an enrolled contact joins the queue, and the traveller stays', async () => {
  const contact = { type: 'COMPANION', confidence: 'HIGH', ref: null, phone_e164: null } as const
  follow(server, 'Ada', { contacts: [{ ...contact, name: 'Bea' }] })
  await open()
  await openSheet('Ada', 'Full history')
  await press('Enrol')
  await told('Contact added to follow-up')
  // Two travellers are counted where there was one, so enrolling has added somebody and removed
  // nobody.
  await appears('Overdue 1 Today 0 Next 7 days 1')
  expect(find('Enrol')).toBeUndefined()
})

test('the sheet says what failed: its load, a refresh after a saved action, a call offline', async () => {
  const { id } = follow(server, 'Ada')
  await open()
  server.fail(`/follow-up/${id}?`, { drop: true }, 2)
  await openSheet('Ada', 'Full history')
  await appears('Could not load this traveller No connection · Connect and try again')
  expect(find('Send now')).toHaveProperty('disabled', true)
  // Without a detail there is no number to dial, so the button repeats why the load failed.
  await press('Call now')
  await told('No connection · Connect and try again')
  await press('Try again')
  await appears('Earlier check-ins')

  // The status is 200, but empty data does not pass as a whole detail. The action counts as saved
  // and only the refresh as failed, and the earlier history stays on screen.
  server.fail(`/follow-up/${id}?`, { status: 200, body: { success: true, data: {} } })
  await press('Send now')
  await told('Action saved, but the screen could not refresh. Try again.')
  expect(textOf()).toMatch('Earlier check-ins')

  setOnline(false)
  // The event is made by hand and cancelable, so that the test can see whether the link was kept
  // from opening the dialler.
  const click = new MouseEvent('click', { cancelable: true })
  find('Call now')?.dispatchEvent(click)
  await told('A connection is needed. Try again when online.')
  expect(click.defaultPrevented).toBe(true)
})
