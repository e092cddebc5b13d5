/*
 * Words how long a traveler has waited and splits a referral queue into four sorted lists.
 * Statuses and priorities pass through `upperKey` before they are compared, and ages are in
 * minutes, as `DAY_MINUTES` is.
 */
import { tf } from '@/shell/language/translate'
import { formatMinutesText, upperKey } from '@/shell/wording'

export const TOO_LONG_MINUTES = 30
const DAY_MINUTES = 1440

export const PRIORITY_RANK: ReadonlyMap<string, number> = new Map([
  ['CRITICAL', 0],
  ['HIGH', 1],
  ['NORMAL', 2],
])

/**
 * At 29 minutes an open referral just waits, at 30 it waits too long. An unknown status gets the
 * plain waiting text at any age.
 */
export function waitingText(minutes: number, status: unknown = 'OPEN') {
  const code = upperKey(status)
  const time = formatMinutesText(minutes)
  if (code === 'IN_PROGRESS' || code === 'CLOSED') return tf('Referred {time} ago', { time })
  return code === 'OPEN' && minutes >= TOO_LONG_MINUTES
    ? tf('Waiting {time}, too long', { time })
    : tf('Waiting {time}', { time })
}

interface Grouped {
  priority?: unknown
  notification_status?: unknown
}

const hasStatus = (status: string) => (row: Grouped) => upperKey(row.notification_status) === status
/**
 * `??` keeps CRITICAL's rank of 0; an unknown priority ranks 2, like NORMAL.
 */
const rankOf = ({ priority }: Grouped) => PRIORITY_RANK.get(upperKey(priority)) ?? 2

/**
 * Who waits, by priority and then the longest wait first: `next` up to a day, `older` beyond it.
 * `ageOf` gives minutes.
 */
export function groupReferralQueue<Row extends Grouped>(
  rows: readonly Row[] | null | undefined,
  ageOf: (row: Row) => number,
  isOpen: (row: Row) => boolean = hasStatus('OPEN'),
) {
  const oldestFirst = (a: Row, b: Row) => ageOf(b) - ageOf(a)
  const inTurn = (a: Row, b: Row) => rankOf(a) - rankOf(b) || oldestFirst(a, b)
  const open = (rows ?? []).filter(row => isOpen(row))
  // A row that `isOpen` turns down and that is neither IN_PROGRESS nor CLOSED lands in no list.
  const others = (rows ?? []).filter(row => !isOpen(row))
  return {
    next: open.filter(row => ageOf(row) <= DAY_MINUTES).sort(inTurn),
    older: open.filter(row => ageOf(row) > DAY_MINUTES).sort(inTurn),
    beingScreened: others.filter(hasStatus('IN_PROGRESS')).sort(oldestFirst),
    closed: others.filter(hasStatus('CLOSED')).sort((a, b) => oldestFirst(b, a)),
  }
}
