/*
 * Counts register rows in one pass each: screenings within a period by finding and status, and
 * uploads by sync state without regard to the period. Both work on the rows they are given and
 * change none of them.
 */
import { isSettled } from '@/records/sync'
import { isFever } from '@/records/temperature'
import { isVoided, type PrimaryRegisterRow } from './rows'

export type UploadStatus = ReturnType<typeof countUploads>['uploadStatus']

/** Only the period narrows these counters. */
export function countScreenings(
  rows: readonly PrimaryRegisterRow[],
  isInPeriod: (row: PrimaryRegisterRow) => boolean,
) {
  const counts = { total: 0, symptomatic: 0, referred: 0, febrile: 0 }
  const statusCounts = { COMPLETED: 0, VOIDED: 0 }
  for (const row of rows) {
    if (!isInPeriod(row)) continue
    // A voided row ends here, so its symptoms, referral or fever reach no figure.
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
  return { ...counts, statusCounts }
}

/** What has been sent, whatever the period. */
export function countUploads(rows: readonly PrimaryRegisterRow[]) {
  const uploadStatus = { SYNCED: 0, UNSYNCED: 0, FAILED: 0 }
  // Settled rows are left out because they are not going to be sent; voided ones still count. One
  // UNSYNCED and one FAILED row give 2 unsent.
  for (const row of rows) if (!isSettled(row)) uploadStatus[row.sync_status] += 1
  return { uploadStatus, unsent: uploadStatus.UNSYNCED + uploadStatus.FAILED }
}
