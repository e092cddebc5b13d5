import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { seeThrough, WAIT_MS } from '../app-server/practice/arrivals'
import { beginCase } from '../app-server/practice/cases'
import { ILLNESSES } from '../app-server/practice/data/illnesses'
import { WELL } from '../app-server/practice/data/passes'
import { followNamed } from '../app-server/practice/followUps'
import { travellerNamed, visitOf } from '../app-server/practice/namedTravellers'
import { issueNamedPass } from '../app-server/practice/passes'
import { NORTHGATE } from '../app-server/practice/posts'
import { screen } from '../app-server/practice/screenings'
import { addTemplate } from '../app-server/rows/aggregated'
import { addTask } from '../app-server/rows/alertWork'
import { saveCase } from '../app-server/rows/cases'
import { publishGeography } from '../app-server/rows/geography'
import { insertRow, rowsOf, type ServerState, updateRow, versionOf } from '../app-server/state'
import { dateOfDay, HOUR_MS, MINUTE_MS, serverDay } from '../app-server/time'
import { useApp } from './app'
import { addressOf, SCREENS, type Screen } from './screens'
import { FRONT, screenWalk } from './screenWalk'

const app = useApp({ practice: true })

interface News {
  /** What a colleague does, with a name of its own each time. */
  happens(state: ServerState, name: string): unknown
  /** The part of the screen that tells of it, where it does not show the name. */
  figure?: RegExp
  /** Nobody watches this screen: it asks when somebody comes to it. */
  isUnwatched?: true
}

/** An ill traveller arrives now. */
function arrivalOf(name: string) {
  const illness = { illness: ILLNESSES.pneumonia, celsius: 39.4 }
  return visitOf({ name, sex: 'FEMALE', from: 'CD', ...illness, agoMs: 0 }, Date.now())
}

const refer = (state: ServerState, name: string) => screen(state, arrivalOf(name))

/** Screened, examined and filed in one moment, with an alert that nobody has answered. */
function examine(state: ServerState, name: string) {
  seeThrough(state, arrivalOf(name), { decidedAfterMs: -WAIT_MS, course: {} }, Date.now())
}

/** Names the traveller whose examination the tests open as a colleague understood it. */
function correctName(state: ServerState, name: string) {
  const { screening, secondaryCase } = travellerNamed(state, 'Wanjiku Gathoni')
  const held = secondaryCase ?? beginCase(state, arrivalOf(name), screening, Date.now())
  saveCase(state, held, { traveler_full_name: name, record_version: versionOf(held) + 1 })
}

function addNamedTask(state: ServerState, action_label: string) {
  const { alert } = travellerNamed(state, 'Marceline Tshibanda')
  if (!alert) throw new Error('Marceline Tshibanda has no alert')
  const task = {
    action_code: 'OTHER',
    action_label,
    status: 'PENDING',
    blocks_closure: 0,
    due_at: null,
  } as const
  addTask({ state, alert }, task)
}

function publishTemplate(state: ServerState, template_name: string) {
  const template = addTemplate(state, { template_name, template_code: template_name })
  updateRow(template, { status: 'PUBLISHED', is_active: 1 })
}

function renameFirst(table: string, field: string) {
  return (state: ServerState, name: string) => {
    const [row] = rowsOf(state, table)
    if (row) updateRow(row, { [field]: name })
  }
}

function renameAccount({ accounts }: ServerState, full_name: string) {
  Object.assign(accounts[0] ?? {}, { full_name, name: full_name })
}

/** Every screen that shows what others can change. */
const NEWS: Record<string, News> = {
  home: { happens: examine, figure: /\d+\s+Screened Today/i },
  'primary screening': { happens: refer, figure: /Queue\s+\d+/ },
  'self-screenings': {
    happens: (state, name) =>
      issueNamedPass(state, {
        ...{ token: `QV${name.replaceAll(' ', '').toUpperCase()}.${'0'.repeat(24)}`, name },
        ...{ sex: 'FEMALE', born: '1990-02-03', nationality: 'TZ', answers: WELL },
      }),
  },
  'referral queue': { happens: refer },
  'case form': { happens: correctName, isUnwatched: true },
  'follow-up queue': {
    happens: (state, name) => followNamed(state, { name, day: 20, answeredUntil: 0 }),
  },
  alerts: { happens: examine },
  'my cases': { happens: examine },
  'war room': { happens: addNamedTask, figure: /\d+\s+Tasks/ },
  'case register': { happens: examine },
  'screening register': { happens: examine },
  dashboard: { happens: examine, figure: /\d+\s+Today/ },
  'primary report': { happens: examine, figure: /[\d,]+\s+Travellers screened/ },
  'secondary report': { happens: examine, figure: /\d+\s+Cases opened.*?Median/s },
  'aggregated reports': { happens: publishTemplate },
  'submission history': {
    happens(state, client_uuid) {
      const reports = rowsOf(state, 'aggregated_submissions')
      const earlier = reports.find(row => row.poe_code === NORTHGATE)
      const day = dateOfDay(serverDay())
      const period = { period_start: `${day} 00:00:00`, period_end: `${day} 23:59:59` }
      const report = { ...period, client_uuid, total_screened: 1000 + reports.length }
      if (earlier) insertRow(state, 'aggregated_submissions', { ...earlier, ...report })
    },
    figure: /[\d,]+ screened/,
  },
  'report templates': {
    happens: publishTemplate,
    isUnwatched: true,
  },
  users: { happens: renameAccount, isUnwatched: true },
  'alert contacts': {
    happens: renameFirst('poe_notification_contacts', 'full_name'),
    isUnwatched: true,
  },
  'points of entry': {
    happens(state, name) {
      renameFirst('geo_poes', 'poe_name')(state, name)
      publishGeography(state)
    },
    isUnwatched: true,
  },
  directory: { happens: renameAccount, isUnwatched: true },
}

/** What these show is the officer's own, the phone's, or the same for everybody. */
const NO_NEWS = [
  'welcome',
  'pass scanner',
  'IHR reference',
  'aggregated form',
  'template wizard',
  'diseases',
  'profile',
  'sync centre',
  'settings',
  'diagnostics',
  'models',
  'help',
]

test('every screen says whether others can change what it shows', () => {
  const listed = [...Object.keys(NEWS), ...NO_NEWS]
  expect(listed.sort()).toEqual(SCREENS.map(({ name }) => name).sort())
})

/** Longer than the rhythm of any screen. */
const POLL_MS = 3 * MINUTE_MS
const NIGHT_MS = 24 * HOUR_MS
/** Shorter than any rhythm, so that it is the return that brings the news. */
const AT_ONCE_MS = 20_000
/** The clock that is set forward gives a screen one turn, which it may spend on an answer under way. */
const NEXT_TURN_MS = 75_000

const LONG = { timeout: 4 * MINUTE_MS }

let colleagues = 0

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true }))
afterAll(() => void vi.useRealTimers())

/** Both the phone's clock and the server's go on. */
async function later(page: Page, ms: number) {
  vi.setSystemTime(Date.now() + ms)
  await page.clock.fastForward(ms)
}

const watched = SCREENS.flatMap(one => {
  const news = NEWS[one.name]
  return news ? [[one.name, one, news] as const] : []
})

test.each(watched)(
  '%s shows what a colleague has done meanwhile',
  LONG,
  async (_, one: Screen, news) => {
    const page = await app.open({ serviceWorkers: 'block' })
    const { signIn, open } = screenWalk(page)
    await page.clock.install({ time: Date.now() })
    await signIn(one.username)
    const address = addressOf(one, app.server.state)
    await open(address)

    /** The news, or what stands in its place; null while nothing does. */
    async function read(name: string) {
      const text = await page.locator(FRONT).innerText()
      return news.figure ? (text.match(news.figure)?.[0] ?? null) : text.includes(name)
    }

    async function expectNews(
      when: string,
      timeout: number,
      passes: (happens: () => unknown) => Promise<unknown>,
    ) {
      colleagues += 1
      const name = `Zola ${colleagues}`
      // A figure is a dash until somebody has told it.
      await expect.poll(() => read(name), { timeout: AT_ONCE_MS, message: when }).not.toBeNull()
      const before = await read(name)
      await passes(() => news.happens(app.server.state, name))
      const now = async () => (await read(name)) ?? before
      await expect.poll(now, { timeout, message: when }).not.toBe(before)
    }

    await expectNews('after a return', AT_ONCE_MS, async happens => {
      await open('/profile')
      happens()
      await open(address)
    })
    for (const [when, ms] of [
      ['while it stays open', POLL_MS],
      ['on the next morning', NIGHT_MS],
    ] as const) {
      if (news.isUnwatched && ms === POLL_MS) continue
      await expectNews(when, NEXT_TURN_MS, async happens => {
        happens()
        await later(page, ms)
      })
    }
  },
)
