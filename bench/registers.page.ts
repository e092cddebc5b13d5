/*
 * Stores 20,000 screenings, takes the page offline and times the register: its first rows, three
 * filters and a search. An answer is recognised by another name at the top of the list, so each
 * step must bring a different first traveller than the one before. The rows are made to ensure
 * that.
 */
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { sqlTimestamp } from '@/records/time/timestamps'
import PrimaryScreeningRecords from '@/registers/screenings/PrimaryScreeningRecords.vue'
import { LIST_SEARCH_DEBOUNCE_MS } from '@/shell/lists/listChassis'
import { newScreening, timed } from './page'
import { painted, timeFirstCards, until } from './screen'

export interface RegisterFigures {
  firstRowsMs: number
  /** The slowest of three filters, each of which brings other rows. */
  filterMs: number
  searchMs: number
  /** What the search for the oldest screening lists. */
  found: string[]
}

const SCREENINGS = 20_000

/**
 * Five minutes apart, so Traveller 20000 is the oldest. The newest symptomatic one has index 1,
 * the newest referred one 8 and the newest with fever 22, so the filters differ in their first
 * name. Each group also lies within the one before it.
 */
const screenings = Array.from({ length: SCREENINGS }, (_, index) =>
  newScreening({
    traveler_full_name: `Traveller ${index + 1}`,
    captured_at: sqlTimestamp(Date.now() - index * 5 * 60_000),
    symptoms_present: Number(index % 7 === 1),
    referral_created: Number(index % 14 === 8),
    temperature_value: index % 70 === 22 ? 38.6 : 36.6,
    sync_status: 'SYNCED',
  }),
)

const textsOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map(element => element.textContent?.trim() ?? '')

const names = () => textsOf('article .opener')

/** From the officer's touch until other rows are seen. */
async function timeAnswer(ask: () => void) {
  // Lets the work of the step before run out, outside the measured time.
  await new Promise(resolve => setTimeout(resolve, 1500))
  const [first] = names()
  return timed(async () => {
    ask()
    // The names change in the document before they are drawn, so the painting is waited for as
    // well.
    await until(() => names()[0] !== first, 5)
    await painted()
  })
}

function pressFigure(label: string) {
  const figures = [...document.querySelectorAll<HTMLElement>('.stats-bar button')]
  figures.find(figure => figure.textContent?.includes(label))?.click()
}

function search(text: string) {
  const field = document.querySelector('input')
  if (!field) throw new Error('The register has no search field')
  field.value = text
  // A value set by script raises no event, so the field has to send one for the register to
  // notice.
  field.dispatchEvent(new Event('input'))
}

export default async function measure(): Promise<RegisterFigures> {
  await dbPutBatch(STORES.PRIMARY_SCREENINGS, screenings)
  // The browser's own property cannot be assigned, so it is covered by one on the object itself.
  // The event tells code that already listens, and both come before the register starts.
  Object.defineProperty(navigator, 'onLine', { value: false })
  window.dispatchEvent(new Event('offline'))
  const firstRowsMs = await timeFirstCards(PrimaryScreeningRecords)
  // Once the figures show all 20,000, the reading is done and cannot slow the filters down.
  await until(() => textsOf('.stats-bar').join().includes(String(SCREENINGS)), 200)

  const filterTimes: number[] = []
  for (const label of ['Symptomatic', 'Referred', 'Fever']) {
    filterTimes.push(await timeAnswer(() => pressFigure(label)))
  }
  // Back to the full list, so that the search starts from another first name; this time is not
  // kept.
  await timeAnswer(() => pressFigure('Total'))
  // No other name contains 20000, the highest number, so exactly one row can match.
  const searchMs = await timeAnswer(() => search(`traveller ${SCREENINGS}`))
  // The measured search includes the pause in typing, which is taken off here. The names are read
  // while the search still stands.
  return {
    firstRowsMs,
    filterMs: Math.max(...filterTimes),
    searchMs: searchMs - LIST_SEARCH_DEBOUNCE_MS,
    found: names(),
  }
}
