/*
 * Measures the sync centre over a full device store. `measure` first stores the records and
 * replaces `fetch` with one that answers success at once, so no network time enters the figures.
 * It then opens the screen and runs the checks, each inside its own `longestBlock`.
 */
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import SyncManagement from '@/settings/sync/SyncManagement.vue'
import { LIST_WINDOW_SIZE } from '@/shell/lists/listMemory'
import { longestBlock, newScreening, timed } from './page'
import { painted, startScreens, until } from './screen'

export interface CentreFigures {
  figuresMs: number
  openBlockMs: number
  checksBlockMs: number
}

const RECORDS = 20_000
const FAILED = 500
const BATCH = 250

const button = (text: string) =>
  [...document.querySelectorAll('button')].find(each => each.textContent?.trim() === text)

/** In batches: the garbage of one great write would be collected while the screen is measured. */
async function keepRecords() {
  const failed = { last_sync_error: 'HTTP 500', sync_attempt_count: 3 }
  for (let kept = 0; kept < RECORDS; kept += BATCH) {
    const screenings = Array.from({ length: BATCH }, (_, index) =>
      newScreening(kept < FAILED ? failed : { id: kept + index, sync_status: 'SYNCED' }),
    )
    await dbPutBatch(STORES.PRIMARY_SCREENINGS, screenings)
  }
}

export default async function measure(): Promise<CentreFigures> {
  await keepRecords()
  globalThis.fetch = async () => Response.json({ success: true })
  const open = await startScreens(SyncManagement)

  let figuresMs = 0
  // The time to the first record is taken inside the watch for blocks, which goes on until the
  // list has its full window and Refresh can be pressed. Work done after the first paint is thus
  // counted as part of opening.
  const openBlockMs = await longestBlock(async () => {
    figuresMs = await timed(async () => {
      await open()
      await until(() => document.querySelector('.record'), 5)
      await painted()
    })
    await until(() => document.querySelectorAll('.record').length === LIST_WINDOW_SIZE, 50)
    await until(() => document.querySelector('[aria-label=Refresh]:enabled'), 50)
  })
  const checksBlockMs = await longestBlock(async () => {
    button('Run checks')?.click()
    // The button's new label is the sign that the checks have ended. `until` has no time limit, so
    // both labels must match the screen's wording.
    await until(() => button('Re-run'), 50)
  })
  return { figuresMs, openBlockMs, checksBlockMs }
}
