/*
 * Maps each address to its screen and builds the one router of the application. A move first
 * follows the redirects of the table, then passes the guard, and only then is the screen's code
 * loaded; after it, the view is logged. Addresses typed by hand take a detour through a listener
 * that turns them into ordinary pushes, so the guard and the log see them too. That listener has
 * to be added before the router is created.
 */
import { createRouter, createWebHashHistory } from '@ionic/vue-router'
import type { RouteRecordRaw } from 'vue-router'
import HomePage from './home/HomePage.vue'
import { logRouteView, routeGuard } from './routeGuard'

/**
 * Merges the field into the library's own type, so that `meta` in the table below is checked by
 * the compiler.
 */
declare module 'vue-router' {
  interface RouteMeta {
    /** Fetched right after the start, so that it opens without a network. */
    early?: boolean
  }
}

/**
 * Every screen, by address. The names decide who may open it. Two of them are crossed, and stored
 * links rely on it: `PrimaryScreeningRecords` shows the cases, `SecondaryRecords` the screenings.
 * @english
 */
export const ROUTES: RouteRecordRaw[] = [
  { path: '/', redirect: '/home' },
  { path: '/dashboard', redirect: '/home' },
  { path: '/home', name: 'Home', component: HomePage },
  {
    path: '/welcome',
    name: 'Welcome',
    meta: { early: true },
    // Loaded on demand, as nearly all screens are. `HomePage` is imported directly instead: the
    // guard and the catch-all send users there, so it must not depend on a further download.
    component: () => import('./welcome/WelcomeGuide.vue'),
  },
  {
    path: '/DiseaseInteligence',
    name: 'DiseaseInteligence',
    meta: { early: true },
    component: () => import('@/engine/catalogue/DiseaseIntelligence.vue'),
  },

  {
    path: '/PrimaryScreening',
    name: 'PrimaryScreening',
    meta: { early: true },
    component: () => import('@/screening/primary/PrimaryScreening.vue'),
  },
  {
    path: '/screening-dashboard',
    name: 'ScreeningDashboard',
    component: () => import('@/reports/dashboard/PrimaryScreeningDashboard.vue'),
  },
  { path: '/primary-screening/dashboard', redirect: '/screening-dashboard' },
  {
    path: '/primary-screening/records',
    name: 'PrimaryScreeningRecords',
    meta: { early: true },
    // Giving the two crossed screens the names of their components would swap their rights as
    // well, because the guard looks up the route's name and not the component.
    component: () => import('@/registers/cases/SecondaryRecords.vue'),
  },
  {
    path: '/primary-screening/report',
    name: 'PrimaryScreeningReport',
    component: () => import('@/reports/primary/PrimaryScreeningReport.vue'),
  },
  {
    path: '/secondary-screening/report',
    name: 'SecondaryScreeningReport',
    component: () => import('@/reports/secondary/SecondaryScreeningReport.vue'),
  },
  {
    path: '/NotificationsCenter',
    name: 'NotificationsCenter',
    meta: { early: true },
    component: () => import('@/screening/secondary/queue/NotificationsCenter.vue'),
  },
  {
    path: '/secondary-screening/records',
    name: 'SecondaryRecords',
    meta: { early: true },
    component: () => import('@/registers/screenings/PrimaryScreeningRecords.vue'),
  },
  {
    path: '/FollowUpQueue',
    name: 'FollowUpQueue',
    component: () => import('@/alerts/followUp/FollowUpQueue.vue'),
  },
  {
    path: '/secondary-screening/:notificationId',
    name: 'SecondaryScreening',
    meta: { early: true },
    props: true,
    // `props` hands `notificationId` to the screen as a prop. The router ranks fixed segments
    // above parameters, so `records` and `report` are never taken for an id, wherever they stand
    // in the table.
    component: () => import('@/screening/secondary/form/SecondaryScreening.vue'),
  },

  { path: '/alerts/history', redirect: '/alerts' },
  {
    path: '/alerts/matrix',
    name: 'AlertMatrix',
    component: () => import('@/alerts/matrix/AlertMatrix.vue'),
  },
  {
    path: '/alerts',
    name: 'ActiveAlerts',
    component: () => import('@/alerts/list/ActiveAlerts.vue'),
  },
  {
    path: '/alerts/:id(\\d+)/war-room',
    name: 'AlertWarRoom',
    // Only digits match, so `/alerts/12/war-room` opens and any other id goes to the catch-all.
    // Without `props` here, the id does not reach the screen as a prop.
    component: () => import('@/alerts/warRoom/AlertWarRoom.vue'),
  },
  { path: '/my-cases', name: 'MyCases', component: () => import('@/alerts/myCases/MyCases.vue') },

  {
    path: '/admin/aggregated-templates',
    name: 'AggregatedTemplateAdmin',
    component: () => import('@/aggregated/templates/AggregatedTemplateAdmin.vue'),
  },
  {
    path: '/admin/aggregated-wizard',
    name: 'AggregatedWizard',
    component: () => import('@/aggregated/wizard/AggregatedWizard.vue'),
  },
  {
    path: '/admin/poe-contacts',
    name: 'PoeContactsAdmin',
    component: () => import('@/admin/contacts/PoeContactsAdmin.vue'),
  },
  {
    path: '/aggregated-data',
    name: 'AggregatedHub',
    meta: { early: true },
    component: () => import('@/aggregated/hub/AggregatedHub.vue'),
  },
  {
    path: '/aggregated-data/history',
    name: 'AggregatedHistory',
    meta: { early: true },
    component: () => import('@/aggregated/history/AggregatedHistory.vue'),
  },
  {
    path: '/aggregated-data/new/:templateId/:start?/:end?',
    name: 'AggregatedDataNew',
    meta: { early: true },
    props: true,
    // The template is required, the two bounds may be left off. `/aggregated-data/new` alone
    // therefore does not match and needs its own redirect.
    component: () => import('@/aggregated/form/AggregatedData.vue'),
  },
  { path: '/aggregated-data/new', redirect: '/aggregated-data' },
  { path: '/aggregated', redirect: '/aggregated-data' },

  { path: '/sync/queue', redirect: '/sync' },
  { path: '/sync/history', redirect: '/sync' },
  { path: '/sync/failed', redirect: '/sync' },
  {
    path: '/sync',
    name: 'SyncManagement',
    // A path matches as a whole: without the redirects above, `/sync/queue` and its like would end
    // at home and not here.
    component: () => import('@/settings/sync/SyncManagement.vue'),
  },

  { path: '/admin/system', redirect: '/settings' },
  { path: '/POEs', name: 'POEs', component: () => import('@/admin/pointsOfEntry/POEs.vue') },
  { path: '/Users', name: 'Users', component: () => import('@/admin/accounts/UsersList.vue') },
  { path: '/profile', name: 'MyProfile', component: () => import('@/admin/profile/MyProfile.vue') },
  {
    path: '/settings',
    name: 'AppSettings',
    component: () => import('@/settings/screen/AppSettings.vue'),
  },
  {
    path: '/settings/castrel-models',
    name: 'CastrelModels',
    component: () => import('@/settings/models/ModelManagerView.vue'),
  },
  {
    path: '/settings/diagnostics',
    name: 'PluginDiagnostics',
    // The table is flat. This screen takes the place of the settings and is not drawn inside them,
    // and its right is looked up under its own name.
    component: () => import('@/settings/diagnostics/PluginDiagnostics.vue'),
  },
  {
    path: '/directory',
    name: 'Directory',
    component: () => import('@/admin/directory/StaffDirectory.vue'),
  },
  {
    path: '/capabilities-help',
    name: 'CapabilitiesHelp',
    component: () => import('@/settings/help/CapabilitiesHelp.vue'),
  },

  {
    path: '/self-screening',
    name: 'SelfScreeningList',
    component: () => import('@/selfscreen/list/SelfScreeningList.vue'),
  },
  {
    path: '/self-screening/scan',
    name: 'SelfScreenScan',
    component: () => import('@/selfscreen/scan/SelfScreenScan.vue'),
  },
  { path: '/:pathMatch(.*)*', redirect: '/home' },
]

/** A typed address comes without the router's state; the kit would take it for a way back and stay. */
function followTypedAddress(event: PopStateEvent) {
  // Entries that the router made carry its state, so moving back and forward among them is left to
  // its own listener.
  if (event.state !== null) return
  // Keeps the event from the listeners added to the window after this one, the router's among
  // them.
  event.stopImmediatePropagation()
  // `#/alerts` becomes `/alerts`; an empty hash becomes `/`, which the table sends home.
  const typed = location.hash.slice(1) || '/'
  // The address names the present screen until the guard has let the typed one through.
  const { currentRoute, options } = router
  // With `#/alerts` typed on the home page, this entry is set back to `#/home` and given the
  // router's state again. Replacing an entry fires no `popstate`, so the listener does not call
  // itself.
  history.replaceState(options.history.state, '', router.resolve(currentRoute.value).href)
  // From here on it is a move like any other. If it is refused, the address does not keep naming a
  // screen that was never opened.
  void router.push(typed)
}

// Before the router's own listener, which is the next to be added.
window.addEventListener('popstate', followTypedAddress)

/** Keeps the route in the address after "#": updates and diagnostics read it there. */
export const router = createRouter({ history: createWebHashHistory('/'), routes: ROUTES })

// Redirects are resolved before this, so `/dashboard` is judged as `Home`. When the guard sends
// someone home, that move passes it again and is let through, which ends the chain.
router.beforeEach(routeGuard)
// Also called for moves that failed, with the failure as third argument; the logger needs it to
// leave those out.
router.afterEach(logRouteView)
