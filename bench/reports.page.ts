/*
 * Fills the device store with made-up records, opens one report on them and times a series of
 * filter changes. `measure` takes the screen, its store, its records and the changes from one
 * entry of REPORTS. The same records go to the store and to the `fetch` that `serve` puts in
 * place, so a load meets only what the device already holds. The writes are the commits counted
 * since the store was filled.
 */
import { commitsTo } from '@/records/database/commits'
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { DAY_MS } from '@/records/time/calendar'
import { sqlTimestamp } from '@/records/time/timestamps'
import PrimaryScreeningReport from '@/reports/primary/PrimaryScreeningReport.vue'
import SecondaryScreeningReport from '@/reports/secondary/SecondaryScreeningReport.vue'
import { newScreening, timed } from './page'
import { painted, startScreens, until } from './screen'

export interface ReportFigures {
  filterMs: number
  reloadWrites: number
}

const oneOf = <T>(values: T[], n: number) => values[n % values.length]

/** All of them lie in the last 30 days, so that every one is counted. */
function recordsOf(count: number, fields: (n: number, time: string) => Record<string, unknown>) {
  return Array.from({ length: count }, (_, n) => {
    // Spreads the times evenly backwards from now: of 20,000 records, the one with n = 10,000 lies
    // 14 days back and the last just under 28.
    const time = sqlTimestamp(Date.now() - (n * 28 * DAY_MS) / count)
    return newScreening({ id: n + 1, sync_status: 'SYNCED', ...fields(n, time) })
  })
}

const REPORTS = {
  primary: {
    screen: PrimaryScreeningReport,
    store: STORES.PRIMARY_SCREENINGS,
    // Remainders of n choose the fields, so the mix is the same in every run: two of three
    // travelers are ENTRY, and every eleventh record from the first, 1,819 in all, has symptoms.
    // Spreading `false` adds nothing to the others.
    records: () =>
      recordsOf(20_000, (n, captured_at) => ({
        captured_at,
        gender: oneOf(['MALE', 'FEMALE'], n),
        traveler_direction: oneOf(['ENTRY', 'ENTRY', 'EXIT'], n),
        ...(n % 11 === 0 && { symptoms_present: 1, quick_symptoms_json: '["fever","pain"]' }),
      })),
    changes: [
      ['Gender', 'MALE'],
      ['Gender', ''],
      ['Symptoms', '0'],
      ['Direction', 'ENTRY'],
      ['Reporting period', '90d'],
    ],
  },
  secondary: {
    screen: SecondaryScreeningReport,
    store: STORES.SECONDARY_SCREENINGS,
    records: () =>
      recordsOf(2000, (n, opened_at) => ({
        opened_at,
        closed_at: sqlTimestamp(Date.now()),
        case_status: oneOf(['CLOSED', 'CLOSED', 'OPEN'], n),
        risk_level: oneOf(['LOW', 'MEDIUM', 'HIGH', 'LOW'], n),
        syndrome_classification: `SYNDROME_${n % 20}`,
      })),
    changes: [
      ['Risk Level', 'LOW'],
      ['Risk Level', ''],
      ['Case Status', 'CLOSED'],
      ['Reporting period', '90d'],
    ],
  },
}

/** A server that holds what the phone holds. */
function serve(records: object[]) {
  globalThis.SERVER_URL = location.origin
  globalThis.fetch = async address => {
    const query = new URL(String(address), location.href).searchParams
    const [page, size] = [Number(query.get('page')), Number(query.get('per_page'))]
    // Pages count from 1: page 2 with 100 to a page gives the items from index 100 up to 199.
    const items = records.slice((page - 1) * size, page * size)
    const data = { items, total: records.length, pages: Math.ceil(records.length / size) }
    return Response.json({ success: true, data })
  }
}

const isLoaded = () =>
  !document.querySelector('header button:disabled') &&
  document.body.textContent?.includes('Updated')

function choose([filter, value = '']: string[]) {
  const select = document.querySelector<HTMLSelectElement>(`select[aria-label="${filter}"]`)
  if (!select) throw new Error(`No filter ${filter}`)
  select.value = value
  // Setting `value` from code fires no event, so the screen would not hear of the choice without
  // this one.
  select.dispatchEvent(new Event('change'))
  return painted()
}

export default async function measure(name: keyof typeof REPORTS): Promise<ReportFigures> {
  const { screen, store, changes } = REPORTS[name]
  const records = REPORTS[name].records()
  await dbPutBatch(store, records)
  // Taken after the records are stored, so that filling the store is not counted among the writes
  // of a load.
  const commits = commitsTo(store)
  serve(records)
  const open = await startScreens(screen)
  await open()

  const times: number[] = []
  for (const change of changes) {
    // A load that is still running would add its own work to the time of the change.
    await until(isLoaded, 1000)
    times.push(await timed(() => choose(change)))
  }
  // The change of period has started a load, as a poll does.
  await until(isLoaded, 1000)
  return { filterMs: Math.max(...times), reloadWrites: commitsTo(store) - commits }
}
