/*
 * Checks that one unsent thing of any kind is told wherever the phone speaks of waiting work, and
 * that things which wait for nothing are not. Each test writes straight into the device's stores
 * or the alert outbox, then opens the screens one after another and reads their text. The outbox
 * also lives in memory, so it has to be read again after storage changes.
 */
import { IonPage } from '@ionic/vue'
import { beforeEach, expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import SideMenu from '@/shell/root/SideMenu.vue'
import { watchSync } from '@/shell/root/syncPill'
import { ROUTES } from '@/shell/routes'
import { currentUser } from '@/shell/signIn/currentUser'
import { appears, openScreen, press, textOf } from '@/shell/testing'
import { readAlertOutbox } from './alertOutbox'
import { dbPut } from './database/operations'
import type { SyncStore } from './sync/syncFields'
import { keepRecord, startPhone } from './sync/testing'

const menu = defineComponent({
  setup: watchSync,
  render: () =>
    h(IonPage, () => [h('div', { id: 'main-content' }), h(SideMenu, { user: currentUser.value })]),
})
const WITH_MENU: RouteRecordRaw[] = [...ROUTES, { path: '/menu', name: 'Menu', component: menu }]

/** What each place says of one thing that waits, and when nothing does. */
const PLACES = [
  ['/home', '1 waiting on this device', 'Device: clear Nothing waiting on this device'],
  ['/settings', '1 record pending sync', 'All records synced'],
  ['/sync', '1 waiting to upload', 'Nothing waiting No records on this device yet.'],
  ['/menu', '1 pending', 'All synced'],
] as const

/**
 * The count spans every post, so a record of another one must show up in it.
 */
const ofAnotherPost = { poe_code: 'Another Post' }
const record = (store: SyncStore, fields: object = ofAnotherPost) => keepRecord(store, 'a', fields)
const account = (sync_status: string, client_uuid = 'srv-1') =>
  dbPut('users_local', { client_uuid, id: 1, sync_status })

/**
 * Writing to `localStorage` alone would leave the outbox in memory as it was, hence the read
 * afterwards.
 */
function queueAlertWrite() {
  const write = { id: 'a', method: 'POST', path: '/alerts/7/escalate', attempts: 0, uid: 6 }
  localStorage.setItem('ALERT_OUTBOX_V1', JSON.stringify([write]))
  readAlertOutbox()
}

beforeEach(() => {
  startPhone()
  readAlertOutbox()
})

// Each row leaves exactly one thing waiting, which is why every text in `PLACES` can say 1.
test.each<[string, () => unknown]>([
  ['a screening', () => record('primary_screenings')],
  ['a referral', () => record('notifications')],
  ['a case', () => record('secondary_screenings')],
  ['an alert', () => record('alerts')],
  ['a follow-up', () => record('alert_followups')],
  ['a report', () => record('aggregated_submissions')],
  ['a contact', () => record('poe_notification_contacts')],
  ['a scanned pass', () => record('self_screen_routes')],
  ['a refused record', () => record('alerts', { sync_status: 'FAILED' })],
  ["another user's write on an alert", queueAlertWrite],
  ['the change of an account', () => account('UNSYNCED')],
])('wherever the phone tells what waits, it counts %s', async (_, keep) => {
  await keep()
  for (const [path, waiting, nothing] of PLACES) {
    await openScreen(path, undefined, WITH_MENU)
    await appears(waiting)
    // Only once the waiting text has appeared does the missing one prove anything; before that,
    // the screen may not have counted yet.
    expect(textOf()).not.toContain(nothing)
  }
  // The loop ends on /menu, so the side menu with its sign-out button is open here.
  await press('Sign out')
  await appears('1 unsynced record(s) will remain safely on this device.')
})

// A draft is left out by its own check, a refused account by its status, which is not UNSYNCED,
// and a dashboard copy by the prefix of its key.
test('drafts, refused accounts and copies do not wait', async () => {
  await record('aggregated_submissions', { sync_status: 'DRAFT', is_local_draft: true })
  await account('FAILED')
  await account('UNSYNCED', 'dashboard_cache:8')
  for (const [path, , nothing] of PLACES) {
    await openScreen(path, undefined, WITH_MENU)
    await appears(nothing)
  }
})
