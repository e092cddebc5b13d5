/*
 * Lists the parked records and adds to each how far its traveller has come: examined, referred or
 * not known. For a case this follows from the record itself, while a screening needs a look at the
 * cases stored for it.
 */
import { dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { caseStage, isCaseFiled } from '@/records/serverCase'
import { listNeedsAttention, type ParkedRecord } from '@/records/sync'
import type { RefusedTraveller } from '@/shell/refusals'
import type { ListedRecord } from './recordSource'

type Refused = ParkedRecord &
  Partial<Pick<SecondaryCase, 'case_status'>> & { referral_created?: 0 | 1 }

/** The records that wait for a person, with what decides what that person can do. */
export async function listRefused(): Promise<ListedRecord[]> {
  const parked = await listNeedsAttention()
  // The lookups run side by side, and the list keeps the order in which the records came.
  return Promise.all(
    parked.map(async record => ({ ...record, traveller: await travellerOf(record) })),
  )
}

async function travellerOf(record: Refused): Promise<RefusedTraveller | undefined> {
  if (record._storeKey === STORES.SECONDARY_SCREENINGS) {
    return isCaseFiled(record) ? 'examined' : undefined
  }
  // A screening that led to no referral has no case to look for.
  if (record._storeKey !== STORES.PRIMARY_SCREENINGS || !record.referral_created) return undefined
  const ofScreening = ['primary_screening_id', record.client_uuid] as const
  // If the cases cannot be read, the list counts as empty and the traveller as "referred", so one
  // failed lookup does not spoil the whole list.
  const cases = await dbGetAllByIndex(STORES.SECONDARY_SCREENINGS, ...ofScreening).catch(() => [])
  // Deleted cases and those closed without a screening do not make a traveller examined. One other
  // case is enough.
  const isExamined = cases.some(row => !row.deleted_at && caseStage(row) !== 'closedUnscreened')
  return isExamined ? 'examined' : 'referred'
}
