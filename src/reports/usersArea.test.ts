/*
 * Tests that both reports count only the records of the user's own area on a phone that holds
 * those of other places too. One record of each kind is stored for each place, and the first tile
 * of each report is then read for users of ever wider scope.
 */
import { beforeEach, test, vi } from 'vitest'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { openScreen, setOnline, shown } from '@/shell/testing'
import { eventually } from './testing'

const NORTH = { province_code: 'Northern Province', pheoc_code: 'Northern Province' }
const POST = { ...NORTH, district_code: 'Northgate District', poe_code: 'Northgate Land Post' }

/** One record each, ever further from the post. */
const PLACES = [
  POST,
  { ...POST, poe_code: 'Northgate Ferry' },
  { ...NORTH, district_code: 'Millfield District', poe_code: 'Millfield Bridge' },
  {
    province_code: 'Central Province',
    pheoc_code: 'Central Province',
    district_code: 'Thornhill District',
    poe_code: 'Thornhill Land Post',
  },
]

beforeEach(() => {
  sessionStorage.clear()
  startPhone()
  // jsdom cannot draw.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
})

// Each step takes in one more place: the post itself, then its district, its province, and the
// whole country.
test.each([
  ['post', 1],
  ['district', 2],
  ['pheoc', 3],
  ['national', 4],
])(
  'of a phone that others have used, the reports of "%s" count their own area: %i',
  async (who, count) => {
    for (const [n, place] of PLACES.entries()) {
      // Stamped with the present moment, so that a period reaching up to today includes them.
      const now = sqlTimestampNow()
      await keepRecord('primary_screenings', `screening ${n}`, { ...place, captured_at: now })
      await keepRecord('secondary_screenings', `case ${n}`, { ...place, opened_at: now })
    }
    // Without a network, only the stored records can make up the count.
    setOnline(false)
    for (const report of ['primary', 'secondary']) {
      await openScreen(`/${report}-screening/report`, who)
      // The report loads after the screen opens, hence the polling; the tile holds text, so the
      // count is compared as a string.
      await eventually(() => shown('.figure-tile .figure')[0]).toBe(String(count))
    }
  },
)
