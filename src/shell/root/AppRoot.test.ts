/*
 * Mounts the application's root once, with empty screens, and checks what the sign-in, the lock, a
 * tour and the search for screens do to one another. The tests share that one mounted root: the
 * phone and the session are set up anew before each, but an open search is not closed, so a test
 * that opens it has to see it closed again. Key presses and absences are played through real
 * events on the window and the document.
 */
import { IonicVue } from '@ionic/vue'
import { flushPromises, mount } from '@vue/test-utils'
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { readSession } from '@/records/access/session'
import { emitAppEvent } from '@/records/appEvents'
import { startPhone } from '@/records/sync/testing'
import { CAPABILITY_KEYS, setEnabled } from '@/shell/capabilities'
import { closeLock } from '@/shell/lock/appLock'
import { clearPin, enrollPin } from '@/shell/plugins/biometric'
import { router } from '@/shell/routes'
import { currentUser } from '@/shell/signIn/currentUser'
import { dismissTour, runTour } from '@/shell/tours/tour'
import { TOUR_VERSION } from '@/shell/tours/welcomeTour'
import AppRoot from './AppRoot.vue'

// jsdom draws no dialogs.
HTMLDialogElement.prototype.showModal = function () {
  // lockTitle reads this property to tell whether the lock is shown.
  this.open = true
}
HTMLDialogElement.prototype.close = function () {
  this.open = false
  // A browser's dialog sends this event itself once it is closed.
  this.dispatchEvent(new Event('close'))
}

// What a screen shows is its own test's business.
for (const { components } of router.getRoutes()) {
  // Done before the first navigation, so the router finds the empty screen in place of the real
  // one. Routes that only redirect have no components.
  if (components) components.default = { template: '<div />' }
}

startPhone()
setEnabled(CAPABILITY_KEYS.TOUR_SEEN, TOUR_VERSION)
// The route is settled before mounting, so the first drawing already has a screen.
await router.push('/home')
const app = mount(AppRoot, { attachTo: document.body, global: { plugins: [IonicVue, router] } })

// The kit's menu tidies up a moment after it has left the page.
afterAll(async () => {
  app.unmount()
  await new Promise(resolve => setTimeout(resolve))
})

beforeEach(async () => {
  startPhone()
  setEnabled(CAPABILITY_KEYS.TOUR_SEEN, TOUR_VERSION)
  closeLock()
  // Read after startPhone, so that the sign-in shown matches what the phone has stored.
  currentUser.value = readSession()
  await flushPromises()
})

const isInert = (selector: string) => app.get(selector).attributes('inert') === 'true'
const lock = () => app.get<HTMLDialogElement>('.app-lock')
/**
 * "open" means that the phone is not locked: the dialog is closed then.
 */
const lockTitle = () => (lock().element.open ? lock().get('h1').text() : 'open')

/** Presses Ctrl+K and tells whether the search for screens is open then. */
async function pressJump() {
  const isOpen = () => app.find('.palette').exists()
  const wasOpen = isOpen()
  // Without cancelable, preventDefault would have no effect, and defaultPrevented below could not
  // tell whether the search took the key.
  const key = new KeyboardEvent('keydown', { key: 'k', ctrlKey: true, cancelable: true })
  window.dispatchEvent(key)
  // Only the search takes this key.
  if (key.defaultPrevented) await vi.waitFor(() => expect(isOpen()).toBe(!wasOpen))
  await flushPromises()
  return isOpen()
}

/** Puts the application into the background for some minutes. */
async function leaveFor(minutes: number) {
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  visibility.mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  // Only the clock jumps, no timer runs meanwhile. A negative number sets it back.
  vi.setSystemTime(Date.now() + minutes * 60_000)
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
}

it('lets nobody work what lies under the sign-in', async () => {
  currentUser.value = null
  await flushPromises()
  expect([isInert('#main-content'), isInert('ion-menu')]).toEqual([true, true])
  expect(app.find('[aria-label="Sign in to continue"]').exists()).toBe(true)
  // The key is left alone here, so pressJump does not wait for a change and reports the search as
  // still closed.
  expect(await pressJump()).toBe(false)

  currentUser.value = readSession()
  await flushPromises()
  expect([isInert('#main-content'), isInert('ion-menu')]).toEqual([false, false])
  expect(app.find('[aria-label="Sign in to continue"]').exists()).toBe(false)
  expect(await pressJump()).toBe(true)
  // The second press closes the search, as the next test expects to find it.
  expect(await pressJump()).toBe(false)
})

describe('the search for screens', () => {
  const chosen = () => app.get('.palette [aria-selected=true]').text()

  // The presses open, close, open and close the search; the arrow key moves the choice only in the
  // first round.
  it('starts on the first hit each time', async () => {
    await pressJump()
    const first = chosen()
    await app.get('.palette input').trigger('keydown.down')
    expect(chosen()).not.toBe(first)
    await pressJump()
    await pressJump()
    expect(chosen()).toBe(first)
    await pressJump()
  })

  // The tour closes a search that is already open and also keeps a new one from opening, until it
  // is dismissed.
  it('stays away while a tour is shown', async () => {
    expect(await pressJump()).toBe(true)
    runTour([{ title: 'One' }])
    await flushPromises()
    expect(app.find('.palette').exists()).toBe(false)
    expect(await pressJump()).toBe(false)
    dismissTour()
    await flushPromises()
    expect(await pressJump()).toBe(true)
    await pressJump()
  })
})

describe('with the lock switched on', () => {
  beforeEach(async () => {
    // Only the date is faked: flushPromises and vi.waitFor need timers that really run.
    vi.useFakeTimers({ toFake: ['Date'] })
    localStorage.setItem('cap.applock.enabled', '1')
    // This runs after the outer beforeEach, so the PIN is stored on a phone that has just been set
    // up.
    await enrollPin('123456')
  })
  afterEach(() => vi.useRealTimers())

  // Without a stored limit, five minutes lock and 4.98 do not. The rows with "0" and "soon" show
  // that such limits do not hold the lock off at five minutes, while "10" does.
  it.each([
    [4.98, null, 'open'],
    [5, null, 'Unlock to continue'],
    [5, '0', 'Unlock to continue'],
    [5, 'soon', 'Unlock to continue'],
    [5, '10', 'open'],
    [-60, null, 'Unlock to continue'], // The clock was set back.
  ])('after %s minutes away, with a limit of %s, it is "%s"', async (minutes, limit, title) => {
    if (limit) localStorage.setItem('cap.autolock.minutes', limit)
    await leaveFor(minutes)
    expect(lockTitle()).toBe(title)
  })

  it('asks for a PIN at once where there is none', async () => {
    clearPin()
    // No time passes at all, so the limit cannot be what brings the dialog up.
    await leaveFor(0)
    expect(lockTitle()).toBe('Set your PIN')
  })

  it('covers everything, and holds off the search for screens', async () => {
    expect(await pressJump()).toBe(true)
    await leaveFor(5)
    expect(app.find('.palette').exists()).toBe(false)
    expect(await pressJump()).toBe(false)
    expect(isInert('#main-content')).toBe(true)
  })

  // Setting a PIN can be cancelled, unlocking cannot: whoever finds the phone after six minutes
  // must not get in by way of the open dialog.
  it('turns a change of PIN that was left open into a lock', async () => {
    emitAppEvent('app-lock-request-setup')
    await flushPromises()
    expect(lockTitle()).toBe('Set your PIN')
    await leaveFor(6)
    expect(lockTitle()).toBe('Unlock to continue')
    expect(lock().text()).toContain('Forgot PIN?')
    expect(lock().text()).not.toContain('Cancel')
  })

  // The second absence is below the limit. Judged by itself it would call for no lock, so the
  // earlier lock has to persist.
  it('does not open by itself after a short second absence', async () => {
    await leaveFor(6)
    await leaveFor(1)
    expect(lockTitle()).toBe('Unlock to continue')
  })

  it('signs out whoever forgot the PIN, after a question', async () => {
    await leaveFor(6)
    // The same button is used throughout: it first asks to sign out, and under the question it
    // reads "Cancel". A double tap therefore ends where it began, still signed in.
    const below = lock().get('.text-button')
    await below.trigger('click')
    expect([lockTitle(), below.text()]).toEqual(['Sign out?', 'Cancel'])
    await below.trigger('click') // The second half of a double tap lands here.
    expect(lockTitle()).toBe('Unlock to continue')
    expect(readSession()).not.toBe(null)

    await below.trigger('click')
    await lock().get('.button--danger').trigger('click')
    expect(readSession()).toBe(null)
    // The forgotten PIN goes with the session, or the next sign-in would meet the same lock.
    expect(localStorage.getItem('app.lock.pin_hash')).toBe(null)
    // Here the page never reloads.
    expect(app.find('[aria-label="Sign in to continue"]').exists()).toBe(true)
    expect(isInert('#main-content')).toBe(true)
  })
})
