import type { ServerState } from '../state'
import { serverDay, startOfDay } from '../time'
import { seedPasses } from './passes'
import { seedReturningTravellers } from './returningTravellers'

/** The days, today among them, on which every traveller of a busy post has a row. */
const DAYS_WITH_ROWS = 40

/** One file a subject. Each may build on the rows of those above it. */
const SUBJECTS: Record<string, (state: ServerState, now: number) => void> = {
  seedReturningTravellers,
  seedPasses,
}

/** Makes what the practice world still lacks: all of it at first, later only what is new. */
export function seedPractice(state: ServerState, now = Date.now()) {
  const firstDay = serverDay(now) - DAYS_WITH_ROWS + 1
  state.practice ??= { subjects: [], firstDay, filledUntil: startOfDay(firstDay) }
  for (const [subject, seed] of Object.entries(SUBJECTS)) {
    if (state.practice.subjects.includes(subject)) continue
    seed(state, now)
    state.practice.subjects.push(subject)
  }
}
