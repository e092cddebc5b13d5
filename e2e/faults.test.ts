import { expect, test } from 'vitest'
import { goTo, signIn, useApp } from './app'
import { faultsOf, faultyLine, type LineFault, NO_DATA, WRONG_TYPES } from './faultyLine'
import { addressOf, SCREENS, type Screen } from './screens'

const app = useApp({ practice: true })

/** For one state of one screen, on a machine that has much else to do. */
const PATIENCE = { timeout: 90_000, interval: 100 }
const LONG = { timeout: 15 * 60_000 }
/** Longer than any screen waits for an answer. */
const SILENCE_MS = 31_000

const FRONT = 'ion-router-outlet > .ion-page:not(.ion-page-hidden)'
const FAILURE = /Could not|Failed to load|no saved copy|saved copy from|Notification Not Found/
const NONSENSE = /.{0,40}(NaN|undefined|\[object Object\]|Invalid Date|"value":).{0,40}/
const TYPED = 'a'

interface Reader {
  /** What the screen shows once it has an answer. */
  answered: RegExp
  /** Unless told here, it keeps a copy on the phone and says when it shows only that. */
  copy?: 'none' | 'is all that it needs'
}

/** The screens that read from the server; the others must merely go on working. */
const READERS: Record<string, Reader> = {
  home: { answered: /Lowest day \d+/ },
  'self-screenings': { answered: /Jonas Brandt/ },
  'referral queue': { answered: /Wanjiku Gathoni/ },
  'case form': { answered: /Wanjiku Gathoni/, copy: 'is all that it needs' },
  'follow-up queue': { answered: /Day \d+ of 21/, copy: 'none' },
  alerts: { answered: /[1-9]\d*\+?\s+Total/ },
  'my cases': { answered: /Carl Hendricks/, copy: 'none' },
  'war room': { answered: /Marceline Tshibanda/ },
  'case register': { answered: /Tendai Marufu/ },
  'screening register': { answered: /Wanjiku Gathoni/ },
  dashboard: { answered: /Total screened/ },
  'primary report': { answered: /Travellers screened/ },
  'secondary report': { answered: /Cases opened/ },
  'aggregated reports': { answered: /Daily POE tally/ },
  'submission history': { answered: /\d screened/, copy: 'none' },
  'report templates': { answered: /Published/, copy: 'none' },
  users: { answered: /Beatrice Sakala/ },
  'alert contacts': { answered: /Violet Miti/, copy: 'none' },
  directory: { answered: /Joseph Mwale/, copy: 'none' },
}

/** Without its template it goes back to the reports, which tell why. */
const LEADS_TO_HUB = 'aggregated form'

async function startPhone(username: string) {
  const page = await app.open({ serviceWorkers: 'block', reducedMotion: 'reduce' })
  page.setDefaultTimeout(PATIENCE.timeout)
  const line = await faultyLine(page)
  await page.clock.install()
  line.fault = 'down'
  await signIn(page, username)
  return { page, line }
}

let lastStart: Promise<unknown> = Promise.resolve()

/** One officer's phone, on a line of its own. They start in turn: a sign-in has only 10 seconds. */
async function phoneOf(username: string) {
  const start = lastStart.then(() => startPhone(username))
  lastStart = start.catch(() => {})
  const { page, line } = await start
  const front = page.locator(FRONT)

  /** What the screen in front shows, or why that cannot be told yet. */
  async function settled() {
    if (line.fault === 'silent') await page.clock.fastForward(SILENCE_MS)
    if (line.open > 0) return { waitsFor: 'an answer' }
    return front.evaluateAll(([root, ...others]: HTMLElement[]) => {
      if (!root || others.length > 0 || root.matches('.ion-page-invisible, [data-leaving]')) {
        return { waitsFor: 'the screen' }
      }
      const shown = (selector: string) =>
        [...root.querySelectorAll(selector)].filter(one => one.checkVisibility())
      if (shown('.skeleton, [aria-busy=true]').length > 0) return { waitsFor: 'the end of loading' }
      const nothingFound = shown('.list-empty [role=status]').map(one => one.textContent)
      // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen counts
      return { text: root.innerText, nothingFound }
    })
  }

  async function shows(screen: Screen, wanted: object, beforeLook?: () => Promise<unknown>) {
    const message = `${screen.name}, ${line.fault ?? 'server back'}`
    let text = ''
    async function look() {
      await beforeLook?.()
      const state = await settled()
      text = state.text ?? ''
      return state
    }
    await expect.poll(look, { ...PATIENCE, message }).toMatchObject(wanted)
    expect(text.match(NONSENSE)?.[0], message).toBeUndefined()
  }

  /** The application starts anew, so that every screen is built under the fault. */
  async function restart(fault: LineFault | null) {
    await page.clock.setSystemTime(Date.now())
    await page.goto('about:blank')
    line.fault = fault
    await page.goto(`${app.url}#/profile`)
    await front.first().waitFor()
  }

  async function open(screen: Screen) {
    const address = addressOf(screen, app.server.state)
    if (page.url().endsWith(`#${address}`)) return
    // The screen that is being left stays in front for a while, and must not answer for the next.
    await front.evaluate(leaving => {
      leaving.toggleAttribute('data-leaving', true)
      leaving.addEventListener('ionViewDidLeave', () => leaving.removeAttribute('data-leaving'))
    })
    await goTo(page, address)
  }

  /** Unless the screen is asking already, or has recovered by itself. */
  async function tryAgain() {
    if (!('text' in (await settled()))) return
    const refreshing = front.getByRole('button', { name: /^Refresh/, disabled: true })
    if (await refreshing.or(front.getByText('Loading…')).count()) return
    const buttons = front.getByRole('button', { name: /^(Try again|Retry)$/ })
    await buttons.evaluateAll(([first]: HTMLElement[]) => first?.click())
  }

  async function walk<One extends Screen>(
    fault: LineFault,
    screens: One[],
    wanted: (screen: One) => object,
  ) {
    if (screens.length > 0) await restart(fault)
    for (const screen of screens) {
      await open(screen)
      await shows(screen, wanted(screen))
    }
  }

  const search = front.getByRole('searchbox').first()
  return { line, search, shows, restart, open, tryAgain, walk, end: () => page.context().close() }
}

function reading(...patterns: RegExp[]) {
  const each = patterns.map(({ source }) => `(?=[^]*(${source}))`)
  return expect.stringMatching(new RegExp(`^${each.join('')}`, 'i'))
}

const NO_FAILURE = new RegExp(`^(?![^]*(${FAILURE.source}))`)
const SETTLED = { text: expect.any(String) }
const FAILED = { text: reading(FAILURE), nothingFound: [] }

const screensOf = (username: string) => SCREENS.filter(screen => screen.username === username)

/** From the last to the first: a list would bring the record that the screen after it opens. */
function readersOf(username: string) {
  const readers = screensOf(username).flatMap(screen => {
    const reader = READERS[screen.name]
    return reader ? { ...screen, ...reader } : []
  })
  return readers.reverse()
}

/** Each account on a phone of its own, side by side; one that fails does not hide the others. */
async function onEveryPhone(work: (username: string) => Promise<void>) {
  const usernames = new Set(SCREENS.map(({ username }) => username))
  const outcomes = await Promise.allSettled([...usernames].map(work))
  const failures = outcomes.flatMap(one => (one.status === 'rejected' ? one.reason : []))
  if (failures.length > 0) throw new AggregateError(failures)
}

async function failAndRecover(username: string) {
  const readers = readersOf(username)
  const { line, search, shows, restart, open, tryAgain, walk, end } = await phoneOf(username)

  // Nothing is on the phone yet: a failure must not pass for "nothing found".
  await walk('down', screensOf(username), ({ name }) =>
    name in READERS || name === LEADS_TO_HUB ? FAILED : SETTLED,
  )
  for (const fault of ['silent', 'a page with 200', ...faultsOf(NO_DATA)] as const) {
    await walk(fault, readers, () => FAILED)
  }

  await restart('status 500')
  for (const screen of readers) {
    line.fault = 'status 500'
    await open(screen)
    await shows(screen, FAILED)
    const canType = await search.isVisible()
    if (canType) await search.fill(TYPED)
    line.fault = null
    await shows(screen, { text: reading(screen.answered, NO_FAILURE) }, tryAgain)
    if (canType) expect(await search.inputValue(), screen.name).toBe(TYPED)
  }

  // The copy on the phone outlives a failure, and is not passed off as the server's word.
  for (const fault of ['no data', 'down'] as const) {
    await walk(fault, readers, ({ answered, copy }) => {
      if (copy === 'none') return FAILED
      return { text: copy ? reading(answered) : reading(answered, FAILURE) }
    })
  }
  await end()
}

/** On a new phone each time, where no good copy stands in for what the server sends. */
async function readWrongTypes(username: string) {
  const readers = readersOf(username)
  for (const fault of readers.length > 0 ? faultsOf(WRONG_TYPES) : []) {
    const { walk, end } = await phoneOf(username)
    await walk(fault, readers, () => SETTLED)
    await end()
  }
}

test('every screen tells of a failing server, keeps what it has and recovers', LONG, () =>
  onEveryPhone(failAndRecover),
)

test('no screen breaks or shows nonsense over fields of the wrong type', LONG, () =>
  onEveryPhone(readWrongTypes),
)
