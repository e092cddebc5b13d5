import { DAY_MS } from '@/records/time/calendar'
import type { ScreeningRow } from '../rows/screenings'
import { type PracticeProgress, reviseRow, type ServerState } from '../state'
import { HOUR_MS, MINUTE_MS, serverDay, serverTime, startOfDay } from '../time'
import { type AlertCourse, alertOn } from './alerts'
import { beginCase, examine, fileCase, type IllVisit } from './cases'
import { Chance } from './chance'
import { ILLNESSES, type Illness } from './data/illnesses'
import { travellersOn } from './history'
import { AIRPORT, BUSY_POSTS, GREYWATER, MILLSTREAM, NORTHGATE, type PracticePost } from './posts'
import { screen, type Visit } from './screenings'

const { cold, influenza, upsetStomach, malaria, dogBite, typhoid, measles, cholera } = ILLNESSES
const { pneumonia, meningitis } = ILLNESSES

const EVERYDAY: Illness[] = [cold, cold, influenza, influenza, malaria, malaria, upsetStomach]
const NOTIFIABLE: Illness[] = [dogBite, typhoid, typhoid, measles, cholera, pneumonia, meningitis]

/** How busy each hour of the day is, from midnight on: the buses come in the morning. */
const HOURS = [1, 1, 1, 1, 1, 3, 7, 12, 15, 13, 10, 7, 6, 6, 7, 8, 7, 5, 4, 3, 2, 1, 1, 1].flatMap(
  (weight, hour) => Array.from({ length: weight }, () => hour),
)

const VOID_REASONS = ['Duplicate of an earlier record', 'Entered for the wrong traveller']

const EARLIER_ALERTS = 42

/** From the referral until an officer opens the case. */
export const WAIT_MS = 9 * MINUTE_MS

/** How long the case took from its opening to its filing, and what became of its alert. */
export interface Outcome {
  decidedAfterMs: number
  course?: AlertCourse
}

/** The whole road of an ill traveller: screened, referred, examined, filed, and reported if due. */
export function seeThrough(state: ServerState, visit: IllVisit, outcome: Outcome, now: number) {
  const screening = screen(state, visit)
  const openedAt = visit.at + WAIT_MS
  const filedAt = openedAt + outcome.decidedAfterMs
  const held = beginCase(state, visit, screening, openedAt)
  examine(state, visit, screening, held, filedAt)
  fileCase(state, visit.illness, held, filedAt)
  alertOn(state, visit, held, { at: filedAt, now, course: outcome.course })
  return held
}

/** Lets the everyday travellers of the busy posts arrive who have come since the last time. */
export function letTravellersArrive(state: ServerState, progress: PracticeProgress, now: number) {
  const { firstDay, filledUntil } = progress
  const isDue = (time: number) => time > filledUntil && time <= now
  // An ill traveller counts once the case is filed, which may be after midnight.
  for (let day = Math.max(serverDay(filledUntil) - 1, firstDay); day <= serverDay(now); day += 1) {
    for (const visit of visitsOn(day, day - firstDay)) {
      const { at, chance } = visit
      if (chance.happens(0.022)) {
        const illness = chance.pick(chance.happens(0.25) ? NOTIFIABLE : EVERYDAY)
        const decidedAfterMs = chance.between(8, 55) * MINUTE_MS
        if (!isDue(at + WAIT_MS + decidedAfterMs)) continue
        seeThrough(state, { ...visit, illness }, { decidedAfterMs }, now)
      } else if (isDue(at)) {
        const screening = screen(state, visit)
        if (chance.happens(0.008)) voidAtOnce(screening, chance.pick(VOID_REASONS), at)
      }
    }
  }
  progress.filledUntil = Math.max(filledUntil, now)
}

/** Seeded by the day's number in the world, so that it has the same people whenever it is made. */
function visitsOn(day: number, dayNumber: number): Visit[] {
  const visits = [...BUSY_POSTS].flatMap(([post, usual]) => {
    const length = travellersOn(usual, day, new Chance(`${post} ${dayNumber}`))
    return Array.from({ length }, (_, index) => {
      const chance = new Chance(`${post} ${dayNumber} ${index}`)
      return { post, chance, at: timeOn(day, chance) }
    })
  })
  return visits.sort((a, b) => a.at - b.at)
}

function timeOn(day: number, chance: Chance) {
  return startOfDay(day) + chance.pick(HOURS) * HOUR_MS + chance.between(0, 3599) * 1000
}

function voidAtOnce(screening: ScreeningRow, void_reason: string, at: number) {
  const by = { voided_by_user_id: Number(screening.captured_by_user_id), voided_at: serverTime(at) }
  reviseRow(screening, { record_status: 'VOIDED', void_reason, ...by }, at)
}

/** Of the two months before the everyday travellers, only those with an alert have rows. */
export function seedEarlierAlerts(state: ServerState, now: number) {
  const posts: PracticePost[] = [NORTHGATE, NORTHGATE, MILLSTREAM, GREYWATER, AIRPORT]
  for (let index = 0; index < EARLIER_ALERTS; index += 1) {
    const chance = new Chance(`earlier alert ${index}`)
    const at = timeOn(serverDay(now - chance.between(41, 99) * DAY_MS), chance)
    const visit = { post: chance.pick(posts), at, chance, illness: chance.pick(NOTIFIABLE) }
    seeThrough(state, visit, { decidedAfterMs: chance.between(15, 90) * MINUTE_MS }, now)
  }
}
