import { IDBFactory } from 'fake-indexeddb'
import { vi } from 'vitest'
import type { AuthSession } from '@/records/access/session'
import { dbGet, dbGetAll } from '@/records/database/operations'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { newClientUuid } from '@/records/recordEnvelope'
import { flushAll, syncRecordNow } from '@/records/sync'
import { engineState } from '@/records/sync/engineState'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { toRegisterRow } from '@/registers/cases/rows'
import { writeServerItemsToIdb } from '@/registers/cases/serverCopies'
import { fetchCaseDetail, keepWholeCase } from '@/registers/cases/sheet/caseDetail'
import { fetchListPage } from '@/registers/listedRows'
import type { AppServer } from '../../../app-server/appServer'
import { caseOf } from '../../../app-server/rows/cases'
import { referralOf } from '../../../app-server/rows/referrals'
import { signInAs } from '../../../app-server/testing'
import { closeCaseAndReferral } from './closeWithoutScreening'
import { CaseClosedError, fileCase, openCase, saveCase } from './form/case/caseWrites'
import { findCase, findReferral } from './form/case/findRecords'

const SCREENING = 'screening'
const CASES = 'secondary_screenings'

/** Two phones of one post, each with a store of its own; at each moment only one of them works. */
export async function startPost() {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout'],
    now: Date.parse('2026-03-01T08:00:00Z'),
  })
  const server = startPhone()
  const post = {
    server,
    A: new CasePhone(server, 'secondary'),
    B: new CasePhone(server, 'screener'),
    /** The server's case of the traveller whom phone A has referred. */
    held: () => caseOf(server.state, SCREENING),
  }
  await post.A.refer()
  return post
}

export const later = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000)

const enteredBy = (names: string[]) => new Map(names.map(name => [name, 'officer'] as const))

/** Lets the clock run for as long as the work waits for a line or a time limit. */
async function passTime<T>(work: Promise<T>) {
  let isDone = false
  const done = () => (isDone = true)
  work.then(done, done)
  for (let turn = 0; !isDone; turn += 1) {
    await new Promise(resolve => setImmediate(resolve))
    if (turn % 100 === 99) vi.advanceTimersByTime(1000)
  }
  return work
}

/** Another one may be taken up while its request is on its way. */
let inUse: CasePhone | null = null

const isSave = (path: unknown) => /\/secondary-screenings\/\d+\/sync$/.test(String(path))

/**
 * Both phones send their case at once: each has looked at the server's before the other's save
 * arrives, the first one's before the second's.
 */
export async function sendAtOnce(first: CasePhone, second: CasePhone) {
  const network = globalThis.fetch
  let arrived: Promise<Response> | null = null
  globalThis.fetch = async (path, options) => {
    if (arrived || !isSave(path)) return network(path, options)
    // The first phone stands still while the second works, its time limits do not.
    const save = { ...options, signal: null }
    globalThis.fetch = async (othersPath, othersSave) => {
      if (isSave(othersPath)) {
        arrived ??= network(path, save)
        await new Promise(resolve => setImmediate(resolve))
      }
      return network(othersPath, othersSave)
    }
    await second.sync()
    return arrived ?? network(path, save)
  }
  await first.sync()
  globalThis.fetch = network
}

interface OpenForm {
  referral: ReferralNotification
  secondaryCase: SecondaryCase | null
}

/** Does with the traveller's case what its screens do, in the same writes. */
export class CasePhone {
  isOffline = false
  private form: OpenForm | null = null
  private user: AuthSession
  private readonly store = new IDBFactory()
  private connection: typeof globalThis.__POE_CENTRAL_DB__ = null
  private readonly engine = { ...engineState, inFlightPushes: new Map() }

  constructor(
    private readonly server: AppServer,
    private readonly account: string,
  ) {
    this.user = signInAs(server, account)
  }

  private async use<T>(work: () => Promise<T>) {
    const other = inUse
    const network = globalThis.fetch
    if (this.isOffline) globalThis.fetch = () => Promise.reject(new TypeError('Failed to fetch'))
    other?.putDown()
    this.takeUp()
    try {
      return await passTime(work())
    } finally {
      this.putDown()
      other?.takeUp()
      globalThis.fetch = network
    }
  }

  private takeUp() {
    inUse = this
    globalThis.indexedDB = this.store
    globalThis.__POE_CENTRAL_DB__ = this.connection
    Object.assign(engineState, this.engine)
    this.user = signInAs(this.server, this.account)
  }

  private putDown() {
    inUse = null
    this.connection = globalThis.__POE_CENTRAL_DB__
    Object.assign(this.engine, engineState)
  }

  refer() {
    return this.use(async () => {
      const screening = { symptoms_present: 1, referral_created: 1, gender: 'MALE' }
      await keepRecord('primary_screenings', SCREENING, {
        ...screening,
        captured_by_user_id: this.user.id,
      })
      await keepRecord('notifications', 'referral', {
        notification_type: 'SECONDARY_REFERRAL',
        primary_screening_id: SCREENING,
        status: 'OPEN',
      })
      await flushAll()
    })
  }

  /** The form stays open, as the phone knew the case then. */
  open() {
    return this.use(() => this.openForm())
  }

  private async openForm() {
    const [known] = await dbGetAll('notifications')
    const uuid = known?.client_uuid ?? referralOf(this.server.state, SCREENING)?.client_uuid
    const referral = uuid && (await findReferral(uuid, this.user))
    if (referral) this.form = { referral, secondaryCase: await findCase(referral, this.user) }
  }

  /** Ends the form's case or goes on with it; false when somebody has ended it before. */
  private write(
    change: (secondaryCase: SecondaryCase, form: OpenForm) => Promise<SecondaryCase>,
  ): Promise<boolean> {
    return this.use(async () => {
      if (!this.form) await this.openForm()
      const { form } = this
      if (!form) return false
      try {
        const held = form.secondaryCase
          ? { secondaryCase: form.secondaryCase, referral: form.referral }
          : await openCase(this.user, form.referral, 'MALE')
        Object.assign(form, held)
        form.secondaryCase = await change(held.secondaryCase, form)
      } catch (error) {
        const isEnded = error instanceof CaseClosedError || /still in progress/.test(String(error))
        if (!isEnded) throw error
        return false
      }
      await syncRecordNow(CASES, form.secondaryCase.client_uuid)
      await this.sendAll()
      return true
    })
  }

  private async sendAll() {
    await flushAll()
    const uuid = this.form?.secondaryCase?.client_uuid
    const stored = uuid ? await dbGet(CASES, uuid) : null
    if (this.form && stored) this.form.secondaryCase = stored
  }

  /** Goes past the reading that the form has filled in. */
  pass(temperature_value: number) {
    const givers = new Map([['temperature_value', 'prefill']] as const)
    return this.write(held => saveCase(held, { fields: { temperature_value }, givers }))
  }

  save(fields: Partial<SecondaryCase>, symptom_code: string) {
    const symptom = { symptom_code, is_present: 1, onset_date: null, details: null } as const
    const symptoms = [{ client_uuid: newClientUuid(), ...symptom }]
    const givers = enteredBy([...Object.keys(fields), symptom_code])
    return this.write(held => saveCase(held, { fields, rows: { symptoms }, givers }))
  }

  /** Gives the uuid of the alert that goes with it. */
  async file(fields: Partial<SecondaryCase>) {
    const alert_uuid = newClientUuid()
    const isFiled = await this.write(async (secondaryCase, { referral }) => {
      const filed = await fileCase({
        secondaryCase,
        referral,
        alert: null,
        fields,
        givers: enteredBy(Object.keys(fields)),
      })
      await keepRecord('alerts', alert_uuid, {
        secondary_screening_id: secondaryCase.client_uuid,
        alert_details: 'Bleeding',
      })
      return filed.secondaryCase
    })
    return isFiled ? alert_uuid : null
  }

  close() {
    return this.write(async ({ client_uuid: caseUuid }, { referral }) => {
      const now = new Date().toISOString()
      const referralUuid = referral.client_uuid
      const closing = { caseUuid, referralUuid, reason: 'TRAVELLER_LEFT', now } as const
      return (await closeCaseAndReferral(closing)).caseRecord
    })
  }

  /** Reads the register, and the sheet of each case on the phone. */
  look() {
    return this.use(async () => {
      const { signal } = new AbortController()
      const query = { user_id: this.user.id }
      const page = await fetchListPage('/screening-records', 'case', query, signal)
      await writeServerItemsToIdb(page?.items ?? [], this.user)
      for (const row of (await dbGetAll(CASES)).map(held => toRegisterRow(held))) {
        const whole = row.id && (await fetchCaseDetail(row.id, this.user.id))
        if (whole) await keepWholeCase(whole, row)
      }
    })
  }

  sync() {
    return this.use(() => this.sendAll())
  }

  cases() {
    return this.use(() => dbGetAll(CASES))
  }
}
