import { createApp, h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { AUTH_KEY } from '@/records/access/session'
import { getDb } from '@/records/database/connection'
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { provideCapture } from '@/screening/primary/capture'
import CapturePane from '@/screening/primary/screen/card/CapturePane.vue'
import { createCapture } from '@/screening/primary/useCaptureView'
import { committed, emptyStores, newScreening, officer, timed } from './page'

/** Medians. The bare writes meet the same state of the machine and of the store as the saves. */
interface SaveFigures {
  saveMs: number
  bareMs: number
}

export interface CaptureFigures {
  among200: SaveFigures
  among20000: SaveFigures
}

const ROUNDS = 25
const DAY_MS = 24 * 60 * 60_000

/** Sent screenings of the last hundred days. */
function addScreenings(count: number) {
  const records = Array.from({ length: count }, (_, index) => {
    const capturedAt = new Date(Date.now() - (1 + (index / count) * 100) * DAY_MS)
    const captured_at = capturedAt.toISOString().slice(0, 19).replace('T', ' ')
    return newScreening({ captured_at, sync_status: 'SYNCED' })
  })
  return dbPutBatch(STORES.PRIMARY_SCREENINGS, records)
}

/** The least that a save has to do: the screening and its referral in one transaction. */
async function writeBare() {
  const db = await getDb()
  const stores = [STORES.PRIMARY_SCREENINGS, STORES.NOTIFICATIONS]
  const transaction = db.transaction(stores, 'readwrite')
  for (const store of stores) transaction.objectStore(store).put(newScreening())
  await committed(transaction)
}

async function openDesk() {
  const _permissions = { can_do_primary_screening: true }
  sessionStorage.setItem(AUTH_KEY, JSON.stringify({ ...officer, is_active: true, _permissions }))
  const routes = [{ path: '/:path(.*)', component: CapturePane }]
  const capture = createCapture(createRouter({ history: createMemoryHistory(), routes }))
  const setup = () => {
    provideCapture(capture)
    return () => h(CapturePane)
  }
  createApp({ setup }).mount(document.body)
  await capture.lifecycle.mount()
  return capture
}

/** From the press on the save button until the form is blank for the next traveller. */
async function saveFeverish({ state, ...desk }: ReturnType<typeof createCapture>, name: string) {
  desk.chooseDirection('ENTRY')
  Object.assign(state.form, { name, gender: 'MALE', temp: '39.2' })
  Object.assign(state.journey, {
    origin: 'KE',
    visitedNone: true,
    conveyanceType: 'FOOT',
    noContact: true,
    address: 'Plot 5, Market Road',
  })
  desk.markSymptomatic()
  await nextTick()
  state.saveCooldown = false
  const duration = await timed(async () => {
    await desk.submitCapture()
    await nextTick()
  })
  if (state.lastSaved?.traveler_full_name !== name) throw new Error('The traveller was not saved')
  return duration
}

const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? Number.NaN

export default async function measure(): Promise<CaptureFigures> {
  // Nothing is sent meanwhile: only the phone's own work counts.
  Object.defineProperty(navigator, 'onLine', { value: false })
  const desk = await openDesk()

  async function saveAmong(count: number): Promise<SaveFigures> {
    await emptyStores()
    await addScreenings(count)
    const saves: number[] = []
    const bareWrites: number[] = []
    for (let round = 1; round <= ROUNDS; round += 1) {
      bareWrites.push(await timed(writeBare))
      // No name twice: the second traveller would be taken for the first one.
      saves.push(await saveFeverish(desk, `MARY ${'A'.repeat(round)}`))
    }
    return { saveMs: median(saves), bareMs: median(bareWrites) }
  }

  return { among200: await saveAmong(200), among20000: await saveAmong(20_000) }
}
