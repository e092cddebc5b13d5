/*
 * Runs the notification screen against a simulated server over slow, lossy and silent lines, and
 * checks how soon referrals from another phone appear. Each test opens the screen, puts referrals
 * on the server and lets time run with `pass`, whose result is compared with a limit in
 * milliseconds. The server and the held clock are made anew before each test, so request counts
 * and waits do not carry over.
 */
import { beforeEach, expect, test } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { openScreen, press, shown, textOf, type } from '@/shell/testing'
import { holdTime, type Line, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../../../app-server/appServer'
import { keepReferrals, referElsewhere } from './testing'

const MINUTE = 60_000
const NO_ANSWER = 'Could not load from the server'

let server: AppServer
beforeEach(() => {
  holdTime()
  server = startPhone()
})

const names = () => shown('article h3')
const pulls = () => server.requests.filter(({ path }) => path.startsWith('/referral-queue')).length

test.each<[Line, number, number]>([
  ['slow', 15_000, 30_000],
  ['lossy', 30_000, 2 * MINUTE],
])(
  'on a %s line another phone’s critical referral shows in the open queue',
  async (line, usual, most) => {
    await openScreen('/NotificationsCenter', 'secondary')
    await pass(10_000)
    layLine(server, line)
    const waits: number[] = []
    for (let n = 0; n < 12; n += 1) {
      const name = `Critical ${n}`
      referElsewhere(server, name, 39)
      waits.push(await pass(5 * MINUTE, () => names().includes(name)))
      await pass(3500)
    }
    // In ascending order, index 6 of the twelve is the seventh shortest wait and index 11 the
    // longest. On the slow line these may be 15 and 30 seconds.
    waits.sort((a, b) => a - b)
    expect(waits[6]).toBeLessThanOrEqual(usual)
    expect(waits[11]).toBeLessThanOrEqual(most)
  },
)

test('a server that falls silent is asked seldom, and its silence is told', async () => {
  await openScreen('/NotificationsCenter', 'secondary')
  await pass(10_000)
  layLine(server, 'silent')
  referElsewhere(server, 'Ada', 39)
  // Counted after the line has gone silent, so only the requests of the next five minutes matter.
  // One every 8 seconds would make about 37, far above the limit of 12.
  const before = pulls()
  await pass(5 * MINUTE)
  expect(pulls() - before).toBeLessThan(12)
  expect(textOf()).toContain(NO_ANSWER)
  server.recover()
  expect(await pass(MINUTE, () => names().includes('Ada'))).toBeLessThan(MINUTE)
  expect(textOf()).not.toContain(NO_ANSWER)
})

test('a late answer takes nothing from an officer who has gone on', async () => {
  // The 250 closed rows exceed the local page of 200, so the search has to read beyond the first
  // page. Of Old 0 to Old 249, only 98 and 198 match.
  const old = { status: 'CLOSED', sync_status: 'UNSYNCED' }
  await keepReferrals(
    ...Array.from({ length: 250 }, (_, n) => ({ client_uuid: `Old ${n}`, ...old })),
  )
  await keepReferrals({ client_uuid: 'Gone', id: 7 })
  referElsewhere(server, 'Ada', 39)
  server.fail('/referral-queue', { answerMs: 20_000 }, 99)
  await openScreen('/NotificationsCenter', 'secondary')
  expect(await pass(MINUTE, () => textOf().includes(NO_ANSWER))).toBeLessThan(20_000)
  expect(names()).toEqual(['Gone'])

  await press('Closed')
  await type('Search referrals', 'old 98')
  await pass(5000, () => shown('.grid li').length === 2)
  // Longer than the 20 seconds an answer takes, so a late one has time to arrive while the search
  // is still on screen.
  await pass(MINUTE)
  expect(textOf()).not.toContain(NO_ANSWER)
  expect(shown('.grid li')).toHaveLength(2)
  await press('Clear search', 'Closed')
  await pass(1000)
  expect(names()).toEqual(['Ada'])
})
