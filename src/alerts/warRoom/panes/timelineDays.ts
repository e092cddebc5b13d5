import { parseTimestamp } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import { groupByDay } from '@/shell/lists/dayGroups'
import type { AlertTimelineEvent } from '../../lifecycle/caseFile/caseFile'

const dayOf = (event: AlertTimelineEvent) =>
  parseTimestamp(localDateKey(event.created_at, 'server')) || Number.MAX_SAFE_INTEGER

/** The undated first, then from the newest day back; within a day in the order of the list. */
export function timelineDays(timeline: readonly AlertTimelineEvent[]) {
  return groupByDay(
    [...timeline].sort((a, b) => dayOf(b) - dayOf(a)),
    { dateOf: event => event.created_at, clockOf: () => 'server', weekday: true, year: false },
  )
}
