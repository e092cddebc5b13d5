/*
 * Measures the application on a phone full of sent work: how long each screen takes to open, what
 * it writes and asks for in an idle minute, and how the heap grows over repeated walks. Each test
 * fills a page of its own and then begins a shift, because the application counts the added rows
 * only at a start. A take whose answer is ignored stands before a measured stretch, to leave out
 * what came earlier.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { signIn, useApp } from '../e2e/app'
import { addressOf, SCREENS, type Screen } from '../e2e/screens'
import { fillPhone } from './fillPhone'
import { report, slowDown } from './harness'
import { officer } from './page'
import { openScreen, settled, take, watchPhone } from './watchPhone'

const app = useApp({ practice: true })

/** It asks the server nothing, and everybody may open it. */
const QUIET_SCREEN = '/capabilities-help'
/** By the application itself, whatever it shows. */
const ALWAYS_ASKED = ['/client-logs']
const WALKS = 10
const MINUTE_MS = 60_000
const CLOCK_STEP_MS = 5000

const open = (page: Page, screen: Screen) => openScreen(page, addressOf(screen, app.server.state))

async function fullPhone() {
  const page = await app.open({ serviceWorkers: 'block' })
  await watchPhone(page)
  await signIn(page, 'post')
  await page.waitForLoadState('networkidle')
  await fillPhone(page, { screenings: 20_000, cases: 2000, alerts: 2000, waiting: 5 })
  return page
}

/** Starts the application anew, so that it has read nothing yet. */
async function beginShift(page: Page, username: string, address: string) {
  // Nothing that was kept here for the former account may outlive the reload.
  await page.evaluate(() => sessionStorage.clear())
  await page.reload()
  await signIn(page, username)
  await page.waitForLoadState('networkidle')
  // Going straight to the address could change only the part behind the #, which loads nothing
  // anew. The blank page in between forces a full start, and sessionStorage survives it because
  // the tab stays the same.
  await page.goto('about:blank')
  await page.goto(`${app.url}#${address}`)
  await page.waitForLoadState('networkidle')
  await settled(page, 500)
}

/** Each account with the screens of its daily work. */
const SHIFTS = [...new Set(SCREENS.map(screen => screen.username))].map(username => ({
  username,
  screens: SCREENS.filter(screen => screen.username === username),
}))

test('every screen opens', { timeout: 600_000 }, async () => {
  const page = await fullPhone()
  await slowDown(page)
  for (const { username, screens } of SHIFTS) {
    await beginShift(page, username, QUIET_SCREEN)
    for (const screen of screens) {
      await take(page, 'longTasks')
      const contentMs = await open(page, screen)
      await settled(page, 700)
      // The browser calls a task long from 50 ms on, so an empty list proves no better figure than
      // 50.
      const blockMs = Math.max(50, ...(await take(page, 'longTasks')))
      report(`${screen.name}: first content`, contentMs, 'ms', 1000)
      report(`${screen.name}: no task longer than`, blockMs, 'ms', 100)
    }
  }
})

/** On the page's clock; a timer runs once a step at most, and its work gets real time to end. */
async function letMinutePass(page: Page) {
  // Both ends are included, which makes thirteen steps and 65 s in all, so a timer of a full
  // minute comes due.
  for (let passed = 0; passed <= MINUTE_MS; passed += CLOCK_STEP_MS) {
    await page.clock.fastForward(CLOCK_STEP_MS)
    await settled(page, 20)
  }
  await settled(page, 300)
}

const listed = (names: string[]) => [...new Set(names)].join(', ') || 'none'

test('a minute with nothing new', { timeout: 600_000 }, async () => {
  const page = await fullPhone()
  // Installed before the shift begins, so that the application starts with this clock and sets its
  // timers by it.
  await page.clock.install()
  const writes: string[] = []
  const requests: string[] = []
  for (const { username, screens } of SHIFTS) {
    await beginShift(page, username, QUIET_SCREEN)
    for (const screen of screens) {
      await open(page, screen)
      await settled(page, 500)
      // Drops the writes that belong to the opening of the screen; only those of the idle minute
      // are to count.
      await take(page, 'writes')
      await letMinutePass(page)
      writes.push(...(await take(page, 'writes')).map(store => `${screen.name} to ${store}`))
    }
    // This screen asks for nothing itself, so requests from here on come from work that the
    // screens before it have left running.
    await openScreen(page, QUIET_SCREEN)
    await settled(page, 500)
    // Emptied in place, so that it stays the same array that the server holds.
    app.server.requests.length = 0
    await letMinutePass(page)
    // Without the query, so that the paths can be compared with ALWAYS_ASKED and repeated ones are
    // listed once.
    const paths = app.server.requests.map(({ path }) => path.replace(/\?.*/, ''))
    requests.push(...paths.filter(path => !ALWAYS_ASKED.includes(path)))
  }
  report(`Writes in a minute on each screen (${listed(writes)})`, writes.length, 'in all', 0)
  report(`Requests of screens that were left (${listed(requests)})`, requests.length, 'in all', 0)
})

async function heapBytes(page: Page) {
  await settled(page, 700)
  const session = await page.context().newCDPSession(page)
  // Only memory that is still held should count, not what happens to await collection.
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Runtime.getHeapUsage')).usedSize
}

test('ten walks through all screens', { timeout: 600_000 }, async () => {
  const page = await fullPhone()
  // Only this role may open them all; with a post it also sees that post's records.
  Object.assign(app.server.state.accounts.find(({ username }) => username === 'national') ?? {}, {
    poe_code: officer.poe_code,
  })
  await beginShift(page, 'national', QUIET_SCREEN)
  const heaps: number[] = []
  for (let walk = 1; walk <= WALKS; walk += 1) {
    for (const screen of SCREENS) await open(page, screen)
    heaps.push(await heapBytes(page))
  }
  // Compared with the end of the first walk, so that what the screens load once is no growth. From
  // 50 MB to 55 MB would be reported as 10 %.
  const [first = 0, last = 0] = [heaps[0], heaps.at(-1)]
  const megabytes = heaps.map(bytes => (bytes / 1e6).toFixed(1)).join(', ')
  report(`The heap (${megabytes} MB) has grown by`, (last / first - 1) * 100, '%', 10)
})
