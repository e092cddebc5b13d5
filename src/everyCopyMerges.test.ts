import { mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { findByUuid, rowsOf } from '../app-server/state'
import { type AuthSession, readSession } from './records/access/session'
import { dbGetAll, dbGetAllByIndex } from './records/database/operations'
import { STORES } from './records/database/stores'
import { valueAt } from './records/sync/attempt/serverCalls'
import { clearNeedsAttention } from './records/sync/status/attention'
import { beginShift, missing, pass, SEED, settle, TIME_LIMIT_MS } from './records/sync/testingShift'
import { pick } from './records/sync/testingStorm'
import { readFilters as noCaseFilters } from './registers/cases/filters'
import { fetchCaseDetail, keepWholeCase } from './registers/cases/sheet/caseDetail'
import { useCaseRows } from './registers/cases/useCaseRows'
import { readFilters as noScreeningFilters } from './registers/screenings/filters'
import { useScreeningDetail } from './registers/screenings/sheet/useScreeningDetail'
import { useScreeningRows } from './registers/screenings/useScreeningRows'
import { usePrimaryReport } from './reports/primary/usePrimaryReport'
import { useReportCases } from './reports/secondary/useReportCases'
import { voidScreening } from './screening/primary/lists/voiding'
import { findCase, findReferral } from './screening/secondary/form/case/findRecords'
import { createQueueLoader } from './screening/secondary/queue/pull/loading'
import { createQueueList } from './screening/secondary/queue/queueList'
import { LOCAL_PAGE_SIZE } from './screening/secondary/queue/store/storedReferrals'
import { useUser } from './shell/screen/useUser'
import { currentUser } from './shell/signIn/currentUser'
import { Colleague, UNLISTED } from './testingColleague'

const { NOTIFICATIONS, SECONDARY_SCREENINGS } = STORES

type Shift = ReturnType<typeof beginShift>

it(
  `merges the server’s copies during a storm: nothing is lost, blanked or doubled (seed ${SEED})`,
  async () => {
    const shift = beginShift()
    const { random, server, officer } = shift
    vi.spyOn(console, 'info').mockImplementation(() => {})
    const colleague = new Colleague(random, server)
    const screens = openScreens(shift, colleague)

    await shift.work(async () => {
      if (random() < 0.3) colleague.doSomething()
      if (random() < 0.5) screens.useOne()
      // At every turn, because the queue's next load would tidy a twin away.
      const referred = travellersOf(await dbGetAll(NOTIFICATIONS))
      expect(new Set(referred).size).toBe(referred.length)
    })
    for (const { store, record } of await missing(server, officer.made)) {
      await clearNeedsAttention(store, record.client_uuid)
    }
    await settle()
    await screens.refreshAll()
    await settle()

    // What the colleague has filed stays as it was, and the officer's own filing on the phone.
    expect(colleague.filings).not.toEqual(new Map())
    for (const [client_uuid, filed] of colleague.filings) {
      expect(findByUuid(server.state, SECONDARY_SCREENINGS, client_uuid)).toEqual(filed)
    }

    // Everything else has arrived that a server can take, and as the officer left it.
    const made = officer.made.filter(({ client_uuid }) => !colleague.hasEnded(client_uuid))
    const unsent = await missing(server, made)
    expect(unsent.filter(({ record }) => valueAt(record, 'gender') !== null)).toEqual([])
    for (const { store, client_uuid } of made) {
      const row = findByUuid(server.state, store, client_uuid)
      const written = officer.written.get(client_uuid)
      if (row && written) expect(row).toMatchObject(written)
    }

    // What the lists leave out is still there, also in the cases that the officer went on with.
    expect(colleague.cases.filter(row => officer.written.has(row.client_uuid))).not.toEqual([])
    for (const row of colleague.screenings) expect(row).toMatchObject(UNLISTED.screening)
    for (const row of colleague.cases) {
      expect(row).toMatchObject(UNLISTED.case)
      if (colleague.hasEnded(row.client_uuid)) continue
      const written = valueAt(officer.written.get(row.client_uuid), 'symptoms')
      expect(row.symptoms).toMatchObject(written ?? [{ symptom_code: 'headache' }])
    }

    // Each traveller stands once in each store and on each screen.
    for (const store of [NOTIFICATIONS, SECONDARY_SCREENINGS]) {
      const onPhone = (await dbGetAll(store)).filter(record => !record.deleted_at)
      expect(travellersOf(onPhone), store).toEqual(travellersOf(rowsOf(server.state, store)))
    }
    const cases = rowsOf(server.state, SECONDARY_SCREENINGS).length
    const queued = Math.min(rowsOf(server.state, NOTIFICATIONS).length, LOCAL_PAGE_SIZE)
    expect(screens.counts()).toEqual({ queued, registered: cases, reported: cases })
  },
  TIME_LIMIT_MS,
)

const travellersOf = (records: object[]) =>
  records.map(record => valueAt(record, 'primary_screening_id')).sort()

function inComponent<State>(setUp: () => State) {
  let state: State | undefined
  const wrapper = mount({
    setup() {
      state = setUp()
      return () => null
    },
  })
  onTestFinished(() => wrapper.unmount())
  if (!state) throw new Error('The screens did not open')
  return state
}

/** The screens that take in the server's copies, all open at once. */
function openScreens(shift: Shift, colleague: Colleague) {
  const { random } = shift
  currentUser.value = readSession()
  const user = useUser()
  const { signal } = new AbortController()
  const { screenings, cases, sheet, primaryReport, caseReport } = inComponent(() => {
    const noSearch = { query: ref(''), applied: ref('') }
    const screenings = useScreeningRows(reactive(noScreeningFilters()), () => noSearch)
    return {
      screenings,
      sheet: useScreeningDetail(screenings.list),
      cases: useCaseRows(reactive(noCaseFilters()), () => noSearch),
      primaryReport: usePrimaryReport(),
      caseReport: useReportCases(user, () => 'all'),
    }
  })
  const list = createQueueList(user)
  const queue = createQueueLoader({ user, list, ended: signal })

  /** The newest are those that are being written and sent. */
  function withNewest<Row>(rows: readonly Row[], use: (row: Row) => Promise<unknown>) {
    return rows.length > 0 ? use(pick(random, rows.slice(0, 8))) : undefined
  }

  const refreshes = [
    queue.loadReferralQueue,
    screenings.list.reloadRegister,
    cases.list.reloadRegister,
    () => cases.list.backgroundServerSync(signal),
    primaryReport.loadPrimaryReport,
    caseReport.loadSecondaryReport,
  ]
  const uses = [
    ...refreshes,
    () => queue.backgroundSync(),
    () => screenings.list.backgroundServerSync(signal),
    () => withNewest(screenings.list.rows.value, sheet.openDetail),
    () =>
      withNewest(
        screenings.list.rows.value.filter(row => row.id && row.symptoms_present),
        sheet.openDetail,
      ),
    () =>
      withNewest(cases.list.rows.value, async row => {
        const whole = row.id && (await fetchCaseDetail(row.id, user.id))
        if (whole) await keepWholeCase(whole, row)
      }),
    () =>
      withNewest(
        colleague.screenings.filter(row => !row.symptoms_present).reverse(),
        ({ client_uuid }) => voidScreening(client_uuid, 'Entered twice'),
      ),
    () => continueCase(shift, colleague, user),
  ]

  return {
    /** How many travellers the queue lists, and how many cases the register and the report count. */
    counts: () => ({
      queued: list.queueRows.value.length,
      registered: cases.counters.value.total,
      reported: caseReport.cases.value.length,
    }),
    /** Nobody waits for the answer. */
    useOne: () => void pick(random, uses)(),
    async refreshAll() {
      for (const refresh of refreshes) await Promise.all([refresh(), pass(60_000)])
    },
  }
}

/** As the case form does when it is opened from the queue, or by the uuid that a case names. */
async function continueCase({ officer, random }: Shift, colleague: Colleague, user: AuthSession) {
  const held = colleague.handOver()
  if (!held?.primary_screening_id) return
  const [queued] = await dbGetAllByIndex(
    NOTIFICATIONS,
    'primary_screening_id',
    held.primary_screening_id,
  )
  const uuid = queued && random() < 0.5 ? queued.client_uuid : String(held.notification_id)
  const referral = await findReferral(uuid, user)
  const found = referral && (await findCase(referral, user))
  if (found) officer.takeOver(found.client_uuid, referral.client_uuid)
}
