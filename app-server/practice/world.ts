import type { ServerState } from '../state'
import { serverDay, startOfDay } from '../time'
import { seedAdministration } from './administration'
import { seedAggregatedReports } from './aggregated'
import { letTravellersArrive, seedEarlierAlerts } from './arrivals'
import { seedFiledCases } from './filedCases'
import { letTravellersAnswer, seedFollowUps } from './followUps'
import { seedOfficers } from './officers'
import { seedPasses } from './passes'
import { seedQueue } from './queue'
import { seedReturningTravellers } from './returningTravellers'
import { seedWarRoom } from './warRoom'

/** The days, today among them, on which every traveller of a busy post has a row. */
const DAYS_WITH_ROWS = 40

/** One file a subject. Each may build on the everyday travellers and on the subjects above it. */
const SUBJECTS: Record<string, (state: ServerState, now: number) => void> = {
  seedEarlierAlerts,
  seedFiledCases,
  seedQueue,
  seedReturningTravellers,
  seedPasses,
  seedWarRoom,
  seedFollowUps,
  seedAdministration,
  seedAggregatedReports,
}

/** Makes what the practice world still lacks: all of it at first, later only what is new. */
export function seedPractice(state: ServerState, now = Date.now()) {
  if (!state.practice) {
    const firstDay = serverDay(now) - DAYS_WITH_ROWS + 1
    state.practice = { subjects: [], firstDay, filledUntil: startOfDay(firstDay) }
    seedOfficers(state)
  }
  letTravellersArrive(state, state.practice, now)
  for (const [subject, seed] of Object.entries(SUBJECTS)) {
    if (state.practice.subjects.includes(subject)) continue
    seed(state, now)
    state.practice.subjects.push(subject)
  }
  letTravellersAnswer(state, now)
}
