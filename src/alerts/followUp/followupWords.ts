import { formatCount } from '@/records/numbers'
import { formatDate, formatDayMonthTime, formatTime, isToday } from '@/records/time/timeText'
import { tf } from '@/shell/language/translate'
import type { TravellerFollowup } from './travellerFollowup'

export function dayOfText({ day_no, total_days }: TravellerFollowup) {
  return tf('Day {day} of {total}', { day: formatCount(day_no), total: formatCount(total_days) })
}

/** Empty when no check-in is to come. */
export function dueText({ due_at }: TravellerFollowup) {
  const time = (isToday(due_at, 'server') ? formatTime : formatDayMonthTime)(due_at, 'server')
  return time && tf('due {time}', { time })
}

/** A date of the follow-up's calendar; one that cannot be read stays as it came. */
export const windowDate = (date: string) => formatDate(date, 'wall') || date
