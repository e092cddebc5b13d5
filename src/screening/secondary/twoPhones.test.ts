/*
 * Plays stories in which two phones of one post work on the same traveller's case, and checks that
 * no officer's work is lost or overwritten. A story is a list of steps such as `A saves`; `play`
 * and `examine` act it out on a fresh post from `startPost` and return what was really saved or
 * filed. `expectKept` compares the server's case before and after a step, and `expectPromises`
 * reconnects both phones and checks where everything ended up. Some stories are written out, the
 * others are drawn by `inAnyOrder`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { caseStage } from '@/records/serverCase'
import { isKeptExamination, isSecondFiling } from '@/records/sync'
import { randomFrom } from '@/records/testingRandom'
import { type Line, layLine } from '@/testingLine'
import { findByUuid, rowsOf } from '../../../app-server/state'
import { type CasePhone, later, sendAtOnce, startPost } from './testingPhones'

/** Another or a longer walk: `SEED=7 ORDERS=1000 npx vitest run twoPhones`. */
const SEED = Number(process.env.SEED ?? 1)
/**
 * The number of stories for each random test, not for all: with 25, the five of them play 125.
 */
const ORDERS = Number(process.env.ORDERS ?? 25)

beforeEach(() => {
  for (const level of ['log', 'debug', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
})
// `startPost` replaces the clock and the timers, so the real ones have to be put back after each
// test, a failed one included.
afterEach(() => void vi.useRealTimers())

type Post = Awaited<ReturnType<typeof startPost>>

/** What an officer decides each time, so that every filing can be told from the others. */
const DECISIONS = [
  { final_disposition: 'ISOLATED_ADMITTED', risk_level: 'CRITICAL' },
  { final_disposition: 'RELEASED_NO_CONDITION', risk_level: 'LOW' },
  { final_disposition: 'DECEASED_AT_POE', risk_level: 'HIGH' },
] as const

/**
 * Both ends are anchored, so the alert must keep its own `Bleeding` after the added words. An
 * underscore would not match, so the decision has to appear as one plain word.
 */
const SECOND_ALERT =
  /^Second filing \([A-Z]+, [A-Z]+ risk\); the case holds another officer's\. Bleeding$/

/**
 * The notes differ from step to step, so they tell which filing the server's case holds.
 */
interface Filing {
  phone: CasePhone
  alert: string
  officer_notes: string
}

/** Acts a story out, and holds after every step that nobody changes or blanks what others saved. */
async function play(post: Post, steps: readonly string[]) {
  const filings: Filing[] = []
  let found: Pick<SecondaryCase, 'officer_notes' | 'temperature_value'> | null = null
  // A clone, since a snapshot that shared the server's row would change along with it and prove
  // nothing.
  let before = post.held() && structuredClone(post.held())

  for (const [at, step] of steps.entries()) {
    const [who, deed] = step.split(' ')
    const phone = who === 'A' ? post.A : post.B
    // The step's position marks what it writes: step 3 saves `Note 3`, as notes and as symptom
    // code, with a temperature of 37.3.
    const officer_notes = `Note ${at}`
    later(1)
    if (deed === 'opens') await phone.open()
    if (deed === 'saves') {
      const findings = {
        officer_notes,
        temperature_value: 37 + at / 10,
        traveler_gender: 'FEMALE',
      } as const
      // `save` gives false when the case had ended before, and such findings are not expected to
      // be kept.
      if (await phone.save(findings, officer_notes)) found = findings
    }
    if (deed === 'alarms') {
      await phone.save({ officer_notes, temperature_value: 39, risk_level: 'CRITICAL' }, 'bleeding')
    }
    if (deed === 'closes') await phone.close()
    if (deed === 'looks') await phone.look()
    if (deed === 'syncs') await phone.sync()
    if (deed === 'leaves') phone.isOffline = true
    if (deed === 'returns') phone.isOffline = false
    if (deed === 'loses') post.server.fail('/secondary-screenings', { loseAnswer: true })
    if (deed === 'errs') post.server.fail('/secondary-screenings', { status: 422 })
    if (deed === 'files') {
      // The decisions take turns by position: step 4 gets 4 % 3 = 1, the release at low risk.
      const fields = { ...DECISIONS[at % 3], officer_notes, temperature_value: 39 }
      const alert = await phone.file(fields)
      // Null means that the case had already ended for this phone, so no alert was made and none
      // is expected later.
      if (alert) filings.push({ phone, alert, officer_notes })
    }
    // Each step is measured against the one before it, and `step` names the culprit when a check
    // fails.
    before = expectKept(post, before, step)
  }
  return { filings, found }
}

function expectKept({ held, server }: Post, before: ReturnType<Post['held']>, step: string) {
  const now = held()
  // Both phones may have opened a case of their own while apart; the server must still hold one at
  // most.
  expect(rowsOf(server.state, 'secondary_screenings').length, step).toBeLessThanOrEqual(1)
  // Once filed, a case is frozen in all its fields, whatever either phone sends afterwards.
  if (before && caseStage(before) === 'filed') expect(now, step).toEqual(before)
  if (before && now && caseStage(now) === 'closedUnscreened') {
    // A closing may come with another temperature but not without one, and it may add symptoms but
    // not drop any.
    if (before.temperature_value) expect(now.temperature_value, step).toBeTruthy()
    expect(now.symptoms ?? [], step).toEqual(expect.arrayContaining(before.symptoms ?? []))
  }
  return now && structuredClone(now)
}

/** Once both phones have had a network for a while, everybody knows how the case ended. */
async function expectPromises(post: Post, filings: readonly Filing[]) {
  const { A, B, server, held } = post
  server.recover()
  // Three turns each, because what one phone sends reaches the other only when that one has its
  // next turn.
  for (const phone of [A, B, A, B, A, B]) {
    phone.isOffline = false
    later(15)
    // Taken anew for each turn, so that catching up is held to the same rules as the story's own
    // steps.
    const before = held() && structuredClone(held())
    await phone.sync()
    await phone.look()
    expectKept(post, before, 'in the end')
  }
  const kept = held()
  const parked: string[] = []
  for (const phone of [A, B]) {
    for (const stored of await phone.cases()) {
      // Left out here, as it rightly differs from the server's case; the loop over the filings
      // below checks it.
      if (isSecondFiling(stored)) continue
      if (isKeptExamination(stored)) {
        // An examination that came too late must still look unsent and in progress on its phone,
        // or it would pass for delivered.
        expect(stored).toMatchObject({ sync_status: 'UNSYNCED', case_status: 'IN_PROGRESS' })
        parked.push(`${phone === A ? 'A' : 'B'} examined`)
        continue
      }
      expect(stored).toMatchObject({ sync_status: 'SYNCED', case_status: kept?.case_status })
      if (kept && caseStage(kept) === 'filed') {
        const { officer_notes, risk_level } = kept
        expect(stored).toMatchObject({ officer_notes, risk_level })
      }
    }
  }

  // One alert for each filing: none is lost, and none is doubled by sending it again.
  expect(rowsOf(server.state, 'alerts')).toHaveLength(filings.length)
  for (const { phone, officer_notes, alert } of filings) {
    // In `A saves, B opens, A leaves, A files, B files`, B's `Note 4` reaches the server first.
    // A's `Note 3` is then the second filing: its alert gets the longer text, A keeps the case,
    // and the result says `A filed`.
    const isFirst = kept?.officer_notes === officer_notes
    expect(findByUuid(server.state, 'alerts', alert)).toMatchObject({
      secondary_screening_id: kept?.id,
      alert_details: isFirst ? 'Bleeding' : expect.stringMatching(SECOND_ALERT),
    })
    if (isFirst) continue
    const own = (await phone.cases()).filter(isSecondFiling)
    expect(own).toMatchObject([{ officer_notes, case_status: 'CLOSED', temperature_value: 39 }])
    parked.push(`${phone === A ? 'A' : 'B'} filed`)
  }
  // Examinations come first, A's before B's, then the filings in the order of the story.
  return { stage: kept && caseStage(kept), parked: parked.join() }
}

// biome-ignore format: a story a line
test.each([
  ['A saves, B opens, B files, A closes', 'filed', ''],
  ['A saves, B opens, B files, A saves', 'filed', ''],
  ['A saves, A leaves, A saves, B files, A returns, A looks', 'filed', ''],
  ['A saves, B opens, A leaves, A files, B closes, A looks', 'filed', ''],
  ['A saves, B opens, A leaves, A files, B files', 'filed', 'A filed'],
  ['B opens, A leaves, A saves, A files, B files', 'filed', 'A filed'],
  ['A saves, A loses, A files, A looks', 'filed', ''],
  ['A saves, B opens, B closes, A saves, A files', 'filed', ''],
  ['A saves, B opens, B closes, A saves', 'closedUnscreened', 'A examined'],
  ['A saves, B opens, B leaves, B closes, A saves', 'closedUnscreened', ''],
  ['A saves, A leaves, A alarms, A saves, B files', 'filed', 'A examined'],
  ['A saves, A leaves, A alarms, A saves, B files, A returns, A syncs, A files', 'filed', 'A filed'],
  ['A saves, A errs, A saves, A saves, A files', 'filed', ''],
  ['A saves, A errs, A saves, A closes', 'closedUnscreened', ''],
  ['A opens, B saves, A closes', 'closedUnscreened', ''],
  ['A loses, A saves, B saves, A saves', 'open', ''],
])('%s', async (story, stage, parked) => {
  // Each story is played by `play` with checks after every step; the last two columns are what
  // `expectPromises` must report.
  const post = await startPost()
  const { filings } = await play(post, story.split(', '))
  expect(await expectPromises(post, filings)).toEqual({ stage, parked })
})

/** What phone A saved last is on the server; or on the phone, where it does not pass for sent. */
async function expectFindingsKept(steps: readonly string[]) {
  // The steps may hold no `files`, because an empty list of filings is passed on and any alert
  // would then be one too many. Nor may B save, since `found` takes the last save of either phone.
  const post = await startPost()
  const { found } = await play(post, steps)
  await expectPromises(post, [])
  if (!found) return
  // A copy kept on the phone is looked at before the server's, as it exists where the findings
  // came too late. Symptoms are compared on the server's case alone.
  const kept = (await post.A.cases()).find(isKeptExamination)
  const symptoms = expect.arrayContaining([
    expect.objectContaining({ symptom_code: found.officer_notes }),
  ])
  expect(kept ?? post.held()).toMatchObject(kept ? found : { ...found, symptoms })
}

// B's form still shows step 0 when it closes, but `Note 2` and 37.2 from step 2 must remain.
test('a close of an older copy leaves the newer findings', () =>
  expectFindingsKept(['A saves', 'B opens', 'A saves', 'B closes']))

test('the phone that has referred the traveller opens what a colleague has found', async () => {
  const { A, B } = await startPost()
  const found = {
    officer_notes: 'Bleeding',
    temperature_value: 39.4,
    risk_level: 'CRITICAL',
  } as const
  await B.save(found, 'bleeding')
  await A.open()
  expect(await A.cases()).toMatchObject([found])
  await B.save({ ...found, temperature_value: 40 }, 'bleeding')
  await A.open()
  // Opening again refreshes the case that A has by now; a second one beside it would fail the
  // match.
  expect(await A.cases()).toMatchObject([{ ...found, temperature_value: 40 }])
})

/** Stories at random, in which each phone does what `deeds` say, some more often than others. */
async function inAnyOrder(
  deeds: Record<'A' | 'B', string>,
  hold: (steps: string[]) => Promise<unknown>,
) {
  // One generator serves the whole run, so the same seed gives the same stories in the same order.
  const random = randomFrom(SEED)
  const step = () => {
    const who = random() < 0.5 ? 'A' : 'B'
    // A word that is repeated is drawn more often: three `saves` among nine words make a third of
    // that phone's steps.
    const choices = deeds[who].split(' ')
    return `${who} ${choices[Math.floor(random() * choices.length)]}`
  }
  for (let order = 0; order < ORDERS; order += 1) {
    // From 4 to 11 steps.
    const steps = Array.from({ length: 4 + Math.floor(random() * 8) }, step)
    // The message becomes the story itself, ready to be replayed as a line of the table above; the
    // failed check stays as its cause.
    await hold(steps).catch(error => {
      throw new Error(steps.join(', '), { cause: error })
    })
  }
}

/**
 * With 25 stories this gives 110 seconds.
 */
const TIME_LIMIT_MS = 60_000 + ORDERS * 2000

// A never closes and B never saves, as `expectFindingsKept` needs it.
test(
  `what one officer finds outlasts another's closing, in any order (seed ${SEED})`,
  () =>
    inAnyOrder(
      {
        A: 'opens saves saves saves looks syncs leaves returns loses',
        B: 'opens closes closes looks syncs leaves returns loses',
      },
      expectFindingsKept,
    ),
  TIME_LIMIT_MS,
)

test(
  `any other order keeps the promises, too (seed ${SEED})`,
  () => {
    // `leaves` stands twice and `returns` once, so the phones are often apart when they file or
    // close.
    const deeds =
      'opens saves saves alarms files files closes looks syncs leaves leaves returns loses'
    return inAnyOrder({ A: deeds, B: deeds }, async steps => {
      const post = await startPost()
      const { filings } = await play(post, steps)
      await expectPromises(post, filings)
    })
  },
  TIME_LIMIT_MS,
)

/** The reading that the screener took, and that the form shows until an officer measures. */
const PREFILLED = 36.8

/** Lets both officers examine the traveller, and gives the signs and readings that they have saved. */
async function examine({ A, B }: Post, steps: readonly string[]) {
  const signs: string[] = []
  const readings: number[] = []
  for (const [at, step] of steps.entries()) {
    const [who, deed] = step.split(' ')
    const phone = who === 'A' ? A : B
    const sign = `sign ${at}`
    const reading = 37 + at / 10
    later(1)
    if (deed === 'opens') await phone.open()
    // Only an accepted save is noted, under a code that no other step of the story uses.
    if (deed === 'finds' && (await phone.save({}, sign))) signs.push(sign)
    if (deed === 'measures' && (await phone.save({ temperature_value: reading }, sign))) {
      signs.push(sign)
      readings.push(reading)
    }
    // Not noted as a reading: 36.8 lies below the 37.0 that measuring starts from, so it would be
    // recognised if it displaced an officer's value.
    if (deed === 'passes') await phone.pass(PREFILLED)
    if (deed === 'syncs') await phone.sync()
    if (deed === 'leaves') phone.isOffline = true
    if (deed === 'returns') phone.isOffline = false
  }
  return { signs, readings }
}

test.each<Line>(['slow', 'lossy'])(
  `on a %s line nothing is lost that either officer has found, in any order (seed ${SEED})`,
  line => {
    const deeds = 'opens finds finds measures passes passes syncs leaves returns'
    // Counts up with the stories, so that each has a line of its own and the whole run can still
    // be repeated.
    let seed = SEED
    return inAnyOrder({ A: deeds, B: deeds }, async steps => {
      const post = await startPost()
      layLine(post.server, line, seed++)
      const { signs, readings } = await examine(post, steps)
      post.server.recover()
      for (const phone of [post.A, post.B, post.A, post.B]) {
        phone.isOffline = false
        later(15)
        await phone.sync()
      }
      const held = post.held()
      // Equal, not merely contained: a sign that was saved twice fails as well as a lost one.
      expect(held?.symptoms?.map(row => row.symptom_code).sort() ?? []).toEqual(signs.sort())
      // Any measured value will do, as both officers may have measured; the prefilled one will
      // not.
      if (readings.length > 0) expect(readings).toContain(held?.temperature_value)
    })
  },
  TIME_LIMIT_MS,
)

test(
  `two phones that return from an outage at once undo nothing on a slow line (seed ${SEED})`,
  () => {
    const deeds = 'finds finds measures passes'
    return inAnyOrder({ A: deeds, B: deeds }, async steps => {
      const post = await startPost()
      const { A, B } = post
      // A's first sign is saved while both are connected, and B opens the case before both leave,
      // so they go on from a common case. The drawn steps start at position 4, as `sign 4`.
      const outage = ['A finds', 'B opens', 'A leaves', 'B leaves']
      const { signs, readings } = await examine(post, [...outage, ...steps])
      A.isOffline = B.isOffline = false
      layLine(post.server, 'slow', steps.length)
      // By a first time-out each phone learns to listen longer.
      for (const phone of [A, B]) {
        later(15)
        await phone.sync()
      }
      later(15)
      // The phone of the first drawn step sends first. The other has looked at the server's case
      // before that save arrives, so its own save rests on an older state.
      await (steps[0]?.startsWith('A') ? sendAtOnce(A, B) : sendAtOnce(B, A))
      const held = post.held()
      expect(held?.symptoms?.map(row => row.symptom_code).sort()).toEqual(signs.sort())
      if (readings.length > 0) expect(readings).toContain(held?.temperature_value)
    })
  },
  TIME_LIMIT_MS,
)
