/*
 * Plays stories in which two officers work on one alert, and checks that nothing the colleague did
 * is undone before the officer has seen it. begin() sets up the server, the alert and a task, with
 * officer A's deeds going through useAlertLifecycle and colleague B's through direct requests.
 * After each deed, act() checks that the steps of B still being watched stand on the server.
 * play() ends a story by reconnecting and sending, then returns the kinds of write that were held
 * back. Fixed stories name their exact end; a seeded random walk tries many more orders.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alertOutbox } from '@/records/alertOutbox'
import { startPhone } from '@/records/sync/testing'
import { randomFrom } from '@/records/testingRandom'
import { actAs, setOnline } from '@/shell/testing'
import { addTask, rowsOfAlert } from '../../../app-server/rows/alertWork'
import { ask } from '../../../app-server/testing'
import { blankOutcome } from '../caseOutcome'
import { raise } from '../testing'
import { flushAlertOutbox } from './outbox/flush'
import { readOutboxAgain } from './testing'
import { type AlertLifecycle, useAlertLifecycle } from './useAlertLifecycle'

vi.mock('@/shell/widgets/toasts')
vi.mock('./raiseAlertNotice')

/** Another or a longer walk: `SEED=7 ORDERS=1000 npx vitest run twoOfficers`. */
const SEED = Number(process.env.SEED ?? 2)
/**
 * Each order is played twice, once with the colleague and once without. The time limit grows with
 * it: 40 orders allow 60,000 + 40 × 2,000 = 140,000 ms.
 */
const ORDERS = Number(process.env.ORDERS ?? 40)

const reason = 'For a good reason'

// Only setTimeout and clearTimeout are faked, so Date still follows the real clock.
beforeEach(() => {
  // The outbox is sent when a story says so.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

// Storage is cleared before the outbox is read again, which leaves it empty. Timers due within the
// next minute then run out on the fake clock before the real one returns, so they find nothing of
// this story to send.
afterEach(async () => {
  localStorage.clear()
  readOutboxAgain()
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
})

/**
 * What a step of B can concern. The map holds one step for each subject, so a later step replaces
 * an earlier one.
 */
type Subject = 'outcome' | 'open' | 'level' | 'task'

/** Something that the colleague has done. */
interface Step {
  /**
   * Judged by the server's rows, whereas isSeen() is judged by the copy on A's phone.
   */
  stands(): boolean
  /** The officer's copy shows it. */
  isSeen(): boolean
}

/** Officer A works with the application, colleague B straight on the server. */
async function begin() {
  const server = startPhone()
  readOutboxAgain()
  actAs('national')
  setOnline(true)
  // Routed to PHEOC at first, so that raising to NATIONAL and lowering to DISTRICT are both real
  // changes.
  const alert = raise(server, 'Fresh', 1, { routed_to_level: 'PHEOC' })
  const { state } = server
  const call = { action_code: 'CALL', action_label: 'Call', due_at: null } as const
  const task = addTask({ state, alert }, { ...call, status: 'PENDING', blocks_closure: 0 })
  // Replaced when A restarts. The deeds read this variable when they run, so they use the newest
  // client.
  let client = useAlertLifecycle(alert.id)
  await client.loadCaseFile()

  let hasCompleted = false
  let isRefusing = false
  const serve = server.fetch
  server.fetch = async request => {
    if (!isRefusing || request.method === 'GET') return serve(request)
    // Cleared before answering, so that one write is refused and the next goes through. Reads are
    // let past and do not use up the refusal.
    isRefusing = false
    return Response.json({ success: false }, { status: 422 })
  }
  const steps = new Map<Subject, Step>()
  const outcome = () => rowsOfAlert(state, 'alert_outcomes', alert).at(-1)?.notes
  /** Nothing tells a level from the same one that stood there before, or that the officer wants. */
  const isNationalKnown = () =>
    alertOutbox.value.some(({ body }) => body.to_level === 'NATIONAL') ||
    rowsOfAlert(state, 'alert_timeline', alert).some(({ summary }) => summary.includes('NATIONAL'))
  const shown = () => client.caseFile.value
  // Pending events are left out, because A's own unsent reopen is no sign of having seen B's.
  // Without a copy this is undefined, which Number() turns into NaN, and then no count of reopens
  // passes as seen.
  const shownReopens = () =>
    shown()?.timeline.filter(event => event.event_code === 'ALERT_REOPENED' && !event.pending)
      .length

  async function asB(path: string, body: object, method?: string) {
    const answer = await ask(server, `${path}?user_id=8`, body, method)
    return answer.success === true
  }

  // An outcome recorded on an alert that is not closed also guards it against closing: A should
  // not close on findings A has not read. That guard ends once another outcome has replaced B's,
  // and it is not set where the alert is closed already.
  function noteOutcome() {
    const notes = outcome()
    const isSeen = () => shown()?.case_outcome?.notes === notes
    steps.set('outcome', { stands: () => outcome() === notes, isSeen })
    if (alert.status === 'CLOSED') return
    steps.set('open', { stands: () => alert.status !== 'CLOSED' || outcome() !== notes, isSeen })
  }

  const B: Record<string, (at: number) => Promise<unknown>> = {
    async records(at) {
      const body = { ...blankOutcome(), case_classification: 'CONFIRMED', notes: `B ${at}` }
      if (await asB(`/alerts/${alert.id}/case-outcome`, body)) noteOutcome()
    },
    async closes() {
      if (await asB(`/alerts/${alert.id}/close`, {}, 'PATCH')) steps.delete('open')
    },
    async reopens() {
      // If A already has a reopen waiting, both want the alert open, so B's reopen is not watched.
      const isAgreed = alertOutbox.value.some(op => op.kind === 'reopen')
      if (!(await asB(`/alerts/${alert.id}/reopen`, { reason })) || isAgreed) return
      const reopens = Number(alert.reopen_count)
      const isSeen = () => Number(shownReopens()) >= reopens
      steps.set('open', { stands: () => alert.status !== 'CLOSED', isSeen })
    },
    async raises() {
      if (alert.routed_to_level === 'NATIONAL') return
      const body = { to_level: 'NATIONAL', reason }
      // Asked before the request, because B's own escalation could add the very timeline row that
      // isNationalKnown() looks for.
      const isKnown = isNationalKnown()
      if (!(await asB(`/alerts/${alert.id}/escalate`, body)) || isKnown) return
      const isSeen = () => shown()?.alert?.routed_to_level === 'NATIONAL'
      steps.set('level', { stands: () => alert.routed_to_level === 'NATIONAL', isSeen })
    },
    async completes() {
      if (!(await asB(`/alert-followups/${task.id}`, { status: 'COMPLETED' }, 'PATCH'))) return
      const isSeen = () => shown()?.followups[0]?.status === 'COMPLETED'
      steps.set('task', { stands: () => task.status === 'COMPLETED', isSeen })
    },
  }

  /** Whoever knows of a step may undo it. */
  async function write(subjects: Subject[], work: () => Promise<unknown>) {
    // Decided before work() runs, since the write changes A's copy. In "B records, A looks, A
    // closes" the look makes B's outcome seen, so both watches end and the close may go through.
    // Without the look they stay, and the close must be held back.
    for (const subject of subjects) if (steps.get(subject)?.isSeen()) steps.delete(subject)
    await work()
  }

  // Goes by A's copy, not the server, since A can only act on what the screen shows.
  const isClosed = () => shown()?.alert?.status === 'CLOSED'
  /** What the officer was last told is recorded, or will be. */
  let promised = ''
  // Only an outcome answered with ok counts as promised; one that is refused or held back leaves
  // the earlier promise standing.
  async function record(at: number, writes: Pick<AlertLifecycle, 'recordOutcome'> = client) {
    const notes = `A ${at}`
    const { ok } = await writes.recordOutcome({ ...blankOutcome(), notes })
    if (ok) promised = notes
  }
  const escalate = (to_level: 'DISTRICT' | 'NATIONAL') => async () => {
    if (!isClosed()) await write(['level'], () => client.escalate({ to_level, reason }))
  }
  // The prefix fits both /alerts and /alert-followups, so a fault can strike writes on the task
  // too.
  const fail = (fault: object) => async () => server.fail('/alert', fault)

  const A: Record<string, (at: number) => Promise<unknown>> = {
    looks: () => client.loadCaseFile(),
    records: at => write(['outcome'], () => record(at)),
    async closes(at) {
      if (isClosed()) return
      // Outcome and close share one pinned() object, so the close falls with its outcome: in "A
      // leaves, A closes, B records" both are held back.
      const writes = client.pinned()
      await write(['outcome', 'open'], async () => {
        await record(at, writes)
        await writes.close({ close_category: 'RESOLVED' })
      })
    },
    async shuts() {
      if (!isClosed()) await write(['open'], () => client.close({ close_category: 'OTHER' }))
    },
    async reopens() {
      if (!isClosed()) return
      // Dropped without asking whether A has seen it, because reopening cannot undo an alert being
      // open.
      steps.delete('open')
      await client.reopen(reason)
    },
    raises: escalate('NATIONAL'),
    lowers: escalate('DISTRICT'),
    async starts() {
      // Once A has asked for completion, A never goes back to starting the task, even where the
      // copy still shows PENDING.
      if (hasCompleted || shown()?.followups[0]?.status !== 'PENDING') return
      await write(['task'], () => client.updateFollowup(String(task.id), { status: 'IN_PROGRESS' }))
    },
    async completes() {
      if (shown()?.followups[0]?.status === 'COMPLETED') return
      hasCompleted = true
      await write(['task'], () => client.updateFollowup(String(task.id), { status: 'COMPLETED' }))
    },
    leaves: async () => setOnline(false),
    returns: async () => setOnline(true),
    async restarts() {
      // What was only in memory is lost here: the outbox comes back from storage and a new client
      // loads its own copy.
      readOutboxAgain()
      client = useAlertLifecycle(alert.id)
      await client.loadCaseFile()
    },
    sends: () => flushAlertOutbox(),
    loses: fail({ loseAnswer: true }),
    fails: fail({ status: 503 }),
    async refused() {
      isRefusing = true
    },
  }

  function calm() {
    server.recover()
    isRefusing = false
  }

  async function act(step: string, at: number) {
    const [who, deed = ''] = step.split(' ')
    // Faults are meant for A's requests. Any not yet spent are cleared first, so that B's request
    // does not meet them.
    if (who === 'B') calm()
    await (who === 'A' ? A : B)[deed]?.(at)
    await flushPromises()
    await vi.advanceTimersByTimeAsync(0)
    // Checked after every deed rather than at the end, so that a failure names the deed that undid
    // the step.
    for (const [subject, { stands }] of steps)
      expect(stands(), `${subject} after ${step}`).toBe(true)
  }

  async function play(story: readonly string[]) {
    for (const [at, step] of story.entries()) await act(step, at)
    calm()
    // The ending runs without faults, so whatever can be sent is sent. The look fetches B's work,
    // and the second sending gives writes still queued another turn. These deeds ignore their
    // position, hence -1.
    for (const step of ['A returns', 'A sends', 'A looks', 'A sends']) await act(step, -1)
    return alertOutbox.value.filter(op => op.heldBack).map(op => op.kind)
  }
  // With no outcome on the server and none promised, both sides are the empty string, so a story
  // that records nothing passes.
  return { play, alert, isKept: () => (outcome() ?? '') === promised }
}

/**
 * "leaves" stands twice, so it is picked twice as often as any other deed and more writes have to
 * wait in the outbox.
 */
const DEEDS_OF_A =
  'looks records closes shuts reopens raises lowers starts completes leaves leaves returns restarts sends loses fails refused'
const DEEDS_OF_B = 'records closes reopens raises completes'

// biome-ignore format: a story a line
test.each([
  ['A leaves, A closes, B records', 'outcome.record,close', { status: 'OPEN' }],
  ['A leaves, A shuts, B closes, B reopens', 'close', { status: 'ACKNOWLEDGED' }],
  ['A leaves, A lowers, B raises', 'escalate', { routed_to_level: 'NATIONAL' }],
  ['A leaves, A starts, B completes', 'followup.update', {}],
  ['B records, A closes', 'outcome.record,close', { status: 'OPEN' }],
  ['B closes, B reopens, A shuts', 'close', { status: 'ACKNOWLEDGED' }],
  ['B records, A closes, A looks, A closes', '', { status: 'CLOSED' }],
  ['B raises, A lowers', 'escalate', { routed_to_level: 'NATIONAL' }],
  ['B completes, A starts', 'followup.update', {}],
  ['B records, A looks, A leaves, A closes', '', { status: 'CLOSED' }],
  ['A leaves, A raises, A lowers, A closes, A reopens, A shuts', '', { status: 'CLOSED', routed_to_level: 'DISTRICT' }],
  ['A loses, A closes, A fails, A records', '', { status: 'CLOSED' }],
])('%s: held back %j', async (story, heldBack, end) => {
  const { play, alert } = await begin()
  // Kinds are joined in outbox order, and an empty string means that nothing was held back.
  expect((await play(story.split(', '))).join()).toBe(heldBack)
  // An end of {} asks nothing of the alert; those stories are about the task, which act() has
  // checked along the way.
  expect(alert).toMatchObject(end)
})

test(
  `no order undoes a colleague unseen, or holds back one who works alone (seed ${SEED})`,
  async () => {
    // One generator serves all orders, so a seed repeats the whole walk, not a single order of it.
    const random = randomFrom(SEED)
    const pick = (deeds: string) => {
      const all = deeds.split(' ')
      return all[Math.floor(random() * all.length)]
    }
    const step = () => (random() < 0.7 ? `A ${pick(DEEDS_OF_A)}` : `B ${pick(DEEDS_OF_B)}`)
    for (let order = 0; order < ORDERS; order += 1) {
      // Between 4 and 15 steps, about seven in ten of them A's.
      const story = Array.from({ length: 4 + Math.floor(random() * 12) }, step)
      const alone = story.filter(one => one.startsWith('A'))
      for (const steps of [story, alone]) {
        try {
          const { play, isKept } = await begin()
          const heldBack = await play(steps)
          // Compared by identity: filter() makes a new array, so a story that happens to hold only
          // A's deeds still counts as alone just once. Working alone, A must have nothing held
          // back and the last promised outcome recorded.
          if (steps === alone) expect([heldBack, isKept()]).toEqual([[], true])
        } catch (error) {
          // Joined the way the fixed stories are split, so a failing order can be copied into the
          // table above as a new row.
          throw new Error(steps.join(', '), { cause: error })
        }
      }
    }
  },
  60_000 + ORDERS * 2000,
)
