import { parseSqlTimestamp } from '@/records/time/timestamps'
import { formatDateTime, formatTime } from '@/records/time/timeText'

/** 14:07, on the phone's clock. */
export const formatHourMinute = (value: unknown) => formatTime(parseSqlTimestamp(value)) || '—'
/** 05 Mar 2026, 14:07 */
export const formatDayTime = (value: unknown) => formatDateTime(parseSqlTimestamp(value)) || '—'
