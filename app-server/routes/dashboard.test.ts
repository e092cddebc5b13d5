// @vitest-environment node
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type AppServer, createAppServer } from '../appServer'
import { ask } from '../testing'

/**
 * One practice server serves all the tests here, which only read from it.
 */
let server: AppServer
beforeAll(() => {
  // Only Date is faked, so real timers still run. The clock is set before the server is built, so
  // the practice data and the requests share the same today.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-11T13:00:00Z') })
  server = createAppServer({ practice: true })
})
afterAll(() => {
  vi.useRealTimers()
})

const figures = async (path: string) => (await ask(server, path)).data
const totalOf = (rows: { total: number }[]) => rows.reduce((sum, { total }) => sum + total, 0)

// Asks two routes for the same figures as the same user, so the test fails if the home page and
// the dashboard ever count by different rules.
test.each([1, 6, 8])('user %i finds the figures of the home page', async id => {
  const home = await figures(`/home/summary?user_id=${id}`)
  expect(await figures(`/dashboard/summary?user_id=${id}`)).toMatchObject({
    today: { total: home.screening_today.total, vs_yesterday: home.screening_today.vs_yesterday },
    this_week: { total: home.week_snapshot.this_week },
    referral_queue: {
      open: home.referral_queue.open,
      in_progress: home.referral_queue.in_progress,
    },
    alerts: { open: home.alerts.open, critical_open: home.alerts.open_critical },
  })
})

test('every way to cut a period adds up to its total, and the days end today', async () => {
  // At 13:00 UTC a shift of two hours does not change the date, so today stays 11 March.
  const march = 'user_id=5&date_from=2026-03-01&date_to=2026-03-31&utc_offset_minutes=120'
  const { total } = await figures(`/dashboard/period-summary?${march}`)
  const { series } = await figures(`/dashboard/trend?${march}`)
  const { by_gender, symp_by_weekday } = await figures(`/dashboard/epi?${march}`)
  const { buckets } = await figures(`/dashboard/heatmap?${march}`)
  const { screeners } = await figures(`/dashboard/screener-report?${march}`)
  // Empty lists would all add up to 0 and agree with each other, so the total must first be a real
  // one.
  expect(total).toBeGreaterThan(500)
  // Each list divides the same screenings in its own way. One that drops a row or counts it twice
  // no longer reaches the total.
  for (const rows of [series, by_gender, symp_by_weekday, buckets, screeners]) {
    expect(totalOf(rows)).toBe(total)
  }
  // The period asked for runs to 31 March, but the series must stop at the faked today.
  expect([series[0].date, series.at(-1).date]).toEqual(['2026-03-01', '2026-03-11'])
})

test('only a national administrator may ask for one post', async () => {
  const total = async (query: string) => (await figures(`/dashboard/period-summary?${query}`)).total
  const northgate = await total('user_id=1')
  // User 8 narrows the figures to Northgate and gets what user 1 sees without asking.
  expect(await total('user_id=8&poe_code=Northgate Land Post')).toBe(northgate)
  // User 1 names another post and still gets Northgate: the wish is ignored, not refused.
  expect(await total('user_id=1&poe_code=Greywater Land Post')).toBe(northgate)
})

// Covers an unknown user, a role without the feature and a date that cannot be read. User 4 passes
// one path and fails another because the two need different features.
test.each([
  ['summary?user_id=99', 401],
  ['epi?user_id=1', 403],
  ['weekly-report?user_id=4', 200],
  ['device-health?user_id=4', 403],
  ['trend?user_id=1&date_from=March', 422],
])('%s answers %i', async (path, status) => {
  expect((await ask(server, `/dashboard/${path}`)).status).toBe(status)
})
