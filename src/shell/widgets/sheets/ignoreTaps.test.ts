/*
 * Opens real screens on a practice state, presses a button that brings up or answers a question,
 * and expects the pane that swallows taps to appear. Each row names the button, the user and a
 * function that prepares data and gives the address; some add a step that leads to the button. The
 * pane is short-lived, so the checks poll for it.
 */
import { expect, it, vi } from 'vitest'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { actAs, find, openScreen, press, type } from '@/shell/testing'
import { travellerNamed } from '../../../../app-server/practice/namedTravellers'
import { addTask } from '../../../../app-server/rows/alertWork'
import { rowsOf, type ServerState } from '../../../../app-server/state'

const WAIT = { timeout: 15_000, interval: 20 }

/** Of an alert with two blockers and a task that nobody has begun. */
function warRoom(state: ServerState) {
  // Without an alert the test fails here, with no half-built address to puzzle over.
  const alert = travellerNamed(state, 'Marceline Tshibanda').alert ?? expect.fail()
  const task = { action_code: 'CALL', action_label: 'Call the family', due_at: null } as const
  addTask({ state, alert }, { ...task, status: 'PENDING', blocks_closure: 0 })
  return `/alerts/${alert.id}/war-room`
}

async function damagedReferrals() {
  // Two records are kept, each marked failed after 12 attempts, before the screen that lists them
  // opens.
  for (const key of ['first', 'second']) {
    await keepRecord('notifications', key, { sync_status: 'FAILED', sync_attempt_count: 12 })
  }
  return '/NotificationsCenter'
}

const reportForm = (state: ServerState) =>
  `/aggregated-data/new/${rowsOf(state, 'aggregated_templates')[0]?.id}`

/** The examination of a traveller who waits. */
function caseForm(state: ServerState) {
  const referral = rowsOf(state, 'notifications').find(
    ({ status, poe_code }) => status === 'OPEN' && poe_code === 'Northgate Land Post',
  )
  return `/secondary-screening/${referral?.client_uuid}`
}

type Row = [
  button: string | RegExp,
  who: string,
  /** Gives the address of the screen. */
  prepare: (state: ServerState) => string | Promise<string>,
  lead?: () => Promise<void>,
]

// The first row presses the answer inside the sheet that "Close case" opens; the second goes one
// step further, to what follows that answer.
it.each<Row>([
  [/^Deceased/, 'pheoc', warRoom, () => press('Close case')],
  ['Done', 'pheoc', warRoom, () => press('Close case', /^Deceased/)],
  ['Start', 'pheoc', warRoom, () => press(/^Tasks/)],
  ['Next', 'data', reportForm],
  ['Next', 'national', () => '/admin/aggregated-wizard', () => type('Report name *', 'Weekly')],
  ['Lock', 'national', () => '/admin/aggregated-templates'],
  ['Deactivate', 'national', () => '/admin/poe-contacts'],
  ['Deactivate', 'national', () => '/Users', () => press(/@screener/)],
  ['Remove country 1', 'secondary', caseForm, () => press('Add Country')],
  ['Dismiss', 'secondary', damagedReferrals, () => press('Damaged records')],
])(
  'a second tap on %s as %s works nothing that has come under the finger',
  async (button, who, prepare, lead) => {
    const { state } = startPhone({ practice: true })
    actAs(who)
    // `prepare` runs first because it may add rows or records that the screen is to show.
    await openScreen(await prepare(state), who)
    await lead?.()
    await vi.waitFor(() => expect(find(button)).toBeDefined(), WAIT)
    const pane = () => document.querySelector('.tap-pane')
    // The leading step may have laid a pane of its own. Unless that has gone, the check after the
    // press could pass on the old one.
    await vi.waitFor(() => expect(pane()).toBeNull(), WAIT)
    await press(button)
    await vi.waitFor(() => expect(pane()).not.toBeNull(), WAIT)
  },
)
