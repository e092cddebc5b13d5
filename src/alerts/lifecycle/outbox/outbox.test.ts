/*
 * Drives the outbox through the lifecycle client against a simulated server, whose failures are
 * set per path, and checks what the server ends up with and what still waits. The tests cover
 * order, retry times, lost answers, writes that overtake each other, and full storage. Timers are
 * faked, so the flush that follows a return online or a failed attempt waits until a test advances
 * the clock; most tests call `flushAlertOutbox` themselves instead.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { alertOutbox, waitingAlertOperations } from '@/records/alertOutbox'
import { actAs, setOnline } from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import { rowsOfAlert } from '../../../../app-server/rows/alertWork'
import { listCachedAlerts, writeCaseFileCache } from '../caseFile/caseFileCache'
import { alertWrites, readOutboxAgain, startWithAlerts } from '../testing'
import { useAlertLifecycle } from '../useAlertLifecycle'
import { flushAlertOutbox } from './flush'

vi.mock('@/shell/widgets/toasts')
vi.mock('../../notices/alertNotifier')

let world: ReturnType<typeof startWithAlerts>

beforeEach(() => {
  // Just these two are faked; promises and `Date` run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  world = startWithAlerts('pheoc')
})

afterEach(async () => {
  // The flushing outlives a test: its timer runs out on an empty outbox.
  localStorage.clear()
  readOutboxAgain()
  // As long as the longest wait, so a timer still pending fires, finds nothing and sets no other.
  // It must run before the real timers return: a timer that never fired would stay noted in
  // flush.ts and block scheduling in the next test.
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
})

const waiting = () => alertOutbox.value.map(op => op.kind)
const reason = 'For a good reason'

/**
 * Going online again starts a faked 250 ms timer, so what was queued stays queued until the test
 * flushes.
 */
async function offline(work: () => Promise<unknown>) {
  setOnline(false)
  await work()
  setOnline(true)
}

it('sends in order and in the name of who wrote, and keeps only what is refused', async () => {
  const client = useAlertLifecycle(world.open.id)
  setOnline(false)
  await client.acknowledge()
  await client.reassign({ owner_user_id: 404, level: null, reason: null })
  await client.postComment('Seen')
  expect(await flushAlertOutbox()).toEqual({ sent: 0, failed: 0, queued: 3, skipped: 'offline' })

  // Another user is signed in when the writes go out, yet each carries the uid stored with it.
  actAs('screener')
  setOnline(true)
  // The second call joins the first run, so the server gets three writes and not six.
  const [result] = await Promise.all([flushAlertOutbox(), flushAlertOutbox()])
  expect(result).toEqual({ sent: 2, failed: 1, queued: 1 })
  expect(alertWrites(world.server)).toHaveLength(3)
  expect(world.open.acknowledged_by_user_id).toBe(7)
  const refusal = { attempts: 1, last_error: 'No user has this id.', refused: true }
  expect(alertOutbox.value).toMatchObject([refusal])
})

it('tries again after 2, 4, 8, 16 and 32 seconds, then every minute', async () => {
  // Seven failures cover the direct attempt and the first six retries; the seventh retry succeeds.
  // The wait is 2000 ms times 2 to the power of the attempts: 32 s after four, and after five 64
  // s, cut to 60.
  world.server.fail('/alerts', { status: 503 }, 7)
  await useAlertLifecycle(world.open.id).postComment('Seen')
  for (const seconds of [2, 4, 8, 16, 32, 60, 60]) {
    const sent = alertWrites(world.server).length
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(alertWrites(world.server)).toHaveLength(sent)
    // The timer starts the flush, and the call after it joins that run instead of sending again.
    vi.advanceTimersByTime(1)
    await flushAlertOutbox()
    expect(alertWrites(world.server)).toHaveLength(sent + 1)
  }
  expect(waiting()).toEqual([])
})

it('ends the writes whose answers were lost, and the server has each once', async () => {
  const client = useAlertLifecycle(world.open.id)
  // The server carries these writes out, but the phone hears nothing and queues them.
  world.server.fail('/alerts', { loseAnswer: true }, 2)
  await client.acknowledge()
  await client.postComment('Seen')
  // The longer path spares the case file that is read before a close, so that the close itself
  // loses its answer.
  world.server.fail(`/alerts/${world.open.id}/close`, { loseAnswer: true })
  await client.close({})
  expect(await flushAlertOutbox()).toEqual({ sent: 3, failed: 0, queued: 0 })
  const events = rowsOfAlert(world.server.state, 'alert_timeline', world.open)
  expect(events.map(event => event.event_code).join()).toBe(
    'ALERT_RAISED,ACKNOWLEDGED,COMMENT_ADDED,CLOSED',
  )
})

it('gives up a reopen of an open alert, with the close that was still to come before it', async () => {
  const client = useAlertLifecycle(world.open.id)
  // The look before the close gets the 503, so the close is queued without having been sent.
  world.server.fail('/alerts', { status: 503 })
  await client.close({})
  expect(await client.reopen(reason)).toMatchObject({ conflict: true })
  expect(waiting()).toEqual([])

  await offline(() => client.close({}).then(() => client.reopen(reason)))
  world.server.fail('/alerts', { status: 503 })
  // The close fails on its look and counts as one. The reopen meets an open alert, a conflict, and
  // counts as the second; it is dropped and takes the earlier close with it.
  expect(await flushAlertOutbox()).toEqual({ sent: 0, failed: 2, queued: 0 })
  expect(world.open.status).toBe('OPEN')
})

it('lets no overtaken write undo a newer one', async () => {
  const client = useAlertLifecycle(world.blocked.id)
  const task = rowsOfAlert(world.server.state, 'alert_followups', world.blocked).at(-1)
  // The start of the task is queued, then its completion arrives directly and removes it from the
  // outbox.
  world.server.fail('/alert-followups', { status: 503 })
  await client.updateFollowup(String(task?.id), { status: 'IN_PROGRESS' })
  await client.updateFollowup(String(task?.id), { status: 'COMPLETED' })
  await offline(async () => {
    await client.escalate({ to_level: 'DISTRICT', reason })
    await client.escalate({ to_level: 'NATIONAL', reason })
  })
  // DISTRICT fails and is kept, then NATIONAL arrives in the same flush and removes it.
  world.server.fail(`/alerts/${world.blocked.id}/escalate`, { status: 503 })
  await flushAlertOutbox()
  expect(waiting()).toEqual([])
  expect([task?.status, world.blocked.routed_to_level]).toEqual(['COMPLETED', 'NATIONAL'])
})

it.each(['directly', 'from the outbox'])('undoes no newer work that arrived %s', async way => {
  actAs('national')
  const { open, blocked, server } = world
  const [task] = rowsOfAlert(server.state, 'alert_followups', blocked).filter(
    ({ blocks_closure }) => blocks_closure,
  )
  const onOpen = useAlertLifecycle(open.id)
  const onBlocked = useAlertLifecycle(blocked.id)
  const taskId = String(task?.id)

  /** The server hears the second write first. */
  async function overtake(older: () => Promise<unknown>, newer: () => Promise<unknown>) {
    await offline(older)
    // The newer write goes out at once while the older one still waits, and its success alone must
    // clear the older one.
    if (way === 'directly') return newer()
    await offline(newer)
    // The short path fits both alerts and follow-ups, so the older write fails whichever kind it
    // is, and the newer one gets through.
    server.fail('/alert', { status: 503 })
    return flushAlertOutbox()
  }
  await overtake(
    () => onOpen.escalate({ to_level: 'DISTRICT', reason }),
    () => onOpen.declarePheic(reason),
  )
  await overtake(
    () => onBlocked.updateFollowup(taskId, { status: 'IN_PROGRESS' }),
    () => onBlocked.resolveBlocker(taskId, { resolution: 'COMPLETED', reason }),
  )
  expect(waiting()).toEqual([])
  expect([open.routed_to_level, task?.status]).toEqual(['NATIONAL', 'COMPLETED'])
})

it('repeats neither a close after its reopen nor a reopen after its close', async () => {
  const client = useAlertLifecycle(world.open.id)
  // The alert is closed on the server while the phone still has the close queued. The reopen must
  // remove it, or the flush would close the alert again.
  world.server.fail(`/alerts/${world.open.id}/close`, { loseAnswer: true })
  await client.close({})
  await client.reopen(reason)
  await flushAlertOutbox()
  expect(world.open.status).toBe('ACKNOWLEDGED')

  world.open.status = 'CLOSED'
  // Now the reopen is queued, and the close finds the alert closed already. That counts as
  // arrived, so the reopen is removed too.
  world.server.fail('/alerts', { status: 503 })
  await client.reopen(reason)
  await client.close({})
  expect(castrelToast).toHaveBeenLastCalledWith(expect.stringMatching('already closed'), 'success')
  await flushAlertOutbox()
  expect(world.open.status).toBe('CLOSED')
})

it('makes room in a full storage, so that a queued write outlives a restart', async () => {
  for (const id of [1, 2, 3, 4, 5, 6]) writeCaseFileCache(id, 7, {})
  // Only the next write to storage fails, so the second try succeeds once cached case files have
  // been cleared away.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementationOnce(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await offline(() => useAlertLifecycle(world.open.id).postComment('Seen'))
  readOutboxAgain()
  expect(waiting()).toEqual(['comment.post'])
  expect(listCachedAlerts().map(({ id }) => id)).toEqual([6])
})

it('sends what found no room in storage while the application stays open', async () => {
  const client = useAlertLifecycle(world.open.id)
  await offline(() => client.acknowledge())
  // Here each write to storage fails, so making room does not help and the comment stays in memory
  // beside the stored acknowledgement.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await offline(() => client.postComment('Seen'))
  const warning = 'Storage is full. Keep the app open until this is sent.'
  expect(castrelToast).toHaveBeenLastCalledWith(warning, 'warning')
  full.mockRestore()

  readOutboxAgain()
  expect(waitingAlertOperations.value).toBe(2)
  expect(await flushAlertOutbox()).toEqual({ sent: 2, failed: 0, queued: 0 })
  // Both are gone from storage as well, so a restart would not send them again.
  expect(localStorage.getItem('ALERT_OUTBOX_V1')).toBe('[]')
})
