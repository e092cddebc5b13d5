import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { dbDelete, dbGet } from '@/records/database/operations'
import { compactCount } from '@/records/numbers'
import { keepRecord, minutesAgo, startPhone } from '@/records/sync/testing'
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
import type { AppServer } from '../../../../app-server/appServer'
import { type CaseRow, saveCase } from '../../../../app-server/rows/cases'
import { reviseRow } from '../../../../app-server/state'
import { serverTime } from '../../../../app-server/time'
import { updatedLine } from './screen/texts'
import { reviseReferral } from './store/storedReferrals'
import { keepReferrals, pendingReferrals, referElsewhere, storedReferral } from './testing'

/**
 * The id by which the server knows the signed-in secondary officer: claiming a referral must leave
 * it in `assigned_user_id`.
 */
const SECONDARY_ID = 3
/**
 * Told wherever a referral ended without an examination. The tests match it inside longer texts,
 * so a change of wording has to be made here as well.
 */
const UNEXAMINED =
  'Nobody has examined this traveller for this referral. If the traveller is here, screen them again at the primary desk.'
/**
 * What a network with a sign-in page gives instead of the server's reply. The status alone looks
 * like success, so the tests that use it expect an action to fail with "The server answered 200".
 */
const LOGIN_PAGE = { status: 200, body: '<html>Sign in to this network</html>' }

/**
 * Made anew for each test, so requests, faults and rows of one test do not reach the next.
 */
let server: AppServer
beforeEach(() => {
  server = startPhone()
})

/**
 * Waits for the refresh line, in either of its two forms, so that it can also be used by tests
 * that start offline. Put rows on the server before calling this if the first view is to have
 * them.
 */
async function openQueue() {
  const router = await openScreen('/NotificationsCenter', 'secondary')
  await appears(/updated \d+ s ago|not updated yet/)
  return router
}

/**
 * The travellers' names in the order of the cards, which serves both to check the sorting and to
 * see who has been hidden.
 */
const names = () => shown('article h3')
/**
 * Counts from the start of the test, so an empty list proves that no change has been sent at all
 * up to that moment.
 */
const patches = () => server.requests.filter(({ method }) => method === 'PATCH')

/** The text of the toast that shows. */
function tells(text: string) {
  // Reads the `message` property of the toast elements and takes the last one, since an earlier
  // toast may still be in the page.
  const toasts = () => [...document.querySelectorAll('ion-toast')].map(toast => toast.message)
  return vi.waitFor(() => expect(toasts().at(-1)).toBe(text))
}

describe('the board', () => {
  // The numbers after a name are the temperature and the minutes waited. Priority decides first:
  // the three waiting at 39 come before 38 and 37. Among them 23 hours stands before 5 minutes,
  // but 30 hours comes after both, as it belongs to an earlier day. `Begun` is last despite its
  // 39, because somebody is already screening that traveller.
  test('the most urgent stand first, each the longest wait first, and yesterday’s after today’s', async () => {
    referElsewhere(server, 'Routine', 37, 180)
    referElsewhere(server, 'Yesterday', 39, 30 * 60)
    referElsewhere(server, 'High', 38, 29)
    referElsewhere(server, 'Just in', 39, 5)
    referElsewhere(server, 'Overnight', 39, 23 * 60)
    referElsewhere(server, 'Begun', 39, 45).begin()
    await openQueue()

    expect(names()).toEqual(['Overnight', 'Just in', 'Yesterday', 'High', 'Routine', 'Begun'])
    // Skips the three critical cards. 29 minutes is no cause for alarm, 180 minutes reads as 3 h
    // and is marked, and a referral in progress tells when it was made instead of a wait.
    expect(shown('article .age').slice(3)).toEqual([
      'Waiting 29 min',
      'Waiting 3 h, too long',
      'Referred 45 min ago',
    ])
    // The critical are part of the open: five wait, three of them critical. `Begun` counts under
    // "In progress" and not as critical.
    await appears('Open 5 Critical 3 In progress 1 Closed 0 Damaged 0')
    await appears('Oldest: 1d ago')

    await press('In progress')
    expect(names()).toEqual(['Begun'])
    await press('Closed')
    await appears('No referral in this tab right now.')
    // A second press on the chosen tab leaves it, which is why the search below counts its result
    // out of six.
    await press('Closed')
    // Outer spaces and capitals do not matter, and the search looks beyond the name: here the sex
    // and a part of the name find the one card together.
    await type('Search referrals', ' female JUST ')
    await appears('1 result of 6')
    await type('Search referrals', 'nobody')
    await appears('No referral matches "nobody" in this tab.')
    await press('Clear filters')
    expect(names()).toHaveLength(6)
  })

  // Each `arrivedNow` referral reaches the server now, from a screening made earlier. A gap of 120
  // minutes is believed and counts as waiting time. One of 26 hours is taken for a wrong clock, so
  // the wait starts at the arrival and that card drops to the end.
  test('who was screened during an outage has waited since then, unless a clock is wrong', async () => {
    const arrivedNow = (name: string, waited: number) => {
      const { referral } = referElsewhere(server, name, 37, waited)
      referral.created_at = serverTime()
    }
    arrivedNow('Yesterday by a wrong clock', 26 * 60)
    referElsewhere(server, 'Ten minutes', 37, 10)
    arrivedNow('Two hours', 120)
    await openQueue()
    expect(names()).toEqual(['Two hours', 'Ten minutes', 'Yesterday by a wrong clock'])
    expect(shown('article .age')).toEqual([
      'Waiting 2 h, too long',
      'Waiting 10 min',
      'Waiting under a minute',
    ])
  })

  test('offline it shows the phone’s copy, and on a return what another screen has changed', async () => {
    setOnline(false)
    await keepReferrals({ client_uuid: 'Ada', reason_text: 'Coughs', temperature_value: 38 })
    await openQueue()
    await appears('Offline — 1 cached records')
    await press('Normal priority referral for Ada')
    // No server id was kept with this referral, hence "Pending sync". The 38 is shown with one
    // decimal.
    await appears(/Coughs\. Temperature 38\.0 °C\. .* Server ID Pending sync/)

    await goTo('/home')
    // Changes the stored row while another screen is open. Without a network the board can learn
    // of it only by reading the phone's database again on return.
    await reviseReferral('Ada', () => ({ status: 'CLOSED' }))
    await keepReferrals({ client_uuid: 'Ben' })
    await goTo('/NotificationsCenter')
    await vi.waitFor(() => expect(names()).toEqual(['Ben']))
    await press('Closed')
    expect(find('Closed: Ada')).toBeDefined()
  })

  // An empty list has two meanings, nobody waits or nobody could ask, and an officer must not take
  // the second for the first. Before the first reading the counts that need the server are dashes,
  // not zeros, while the number of damaged records is known on the phone itself.
  test('only a server that can be reached tells that nobody waits', async () => {
    const missing = 'Referrals may be missing. They appear here once the server can be reached.'
    setOnline(false)
    await keepReferrals({ client_uuid: 'Ada' })
    await openQueue()
    for (const tab of ['Critical priority waiting', 'In progress', 'Closed']) {
      await press(tab)
      await appears(`This phone has not read the queue yet ${missing}`)
    }
    await appears('Open 1 Critical — In progress — Closed — Damaged 0')

    // With Ada gone from the phone and nobody on the server, the next reading gives a true zero,
    // and the reassuring text may appear.
    await dbDelete('notifications', 'Ada')
    setOnline(true)
    await press('Open referrals')
    await appears('All symptomatic travellers have been attended to.')
    await appears('Open 0 Critical 0 In progress 0 Closed 0')
    // Even after a successful reading, losing the network brings the warning back, since new
    // referrals may have come since.
    setOnline(false)
    await appears(`No open referrals ${missing}`)
  })

  // Of three failed records two count as damaged: `a` with 3 attempts and a conflict, and `b` with
  // 12. `c`, at 2 attempts, does not. `b` is listed first, so "Retry Sync" resets it to zero
  // attempts, and "Dismiss" then meets `a`.
  test('a damaged referral is told in plain words, and retried or dismissed', async () => {
    setOnline(false)
    const failed = (client_uuid: string, sync_attempt_count: number, last_sync_error = '') => ({
      client_uuid,
      sync_attempt_count,
      last_sync_error,
      sync_status: 'FAILED',
    })
    await keepReferrals(failed('a', 3, 'HTTP 409'), failed('b', 12), failed('c', 2))
    await openQueue()
    await press('Damaged records')
    await appears(/2 Damaged Records .* Exceeded 12 retry attempts .* Conflict — duplicate record/)

    await press('Retry Sync')
    await tells('Record reset — queued for retry sync.')
    await press('Dismiss')
    await appears('No damaged records')
    expect(await storedReferral('b')).toMatchObject({
      sync_status: 'UNSYNCED',
      sync_attempt_count: 0,
    })
    // Dismissing marks the row as deleted; it stays in the database.
    expect((await storedReferral('a')).deleted_at).toBeTruthy()
  })

  test('figures and the time of the last refresh are told short', () => {
    // The last number lies just above the middle between 1.2 and 1.3 million, so it rounds up. A
    // whole figure loses its decimal: 2000 gives 2K.
    expect([0, 999, 1500, 2000, 1_250_001].map(compactCount).join(' ')).toBe('0 999 1.5K 2K 1.3M')
    // The stored time is read as UTC. Months count from 0 in `Date.UTC`, so 2 is March, and 60
    // seconds roll over to 08:01.
    const after = (seconds: number) =>
      updatedLine('2026-03-01 08:00:00', Date.UTC(2026, 2, 1, 8, 0, seconds))
    expect([59, 60].map(after)).toEqual(['updated 59 s ago', 'updated 1 min ago'])
  })
})

describe('claiming', () => {
  // Plays one whole gesture on the first card, from (0, 0) to the given point. The final click is
  // there because a browser sends one after a press, and a swipe must not be taken for a tap as
  // well.
  async function drag(dx: number, dy = 0) {
    const card = document.querySelector('article')
    const at = (name: string, clientX: number, clientY: number) =>
      card?.dispatchEvent(new MouseEvent(name, { clientX, clientY, bubbles: true }))
    at('pointerdown', 0, 0)
    for (const name of ['pointermove', 'pointerup', 'click']) at(name, dx, dy)
    await flushPromises()
  }

  // The swipe counts from 64 pixels to the right: 63 does nothing, and neither does 80 to the
  // left. No PATCH has gone out until then.
  test('a swipe claims and the button hands back; a short one does nothing, not even open', async () => {
    const { referral } = referElsewhere(server, 'Ada')
    await openQueue()
    await drag(63)
    await drag(-80)
    expect(patches()).toEqual([])
    await drag(64)
    await appears('Claimed by you')
    expect(textOf()).not.toContain('Awaiting secondary screening')
    expect(await pendingReferrals()).toBe(0)

    await press('Unclaim')
    await tells('Released.')
    expect(referral.assigned_user_id).toBeNull()
    // More down than across, so this is no swipe: its click counts as a tap and brings up the text
    // that was absent after the swipes.
    await drag(12, 20)
    await appears('Awaiting secondary screening')
  })

  test('taking over claims, also from a card that still names the user', async () => {
    const { referral } = referElsewhere(server, 'Ada')
    reviseRow(referral, { assigned_user_id: SECONDARY_ID })
    await openQueue()
    // Set behind the board's back after it has loaded, so the card still offers "Unclaim" for a
    // claim that now belongs to user 5. The officer is told who has it, and can then take it over.
    referral.assigned_user_id = 5
    await press('Unclaim')
    await appears('Grace Phiri has claimed it.')
    await press('Take over')
    await tells('Claimed — other officers see your name on it.')
    expect(referral.assigned_user_id).toBe(SECONDARY_ID)
  })
})

describe('cancelling', () => {
  // One press is enough here: the refusal comes before the question that asks for confirmation.
  test('without a connection it hides nobody, and says what it needs', async () => {
    referElsewhere(server, 'Ada')
    await openQueue()
    setOnline(false)
    await press('Cancel referral')
    await tells('Cancelling a referral needs a connection.')
    expect(names()).toEqual(['Ada'])
  })

  // Neither a reply that is not the server's nor a lost connection may pass for a cancellation. If
  // it did, the traveller would vanish from the list while the server still has them waiting, so
  // the card and the stored status are both checked.
  test.each([
    [LOGIN_PAGE, 'The server answered 200'],
    [{ drop: true }, 'The server could not be reached'],
  ])('with %j the traveller goes on waiting', async (fault, reason) => {
    const { referral } = referElsewhere(server, 'Ada')
    await openQueue()
    server.fail(`/referral-queue/${referral.id}`, fault)
    await press('Cancel referral', 'Cancel Referral')
    await tells(`Could not cancel this referral · ${reason} · Try again`)
    expect(names()).toEqual(['Ada'])
    expect(await storedReferral(referral.client_uuid)).toMatchObject({ status: 'OPEN' })
  })

  // Both referrals lack a server id, so hiding by that id would match the two of them and take
  // away a traveller nobody cancelled.
  test('without a server id only that card is hidden', async () => {
    const unsent = { sync_status: 'UNSYNCED' }
    await keepReferrals({ client_uuid: 'Ada', ...unsent }, { client_uuid: 'Ben', ...unsent })
    await openQueue()
    await press('Cancel referral', 'Cancel Referral')
    await tells('Referral not yet synced — no server record to cancel.')
    expect(names()).toHaveLength(1)
  })
})

describe('opening', () => {
  // The uuid holds a slash, which must be encoded or the route would not match. The row is deleted
  // after the board has read it, so opening has to write it back from what the card knows.
  test('it leads to the form, with the referral on the phone even if it was lost there', async () => {
    setOnline(false)
    await keepReferrals({ client_uuid: 'a/b', id: 4 })
    const router = await openQueue()
    await dbDelete('notifications', 'a/b')
    await press('Begin secondary screening')
    await vi.waitFor(() =>
      expect(router.currentRoute.value.path).toBe('/secondary-screening/a%2Fb'),
    )
    expect(await storedReferral('a/b')).toMatchObject({ id: 4, device_id: 'SERVER' })
  })

  test.each([
    ['the traveller who was opened since', () => press('Begin secondary screening')],
    ['the screen that the officer has gone to', () => goTo('/home')],
  ])('after a slow check it does not cover %s', async (_, goOn) => {
    referElsewhere(server, 'Ada', 39)
    referElsewhere(server, 'Ben', 37)
    const router = await openQueue()
    const path = '/secondary-screenings/by-notification'
    const isAsked = () => server.requests.some(request => request.path.startsWith(path))
    server.fail(path, { delayMs: 1500 })
    await press('Begin secondary screening now')
    // Goes on only when the slow check is under way; otherwise the officer might move before there
    // is an answer to come late.
    await vi.waitFor(() => expect(isAsked()).toBe(true))
    await goOn()
    await vi.waitFor(() => expect(router.currentRoute.value.path).not.toBe('/NotificationsCenter'))
    const { path: shownPath } = router.currentRoute.value
    // Longer than the delay of 1500 ms, so the late answer has arrived by the time the route is
    // compared.
    await new Promise(resolve => setTimeout(resolve, 2000))
    expect(router.currentRoute.value.path).toBe(shownPath)
  })

  // The phone's own case is proof enough: opening leads to no form, the card turns to "Closed",
  // and a later attempt to cancel finds nothing left to cancel.
  test('a case that is filed on this phone closes its referral instead', async () => {
    const { referral } = referElsewhere(server, 'Ada')
    const filed = { notification_id: referral.client_uuid, case_status: 'DISPOSITIONED' }
    await keepRecord('secondary_screenings', 'case', filed)
    await openQueue()
    await press('Begin secondary screening')
    await tells('This case is already dispositioned. Referral closed.')
    expect(shown('article .open')).toEqual(['Closed'])
    await press('Cancel referral')
    await tells('This referral is already closed.')
  })

  // The phone has the same referral under a uuid of its own, tied to the server's row by `id`. The
  // question about a case must use the uuid that the server knows, while the case that comes back
  // is stored under `mine`, or the phone could not match it to its referral.
  test('so does one filed elsewhere, asked for by the server’s uuid', async () => {
    const { screening, referral, begin } = referElsewhere(server, 'Ada')
    await keepReferrals({
      client_uuid: 'mine',
      id: referral.id,
      primary_screening_id: screening.client_uuid,
    })
    const router = await openQueue()
    saveCase(server.state, begin(), { case_status: 'CLOSED', closed_at: minutesAgo(3) })
    // The queue itself cannot be refreshed now, so the news of the closed case has to come from
    // the check made on opening.
    server.fail('/referral-queue', { status: 500 })
    await press('Begin secondary screening')

    await appears('Opened on another device — closed 3m ago')
    expect(router.currentRoute.value.path).toBe('/NotificationsCenter')
    expect(await dbGet('secondary_screenings', 'case-Ada')).toMatchObject({
      notification_id: 'mine',
      last_synced_record_version: 1,
    })
    expect(await storedReferral('mine')).toMatchObject({ status: 'CLOSED' })
    expect(await pendingReferrals()).toBe(0)
  })

  // The case is closed on the server after the board has loaded, so the card still says
  // "Continue". The reason and the advice must reach the officer in the toast, on the card and in
  // the sheet, and the link leads to the case by its uuid.
  test('of one that was closed without an examination it says so, with what to do', async () => {
    const { begin } = referElsewhere(server, 'Ada')
    const served = begin()
    const router = await openQueue()
    saveCase(server.state, served, {
      case_status: 'CLOSED',
      final_disposition: 'OTHER',
      disposition_details: 'Closed without screening: Traveller left',
    })
    await press('Continue secondary screening')
    await tells(`Closed without screening: Traveller left · ${UNEXAMINED}`)
    expect(shown('article [role=status]')).toEqual([expect.stringContaining(UNEXAMINED)])

    await press('Closed', 'Closed: Ada')
    await appears(`Case closed Closed without screening: Traveller left ${UNEXAMINED}`)
    await press('Open in Records')
    expect(router.currentRoute.value.fullPath).toBe('/primary-screening/records?open=case-Ada')
  })

  test('of one that another phone closed it does not know how, until the network returns', async () => {
    const { begin } = referElsewhere(server, 'Ada')
    saveCase(server.state, begin(), { case_status: 'CLOSED' })
    await openQueue()
    setOnline(false)
    await press('Closed', 'Closed: Ada')
    const unknown = 'This phone does not know how the referral ended'
    await appears(`${unknown} If the traveller is here, screen them again at the primary desk.`)
    // The open sheet must correct itself when the network returns, without another press.
    setOnline(true)
    await appears('Open in Records')
    expect(textOf()).not.toContain(unknown)
  })

  // The sync fails for as long as the test runs, so the findings stay on this phone alone.
  // Although the server has closed the case, the form opens, or the officer could no longer get at
  // them.
  test('findings that only this phone has lead to the form all the same', async () => {
    const { referral, begin } = referElsewhere(server, 'Ada')
    const served = begin()
    const { id, client_uuid } = served
    await keepRecord('secondary_screenings', client_uuid, {
      id,
      notification_id: referral.client_uuid,
    })
    server.fail(`/secondary-screenings/${id}/sync`, { status: 503 }, Number.POSITIVE_INFINITY)
    const router = await openQueue()
    saveCase(server.state, served, { case_status: 'CLOSED' })
    await press('Continue secondary screening')
    const form = `/secondary-screening/${referral.client_uuid}`
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(form))
  })
})

describe('closing without screening', () => {
  // Presses the button and then the reason. This reason closes at once; "Opened by mistake" asks a
  // further question first.
  const close = () => press('Close without screening', 'Traveller left')
  /** The phone has the whole case as the server holds it. */
  const keepCopy = ({ id, client_uuid }: CaseRow, notification_id: string) =>
    keepRecord('secondary_screenings', client_uuid, { id, notification_id, sync_status: 'SYNCED' })

  test('offline, a case on the phone is closed with its referral', async () => {
    setOnline(false)
    await keepReferrals({ client_uuid: 'referral', status: 'IN_PROGRESS' })
    await keepRecord('secondary_screenings', 'case')
    await openQueue()
    await close()
    await tells('Case closed on this device — it is sent when the connection returns.')
    expect(names()).toEqual([])
    expect(await dbGet('secondary_screenings', 'case')).toMatchObject({ case_status: 'CLOSED' })
  })

  // Closing from the queue must also deliver what was typed in the form but not saved. The draft
  // is found by the referral's uuid, and the result must be the same whether the phone has the
  // case or has to do with the server's.
  test.each(['on this phone', 'only on the server'])(
    'what waits in a draft stays on the case that is %s',
    async place => {
      const { referral, begin } = referElsewhere(server, 'Ada')
      const served = begin()
      if (place === 'on this phone') await keepCopy(served, referral.client_uuid)
      // Each entry names a value by its path in the draft: `symptoms.vomiting` points to the
      // answer under `symptoms` in `given`.
      const unsaved = [
        ['profile.phone_number', { known: [''], officerId: '1', officer: 'Ruth' }],
        ['symptoms.vomiting', { known: [null], officerId: '1', officer: 'Ruth' }],
      ]
      const given = { profile: { phone_number: '0970' }, symptoms: { vomiting: { is_present: 1 } } }
      const draft = JSON.stringify({ ...given, unsaved })
      sessionStorage.setItem(`ss_draft_full_${referral.client_uuid}`, draft)
      await openQueue()
      await close()
      await tells('Case closed without screening.')
      // Waits, as the toast may come before the server has received the draft's answers.
      await vi.waitFor(() =>
        expect(served).toMatchObject({
          case_status: 'CLOSED',
          phone_number: '0970',
          symptoms: [{ symptom_code: 'vomiting', is_present: 1 }],
        }),
      )
    },
  )

  // Cancelling closes the referral with no case behind it, so the sheet must not suggest that
  // somebody was examined.
  test('a cancelled referral’s sheet does not pass for an examination', async () => {
    referElsewhere(server, 'Ada')
    await openQueue()
    await press('Cancel referral', 'Cancel Referral')
    await tells('Referral cancelled. Primary record preserved.')
    await press('Closed', 'Closed: Ada')
    await appears(`Closed without an examination ${UNEXAMINED}`)
  })

  test('a mistaken tap closes nothing, a mistaken referral goes', async () => {
    setOnline(false)
    await keepReferrals({ client_uuid: 'Ada', status: 'IN_PROGRESS' })
    await keepRecord('secondary_screenings', 'case', { notification_id: 'Ada' })
    await openQueue()
    const chooseMistake = () => press('Close without screening', 'Opened by mistake')
    await chooseMistake()
    await press('Back to the queue')
    // The question has to be gone before the next press, or that press could meet the old one.
    await vi.waitFor(() => expect(find('Back to the queue')).toBeUndefined())
    expect(names()).toEqual(['Ada'])

    await chooseMistake()
    await press('Close the referral')
    await vi.waitFor(() => expect(names()).toEqual([]))
    expect(await dbGet('secondary_screenings', 'case')).toMatchObject({
      disposition_details: 'Closed without screening: Opened by mistake',
    })
  })

  // `full_copy_version` is 0 against a synced version of 1: the phone has only what a list told
  // it. The pulse of 90 is on the server alone, and sending the thin copy back could lose it. So
  // nothing goes to a `/sync` path, and the pulse must survive the closing.
  test('a list’s copy is never sent back: the server closes the case itself', async () => {
    const { referral, begin } = referElsewhere(server, 'Ada')
    const served = saveCase(server.state, begin(), { pulse_rate: 90 })
    const copy = {
      id: served.id,
      notification_id: referral.id,
      sync_status: 'SYNCED',
      last_synced_record_version: 1,
      full_copy_version: 0,
    }
    await keepRecord('secondary_screenings', served.client_uuid, copy)
    await openQueue()
    await close()
    await tells('Case closed without screening.')

    expect(patches()).toHaveLength(2)
    expect(server.requests.filter(({ path }) => path.endsWith('/sync'))).toEqual([])
    expect(served).toMatchObject({
      case_status: 'CLOSED',
      disposition_details: 'Closed without screening: Traveller left',
      pulse_rate: 90,
    })
    expect(await storedReferral(referral.client_uuid)).toMatchObject({ status: 'CLOSED' })
    expect(await pendingReferrals()).toBe(0)
  })

  test.each(['only on the server', 'also on this phone'])(
    'an outcome that was filed meanwhile is left alone, the case being %s',
    async place => {
      const { referral, begin } = referElsewhere(server, 'Ada')
      const served = begin()
      if (place === 'also on this phone') await keepCopy(served, referral.client_uuid)
      await openQueue()
      Object.assign(served, { case_status: 'DISPOSITIONED', final_disposition: 'ISOLATED' })
      // Taken after the case was filed and before the attempt to close, so the comparison covers
      // the whole row and not just its status.
      const filed = structuredClone(served)
      await close()
      await tells('This case is already filed.')
      expect(served).toEqual(filed)
    },
  )

  // The advice follows the cause. With no case on the server another try is useless, so the
  // officer is sent to refresh the queue; after a foreign reply or a lost connection trying again
  // makes sense. The card stays in each case.
  test.each([
    [{ status: 404 }, 'The server has no case for this referral · Refresh the queue'],
    [LOGIN_PAGE, 'The server answered 200 · Try again'],
    [{ drop: true }, 'It is still open · Try again'],
  ])('with %j it stays open', async (fault, why) => {
    referElsewhere(server, 'Ada').begin()
    await openQueue()
    server.fail('/secondary-screenings', fault)
    await close()
    await tells(`Could not close this case · ${why}`)
    expect(names()).toEqual(['Ada'])
  })
})
