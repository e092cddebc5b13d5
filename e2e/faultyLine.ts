import type { Page, Route } from 'playwright-core'
import { BASE_PATH } from '../app-server/appServer'
import { isRecord } from '../src/records/guards'

type Answer = (route: Route) => unknown

const succeedingWith =
  (data?: unknown): Answer =>
  route =>
    route.fulfill({ json: { success: true, data } })

/** What keeps a screen from learning anything, and a write from being taken. */
const NO_ANSWER = {
  down: route => route.abort(),
  silent: () => {},
  'status 500': route => route.fulfill({ status: 500, json: { success: false } }),
  'a page with 200': route =>
    route.fulfill({ contentType: 'text/html', body: '<html>Sign in to this network</html>' }),
} satisfies Record<string, Answer>

/** Successes that hold nothing of what was asked for. */
export const NO_DATA = {
  'no data': succeedingWith(),
  'a text as data': succeedingWith('maintenance'),
  'an empty object as data': succeedingWith({}),
  'a list without rows': succeedingWith([null, 7]),
} satisfies Record<string, Answer>

/** Rows keep these, or they would all be dropped and nothing be drawn. */
const KEYS = ['success', 'id', 'client_uuid', 'notification_uuid', 'public_ref']

function garbled(replace: (value: unknown) => unknown): Answer {
  function garble(value: unknown, key = ''): unknown {
    if (Array.isArray(value)) return [null, ...value.slice(0, 8).map(item => garble(item)), 7]
    if (!isRecord(value)) return KEYS.includes(key) ? value : replace(value)
    return Object.fromEntries(Object.entries(value).map(([name, v]) => [name, garble(v, name)]))
  }
  return async route => route.fulfill({ json: garble(await (await route.fetch()).json()) })
}

/** The server's own answers, with null in every list and every field of a wrong type. */
export const WRONG_TYPES = {
  'objects as fields': garbled(() => ({ value: 1 })),
  'numbers and texts swapped': garbled(value => (typeof value === 'string' ? 7 : 'seven')),
} satisfies Record<string, Answer>

const FAULTS = { ...NO_ANSWER, ...NO_DATA, ...WRONG_TYPES }

export type LineFault = keyof typeof FAULTS

export const faultsOf = (table: Partial<typeof FAULTS>) => Object.keys(table) as LineFault[]

/**
 * The line between one phone and the server, so that phones side by side meet faults of their own.
 * The page needs `serviceWorkers: 'block'`. Signing in always works.
 */
export async function faultyLine(page: Page) {
  const line = { fault: null as LineFault | null, open: 0 }
  await page.route(`**${BASE_PATH}/**`, async route => {
    const isSpared = route.request().url().endsWith('/auth/login')
    line.open += 1
    try {
      await (line.fault && !isSpared ? FAULTS[line.fault](route) : route.continue())
    } catch {
      // The page has given the request up.
    } finally {
      line.open -= 1
    }
  })
  return line
}
