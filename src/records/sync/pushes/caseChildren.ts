import { dbCountByIndex } from '../../database/operations'
import { STORES } from '../../database/stores'

const CHILD_STORES = [
  STORES.SECONDARY_SUSPECTED_DISEASES,
  STORES.SECONDARY_SYMPTOMS,
  STORES.SECONDARY_EXPOSURES,
  STORES.SECONDARY_ACTIONS,
  STORES.SECONDARY_SAMPLES,
  STORES.SECONDARY_TRAVEL_COUNTRIES,
]

/** The case has rows of symptoms, exposures and the like on this phone. */
export async function hasCaseChildren(caseUuid: string | null | undefined): Promise<boolean> {
  if (!caseUuid) return false
  for (const store of CHILD_STORES) {
    const rows = await dbCountByIndex(store, 'secondary_screening_id', caseUuid).catch(() => 0)
    if (rows > 0) return true
  }
  return false
}
