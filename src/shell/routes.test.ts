/*
 * Drives the real router, with its guard and its logging, through typed paths and checks where
 * each one ends. The screens are replaced by empty ones, so only addresses, rights and log entries
 * are at stake. The session in storage decides what the guard allows, and it is emptied after each
 * test. Some tests compare whole lists, so that a new screen cannot be added without its right and
 * its place among the tested screens.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import * as permissions from '@/records/access/permissions'
import { ROLES } from '@/records/access/roles'
import { AUTH_KEY } from '@/records/access/session'
import { onAppEvent } from '@/records/appEvents'
import { sessionStore } from '@/records/keyValueStorage'
import { logger } from '@/records/logger/logger'
import { createAppServer } from '../../app-server/appServer'
import { addressOf, SCREENS } from '../../e2e/screens'
import { bundledHelpContent } from './help/helpContent'
import { menuFor } from './root/menu'
import { router } from './routes'
import { guidesFor } from './welcome/guides'
import { readWelcomeCounts } from './welcome/welcomeCounts'
import { buildWelcomeTiles } from './welcome/welcomeTiles'

const signIn = (role_key: string) =>
  sessionStore.set(AUTH_KEY, JSON.stringify({ id: 1, role_key, is_active: true }))

// What a screen shows is its own test's business.
for (const { components } of router.getRoutes()) {
  // Done before the first move, so the lazy imports of the screens never run. Redirects have no
  // components and are passed over.
  if (components) components.default = { template: '<div />' }
}

/**
 * A push settles only after redirects and guard are through, so the current route is where the
 * user really ends.
 */
async function open(path: string) {
  await router.push(path)
  return router.currentRoute.value
}

// Nobody is signed in yet, so this move passes the guard. It gives each test the same starting
// point and makes `MyProfile` the last view logged, which the test of the log relies on.
beforeEach(() => open('/profile'))
afterEach(() => sessionStorage.clear())

describe('addresses', () => {
  // The war room takes digits only: `12` stays, while `twelve` matches no screen and falls through
  // to the redirect home.
  it.each([
    ['/', '/home'],
    ['/dashboard', '/home'],
    ['/no/such/screen', '/home'],
    ['/alerts/history', '/alerts'],
    ['/alerts/12/war-room', '/alerts/12/war-room'],
    ['/alerts/twelve/war-room', '/home'],
    ['/sync/failed', '/sync'],
    ['/admin/system', '/settings'],
    ['/aggregated-data/new', '/aggregated-data'],
  ])('%s leads to %s', async (path, end) => {
    expect((await open(path)).path).toBe(end)
  })

  // `records` and `report` would also fit the parameter of `/secondary-screening/:notificationId`;
  // the fixed addresses have to win.
  it.each([
    ['/secondary-screening/records', 'SecondaryRecords'],
    ['/secondary-screening/report', 'SecondaryScreeningReport'],
    ['/secondary-screening/5f0c', 'SecondaryScreening'],
    ['/primary-screening/records', 'PrimaryScreeningRecords'],
  ])('%s is the screen %s', async (path, name) => {
    expect((await open(path)).name).toBe(name)
  })

  it('of all screens are in the list that the tests of every screen go by', () => {
    const { state } = createAppServer({ practice: true })
    // Resolving turns a filled-in address back into its pattern, so that screens with parameters
    // can be compared with the route table.
    const listed = SCREENS.map(screen => router.resolve(addressOf(screen, state)).matched[0]?.path)
    // Redirects alone show nothing.
    const screens = router.getRoutes().filter(({ redirect }: { redirect?: unknown }) => !redirect)
    expect(screens.map(({ path }: { path: string }) => path).sort()).toEqual(listed.sort())
  })
})

describe('who may open what', () => {
  it('is decided for every screen, and for nothing else', () => {
    const names = router
      .getRoutes()
      .flatMap(({ name }: { name?: unknown }) => (name ? [String(name)] : []))
    // Equality works both ways: a named screen without an entry fails, and so does an entry whose
    // screen is gone.
    expect(Object.keys(permissions.ROUTE_FEATURES).sort()).toEqual(names.sort())
  })

  // The last column is the first refusal announced. A screener is turned away by the list of names
  // before any event is sent, hence `undefined`. The unknown role is refused `Home` as well, with
  // an event, yet still lands there.
  it.each([
    ['SCREENER', '/my-cases', 'Home', undefined],
    ['SCREENER', '/PrimaryScreening', 'PrimaryScreening', undefined],
    ['POE_PRIMARY', '/my-cases', 'Home', { route: 'MyCases', perm: 'alerts.mycases' }],
    ['POE_PRIMARY', '/primary-screening/report', 'PrimaryScreeningReport', undefined],
    ['POE_ADMIN', '/POEs', 'Home', { route: 'POEs', perm: 'admin.poes' }],
    ['NATIONAL_ADMIN', '/POEs', 'POEs', undefined],
    ['STRANGER', '/home', 'Home', { route: 'Home', perm: 'dashboard' }],
  ])('%s at %s ends on %s', async (role, path, end, refusal) => {
    signIn(role)
    const refusals: unknown[] = []
    const stop = onAppEvent('rbac-denied', detail => refusals.push(detail))
    expect((await open(path)).name).toBe(end)
    stop()
    expect(refusals[0]).toEqual(refusal)
  })

  it.each(Object.values(ROLES))(
    'all that menu, palette and welcome guide offer to %s opens',
    async role_key => {
      signIn(role_key)
      const user = { id: 1, role_key, is_active: true }
      const { pinned, others } = buildWelcomeTiles(user, readWelcomeCounts(user))
      const guides = guidesFor(bundledHelpContent('welcome-guides'), user)
      const menu = menuFor(user).flatMap(group => group.items)
      // Entries without a route open nothing and are left out.
      const offered = [...menu, ...pinned, ...others, ...guides].flatMap(({ route }) => route ?? [])
      const reached: string[] = []
      // One after the other, since the router has a single current route.
      for (const route of offered) reached.push((await open(route)).path)
      expect(guides).not.toEqual([])
      // An offered route that is refused or merely redirects ends on another path and fails here.
      expect(reached).toEqual(offered)
    },
  )

  it('opens everything while nobody is signed in', async () => {
    expect((await open('/Users')).name).toBe('Users')
    // A session that cannot be parsed has to count as nobody signed in.
    sessionStore.set(AUTH_KEY, 'not JSON')
    expect((await open('/POEs')).name).toBe('POEs')
  })

  it('refuses a signed-in user whose right cannot be tested, but never the home page', async () => {
    signIn('NATIONAL_ADMIN')
    // The guard fails for `Home` too, on the second pass after the redirect. Only the exception
    // for its name lets the move end.
    vi.spyOn(permissions, 'featureForRoute').mockImplementation(() => {
      throw new Error('broken')
    })
    expect((await open('/Users')).name).toBe('Home')
  })
})

// From `a` to `b` only the parameter changes, and the second `b` leads nowhere new, so four moves
// make two entries.
it('logs a view once, whatever its parameters, and no refused move', async () => {
  const info = vi.spyOn(logger, 'info')
  await open('/secondary-screening/a')
  await open('/secondary-screening/b')
  await open('/secondary-screening/b')
  await open('/alerts')
  expect(info.mock.calls.map(([message]) => message)).toEqual([
    'route SecondaryScreening',
    'route ActiveAlerts',
  ])
  expect(info.mock.lastCall?.[1]?.extra).toEqual({
    route: 'ActiveAlerts',
    from: 'SecondaryScreening',
  })
})
