import type { AppServer } from '../app-server/appServer'
import { type CaseRow, openCase, saveCase } from '../app-server/rows/cases'
import { refer } from '../app-server/rows/referrals'
import type { ScreeningRow } from '../app-server/rows/screenings'
import { insertRow, versionOf } from '../app-server/state'
import { readSession } from './records/access/session'
import { pick } from './records/sync/testingStorm'
import type { Random } from './records/testingRandom'
import { sqlTimestampNow } from './records/time/timestamps'

const COLLEAGUE_ID = 2

/** What no list tells of a record, so that a list's copy would blank it. */
export const UNLISTED = {
  screening: { travel_document_number: 'A1234567', phone_number: '+260970123456' },
  case: { travel_document_number: 'A1234567', pulse_rate: 96 },
}

/** Works on another phone of the post, whose every save reaches the server at once. */
export class Colleague {
  readonly screenings: ScreeningRow[] = []
  readonly cases: CaseRow[] = []
  private openCases: CaseRow[] = []

  constructor(
    private readonly random: Random,
    private readonly server: AppServer,
  ) {}

  doSomething() {
    pick(this.random, [() => this.screen(), () => this.examine(), () => this.addFindings()])()
  }

  /** Leaves the oldest open case to somebody else. */
  handOver() {
    return this.openCases.shift()
  }

  private screen(symptoms_present: 0 | 1 = 0) {
    const { poe_code, district_code, country_code } = readSession() ?? {}
    const screening = insertRow(this.server.state, 'primary_screenings', {
      ...UNLISTED.screening,
      client_uuid: crypto.randomUUID(),
      captured_by_user_id: COLLEAGUE_ID,
      captured_at: sqlTimestampNow(),
      poe_code: poe_code ?? '',
      district_code,
      country_code,
      gender: 'FEMALE',
      symptoms_present,
      record_version: 1,
    })
    this.screenings.push(screening)
    return screening
  }

  private examine() {
    const screening = this.screen(1)
    refer(this.server.state, screening)
    const held = openCase(this.server.state, screening, {
      ...UNLISTED.case,
      client_uuid: crypto.randomUUID(),
      // The colleague's phone knows the referral by a uuid of its own.
      notification_id: crypto.randomUUID(),
      opened_by_user_id: COLLEAGUE_ID,
      opened_at: sqlTimestampNow(),
      officer_notes: 'Seen 1',
      symptoms: [{ symptom_code: 'headache', is_present: 1, onset_date: null, details: null }],
      record_version: 1,
    })
    this.cases.push(held)
    this.openCases.push(held)
  }

  private addFindings() {
    if (this.openCases.length === 0) return
    const held = pick(this.random, this.openCases)
    const record_version = versionOf(held) + 1
    saveCase(this.server.state, held, { record_version, officer_notes: `Seen ${record_version}` })
  }
}
