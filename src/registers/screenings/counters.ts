import { isFever } from '@/records/temperature'
import { isVoided, type PrimaryRegisterRow } from './rows'

export type PrimaryRegisterCounters = ReturnType<typeof countScreenings>

/** Only the period narrows the counters, and not those of what has been sent. */
export function countScreenings(
  rows: readonly PrimaryRegisterRow[],
  isInPeriod: (row: PrimaryRegisterRow) => boolean,
) {
  const counts = { total: 0, symptomatic: 0, referred: 0, febrile: 0 }
  const statusCounts = { COMPLETED: 0, VOIDED: 0 }
  const uploadStatus = { SYNCED: 0, UNSYNCED: 0, FAILED: 0 }
  for (const row of rows) {
    uploadStatus[row.sync_status] += 1
    if (!isInPeriod(row)) continue
    if (isVoided(row)) {
      statusCounts.VOIDED += 1
      continue
    }
    counts.total += 1
    if (row.record_status === 'COMPLETED') statusCounts.COMPLETED += 1
    if (row.symptoms_present) counts.symptomatic += 1
    if (row.referral_created) counts.referred += 1
    if (isFever(row.temperature_c)) counts.febrile += 1
  }
  const unsent = uploadStatus.UNSYNCED + uploadStatus.FAILED
  return { ...counts, statusCounts, uploadStatus, unsent }
}
