/*
 * Drives the phone's database and the sync engine with random work: doSomething draws one weighted
 * task, which creates, edits or sends records. Later tasks choose from what earlier ones left:
 * made lists records to correct or send, waiting hands referrals to openCase, and openCases holds
 * what examine and closeCase work on. Edits go through edit, which raises the version, while note
 * keeps the values last written, so that a test can compare them with what arrived.
 */
import type { AppServer } from '../../../app-server/appServer'
import { issuePass } from '../../../app-server/rows/passes'
import { readSession } from '../access/session'
import { dbAtomicTransform, dbAtomicWrite, dbGet, dbPut } from '../database/operations'
import { STORES } from '../database/stores'
import { transact } from '../database/transact'
import { newRecordEnvelope } from '../recordEnvelope'
import { isCaseFiled } from '../serverCase'
import type { Random } from '../testingRandom'
import { sqlTimestampNow } from '../time/timestamps'
import { isSending } from './attempt/locks'
import { queueSelfScreenRoute } from './pushes/queueScanRoute'
import { syncRecordNow } from './sendNow/sendNow'
import type { SyncRecord, SyncStore } from './syncFields'
import { pick } from './testingStorm'

const { PRIMARY_SCREENINGS, NOTIFICATIONS, SECONDARY_SCREENINGS, SECONDARY_SYMPTOMS } = STORES

export interface MadeRecord {
  store: SyncStore
  client_uuid: string
}

interface OpenCase extends MadeRecord {
  referral: string
}

/** Works like the screens do, at random: writes, corrects, closes, and sends at once. */
export class Officer {
  /**
   * A new record is entered here before it is stored. The referrals that refer writes are not in
   * it.
   */
  readonly made: MadeRecord[] = []
  /** What the officer last wrote into each record that was changed, whatever the phone holds now. */
  readonly written = new Map<string, object>()
  /**
   * Referrals that have no case yet, oldest first; openCase takes them from the front.
   */
  private readonly waiting: { screening: string; referral: string }[] = []
  private openCases: OpenCase[] = []

  /** What there is to do, each task as often as its number says. */
  private readonly tasks = [
    [2, () => this.screen()],
    [2, () => this.refer()],
    [1, () => this.report()],
    [1, () => this.scanPass()],
    [3, () => this.correct()],
    [2, () => this.openCase()],
    [4, () => this.examine()],
    [1, () => this.closeCase()],
    [1, () => this.sendNow()],
  ] as const

  constructor(
    private readonly random: Random,
    private readonly server: AppServer,
  ) {}

  async doSomething() {
    // Repeating each task by its weight gives 17 entries, 4 of them examine and 1 closeCase. A
    // task that finds nothing to work on returns, so a turn may change nothing.
    const choices = this.tasks.flatMap(([times, task]) => Array.from({ length: times }, () => task))
    await pick(this.random, choices)()
  }

  /** Goes on with a case that another phone has begun. */
  takeOver(client_uuid: string, referral: string) {
    const taken = { store: SECONDARY_SCREENINGS, client_uuid }
    this.made.push(taken)
    // closeCase also closes the referral, so its key has to come along with the case.
    this.openCases.push({ ...taken, referral })
  }

  /**
   * Merges into what was noted before, so new officer_notes replace the old ones while noted
   * symptoms stay. Answers just the new fields, which lets edit use the call as its change.
   */
  private note(key: string, fields: object) {
    this.written.set(key, { ...this.written.get(key), ...fields })
    return fields
  }

  /** Prefers a record that is being sent at this moment: that is when an edit can get lost. */
  private pickBusy<T extends MadeRecord>(records: T[]): T {
    const busy = records.filter(({ store, client_uuid }) => isSending(store, client_uuid))
    // With nothing on its way, the choice falls on the last five of the list. Both callers first
    // make sure that the list is not empty.
    return pick(this.random, busy.length > 0 ? busy : records.slice(-5))
  }

  private newRecord(store: SyncStore, fields: object) {
    const record = newRecordEnvelope(readSession(), fields)
    this.made.push({ store, client_uuid: record.client_uuid })
    return record
  }

  private newScreening(fields: object) {
    // The given fields come last, so a gender of null from screen wins over the default here.
    return this.newRecord(PRIMARY_SCREENINGS, {
      gender: 'FEMALE',
      captured_at: sqlTimestampNow(),
      traveler_full_name: 'Version 1',
      ...fields,
    })
  }

  private async screen() {
    // Now and then an old release left a record that no server accepts.
    const gender = this.random() < 0.05 ? null : 'MALE'
    await dbPut(PRIMARY_SCREENINGS, this.newScreening({ gender }))
  }

  private async refer() {
    const screening = this.newScreening({ symptoms_present: 1, referral_created: 1 })
    const referral = newRecordEnvelope(readSession(), {
      primary_screening_id: screening.client_uuid,
      notification_type: 'SECONDARY_REFERRAL',
      status: 'OPEN',
    })
    // One write for both, so that a screening marked as referred is not stored without its
    // referral.
    await dbAtomicWrite([
      { store: PRIMARY_SCREENINGS, record: screening },
      { store: NOTIFICATIONS, record: referral },
    ])
    // Added after the write, so that openCase cannot take a referral that is not on the phone yet.
    this.waiting.push({ screening: screening.client_uuid, referral: referral.client_uuid })
  }

  private async report() {
    const period = { period_start: '2026-03-02 00:00:00', period_end: '2026-03-08 23:59:59' }
    const store = STORES.AGGREGATED_SUBMISSIONS
    await dbPut(store, this.newRecord(store, { ...period, notes: 'Version 1' }))
  }

  private async scanPass() {
    const public_ref = `QV${Math.floor(this.random() * 1e12)}`
    const token = `${public_ref}.0`
    // The server has to know the pass before the route that names it is queued. A draw of 0.5
    // gives the reference QV500000000000 and the token QV500000000000.0.
    issuePass(this.server.state, { token, poe_code: readSession()?.poe_code ?? '' })
    const { client_uuid } = await queueSelfScreenRoute({ public_ref, token })
    this.made.push({ store: STORES.SELF_SCREEN_ROUTES, client_uuid })
  }

  private async correct() {
    // Cases are left out because examine and closeCase edit them.
    const correctable = this.made.filter(
      ({ store }) => store === PRIMARY_SCREENINGS || store === STORES.AGGREGATED_SUBMISSIONS,
    )
    if (correctable.length === 0) return
    const { store, client_uuid } = this.pickBusy(correctable)
    const field = store === PRIMARY_SCREENINGS ? 'traveler_full_name' : 'notes'
    await dbAtomicTransform([
      edit(store, client_uuid, version =>
        this.note(client_uuid, { [field]: `Version ${version}` }),
      ),
    ])
  }

  private async openCase() {
    // Taken off the list before the first await, so that two tasks running at once cannot open a
    // case for the same referral.
    const next = this.waiting.shift()
    if (!next) return
    const record = this.newRecord(SECONDARY_SCREENINGS, {
      primary_screening_id: next.screening,
      notification_id: next.referral,
      opened_by_user_id: readSession()?.id,
      case_status: 'IN_PROGRESS',
      officer_notes: 'Version 1',
    })
    await dbAtomicWrite([{ store: SECONDARY_SCREENINGS, record }])
    // The referral follows in a second step, so for a moment the phone can hold the case while its
    // referral is still OPEN.
    await dbAtomicTransform([edit(NOTIFICATIONS, next.referral, () => ({ status: 'IN_PROGRESS' }))])
    const { client_uuid } = record
    this.openCases.push({ store: SECONDARY_SCREENINGS, client_uuid, referral: next.referral })
  }

  /** No screen changes a case that somebody has ended. */
  private async pickOpenCase(): Promise<OpenCase | null> {
    if (this.openCases.length === 0) return null
    const picked = this.pickBusy(this.openCases)
    const stored = await dbGet(SECONDARY_SCREENINGS, picked.client_uuid)
    // A case that is missing or filed leaves the list and the turn ends without work; a later turn
    // picks again.
    if (stored && !isCaseFiled(stored)) return picked
    this.openCases = this.openCases.filter(openCase => openCase !== picked)
    return null
  }

  private async examine() {
    const picked = await this.pickOpenCase()
    if (!picked) return
    const { client_uuid } = picked
    const codes = ['cough', 'fever', 'rash', 'vomiting'].filter(() => this.random() < 0.5)
    // The key is built from case and code, so a symptom keeps its key from one examination to the
    // next. With four draws at one half, about one list in sixteen is empty.
    const rows = codes.map(symptom_code => ({
      client_uuid: `${client_uuid} ${symptom_code}`,
      secondary_screening_id: client_uuid,
      symptom_code,
      is_present: 1 as const,
      onset_date: null,
      details: null,
      sync_status: 'UNSYNCED' as const,
    }))
    // Just the transform is taken from edit, because the case has to change in the same
    // transaction as its symptom rows.
    const { transform } = edit(SECONDARY_SCREENINGS, client_uuid, version =>
      this.note(client_uuid, { officer_notes: `Version ${version}` }),
    )
    await transact([SECONDARY_SCREENINGS, SECONDARY_SYMPTOMS], async tx => {
      const stored = await tx.get(SECONDARY_SCREENINGS, client_uuid)
      if (stored) tx.put(SECONDARY_SCREENINGS, transform(stored))
      await tx.replaceByIndex(SECONDARY_SYMPTOMS, 'secondary_screening_id', client_uuid, rows)
    })
    // Noted once the transaction has gone through. This list replaces the one noted before, as the
    // new rows replace the stored ones.
    this.note(client_uuid, { symptoms: codes.map(symptom_code => ({ symptom_code })) })
  }

  private async closeCase() {
    const closed = await this.pickOpenCase()
    if (!closed) return
    // Off the list before the writes, so that a task starting meanwhile does not pick this case.
    this.openCases = this.openCases.filter(openCase => openCase !== closed)
    const { client_uuid, referral } = closed
    await dbAtomicTransform([
      edit(SECONDARY_SCREENINGS, client_uuid, version =>
        this.note(client_uuid, { case_status: 'CLOSED', officer_notes: `Version ${version}` }),
      ),
      edit(NOTIFICATIONS, referral, () => ({ status: 'CLOSED' })),
    ])
    // The follow-up carries the alert's key, so the alert is made first; both are then stored in
    // one write.
    const alert = this.newRecord(STORES.ALERTS, {
      secondary_screening_id: client_uuid,
      alert_code: 'VHF',
    })
    const task = this.newRecord(STORES.ALERT_FOLLOWUPS, {
      alert_client_uuid: alert.client_uuid,
      action_code: 'CALL',
      // The secondary officer: a screener may not hand out tasks.
      created_by_user_id: 3,
    })
    await dbAtomicWrite([
      { store: STORES.ALERTS, record: alert },
      { store: STORES.ALERT_FOLLOWUPS, record: task },
    ])
  }

  /** Goes on with other work when the answer takes too long. */
  private async sendNow() {
    if (this.made.length === 0) return
    const { store, client_uuid } = pick(this.random, this.made.slice(-5))
    void syncRecordNow(store, client_uuid, { isAwaited: true })
  }
}

/** What a screen does to a record that it changes. */
function edit(store: SyncStore, key: string, change: (version: number) => object) {
  return {
    store,
    key,
    transform<T extends SyncRecord>(stored: T): T {
      // Counts on from the record as stored at the moment of the edit: 3 becomes 4, and a missing
      // version becomes 1.
      const record_version = (stored.record_version ?? 0) + 1
      const edited = {
        sync_status: 'UNSYNCED',
        record_version,
        updated_at: sqlTimestampNow(),
      } as const
      // The edited fields come last, so a change cannot override status, version or time. Whatever
      // the change does not name, such as the server's id, stays as stored.
      return { ...stored, ...change(record_version), ...edited }
    },
  }
}
