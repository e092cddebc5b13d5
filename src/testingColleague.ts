import type { AppServer } from '../app-server/appServer'
import { type CaseRow, isFiled, openCase, saveCase } from '../app-server/rows/cases'
import { refer } from '../app-server/rows/referrals'
import type { ScreeningRow } from '../app-server/rows/screenings'
import { insertRow, versionOf } from '../app-server/state'
import { readSession } from './records/access/session'
import { caseStage } from './records/serverCase'
import { pick } from './records/sync/testingStorm'
import type { Random } from './records/testingRandom'
import { sqlTimestampNow } from './records/time/timestamps'
import { closeReasonText } from './screening/secondary/closeWithoutScreening'

const COLLEAGUE_ID = 2

/** What no list tells of a record, so that a list's copy would blank it. */
export const UNLISTED = {
  screening: { travel_document_number: 'A1234567', conveyance_identifier: 'KQ 706' },
  case: { travel_document_number: 'A1234567', pulse_rate: 96 },
}

/** Works on another phone of the post, whose every save reaches the server at once. */
export class Colleague {
  readonly screenings: ScreeningRow[] = []
  readonly cases: CaseRow[] = []
  /** Each as it was filed: nobody may change it after that. */
  readonly filings = new Map<string, CaseRow>()
  private openCases: CaseRow[] = []

  constructor(
    private readonly random: Random,
    private readonly server: AppServer,
  ) {}

  doSomething() {
    pick(this.random, [
      () => this.screen(),
      () => this.examine(),
      () => this.addFindings(),
      () => this.endCase(),
    ])()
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

  /** Nobody has filed the case after this colleague ended it. */
  hasEnded(client_uuid: string) {
    const row = this.cases.find(held => held.client_uuid === client_uuid)
    return this.filings.has(client_uuid) || (row && caseStage(row) === 'closedUnscreened')
  }

  /** Files or closes any of the cases, also one that somebody else has gone on with. */
  private endCase() {
    const open = this.cases.filter(row => !isFiled(row)).slice(-5)
    if (open.length === 0) return
    const held = pick(this.random, open)
    const { state } = this.server
    const ending = { case_status: 'CLOSED', record_version: versionOf(held) + 1 } as const
    this.openCases = this.openCases.filter(row => row !== held)
    if (this.random() < 0.5) {
      const disposition_details = closeReasonText('TRAVELLER_LEFT')
      saveCase(state, held, { ...ending, final_disposition: 'OTHER', disposition_details })
      return
    }
    const filed = { final_disposition: 'ISOLATED', disposition_details: null } as const
    saveCase(state, held, { ...ending, ...filed, officer_notes: 'Filed by a colleague' })
    this.filings.set(held.client_uuid, structuredClone(held))
  }

  private addFindings() {
    if (this.openCases.length === 0) return
    const held = pick(this.random, this.openCases)
    const record_version = versionOf(held) + 1
    saveCase(this.server.state, held, { record_version, officer_notes: `Seen ${record_version}` })
  }
}
