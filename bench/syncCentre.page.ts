import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import SyncManagement from '@/settings/sync/SyncManagement.vue'
import { longestBlock, newScreening, timed } from './page'
import { painted, startScreens, until } from './screen'

export interface CentreFigures {
  figuresMs: number
  openBlockMs: number
  checksBlockMs: number
}

const RECORDS = 20_000
const FAILED = 500

const button = (text: string) =>
  [...document.querySelectorAll('button')].find(each => each.textContent?.trim() === text)

function keepRecords() {
  const failed = { last_sync_error: 'HTTP 500', sync_attempt_count: 3 }
  const screenings = Array.from({ length: RECORDS }, (_, index) =>
    newScreening(index < FAILED ? failed : { id: index, sync_status: 'SYNCED' }),
  )
  return dbPutBatch(STORES.PRIMARY_SCREENINGS, screenings)
}

export default async function measure(): Promise<CentreFigures> {
  await keepRecords()
  globalThis.fetch = async () => Response.json({ success: true })
  const open = await startScreens(SyncManagement)

  let figuresMs = 0
  const openBlockMs = await longestBlock(async () => {
    figuresMs = await timed(async () => {
      await open()
      await until(() => document.querySelector('.record'), 5)
      await painted()
    })
    await until(() => document.querySelector('[aria-label=Refresh]:enabled'), 50)
  })
  const checksBlockMs = await longestBlock(async () => {
    button('Run checks')?.click()
    await until(() => button('Re-run'), 50)
  })
  return { figuresMs, openBlockMs, checksBlockMs }
}
