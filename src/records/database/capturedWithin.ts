import type { PrimaryScreeningRecord } from '../kinds/primaryScreening'
import { STORES } from './stores'
import { readFrom } from './transactions'

/** A device can hold the screenings of years: this reads only the time that is asked for. */
export function capturedWithin(range: IDBKeyRange) {
  return readFrom<PrimaryScreeningRecord[]>(STORES.PRIMARY_SCREENINGS, records =>
    records.index('captured_at').getAll(range),
  )
}
