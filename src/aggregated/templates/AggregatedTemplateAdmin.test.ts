/*
 * Drives the template screen as a national user against the test server, and checks both what is
 * shown and what the server's rows then hold. Before each test two templates are published: Weekly
 * with one column beyond the five totals, and Baseline, which is marked as the default. The weekly
 * and baseline variables are the server's own rows, so a test can read the outcome from them or
 * change them behind the screen's back. The last test leaves the screen aside and asks the server
 * directly.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { appears, find, openScreen, press, shown, told, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { columnsOf } from '../../../app-server/rows/aggregated'
import { insertRow, rowsOf } from '../../../app-server/state'
import { ask } from '../../../app-server/testing'
import { TEMPLATES_PATH } from '../paths'
import { publishTemplate, sheetOpens, startReporting, valueIn } from '../testing'

let server: AppServer
let weekly: ReturnType<typeof publishTemplate>
let baseline: typeof weekly

beforeEach(async () => {
  server = startReporting()
  weekly = publishTemplate(server, 'Weekly', { column_key: 'cough', column_label: 'Cough' })
  baseline = Object.assign(publishTemplate(server, 'Baseline'), { is_default: 1 })
  await openScreen(TEMPLATES_PATH, 'national')
  // Five totals and the cough column make six. Waiting for them means that Weekly is open before a
  // test begins.
  await appears('Columns (6 / 6 enabled)')
  await vi.waitFor(() => expect(coughSwitch()).not.toBeNull())
})
// startReporting puts a fake clock in place, which would otherwise carry over into the next test.
afterEach(() => vi.useRealTimers())

const cough = () => columnsOf(server.state, weekly).find(each => each.column_key === 'cough')
/**
 * Moves the focus to another control, because a typed name is expected to be saved once its field
 * is left.
 */
const leaveField = () => find('Refresh')?.focus()
const coughSwitch = () => document.querySelector<HTMLInputElement>('[role=switch]')

it('renames, retires and publishes a template, and leaves the default one standing', async () => {
  await type('Template', 'Week in figures')
  leaveField()
  await told('Saved')
  await press('Retire')
  await appears('Retire "Week in figures"?')
  await press('Retire template')
  await told('Template retired')
  expect(weekly.status).toBe('RETIRED')
  await press('Publish')
  await told('Published to all POEs')
  expect(weekly.status).toBe('PUBLISHED')

  await press(/^Baseline/)
  await appears('Columns (5 / 5 enabled)')
  expect([find('Retire'), find('Delete')]).toEqual([undefined, undefined])
})

it('acts on the template in view when another failed to open', async () => {
  server.fail(`/aggregated-templates/${baseline.id}`, { status: 500 })
  await press(/^Baseline/)
  await told('Failed to load template')
  await press('Lock')
  // The user shows as a dash because locking changes only the flag on the open template and does
  // not read it again.
  await appears('Locked by user #—. Edits are blocked until you unlock it.')
  expect([weekly.locked, baseline.locked]).toEqual([1, 0])
  // With Weekly locked, neither the switch of a column nor the button for a new one may be on
  // offer.
  expect([coughSwitch(), find('+ Add column')]).toEqual([null, undefined])
  await press('Unlock')
  await told('Template unlocked — edits allowed')
  expect(weekly.locked).toBe(0)
})

it('lets only the latest opening fill the screen', async () => {
  server.fail(`/aggregated-templates/${baseline.id}`, { delayMs: 2000 })
  await press(/^Baseline/, /^Weekly/)
  // Goes past the 2000 ms after which Baseline's answer is due, so a late answer would have had
  // its chance to replace Weekly.
  await vi.advanceTimersByTimeAsync(2100)
  expect(valueIn('Template')).toBe('Weekly')
})

it('asks twice before it deletes a template that has reports, which stay', async () => {
  const period = { period_start: '2025-03-03', period_end: '2025-03-09' }
  insertRow(server.state, 'aggregated_submissions', { ...period, template_id: weekly.id })
  await press('Delete', 'Delete template')
  await appears('"Weekly" has 1 submission on record')
  // The first request was only refused: both templates are still there until the second
  // confirmation.
  expect(rowsOf(server.state, 'aggregated_templates')).toHaveLength(2)
  await press('Delete anyway')
  // Once the open template is forgotten nothing is selected, so the reloaded list opens the one
  // that is left.
  await vi.waitFor(() => expect(valueIn('Template')).toBe('Baseline'))
  expect(rowsOf(server.state, 'aggregated_submissions')).toHaveLength(1)
})

it('sends the change of a column, and takes it back when the server is out of reach', async () => {
  await type('Label of cough', 'Coughing')
  await press('Dashboard')
  await vi.waitFor(() =>
    expect(cough()).toMatchObject({ column_label: 'Coughing', dashboard_visible: 0 }),
  )
  // The path is the common beginning of the column and template addresses, and two requests are
  // dropped: the change itself and the reopening after it. The old value must therefore come back
  // without the server's help.
  server.fail('/aggregated-template', { drop: true }, 2)
  coughSwitch()?.click()
  await told('Failed to load template')
  expect([coughSwitch()?.checked, cough()?.is_enabled]).toEqual([true, 1])

  document.querySelector<HTMLElement>('.column-card .text-button')?.click()
  await press('Delete column')
  await appears('Columns (5 / 5 enabled)')
  expect(cough()).toBeUndefined()
})

it('adds a column once key and label are sound', async () => {
  await press('+ Add column')
  await sheetOpens()
  // The keys are too short, begin with a digit, hold a capital, hold a space, and are one
  // character over the limit of 60. A key of exactly 60 passes, so that row gets as far as the
  // label.
  const refusals = [
    ...['a', '1st', 'Rash', 'a b', 'a'.repeat(61)].map(key => [key, 'Rash', 'Key must be']),
    ['a'.repeat(60), ' ', 'Label is required.'],
    ['cough', 'Cough', 'A column with this key already exists.'],
  ]
  for (const [key = '', label = '', refusal = ''] of refusals) {
    await type('Key (machine name)', key)
    await type('Label', label)
    await press('Add column')
    await vi.waitFor(() => expect(shown('[role=alert]').join()).toContain(refusal))
  }
  // Every plain object inherits a property named constructor, so a careless lookup by key would
  // take this new column for an existing one.
  await type('Key (machine name)', 'constructor')
  await press('Add column')
  await appears('Columns (7 / 7 enabled)')
})

it('is refused by the server where the screen offers nothing', async () => {
  const statusOf = async (method: string, path: string, userId = 8) =>
    (await ask(server, `${path}?user_id=${userId}`, { is_enabled: 0 }, method)).status
  // The first column of a published template is one of the totals, which the server lets nobody
  // change or delete.
  const core = `/aggregated-template-columns/${columnsOf(server.state, weekly)[0]?.id}`
  expect(await statusOf('POST', `/aggregated-templates/${weekly.id}/retire`, 5)).toBe(403)
  expect(await statusOf('DELETE', `/aggregated-templates/${baseline.id}`)).toBe(409)
  expect([await statusOf('PATCH', core), await statusOf('DELETE', core)]).toEqual([422, 422])
  // Set straight on the server's row, so the refusal comes from the server and not from a screen
  // that knows of the lock.
  weekly.locked = 1
  expect(await statusOf('PATCH', `/aggregated-template-columns/${cough()?.id}`)).toBe(423)
})
