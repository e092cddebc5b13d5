/*
 * Measures the alert list over a full device store. The alerts are stored and the network is cut
 * before the list is mounted, so that what it shows comes from the device. The remaining reading
 * is timed next, and the search is typed into only once the total is complete, so that reading
 * does not weigh on the keystrokes.
 */
import ActiveAlerts from '@/alerts/list/ActiveAlerts.vue'
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { longestBlock, officer, timed } from './page'
import { painted, timeFirstCards, until } from './screen'

export interface AlertListFigures {
  firstCardsMs: number
  readBlockMs: number
  /** The slowest of a name's letters. */
  keystrokeMs: number
}

const STORED = 20_000
/**
 * 20,000 alerts two minutes apart reach back 39,998 minutes, just under 28 days. A larger count or
 * gap could push some out of the opening period.
 */
const APART_MS = 2 * 60_000

/** All lie in the period that the list opens with. */
const storedAlerts = () =>
  Array.from({ length: STORED }, (_, index) => ({
    client_uuid: crypto.randomUUID(),
    id: index + 1,
    sync_status: 'SYNCED',
    poe_code: officer.poe_code,
    status: ['OPEN', 'ACKNOWLEDGED', 'CLOSED'][index % 3],
    risk_level: ['CRITICAL', 'HIGH', 'MEDIUM', 'LOW'][index % 4],
    routed_to_level: 'DISTRICT',
    alert_code: 'IDSR_SARI_HYPOXIA',
    alert_details: 'Fever and cough for three days, short of breath at rest.',
    syndrome: 'SARI',
    top_disease_name: 'Influenza',
    traveler_full_name: `Traveller ${index}`,
    temperature_value: 38.9,
    created_at: new Date(Date.now() - index * APART_MS).toISOString(),
  }))

export default async function measure(): Promise<AlertListFigures> {
  await dbPutBatch(STORES.ALERTS, storedAlerts())
  globalThis.fetch = () => Promise.reject(new TypeError('No network'))
  const firstCardsMs = await timeFirstCards(ActiveAlerts)
  // "20000+", since the server may have more.
  const total = () => Number.parseInt(document.querySelector('.figure')?.textContent ?? '', 10)
  // Until the figure is there, its text parses to NaN, which equals nothing, so the wait goes on.
  const readBlockMs = await longestBlock(() => until(() => total() === STORED, 200))

  const search = document.querySelector('input')
  if (!search) throw new Error('The list has no search')
  const keystrokes: number[] = []
  // Eight characters give eight timings; the pause before each is not timed.
  for (const letter of 'ler 1234') {
    await new Promise(resolve => setTimeout(resolve, 200))
    search.value += letter
    keystrokes.push(
      await timed(() => {
        // Setting `value` from a script fires no event, so the list would not notice the letter
        // without this.
        search.dispatchEvent(new Event('input'))
        return painted()
      }),
    )
  }
  return { firstCardsMs, readBlockMs, keystrokeMs: Math.max(...keystrokes) }
}
