/*
 * Drives useAlertLifecycle against the practice server and checks what an officer sees: the case
 * file, the toast, the queue and the notices. Each test starts with a new world, usually loads an
 * alert, sets a fault or changes the server's rows, and then acts. The first group covers loading:
 * stored copies, late answers and whose copy is shown. The second covers writes, which show at
 * once and are then confirmed, queued, held back or taken back according to the answer.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { readSession } from '@/records/access/session'
import { whileSending } from '@/records/sync/testing'
import { actAs, setOnline } from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import { recordOutcome } from '../../../app-server/rows/alertWork'
import { blankOutcome } from '../caseOutcome'
import * as notifier from '../notices/alertNotifier'
import { eventually } from '../testing'
import { listCachedAlerts, readCaseFileCache, writeCaseFileCache } from './caseFile/caseFileCache'
import { flushAlertOutbox } from './outbox/flush'
import { alertWrites, startWithAlerts } from './testing'
import { useAlertLifecycle } from './useAlertLifecycle'

vi.mock('@/shell/widgets/toasts')
// Mocked one step further out than in the story tests: raiseAlertNotice runs for real here, and
// the notifier it leads to is watched.
vi.mock('../notices/alertNotifier')

let world: ReturnType<typeof startWithAlerts>

beforeEach(() => {
  // Calls from the test before are forgotten, so lastToast() and the call counts speak of the
  // current test alone.
  vi.clearAllMocks()
  world = startWithAlerts('pheoc')
})

const lastToast = () => vi.mocked(castrelToast).mock.lastCall
/**
 * Without a message the key is lost in the JSON, so the toast has to fall back on the phone's own
 * words.
 */
const refusal = (status: number, message?: string) => ({
  status,
  body: { success: false, message },
})

/**
 * Takes whatever useAlertLifecycle takes; tests that switch alerts midway pass a ref.
 */
async function loaded(id: Parameters<typeof useAlertLifecycle>[0]) {
  const client = useAlertLifecycle(id)
  await client.loadCaseFile()
  return client
}

describe('loading a case file', () => {
  it('shows the copy at once, and keeps it when the server fails or is not heard', async () => {
    // Fills the stored copy. The client under test is a second one that has loaded nothing yet, so
    // what it shows before its first answer must come from storage.
    await loaded(world.open.id)
    const client = useAlertLifecycle(world.open.id)
    // A 200 whose body is not JSON counts like a failing server: the copy stays, marked stale, and
    // no error is shown.
    for (const fault of [{ status: 500 }, { status: 200, body: '<html>' }]) {
      world.server.fail('/alerts', fault)
      const loading = client.loadCaseFile()
      expect(client.caseFile.value?.alert?.id).toBe(world.open.id)
      await loading
      expect([client.isStale.value, client.lastError.value]).toEqual([true, null])
    }
    await client.loadCaseFile()
    expect(client.isStale.value).toBe(false)
  })

  it("never shows one user's copy to the next", async () => {
    await loaded(world.open.id)
    expect(listCachedAlerts()).toMatchObject([{ alert: { id: world.open.id } }])
    actAs('district')
    // Offline, no answer can fill the case file, so anything shown would have to be the first
    // user's copy. Having no copy is not reported as an error.
    setOnline(false)
    const client = await loaded(world.open.id)
    expect([client.caseFile.value, client.lastError.value]).toEqual([null, null])
    expect(listCachedAlerts()).toEqual([])
  })

  it('shows nothing of the alert before, however late its answer comes', async () => {
    const id = ref(world.open.id)
    const client = await loaded(id)
    // One delayed answer for each of the three loads on the next line.
    world.server.fail(`/alerts/${world.open.id}/`, { delayMs: 20 }, 3)
    const late = [client.loadCaseFile(), client.loadAdvisor(), client.loadCommsInbox()]
    // The server has no such alert, so the new load ends in 404. The old answers arrive after it
    // and may neither fill the case file nor clear that error.
    id.value = 999_999
    await Promise.all([client.loadCaseFile(), ...late])
    expect([client.caseFile.value, client.advisor.value]).toEqual([null, null])
    expect(client.commsInbox.value).toEqual([])
    expect(client.lastError.value).toMatchObject({ status: 404, message: 'Not found.' })
  })

  it('drops an answer that a later one has overtaken', async () => {
    const client = await loaded(world.open.id)
    // The spread keeps the alert as it is now, still OPEN, whatever the close does to the server's
    // row before the delayed answer is read.
    const body = { success: true, data: { alert: { ...world.open } } }
    world.server.fail('/alerts', { status: 200, body, delayMs: 30 })
    const overtaken = client.loadCaseFile()
    await client.close({})
    await overtaken
    // The overtaken answer says OPEN and comes last, yet it must change neither the screen nor the
    // stored copy.
    expect(client.caseFile.value?.alert?.status).toBe('CLOSED')
    expect(listCachedAlerts()[0]?.alert?.status).toBe('CLOSED')
  })

  it('says why there is no advice', async () => {
    const client = await loaded(world.open.id)
    world.server.fail('/alerts', { status: 503 })
    // A failed load still returns an advisor object, with the reason placed where missing inputs
    // are explained.
    const advisor = await client.loadAdvisor()
    expect(advisor?.missing_inputs[0]?.why).toMatch('Advisor unavailable (HTTP 503)')
  })

  it('keeps the 25 case files that were stored last', () => {
    // Stores ids 1 to 25, then 1 again, then 26. Storing 1 again moves it to the front, so 26
    // pushes out 2, and the newest three are 26, 1 and 25.
    for (const id of [...Array(25).keys(), 0, 25]) writeCaseFileCache(id + 1, 7, {})
    expect(
      listCachedAlerts()
        .map(({ id }) => id)
        .slice(0, 3),
    ).toEqual([26, 1, 25])
    expect(listCachedAlerts()).toHaveLength(25)
    expect(readCaseFileCache(2, 7)).toBeNull()
  })
})

describe('a write', () => {
  it('shows before it is answered, names its user and raises its notice', async () => {
    const client = await loaded(world.open.id)
    // Not awaited yet: the next two checks see the patch and the pending event before the server
    // has answered.
    const writing = client.acknowledge()
    expect(client.caseFile.value?.alert?.status).toBe('ACKNOWLEDGED')
    expect(client.caseFile.value?.timeline[0]).toMatchObject({ pending: true })
    expect(await writing).toMatchObject({ ok: true })
    expect(alertWrites(world.server)[0]?.body).toEqual({ user_id: 7, actor_user_id: 7 })
    // The name comes with the server's own event, which may reach the copy after the write's
    // promise has resolved, hence the waiting.
    await vi.waitFor(() =>
      expect(client.caseFile.value?.timeline[0]?.actor_name).toBe('Esther Tembo'),
    )
    await vi.waitFor(() => expect(notifier.notifyAcknowledged).toHaveBeenCalledOnce())
  })

  it.each([
    [refusal(409, 'Alert is CLOSED'), { ok: true }, /already closed/, 'success'],
    [refusal(409), { ok: false, conflict: true }, /^Conflict/, 'warning'],
    [refusal(422), { ok: false }, /^Close failed/, 'danger'],
    [refusal(429, 'Slow down'), { ok: false }, /^Slow down/, 'danger'],
    [refusal(200, 'No'), { ok: false }, /^No/, 'danger'],
    [refusal(503), { ok: true, queued: true }, /^Server unavailable/, 'warning'],
    [{ status: 200, body: '<html>' }, { ok: true, queued: true }, /^Server unavailable/, 'warning'],
  ])('answered %j is %j', async (fault, result, toast, colour) => {
    // A 409 that says the alert is closed counts as success, since the close has what it wanted; a
    // bare 409 is a conflict. A 503 or an unreadable 200 leaves the outcome unknown, so the write
    // is queued.
    const client = await loaded(world.open.id)
    world.server.fail(`/alerts/${world.open.id}/close`, fault)
    expect(await client.close({ close_category: 'RESOLVED' })).toMatchObject(result)
    expect(lastToast()).toEqual([expect.stringMatching(toast), colour])
    const isQueued = 'queued' in result
    expect(client.queuedOperations.value).toHaveLength(Number(isQueued))
    // Only a queued close keeps showing CLOSED. Even the "already closed" row ends OPEN, because
    // the fault merely claimed it and the server's alert was never closed.
    expect(client.caseFile.value?.alert?.status).toBe(isQueued ? 'CLOSED' : 'OPEN')
  })

  it('is no success when a reopen finds the alert not closed', async () => {
    const client = await loaded(world.open.id)
    // A close that finds the alert closed has reached its aim, but this conflict means that the
    // reopen changed nothing.
    expect(await client.reopen('By mistake')).toMatchObject({ ok: false, conflict: true })
    // Lets a late notice arrive first; otherwise the check below could pass too early.
    await flushPromises()
    expect(notifier.notifyReopened).not.toHaveBeenCalled()
  })

  it.each([403, 409])(
    'leaves nothing when it is refused (%i), though the reload fails',
    async status => {
      const { server, open } = world
      const client = await loaded(open.id)
      const timeline = client.caseFile.value?.timeline
      server.fail(`/alerts/${open.id}/acknowledge`, { status })
      // With the reload failing as well, the old status and timeline can only come from what the
      // phone held before the write.
      server.fail(`/alerts/${open.id}/case-file`, { status: 503 })
      expect(await client.acknowledge()).toMatchObject({ ok: false })
      expect(client.caseFile.value).toMatchObject({ alert: { status: 'OPEN' }, timeline })
      expect(listCachedAlerts()).toMatchObject([{ alert: { status: 'OPEN' } }])
    },
  )

  it("is held back when it would undo a colleague's, with the words of a queued one", async () => {
    const { server, open } = world
    const client = await loaded(open.id)
    // Written straight into the server's rows after the client loaded, so the phone's copy knows
    // nothing of it.
    recordOutcome({ state: server.state, alert: open }, { case_classification: 'CONFIRMED' })
    expect(await client.close({})).toEqual({ ok: false, conflict: true })
    expect(lastToast()).toEqual(['A colleague has changed this alert since.', 'warning'])
    // A write that is held back stays in the queue, marked, instead of being thrown away.
    expect(client.queuedOperations.value).toMatchObject([{ kind: 'close', heldBack: true }])
    await eventually(() =>
      expect(client.caseFile.value).toMatchObject({
        alert: { status: 'OPEN' },
        case_outcome: { case_classification: 'CONFIRMED' },
      }),
    )
    expect(notifier.notifyClosed).not.toHaveBeenCalled()
    // No write reached the server, so the phone held the close back before sending it.
    expect(alertWrites(server)).toEqual([])
  })

  it.each([true, false])(
    'closes nothing with an outcome that is held back, even without a copy (online: %s)',
    async online => {
      const { server, open } = world
      recordOutcome({ state: server.state, alert: open }, { case_classification: 'CONFIRMED' })
      setOnline(online)
      // No case file is loaded, so there is no earlier copy to compare the colleague's outcome
      // with.
      const { pinned, queuedOperations } = useAlertLifecycle(open.id)
      const writes = pinned()
      await writes.recordOutcome(blankOutcome())
      await writes.close({})
      setOnline(true)
      await flushAlertOutbox()
      expect(alertWrites(server)).toEqual([])
      // The close alone might pass, but it was made together with an outcome that is held back, so
      // both must stay.
      expect(queuedOperations.value.map(op => op.heldBack)).toEqual([true, true])
    },
  )

  it('waits while the server does not say what a colleague has done', async () => {
    const { server, open } = world
    const client = await loaded(open.id)
    // The phone cannot learn whether a colleague has changed the alert, so the close is neither
    // sent nor held back. It waits in the queue and shows as done.
    server.fail(`/alerts/${open.id}/case-file`, { status: 429 })
    expect(await client.close({})).toEqual({ ok: true, queued: true })
    expect(alertWrites(server)).toEqual([])
    expect(client.caseFile.value?.alert?.status).toBe('CLOSED')
  })

  it('is taken back when blockers hold the close', async () => {
    const client = await loaded(world.blocked.id)
    // Blockers come back in the result for the caller to show, so no toast is raised, and both the
    // status and closed_at return to what they were.
    expect((await client.close({})).blockers).toHaveLength(2)
    expect(client.caseFile.value?.alert).toMatchObject({ status: 'ACKNOWLEDGED', closed_at: null })
    expect(castrelToast).not.toHaveBeenCalled()
  })

  it('resolves the blockers of the alert that it began on, and counts the refused', async () => {
    const id = ref(world.blocked.id)
    const client = await loaded(id)
    // Refuses one of the two follow-up writes, which gives the count of 1/2.
    world.server.fail('/alert-followups', { status: 403 })
    // The screen moves to another alert while the first write is on its way; the second must still
    // go to the blocked alert.
    whileSending(async () => (id.value = world.open.id))
    const result = await client.resolveAllBlockers({ resolution: 'COMPLETED', reason: 'All done' })
    expect(result).toEqual({ ok: true, resolved: 1 })
    expect(lastToast()).toEqual(['Resolved 1/2 blockers.', 'warning'])
    await flushPromises()
    // Nothing was loaded for the new alert, so neither the old case file nor the error of the
    // refused write may appear there.
    expect([client.caseFile.value, client.lastError.value]).toEqual([null, null])
  })

  it('calls no blocker resolved that is still queued', async () => {
    const client = await loaded(world.blocked.id)
    setOnline(false)
    const result = await client.resolveAllBlockers({ resolution: 'COMPLETED', reason: 'All done' })
    // The result counts queued writes among the resolved, so the toast is what tells the officer
    // that they have not been sent yet.
    expect(result).toEqual({ ok: true, resolved: 2 })
    expect(lastToast()).toEqual(['Offline — queued. Will sync when network returns.', 'warning'])
  })

  it('sets the reminder of a task that is still queued, and names whose it is', async () => {
    setOnline(false)
    const body = readSession()?.full_name
    const task = { action_code: 'CALL', action_label: 'Call', blocks_closure: false, notes: '' }
    const due_at = '2030-05-01 12:00:00'
    // The server has given the task no id yet, so the reminder is set under its client_uuid.
    await useAlertLifecycle(world.open.id).addFollowup({ ...task, due_at, client_uuid: 'task' })
    await vi.waitFor(() =>
      expect(notifier.scheduleFollowup).toHaveBeenCalledWith(
        expect.objectContaining({ followup_id: 'task', alert_id: world.open.id, due_at, body }),
      ),
    )
  })
})
