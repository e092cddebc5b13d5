/*
 * Tests that open registers and open records keep up with the server, against an app server run by
 * the test. The first group runs each test for both screenings and cases; the second opens single
 * records and loses or delays their answers. Tests change rows on the server, move the fake clock
 * or switch network and visibility, then poll with eventually until the screen agrees. The server
 * and phone are set up anew before each test.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { dbGetAll } from '@/records/database/operations'
import { flushAll } from '@/records/sync'
import { fillPhone, keepRecord } from '@/records/sync/testing'
import { find, goTo, press, setOnline, shown, type, whenIdle } from '@/shell/testing'
import type { AppServer } from '../../app-server/appServer'
import { closeReferral, refer } from '../../app-server/rows/referrals'
import { reviseRow, updateRow } from '../../app-server/state'
import { serverTime } from '../../app-server/time'
import {
  CASES_PATH,
  cardOf,
  eventually,
  examineElsewhere,
  named,
  names,
  openSettled,
  SCREENINGS_PATH,
  screenElsewhere,
  startRegisterPhone,
} from './testing'

const DAY_MS = 24 * 3_600_000
/**
 * Fires the timers that fall due on the way, which setting the system time alone does not.
 */
const later = (ms: number) => vi.advanceTimersByTime(ms)

/** Waits until so many cards are drawn, beyond the first window, too. */
async function listed(count: number) {
  // Each retry can open one more window of cards, so long lists unfold over several tries.
  await eventually(async () => {
    if (find('Show more')) await press('Show more')
    expect(names()).toHaveLength(count)
  })
}

/**
 * Replacing the getter fires no event, so the event is dispatched by hand.
 */
async function turnScreen(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
}

let server: AppServer
beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue()
  server = startRegisterPhone()
})

// Each line gives the address, the store, how a colleague's record is added, the page size, a
// change to make and the label it must show.
describe.each([
  [
    SCREENINGS_PATH,
    'primary_screenings',
    screenElsewhere,
    100,
    { record_status: 'VOIDED' },
    'Voided',
  ],
  [CASES_PATH, 'secondary_screenings', examineElsewhere, 50, { case_status: 'CLOSED' }, 'Closed'],
] as const)('the open register %s', (address, store, add, page, change, changed) => {
  test('follows colleagues, and what is loaded stays', async () => {
    // Older than the rows below, it falls behind a full page and comes in with "Load more". Both
    // time fields are given because the same test serves screenings and cases.
    const old = add(server, 'Old', {
      captured_at: '2026-03-01 08:00:00',
      opened_at: '2026-03-01 08:00:00',
    })
    for (let n = 0; n < page; n += 1) add(server, `Row ${n}`)
    await openSettled(address)
    await press(/^Load more/)
    await listed(page + 1)

    let count = page + 1
    // Adds one row while the app is idle, lets the trigger happen, and expects exactly one card
    // more. The exact count also proves that the pages loaded before are still there.
    async function follows(happens: () => unknown) {
      count += 1
      await whenIdle()
      add(server, `New ${count}`)
      await happens()
      await listed(count)
      expect(names()).toContain(`New ${count}`)
    }
    await follows(() => later(60_000))
    await follows(() => goTo('/home').then(() => goTo(address)))
    await turnScreen('hidden')
    await follows(() => turnScreen('visible'))
    // The phone must first be offline for the return of the network to be a change.
    setOnline(false)
    await flushPromises()
    await follows(() => setOnline(true))
    await follows(() => {
      // The jump to the next day runs no timers, so the clock must then move on for the app to
      // notice.
      vi.setSystemTime(Date.now() + DAY_MS)
      later(30_000)
    })
    // Five rows were added before the day changed, so all but "Old" are yesterday's. With a page
    // of 50, count is 51 + 5 = 56 and the heading tells 55.
    expect(shown('.day')).toContain(`Yesterday ${count - 1}`)

    await press('Old')
    reviseRow(old, change)
    // Card and open sheet must both show the change. Each try moves the clock on a minute, so a
    // later poll may bring it.
    await eventually(() => {
      later(60_000)
      expect(cardOf('Old')).toContain(changed)
      expect(shown('ion-modal').join()).toContain(changed)
    })
  })

  test('tells that the server has refused a record meanwhile', async () => {
    const refusal = { status: 422, body: { success: false, message: 'The gender is invalid.' } }
    // Both paths refuse, since the test runs for either kind of record.
    for (const path of ['/primary-screenings', '/secondary-screenings']) {
      server.fail(path, refusal, 99)
    }
    await keepRecord(store, 'Own', named('Own'))
    await openSettled(address)
    await press('Own')
    expect(cardOf('Own')).toContain('Saved on this phone')
    // Three flushes, with the clock set ten minutes on after each, bring the record from "Saved on
    // this phone" to "Needs attention".
    for (let time = 0; time < 3; time += 1) {
      await flushAll()
      vi.setSystemTime(Date.now() + 600_000)
    }
    await eventually(() => expect(cardOf('Own')).toContain('Needs attention'))
    expect(shown('ion-modal').join()).toContain('Needs attention')
  })

  test('shows whom a full phone cannot store, and asks for them again', async () => {
    await openSettled(address)
    const full = fillPhone()
    add(server, 'New')
    later(60_000)
    await eventually(() => expect(names()).toEqual(['New']))
    // The card is drawn although nothing was stored, so it comes from the server's answer alone.
    expect(await dbGetAll(store)).toEqual([])
    full.mockRestore()
    // Nothing new happens on the server here. The row is stored because the phone asks for it
    // again once it has room.
    await eventually(async () => {
      later(60_000)
      expect(await dbGetAll(store)).toHaveLength(1)
    })
  })

  test('gives a supervisor without a network all back after a search', async () => {
    add(server, 'Sought')
    add(server, 'Other')
    await openSettled(address, 'district')
    await eventually(() => expect(names()).toEqual(expect.arrayContaining(['Sought', 'Other'])))
    // Taken as drawn, so the last step checks the order of the cards as well as their names.
    const all = names()
    setOnline(false)
    // Offline, each search has to be answered from what is already loaded: no match, one match,
    // then all again.
    for (const [text, found] of [
      ['nobody', []],
      ['sought', ['Sought']],
      ['', all],
    ] as const) {
      await type('Search records', text)
      await eventually(() => expect(names()).toEqual(found))
    }
  })

  test('does so on a phone that is a minute fast', async () => {
    // Held before the spy replaces it; otherwise the mock would call itself without end.
    const { toUTCString } = Date.prototype
    // Dates written in this form, which HTTP headers use, now lie 60 seconds behind the phone's
    // clock.
    vi.spyOn(Date.prototype, 'toUTCString').mockImplementation(function (this: Date) {
      return toUTCString.call(new Date(this.getTime() - 60_000))
    })
    await openSettled(address)
    await new Promise(resolve => setTimeout(resolve, 100))
    // 59 seconds before the phone's time is one second after the server's. Asking for changes
    // since the phone's own time would pass over this row.
    Object.assign(add(server, 'Missed'), { updated_at: serverTime(Date.now() - 59_000) })
    later(60_000)
    await eventually(() => expect(names()).toEqual(['Missed']))
  })
})

describe('an open record asks until the server has answered', () => {
  const sheet = () => shown('ion-modal').join()
  const sheetTells = (text: string | RegExp) => eventually(() => expect(sheet()).toMatch(text))
  const COUGH = { symptom_code: 'cough', is_present: 1, onset_date: null, details: null } as const

  // The list is loaded before the network goes, but the findings are not. They must arrive in the
  // open sheet without another tap.
  test('that was opened without a network', async () => {
    examineElsewhere(server, 'Theirs', { symptoms: [COUGH] })
    await openSettled(CASES_PATH)
    setOnline(false)
    await press('Theirs', /^Clinical/)
    await sheetTells('The findings of this case are not on this phone.')
    setOnline(true)
    await sheetTells('Cough')
  })

  test('of which one answer was lost', async () => {
    const held = examineElsewhere(server, 'Theirs')
    await openSettled(CASES_PATH)
    await press('Theirs', /^Clinical/)
    await sheetTells('No symptom data')
    reviseRow(held, { case_status: 'CLOSED', symptoms: [COUGH] })
    // The list still tells that the case is closed, while the answer with its findings is lost.
    // The sheet must admit the gap, then fill it half a minute later.
    server.fail(`/screening-records/${held.id}`, { drop: true })
    later(60_000)
    await sheetTells(/Closed .* The findings of this case are not on this phone/)
    later(30_000)
    await sheetTells('Cough')
    expect(sheet()).not.toContain('not on this phone')
  })

  test('whose referral has gone on, though the screening has not', async () => {
    const screening = screenElsewhere(server, 'Theirs')
    const referral = refer(server.state, screening)
    await openSettled(SCREENINGS_PATH)
    await press('Theirs')
    await sheetTells('Notification Status Waiting')
    closeReferral(referral)
    // The empty change gives the screening no new field values, so the closed status has to come
    // from the referral.
    updateRow(screening, {})
    later(60_000)
    await sheetTells('Notification Status Closed')
  })
})
