/*
 * Drives the follow-up screen as a user would, against a simulated server, and checks what is
 * listed, told and posted. A test typically puts travellers on the server, opens the screen, and
 * then presses buttons or lets time pass. Faulty answers are set up beforehand, and holdBack keeps
 * an answer waiting until the test lets it go, which fixes the order of events. The last test
 * calls the request function directly, without a screen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { readLogQueue } from '@/records/logger/logQueue'
import { startPhone } from '@/records/sync/testing'
import {
  actAs,
  appears,
  find,
  goTo,
  holdClock,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
} from '@/shell/testing'
import { holdTime, pass } from '@/testingLine'
import type { AppServer } from '../../../app-server/appServer'
import { fillCheckin } from '../../../app-server/rows/followUps'
import { followupApiRequest, followupLoadErrorText } from './followupApi'
import { act, follow, holdBack, listBecomes, listed, posted } from './testing'

let server: AppServer
const open = () => openScreen('/FollowUpQueue', 'screener')
const answerWith = (path: string, data: object) =>
  server.fail(path, { status: 200, body: { success: true, data } })
const signInPage = () => new Response('<html>Welcome to the hotel</html>')

beforeEach(() => {
  server = startPhone()
})
// Fake timers and the rehearsed moment are global and would leak into the next test.
afterEach(() => {
  vi.useRealTimers()
  globalThis.__FU_NOW = undefined
})

test('the overdue come first, and an answer files the traveller under the next days', async () => {
  // Ada has missed days behind her. Bea has answered up to day 4, so day 5 is due today, and Cleo,
  // who has answered day 5, belongs to the coming days. Dora is through with all 21.
  follow(server, 'Ada')
  follow(server, 'Bea', { answeredUntil: 4 })
  follow(server, 'Cleo', { answeredUntil: 5 })
  follow(server, 'Dora', { day: 21, answeredUntil: 21 })
  await open()
  await listBecomes(['Ada'])
  expect(textOf()).toMatch(/Call the 1 person .* 2 missed .* Day 5 of 21 · due \d\d \w+, \d\d:00/)
  await press('Next 7 days 1')
  await listBecomes(['Cleo'])

  await press('Overdue 1')
  await act('Ada', 'Record: Well')
  await told('Saved: Ada is well')
  await appears('No overdue check-ins')
  expect(posted(server, 'outcome')).toEqual([{ outcome: 'OK', user_id: 1 }])
  await press('Next 7 days 2')
  await listBecomes(['Ada', 'Cleo'])
  await press('1 traveller has no more check-ins · Show')
  await listBecomes(['Dora'])
  // The list of those who are finished belongs to none of the groups, so no group button stays
  // pressed.
  expect(shown('[aria-pressed=true]')).toEqual([])

  await goTo('/home')
  await goTo('/FollowUpQueue')
  // Nobody is overdue any more, so the reopened screen shows those due today.
  await listBecomes(['Bea'])
})

test('a queue left open follows colleagues and the day, and keeps its rows when that fails', async () => {
  holdClock(new Date().setHours(12))
  const ada = follow(server, 'Ada')
  follow(server, 'Bea', { answeredUntil: 4 })
  await open()
  await listBecomes(['Ada'])
  // Written straight into the server's state, as if a colleague had answered; the open screen has
  // to pick it up within 30 seconds.
  fillCheckin(server.state, ada, { day_no: 5, status: 'OK', answered_via: 'OFFICER' })
  await vi.advanceTimersByTimeAsync(30_000)
  await appears('No overdue check-ins')
  expect(textOf()).toContain('Overdue 0 Today 1')

  // One day on, Bea's unanswered day 5 is overdue and Ada's day 6 is due, which gives 1 and 1.
  vi.setSystemTime(Date.now() + 86_400_000)
  await vi.advanceTimersByTimeAsync(30_000)
  await listBecomes(['Bea'])
  expect(textOf()).toContain('Overdue 1 Today 1')

  server.fail('/follow-up/queue?summary', { status: 503 })
  await vi.advanceTimersByTimeAsync(30_000)
  await appears('The server answered 503 · Fault 503 · Saved copy from')
  expect(listed()).toEqual(['Bea'])
  setOnline(false)
  await appears('Offline · Saved copy from')
})

test('a later page keeps the rows when it fails, and skips nobody when others have left', async () => {
  for (let n = 1; n <= 52; n += 1) follow(server, `T${n}`)
  await open()
  await act('T1', 'Record: Unreachable')
  await appears('Overdue 51')
  server.fail('/follow-up/queue?group', { status: 503, body: { error: { message: 'Busy' } } })
  await press('Load more · 2 left')
  await appears('The server answered 503 · Busy')
  // Of 52 travellers the first page held 50. T1 has left it, so 49 stay and 2 are still to come.
  // Asking on from position 50 would now skip one of them.
  expect(listed()).toHaveLength(49)

  await press('Load more · 2 left')
  await appears('T52')
  expect(listed()).toHaveLength(51)
  expect(find(/Load more/)).toBeUndefined()
})

test('an emptied page is not an emptied group', async () => {
  const { id } = follow(server, 'Ada')
  follow(server, 'Bea')
  // A page of one out of two: once Ada is answered it has no row left, yet Bea is still in the
  // group.
  answerWith('/follow-up/queue?group', { rows: [{ id, name: 'Ada' }], next_cursor: '0', count: 2 })
  await open()
  await act('Ada', 'Record: Well')
  await listBecomes(['Bea'])
})

test('the rows come back when an action overtakes a refresh', async () => {
  follow(server, 'Ada')
  follow(server, 'Bea')
  await open()
  const save = holdBack('/outcome')
  await act('Ada', 'Record: Well')
  // This answer is not let go again, so Bea's row has to come back by way of the save.
  holdBack('summary')
  await press('Refresh')
  expect(listed()).toEqual([])
  save()
  await listBecomes(['Bea'])
})

test('a page that is left for another group is no failure', async () => {
  follow(server, 'Bea', { answeredUntil: 4 })
  const release = holdBack('group=due_today')
  await open()
  // Leaves the group while its page is still on the way, which must not be logged as a failed
  // load.
  await press('Next 7 days 0')
  release()
  await appears('Nothing due in the next 7 days')
  await press('Today 1')
  await listBecomes(['Bea'])
  expect(JSON.stringify([readLogQueue(), server.requests])).not.toContain('CASE_OPEN_FAILED')
})

test('a sign-in page is neither an empty queue nor a saved answer', async () => {
  follow(server, 'Ada')
  // Let go at once: holdBack serves here just to swap the answer for a page of HTML.
  holdBack('summary', signInPage())()
  await open()
  await appears('Could not load the follow-up list The request failed')
  await press('Try again')

  holdBack('/outcome', signInPage())()
  await act('Ada', 'Record: Well')
  await told('The request failed')
  expect(listed()).toEqual(['Ada'])
})

test('an older server’s whole lists fill the groups, and an empty queue names the place', async () => {
  answerWith('/follow-up/queue?summary', { overdue: [], due_today: [{ id: 1, name: 'Ada' }] })
  await open()
  await listBecomes(['Ada'])
  expect(server.requests.filter(({ path }) => path.includes('group='))).toEqual([])
  // The prepared answer is used up by now, and the server itself has nobody under follow-up.
  await press('Refresh')
  await appears('No one is under follow-up in Northgate Land Post')
})

test('without a network a known number is still dialled, and nothing is written', async () => {
  const dial = vi.spyOn(window, 'open').mockReturnValue(null)
  follow(server, 'Ada', { phone: '+1 555 0100' })
  follow(server, 'Bea', { phone: null })
  await open()
  await act('Ada', 'Call')
  await act('Bea', 'Call')
  await told('No phone number on file')
  await act('Bea', 'Send check-in now')
  await told('Not sent: The traveller left no phone number or email')

  setOnline(false)
  await act('Ada', 'Call')
  await act('Bea', 'Call')
  await told('This phone has not loaded the number yet. Try again when online.')
  await act('Ada', 'Record: Well')
  await told('A connection is needed. Try again when online.')
  expect(dial.mock.calls.map(([link]) => link)).toEqual(['tel:+15550100', 'tel:+15550100'])
  // The one call posted is Ada's from when the phone was online. Bea has no number, and offline
  // neither a call nor an outcome is sent.
  expect([posted(server, 'call').length, posted(server, 'outcome').length]).toEqual([1, 0])
})

test('an action that comes too early, and a number that did not arrive, say so', async () => {
  follow(server, 'Ada')
  follow(server, 'Bea')
  const { id } = follow(server, 'Cleo')
  await open()
  // Holds the refresh that follows Ada's save, so her action is still unfinished when Bea's is
  // tried.
  const refresh = holdBack('summary')
  await act('Ada', 'Record: Well')
  await told('Saved: Ada is well')
  await act('Bea', 'Record: Unreachable')
  await told('Not started — the last action is still being saved. Try again.')
  refresh()
  await appears('Overdue 2')
  expect(posted(server, 'outcome')).toHaveLength(1)

  server.fail(`/follow-up/${id}?`, { status: 503, body: { message: 'Busy' } })
  await act('Cleo', 'Call')
  await told('Busy')
  // The answer succeeds but has no traveller in it, which has to be told as a failure and not as a
  // missing phone number.
  answerWith(`/follow-up/${id}?`, {})
  await act('Cleo', 'Call')
  await told('The request failed')
})

test('queue and history go on after 8 s, and take what comes later', async () => {
  holdTime()
  follow(server, 'Ada')
  server.fail('/follow-up', { answerMs: 20_000 }, Number.POSITIVE_INFINITY)
  await open()
  const isTold = () => textOf().includes('The server did not answer')
  expect(await pass(60_000, isTold)).toBeLessThan(9000)
  expect(await pass(60_000, () => listed().length > 0)).toBeLessThan(40_000)
  // The result is the time until the condition holds, so the full three minutes mean that the
  // message did not show again.
  expect(await pass(3 * 60_000, isTold)).toBe(3 * 60_000)

  await press(/^Ada .*Day/, 'Full history')
  expect(await pass(60_000, isTold)).toBeLessThan(9000)
  expect(textOf()).not.toContain('Said they are well')
  expect(await pass(60_000, () => textOf().includes('Said they are well'))).toBeLessThan(13_000)
  expect(isTold()).toBe(false)
})

test('a request carries the rehearsed moment, and ends after 15 seconds', async () => {
  actAs('screener')
  vi.useFakeTimers()
  globalThis.__FU_NOW = '2026-03-11 10:00'
  // Longer than the 15 seconds given to a request without goOn, so the timeout comes first.
  server.fail('/follow-up', { delayMs: 60_000 })
  const answer = followupApiRequest(['7'])
  await vi.advanceTimersByTimeAsync(15_000)
  const { failure } = await answer
  expect(failure && followupLoadErrorText(failure)).toBe('The server did not answer')
  const asked = server.requests.map(({ path }) => path)
  // The moment goes along as _now, with its space and colon encoded.
  expect(asked).toContain('/follow-up/7?user_id=1&_now=2026-03-11%2010%3A00')
})
