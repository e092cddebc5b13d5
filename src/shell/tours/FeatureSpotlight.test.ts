/*
 * Mounts the spotlight card and drives it through the tour functions, then reads the outcome from
 * the page: the dialog's open flag, its heading, its main button and the veil's position. Tours
 * travel as app events, so nothing shows unless the component is mounted and listening. The clock
 * is faked, so the scroll follow-up and the delay of the welcome tour pass only when a test
 * advances it. Storage and component are fresh for each test, while module state such as the
 * running flag outlives them.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { closeLock, lockAtStart } from '@/shell/lock/appLock'
import { currentUser } from '@/shell/signIn/currentUser'
import FeatureSpotlight from './FeatureSpotlight.vue'
import { dismissTour, runTour, showSpotlightOnce } from './tour'
import { maybeRunWelcomeTour, replayWelcomeTour, TOUR_VERSION } from './welcomeTour'

// jsdom draws no dialogs.
HTMLDialogElement.prototype.showModal = function () {
  this.open = true
}
HTMLDialogElement.prototype.close = function () {
  this.open = false
}

const SEEN_KEY = 'cap.tour.seen_version'

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
  // Emptied before the mount: addTarget() reuses one id, and a leftover element would be found
  // first.
  document.body.innerHTML = ''
  const app = mount(FeatureSpotlight)
  // Vitest runs the returned function after the test. Unmounting disposes the composable's scope,
  // which stops its listener and resets the shared running flag, so no tour leaks into the next
  // test.
  return () => {
    app.unmount()
    vi.useRealTimers()
  }
})

const dialog = () => document.querySelector('dialog')
const find = (selector: string) => dialog()?.querySelector<HTMLElement>(selector)

/** The title of the card and its main button, or "closed". */
async function card() {
  // The dialog is opened and closed by a watcher that runs after rendering, so the page is stale
  // until pending promises are flushed.
  await flushPromises()
  if (!dialog()?.open) return 'closed'
  return `${find('h2')?.textContent}: ${find('.button')?.textContent?.trim()}`
}

/** Presses a key on an element of the card; true when the key did nothing of its own. */
function press(key: string, selector = '.button') {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  find(selector)?.dispatchEvent(event)
  return event.defaultPrevented
}

/**
 * Browsers report Escape on a modal dialog as a cancel event, so that is what gets dispatched.
 */
const pressEscape = () => dialog()?.dispatchEvent(new Event('cancel', { cancelable: true }))

const THREE = [{ title: 'One' }, { title: 'Two' }, { title: 'Three' }]

describe('a tour', () => {
  it('leads from card to card, by button or Enter, and ends', async () => {
    runTour([])
    expect(await card()).toBe('closed')
    runTour(THREE)
    expect(await card()).toBe('One: Next')
    find('.button')?.click()
    expect(await card()).toBe('Two: Next')
    expect(press('Enter')).toBe(true)
    expect(await card()).toBe('Three: Got it')
    press('Enter')
    expect(await card()).toBe('closed')
  })

  it('starts for a list alone, and fills in what a step leaves open', async () => {
    // A string and an object with a length would pass a mere length check; Reflect.apply gets them
    // past the type checker.
    for (const steps of ['One', undefined, null, { length: 1 }]) {
      Reflect.apply(runTour, null, [steps])
      expect(await card()).toBe('closed')
    }
    runTour([{ title: 'One', ctaLabel: undefined }])
    expect(await card()).toBe('One: Got it')
  })

  it('ends early whenever asked to', async () => {
    const ends = [
      pressEscape,
      dismissTour,
      () => find('[aria-label="Close tour"]')?.click(),
      () => find('.skip')?.click(),
    ]
    for (const end of ends) {
      runTour(THREE)
      expect(await card()).toBe('One: Next')
      end()
      expect(await card()).toBe('closed')
    }
  })

  it('leaves the button that skips it to the keyboard', async () => {
    runTour(THREE)
    await flushPromises()
    // False means that the card left Enter to the browser, which turns it into a click on the
    // focused button.
    expect(press('Enter', '.skip')).toBe(false)
    expect(await card()).toBe('One: Next')
  })

  it('waits under the lock screen, and cannot be worked there', async () => {
    localStorage.setItem('cap.applock.enabled', '1')
    currentUser.value = { id: 1 }
    runTour(THREE)
    expect(await card()).toBe('One: Next')
    // The lock hides the tour without ending it: the running flag and the step index stay, so the
    // same card returns afterwards.
    lockAtStart()
    expect(await card()).toBe('closed')
    closeLock()
    expect(await card()).toBe('One: Next')
  })
})

describe('the light of a tour', () => {
  /** An element at this height of the viewport, and where a smooth scroll takes it. */
  function addTarget(top: number, ...scrolledTo: number[]) {
    const element = document.body.appendChild(document.createElement('button'))
    element.id = 'target'
    element.scrollIntoView = vi.fn()
    element.getBoundingClientRect = () => {
      // Until scrollIntoView is called the element stays at its first height. After that, each
      // measurement takes the next height from the list and repeats the last one when the list is
      // used up.
      const isScrolled = vi.mocked(element.scrollIntoView).mock.calls.length > 0
      if (isScrolled) top = scrolledTo.shift() ?? top
      return new DOMRect(100, top, 80, 40)
    }
    return element
  }
  const veilTop = () => find('.veil')?.style.top

  // The veil starts 8 px above its target, hence 300 - 8 = 292. The selector "##" is invalid and
  // makes querySelector throw, which counts as no target.
  it.each([
    ['by id', { elementId: 'target', selector: '#other' }, '292px'],
    ['by selector', { elementId: 'gone', selector: '#target' }, '292px'],
    ['nowhere', { elementId: 'gone', selector: '##' }, ''],
  ])('finds its target %s', async (_, step, top) => {
    addTarget(300)
    runTour([step])
    await flushPromises()
    expect(veilTop()).toBe(top)
  })

  it('follows a target at the edge to the middle', async () => {
    // 30 is nearer to the edge than 48 px, so the page scrolls. 364 is the middle in jsdom's 768
    // px high window: (768 - 40) / 2.
    const target = addTarget(30, 200, 364)
    runTour([{ elementId: 'target' }])
    await flushPromises()
    expect(veilTop()).toBe('22px')
    await vi.advanceTimersByTimeAsync(260)
    expect(veilTop()).toBe('192px')
    await vi.advanceTimersByTimeAsync(260)
    expect(veilTop()).toBe('356px')
    await vi.advanceTimersByTimeAsync(260)
    // The third look measures 364 again, the same as before, so no further look is scheduled.
    expect(vi.getTimerCount()).toBe(0)
    expect(target.scrollIntoView).toHaveBeenCalledOnce()
  })
})

it('shows a hint once on each phone', async () => {
  const hint = { title: 'Search here' }
  expect(showSpotlightOnce('directory.first-open', hint)).toBe(true)
  expect(await card()).toBe('Search here: Got it')
  dismissTour()
  expect(showSpotlightOnce('directory.first-open', hint)).toBe(false)
  expect(await card()).toBe('closed')

  localStorage.clear()
  expect(showSpotlightOnce('directory.first-open', hint)).toBe(true)
  localStorage.clear()
  // Unreadable storage counts as seen, so the result is false although the storage was just
  // cleared.
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new Error('Storage is closed')
  })
  expect(showSpotlightOnce('directory.first-open', hint)).toBe(false)
})

it('welcomes each phone once a version, and again when asked to', async () => {
  expect(maybeRunWelcomeTour()).toBe(true)
  await vi.advanceTimersByTimeAsync(600)
  // A call during the wait reports true but starts no second timer; the card still comes 1200 ms
  // after the first call.
  expect(maybeRunWelcomeTour()).toBe(true)
  expect(await card()).toBe('closed')
  await vi.advanceTimersByTimeAsync(600)
  expect(await card()).toBe('New features unlocked: Show me')
  expect(localStorage.getItem(SEEN_KEY)).toBe(TOUR_VERSION)

  press('Enter')
  // A second timer would have fired by now and thrown the tour back to its first card.
  await vi.advanceTimersByTimeAsync(2000)
  expect(await card()).toBe('Toggle any feature: Next')
  expect(maybeRunWelcomeTour()).toBe(false)

  // Replaying overwrites the stored version, so it no longer matches and the tour is due again.
  replayWelcomeTour()
  expect(await card()).toBe('New features unlocked: Show me')
  expect(localStorage.getItem(SEEN_KEY)).toBe('')
  expect(maybeRunWelcomeTour()).toBe(true)
})
