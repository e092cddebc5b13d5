import type { Page } from 'playwright-core'
import { FRONT } from '../e2e/screenWalk'

/** What the application has done since its page was loaded. */
interface Activity {
  /** The store of each write to the device store. */
  writes: string[]
  transactions: number
  unanswered: number
  /** The length of each task that took more than 50 ms. */
  longTasks: number[]
}

declare global {
  var activity: Activity
}

/** Counts from the next load of the page on. */
export function watchPhone(page: Page) {
  return page.addInitScript(() => {
    globalThis.activity = { writes: [], transactions: 0, unanswered: 0, longTasks: [] }
    function overhear<Owner>(owner: Owner, method: keyof Owner, hear: (called: Owner) => void) {
      const original = owner[method] as (...values: unknown[]) => unknown
      Object.assign(owner as object, {
        [method](this: Owner, ...values: unknown[]) {
          hear(this)
          return original.apply(this, values)
        },
      })
    }
    for (const method of ['put', 'add', 'delete', 'clear'] as const) {
      overhear(IDBObjectStore.prototype, method, ({ name }) => activity.writes.push(name))
    }
    overhear(IDBDatabase.prototype, 'transaction', () => (activity.transactions += 1))
    const { fetch } = globalThis
    globalThis.fetch = (...request) => {
      activity.unanswered += 1
      return fetch(...request).finally(() => (activity.unanswered -= 1))
    }
    new PerformanceObserver(list => {
      for (const { duration } of list.getEntries()) activity.longTasks.push(duration)
    }).observe({ type: 'longtask' })
  })
}

/** Gives what has been noted in a list, and empties it. */
export function take<List extends 'writes' | 'longTasks'>(page: Page, list: List) {
  return page.evaluate(list => activity[list].splice(0) as Activity[List], list)
}

/** Waits until no answer is due and the device store has been left alone for a while. */
export async function settled(page: Page, quietMs: number) {
  const count = () => page.evaluate(() => (activity.unanswered > 0 ? NaN : activity.transactions))
  for (let before = -1, now = await count(); now !== before; now = await count()) {
    before = now
    await new Promise(resolve => setTimeout(resolve, quietMs))
  }
}

/** Milliseconds from asking for a screen until it is painted without a placeholder for its content. */
export function openScreen(page: Page, address: string) {
  return page.evaluate(
    async ({ address, front }) => {
      const inFront = () => document.querySelector(front)
      const left = location.hash === `#${address}` ? null : inFront()
      function hasContent() {
        const screen = inFront()
        const waits = screen?.querySelector('.skeleton, [aria-busy=true]')
        return screen && screen !== left && !waits
      }
      const start = performance.now()
      location.hash = address
      do {
        await new Promise(requestAnimationFrame)
        if (performance.now() - start > 10_000) throw new Error(`${address} shows nothing`)
      } while (!hasContent())
      await new Promise(painted => setTimeout(painted))
      return performance.now() - start
    },
    { address, front: FRONT },
  )
}
