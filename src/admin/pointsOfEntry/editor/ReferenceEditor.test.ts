/*
 * Runs the reference data editor on the national POE screen against a practice server, checking
 * both what the user sees and which requests went out. A fresh server and bundle stand ready
 * before each test, so a change made by one does not reach the next. The helpers open the editor
 * by its buttons, as a user would. Some tests then make the server fail or answer late, to see
 * which sheets stay open and which messages follow.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import { startPhone, whileSending } from '@/records/sync/testing'
import { BUILTIN_POE_BUNDLE } from '@/reference/poeBundle'
import { POE_CACHE_KEY } from '@/reference/pointsOfEntry'
import { appears, find, openScreen, press, shown, told, type } from '@/shell/testing'
import { layLine } from '@/testingLine'
import type { AppServer } from '../../../../app-server/appServer'
import { rowsOf } from '../../../../app-server/state'

let server: AppServer
beforeEach(async () => {
  // The server and the bundle have to be in place before the screen opens, because opening it
  // already loads the directories.
  server = startPhone({ practice: true })
  vi.stubGlobal('POE_MAIN', BUILTIN_POE_BUNDLE)
  await openScreen('/POEs', 'national')
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Reads are left out, so a test can compare the whole list: `toMatchObject` also wants arrays of
 * equal length, and one write too many fails it.
 */
const writes = () =>
  server.requests.filter(({ method, path }) => method !== 'GET' && path.startsWith('/geo/'))
const sheetTitles = () => shown('.sheet-header h2')
/**
 * The form appears only after the directories, and for an edit the server's copy, have been looked
 * up; hence the polling.
 */
const editorOpens = () => vi.waitFor(() => expect(find('Close editor')).toBeDefined())

async function add(kind: string, name: string) {
  await press('Add reference data', new RegExp(`^Add ${kind}`))
  await editorOpens()
  await type('Name *', name)
}

async function edit(card: string) {
  await press(card, 'Edit POE')
  await editorOpens()
}

/**
 * Collects only what is announced from this call on. It is therefore called after any earlier save
 * whose refresh should not count.
 */
function watchBundle() {
  const updates: unknown[] = []
  onTestFinished(onAppEvent('poe-main-updated', detail => updates.push(detail)))
  return updates
}

it('builds a province, its district and a point there, which the list then shows', async () => {
  await add('Province', 'Far North')
  await press('Create')
  await told('Added Region / PHEOC.')
  await add('District', 'Snow District')
  await press('PHEOC / Region', 'Far North', 'Create')
  await told('Added District.')
  // The success message comes before the bundle is refreshed. Without this wait, the district's
  // own update could still arrive and be counted among those of the point.
  await vi.waitFor(() => expect(localStorage.getItem(POE_CACHE_KEY)).toContain('Snow District'))

  const updates = watchBundle()
  // The blanks around the name are there to be trimmed; the body checked below carries "Icefield
  // Airstrip" without them.
  await add('POE', ' Icefield Airstrip ')
  await type('POE Type *', 'airstrip')
  await press('PHEOC / Region', 'Far North', 'District', 'Snow District', 'Major Entry Point')
  await press('Create')
  await told('Added POE.')
  await appears('Icefield Airstrip Airstrip MAJOR Snow District · Far North QV-ICE-001')

  expect(updates).toMatchObject([{ source: 'POEs.refreshBundle' }])
  // Compared as text because the order of the keys counts: the user comes first. A new point has
  // no code, so `poe_type` follows `poe_name` directly.
  expect(JSON.stringify(writes().at(-1)?.body)).toMatch(
    /^\{"user_id":8,"poe_name":"Icefield Airstrip","poe_type":"airstrip","province_id":\d+,"district_id":\d+,"border_country":null,/,
  )
})

it('wants a hospital’s name and province, and no district', async () => {
  // Two characters are one too few for a hospital, though they would do for a POE or a district.
  await add('Hospital', 'St')
  await press('Create')
  await told('Please complete the required fields.')
  expect(shown('.field__error')).toEqual(['At least 3 characters', 'Required'])

  const [first, second] = rowsOf(server.state, 'geo_provinces')
  const district = rowsOf(server.state, 'geo_districts').find(row => row.province_id === first?.id)
  await type('Name *', 'St Luke')
  await type('PHEOC / Region *', String(first?.id))
  await type('District', String(district?.id))
  // The district chosen above lies in the first province. Changing the province has to clear it,
  // or the check would refuse the pair; the body then carries a null district.
  await type('PHEOC / Region *', String(second?.id))
  await press('Create')
  await told('Added Hospital.')
  expect(writes()).toMatchObject([{ body: { province_id: second?.id, district_id: null } }])
})

it('moves and renames a point under its old code, and the open sheet follows', async () => {
  await edit('Thornhill Land Post, Land')
  await press('PHEOC / Region', 'Northern Province')
  // Choosing the province that the point already has leaves its district standing.
  expect(shown('[role=combobox]')).toEqual(['Northern Province', 'Thornhill District'])

  // Another province clears the district, which a POE must have, so the form is refused and
  // nothing is sent.
  await press('PHEOC / Region', 'Central Province', 'Save Changes')
  expect(shown('.field__error')).toEqual(['Required'])
  await type('Name *', 'Thorn Gate')
  await press('District', 'Millfield District', 'Save Changes')
  await told('Updated POE.')
  await vi.waitFor(() => expect(sheetTitles()).toEqual(['Thorn Gate']))
  // One write in all: the refused attempt sent none. The code keeps the old name although the
  // point is now called "Thorn Gate".
  expect(writes()).toMatchObject([{ method: 'PATCH', body: { poe_code: 'Thornhill Land Post' } }])
  await appears('OTHER POEs IN CENTRAL PROVINCE')
})

// The first case sets no fault of its own: the server refuses the name because another point has
// it. The second and third answer with status 200 and must still count as failures.
it.each([
  [{}, /Already exists HTTP 409 The name "Northgate Land Post" is already in use/],
  [{ status: 200, body: '<html>Sign in</html>' }, 'Not saved The answer did not come from'],
  [{ status: 200, body: { success: false, message: 'Frozen.' } }, 'Frozen.'],
  [{ status: 502, body: 'Bad gateway' }, 'The server could not save it HTTP 502'],
])('stays open when the save meets %j', async (fault, failure) => {
  await edit('Thornhill Land Post, Land')
  await type('Name *', 'Northgate Land Post')
  // Holds the request back until `letThrough` is called, so that the buttons can be looked at
  // while the save is under way.
  let letThrough = () => {}
  const gate = new Promise<void>(resolve => (letThrough = resolve))
  whileSending(() => gate)
  server.fail('/geo/poes/', fault)
  await press('Save Changes')
  for (const name of ['Close editor', 'Cancel', 'Saving…']) {
    expect(find(name)).toHaveProperty('disabled', true)
  }
  letThrough()
  await told('Not saved — see the message in the form.')
  await appears(failure)
  // Two titles mean that the editor still lies open above the sheet of the point, which keeps its
  // old name.
  expect(sheetTitles()).toEqual(['Thornhill Land Post', 'POE'])
})

it('waits for a slow server as long as it takes, and can be left meanwhile', async () => {
  // Only the timeouts are faked, and they also move on with real time, so that waits within the
  // screen still come to an end.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await add('Province', 'Far North')
  layLine(server, 'slow')
  await press('Create')
  // The user is held until the wait counts as long: after 7 seconds Cancel is still disabled,
  // after 8 it works.
  await vi.advanceTimersByTimeAsync(7000)
  expect(find('Cancel')).toHaveProperty('disabled', true)
  await vi.advanceTimersByTimeAsync(1000)
  await press('Cancel')
  await vi.waitFor(() => expect(sheetTitles()).toEqual([]))
  // The save went on after the form was closed, and its success is told all the same.
  await vi.advanceTimersByTimeAsync(4000)
  await told('Added Region / PHEOC.')
  expect(find('Not saved')).toBeUndefined()
})

it('deletes a point however long the server takes, and keeps nobody waiting', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  // The server refuses to delete a point that still has accounts, so these go first.
  server.state.accounts = server.state.accounts.filter(
    account => account.poe_code !== 'Thornhill Land Post',
  )
  await press('Thornhill Land Post, Land', 'Delete POE')
  await vi.waitFor(() => expect(shown('ion-alert')).toHaveLength(1))
  // The answer takes 40 seconds, which the steps below add up to: 7 with the question still up, 1
  // more until it goes, and 32 until the deletion is told.
  server.fail('/geo/poes/', { answerMs: 40_000 })
  await press('Delete')
  await vi.advanceTimersByTimeAsync(7000)
  expect(shown('ion-alert')).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1000)
  await vi.waitFor(() => expect(shown('ion-alert')).toEqual([]))
  expect(sheetTitles()).toEqual(['Thornhill Land Post'])
  await vi.advanceTimersByTimeAsync(32_000)
  await told('POE deleted.')
  await vi.waitFor(() => expect(sheetTitles()).toEqual([]))
  expect(find('Delete failed')).toBeUndefined()
})

it('keeps the bundle in use when the one after a save is malformed', async () => {
  const updates = watchBundle()
  // The bundle lives in two places, the stored copy and the global one, and neither may change.
  const inUse = () => [localStorage.getItem(POE_CACHE_KEY), globalThis.POE_MAIN]
  const before = inUse()
  server.fail('/poes/bundle', { status: 200, body: { success: true, data: {} } })
  await edit('Thornhill Land Post, Land')
  await press('Save Changes')
  await told('Updated POE.')
  await vi.waitFor(() => expect(sheetTitles()).toEqual(['Thornhill Land Post']))
  expect(server.requests.map(({ path }) => path)).toContain('/poes/bundle')
  expect([updates, inUse()]).toEqual([[], before])
})

it('asks until the server has deleted a point, and then closes its sheet', async () => {
  await press('Thornhill Land Post, Land', 'Delete POE', 'Delete')
  await told('Delete failed — This point of entry still has accounts or contacts.')

  server.state.accounts = server.state.accounts.filter(
    account => account.poe_code !== 'Thornhill Land Post',
  )
  // The button is kept so that both clicks land on it at once. The two deletions listed below are
  // the refused one and a single one for this double click.
  const confirm = find('Delete')
  confirm?.click()
  confirm?.click()
  await told('POE deleted.')
  await vi.waitFor(() => expect(sheetTitles()).toEqual([]))
  expect(find('Thornhill Land Post, Land')).toBeUndefined()
  expect(writes().map(({ path }) => path.replace(/\d+\?/, 'id?'))).toEqual([
    '/geo/poes/id?user_id=8',
    '/geo/poes/id?user_id=8',
  ])
})

it.each([
  ['Edit POE', { status: 200, body: { success: true, data: [] } }, 'POE record not found in DB.'],
  ['Edit POE', { status: 500, body: '' }, 'Load failed — HTTP 500'],
  ['Delete POE', { status: 200, body: { success: true, data: [] } }, 'POE record not found.'],
  ['Delete POE', { status: 500, body: '' }, 'HTTP 500'],
])('%s needs the server’s copy, which %j does not give', async (button, fault, toast) => {
  // Without a closing slash the path also covers the list read, "/geo/poes?country=…", which is
  // where the server's copy is looked for.
  server.fail('/geo/poes', fault, Number.POSITIVE_INFINITY)
  await press('Thornhill Land Post, Land', button)
  await told(toast)
  expect(sheetTitles()).toEqual(['Thornhill Land Post'])
})
