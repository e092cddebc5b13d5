/*
 * Tests what the capture view does beyond its form: on entering and leaving, on events of the
 * window and the network, and at a sign-out. Each test gets a fresh desk, on which it calls the
 * operations directly and reads state, address and stored records. Sending runs in the background,
 * so its outcome is waited for.
 */
import { Capacitor } from '@capacitor/core'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { flushAll } from '@/records/sync'
import { keepRecord, storedRecord } from '@/records/sync/testing'
import { clearSessionDrafts } from '@/shell/signIn/sessionDrafts'
import { setOnline } from '@/shell/testing'
import { type Desk, fillTraveller, openDesk, openView } from './testing'

const SCAN_ADDRESS = '/PrimaryScreening?scan=1'

let desk: Desk

beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  desk = await openDesk()
})
afterEach(() => {
  desk.close()
  vi.useRealTimers()
})

function addNativeScanner() {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true)
}

const address = () => desk.router.currentRoute.value.fullPath

it('opens the scanner once for who is sent here to be scanned', async () => {
  addNativeScanner()
  await desk.router.push(SCAN_ADDRESS)
  await desk.lifecycle.enter()
  // The query is taken off the address as the scanner opens, so entering again finds no request
  // and leaves it closed.
  expect([desk.state.scannerOpen, address()]).toEqual([true, '/PrimaryScreening'])
  desk.lifecycle.leave()
  await desk.lifecycle.enter()
  expect(desk.state.scannerOpen).toBe(false)

  // With a traveller on the form the request is still removed, but it opens nothing over the
  // unfinished work.
  fillTraveller(desk)
  await desk.router.push(SCAN_ADDRESS)
  await desk.lifecycle.enter()
  expect([desk.state.scannerOpen, address()]).toEqual([false, '/PrimaryScreening'])
})

it('takes a self-screening pass from the scanner while that is open', async () => {
  addNativeScanner()
  // `dispatchEvent` returns false once a listener has called `preventDefault`, so false means that
  // the view took the pass. It declines with the scanner closed or the token too short.
  const read = (token: string) =>
    window.dispatchEvent(
      new CustomEvent('folioscan:health-pass', { cancelable: true, detail: { token } }),
    )
  const token = 'AB.0123456789abcdef'
  expect(read(token)).toBe(true)
  await desk.openDocumentScanner()
  expect(read('AB.0123')).toBe(true)
  expect(read(token)).toBe(false)
  expect(desk.state.scannerOpen).toBe(false)
  await vi.waitFor(() => expect(address()).toBe(`/self-screening/scan?token=${token}&from=primary`))
})

it('sends what waits when the view opens and when the network returns', async () => {
  await keepRecord('primary_screenings', 'waiting', { gender: 'MALE' })
  const other = await openView()
  await vi.waitFor(async () =>
    expect(await storedRecord('primary_screenings', 'waiting')).toMatchObject({
      sync_status: 'SYNCED',
    }),
  )
  // Closed so that only the desk's own view answers when the network returns.
  other.close()

  setOnline(false)
  fillTraveller(desk)
  await desk.submitCapture()
  expect(desk.state.lastSaved?.sync_status).toBe('UNSYNCED')
  desk.state.viewError = 'Save failed: No space left. NOT saved — retry.'
  setOnline(true)
  await vi.waitFor(() => expect(desk.state.lastSaved?.sync_status).toBe('SYNCED'))
  // Nobody else tells that a traveller was not saved.
  expect(desk.state.viewError).toMatch(/NOT saved/)
  await vi.waitFor(() => expect([desk.state.syncing, desk.state.unsentCount]).toEqual([false, 0]))
})

it('tells what the sync engine sends after a first attempt that broke off', async () => {
  desk.server.fail('/primary-screenings', { drop: true })
  fillTraveller(desk)
  await desk.submitCapture()
  const told = () => [desk.state.lastSaved?.sync_status, desk.state.unsentCount]
  const uuid = String(desk.state.lastSaved?.client_uuid)
  await vi.waitFor(async () =>
    expect(await storedRecord('primary_screenings', uuid)).toMatchObject({ sync_attempt_count: 1 }),
  )
  expect(told()).toEqual(['UNSYNCED', 1])
  // Only the date moves, by a minute; timers keep running. The view then learns of the sending
  // without having sent anything itself.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await flushAll()
  await vi.waitFor(() => expect(told()).toEqual(['SYNCED', 0]))
})

it('tells how many records the server refuses', async () => {
  for (const uuid of ['first', 'second']) await keepRecord('primary_screenings', uuid)
  await desk.syncCaptureView()
  expect(desk.state.viewError).toBe('2 Needs attention')
})

it('leaves a failed save on the screen when a send by itself meets a refusal', async () => {
  const failure = 'Save failed: No space left. NOT saved — retry.'
  await keepRecord('primary_screenings', 'refused')
  // Loads the count of unsent records; at zero the return of the network would send nothing.
  await desk.loadStats()
  desk.state.viewError = failure
  setOnline(false)
  // Watchers run once per tick, so going off and on within one tick would pass unnoticed.
  await nextTick()
  setOnline(true)
  await nextTick()
  // Proves that a send was really under way, so the message outlasted it.
  expect(desk.state.syncing).toBe(true)
  await vi.waitFor(() => expect(desk.state.syncing).toBe(false))
  expect(desk.state.viewError).toBe(failure)
})

it('takes the traveller off the form at a sign-out', () => {
  fillTraveller(desk)
  clearSessionDrafts()
  // The session goes together with the form, so nobody can screen until the next sign-in.
  expect([desk.derived.isBlank, desk.derived.canScreen]).toEqual([true, false])
})
