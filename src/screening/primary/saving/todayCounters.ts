/*
 * Keeps the day's counts in the capture state. loadStats recounts them from the store, while
 * countSaved adds a single save directly when the counts shown belong to the same day and point of
 * entry. The two share countedFor and saves, which tell whether a count still fits.
 */
import { readSession } from '@/records/access/session'
import type { SyncStatus } from '@/records/appConfig'
import { dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { isSettled } from '@/records/sync'
import { serverToday } from '@/records/time/calendar'
import type { CaptureState } from '../captureState'
import { screeningsOfDays } from '../lists/storedScreenings'

export type Counters = ReturnType<typeof counterOperations>

type Counts = Pick<
  CaptureState,
  'todayTotal' | 'todaySymptomatic' | 'todaySynced' | 'unsentCount' | 'openReferralCount'
>

const screeningsWith = (status: SyncStatus) =>
  dbGetAllByIndex(STORES.PRIMARY_SCREENINGS, 'sync_status', status)

/**
 * Just the three today figures are bound to the day; unsent screenings and open referrals count
 * whatever their age.
 */
async function countStored(poeCode: string, today: string): Promise<Counts> {
  const isCounted = (record: PrimaryScreeningRecord | ReferralNotification) =>
    record.poe_code === poeCode && !record.deleted_at
  const [ofToday, unsent, failed, open] = await Promise.all([
    screeningsOfDays(poeCode, today, today),
    screeningsWith('UNSYNCED'),
    screeningsWith('FAILED'),
    dbGetAllByIndex(STORES.NOTIFICATIONS, 'status', 'OPEN'),
  ])
  const valid = ofToday.filter(({ record_status }) => record_status !== 'VOIDED')
  return {
    todayTotal: valid.length,
    todaySymptomatic: valid.filter(({ symptoms_present }) => symptoms_present === 1).length,
    todaySynced: valid.filter(({ sync_status }) => sync_status === 'SYNCED').length,
    unsentCount: [...unsent, ...failed].filter(row => isCounted(row) && !isSettled(row)).length,
    openReferralCount: open.filter(isCounted).length,
  }
}

export function counterOperations(state: CaptureState) {
  /** Whose counts the state holds, and of which day. */
  let countedFor = ''
  // Lets loadStats notice a save during its count: if it read 4 before and finds 5 after, it
  // discards the result and counts again.
  let saves = 0

  async function loadStats(): Promise<void> {
    const poeCode = readSession()?.poe_code
    if (!poeCode) return
    const today = serverToday()
    const savesBefore = saves
    try {
      const counts = await countStored(poeCode, today)
      // A traveller saved meanwhile may be counted or not.
      if (saves !== savesBefore) return loadStats()
      Object.assign(state, counts)
      countedFor = `${today} ${poeCode}`
    } catch (error) {
      // The previous counts and countedFor stay as they were.
      console.error('[PS] loadStats', error)
    }
  }

  /** Adds a traveller who was just saved: the next one must not wait for a count of the store. */
  async function countSaved(screening: PrimaryScreeningRecord) {
    saves += 1
    // After a change of day or point of entry, adding 1 would build on the wrong totals, so
    // everything is recounted.
    if (countedFor !== `${serverToday()} ${screening.poe_code}`) return loadStats()
    state.todayTotal += 1
    state.unsentCount += 1
    // Both fields are 0 or 1 and can be added as numbers. todaySynced stays, as the new record is
    // still unsent.
    state.todaySymptomatic += screening.symptoms_present
    state.openReferralCount += screening.referral_created
  }

  return { loadStats, countSaved }
}
