/*
 * Counts the screenings of the asked period by the phone that made them and by the officer who
 * captured them, the largest count first. Both reports take screenedInPeriod, pass it through
 * withRows and group what is left. The phones need a second grouping over all dates, because their
 * status hangs on the latest screening they ever made.
 */
import type { Context } from 'hono'
import { groupBy } from '@/records/lists'
import { largestOf } from '@/records/numbers'
import { DAY_MS } from '@/records/time/calendar'
import { findAccount } from '../accounts'
import { PASS_DEVICE } from '../rows/screenings'
import type { ServerState } from '../state'
import { withRows } from './analysis'
import { askedDayOf, screenedInPeriod, screenedInScope, tally } from './travellers'

/** The server cannot see what waits on a phone, so it judges one by how long it has been silent. */
function statusAfter(silentMs: number) {
  // Both limits are exclusive: exactly 7 days of silence is still a WARNING, and exactly 2 days
  // still HEALTHY.
  if (silentMs > 7 * DAY_MS) return 'CRITICAL'
  return silentMs > 2 * DAY_MS ? 'WARNING' : 'HEALTHY'
}

export function deviceHealth(c: Context, state: ServerState) {
  // Not cut to the period, or a report on last month would call a phone silent that screened this
  // morning.
  const ever = groupBy(screenedInScope(c, state), ({ row }) => row?.device_id)
  const byDevice = groupBy(withRows(screenedInPeriod(c, state)), ({ row }) => row?.device_id)
  byDevice.delete(PASS_DEVICE)
  const devices = [...byDevice].map(([device_id, screened]) => ({
    device_id,
    status: statusAfter(Date.now() - largestOf(ever.get(device_id) ?? [], ({ at }) => at)),
    platform: screened[0]?.row?.platform,
    total_records: screened.length,
    unsynced: 0,
  }))
  return {
    device_count: devices.length,
    devices_at_risk: devices.filter(({ status }) => status !== 'HEALTHY').length,
    total_unsynced: 0,
    total_failed: 0,
    devices: devices.sort((a, b) => b.total_records - a.total_records),
  }
}

export function screenerReport(c: Context, state: ServerState) {
  const byOfficer = groupBy(withRows(screenedInPeriod(c, state)), ({ row }) =>
    findAccount(state.accounts, row?.captured_by_user_id),
  )
  const screeners = [...byOfficer].flatMap(([officer, screened]) => {
    // Screenings whose author has no account end up under an empty key and are left out.
    if (!officer) return []
    const { id: user_id, full_name, username } = officer
    const { total, symptomatic, referrals } = tally(screened)
    // Days on the caller's calendar: at an offset of 120 minutes, 21:30 and 22:30 UTC fall on two
    // days.
    const active_days = groupBy(screened, ({ at }) => askedDayOf(c, at)).size
    return { user_id, full_name, username, total, symptomatic, referrals, active_days }
  })
  return {
    screener_count: screeners.length,
    screeners: screeners.sort((a, b) => b.total - a.total),
  }
}
