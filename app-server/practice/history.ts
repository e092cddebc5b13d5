import type { ServerState } from '../state'
import { Chance } from './chance'
import { BUSY_POSTS } from './posts'

/** What one day brought. */
export interface DayCounts {
  total: number
  symptomatic: number
  fever: number
  referrals: number
}

/** The days before the first one with rows that are still known by their counts. */
const HISTORY_DAYS = 360

const NOBODY: DayCounts = { total: 0, symptomatic: 0, fever: 0, referrals: 0 }

/** How many come to a post on a `serverDay`: weekends are quieter, no two days are the same. */
export function travellersOn(usual: number, day: number, chance: Chance) {
  const isWeekend = [2, 3].includes(day % 7)
  return Math.round(usual * (isWeekend ? 0.8 : 1) * (0.85 + 0.3 * chance.next()))
}

/** The travellers without rows: those of the year before the practice screenings begin. */
export function historyOf({ practice }: ServerState, post: string, day: number): DayCounts {
  if (!practice || day >= practice.firstDay || day < practice.firstDay - HISTORY_DAYS) return NOBODY
  const [, usual = 0] = [...BUSY_POSTS].find(([busy]) => busy === post) ?? []
  const chance = new Chance(`${post} ${day}`)
  const total = travellersOn(usual, day, chance)
  const symptomatic = Math.round(total * 0.05 * chance.next())
  return { total, symptomatic, fever: Math.round(symptomatic * 0.7), referrals: symptomatic }
}

/** Every day of a post's history; none for a post without one. */
export function historyDays(state: ServerState, post: string) {
  const { practice } = state
  if (!practice || ![...BUSY_POSTS].some(([busy]) => busy === post)) return []
  const days = Array.from({ length: HISTORY_DAYS }, (_, back) => practice.firstDay - 1 - back)
  return days.map(day => ({ day, ...historyOf(state, post, day) }))
}
