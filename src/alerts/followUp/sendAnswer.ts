import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { JsonObject } from '@/records/server/requestJson'
import { serverToday } from '@/records/time/calendar'
import { serverNowMs } from '@/records/time/clock'
import { readCount } from '@/records/values'
import { tf } from '@/shell/language/translate'
import { checkinStateLabel } from '../words/followupLabels'
import { type FollowupAnswer, type FollowupFailure, followupApiRequest } from './followupApi'
import {
  FOLLOWUP_OUTCOMES,
  type FollowupCheckin,
  type FollowupOutcome,
  isDetail,
  readDetail,
} from './travellerFollowup'

/** In `deviceStorage`: whose answer of today was sent, and the server has not said that it took it. */
const UNANSWERED_KEY = 'fu.unanswered.v1'

/** What an officer reports for a traveller. */
export interface OfficersAnswer {
  outcome: FollowupOutcome
  symptom_codes?: string[]
  /** In °C. */
  temperature?: string | null
}

/**
 * Records an answer on the server. One that was sent before in vain may have been taken, and would
 * raise a second alert: then the server's record of the day is read first, which `looked` gets.
 */
export async function sendAnswer(
  id: string,
  answer: OfficersAnswer,
  looked?: (data: JsonObject) => unknown,
): Promise<FollowupAnswer> {
  if (unansweredToday().includes(id)) {
    const look = await followupApiRequest([id], { isWhole: isDetail })
    if (look.failure) return look
    looked?.(look.data)
    const { bucket, day_no, checkins } = readDetail(look.data)
    const recorded = checkins.find(checkin => checkin.day_no === day_no && isAnswer(checkin))
    if (recorded) {
      noteUnanswered(id, false)
      return isSame(recorded, answer)
        ? { ...look, data: { bucket } }
        : { failure: otherAnswer(recorded) }
    }
  }
  // Noted first: the application may end before the server answers.
  noteUnanswered(id, true)
  const sent = await followupApiRequest([id, 'outcome'], { body: { ...answer } })
  if (!sent.failure || isRefusal(sent.failure)) noteUnanswered(id, false)
  return sent
}

function unansweredToday(): unknown[] {
  const noted = parseJson(deviceStorage.get(UNANSWERED_KEY))
  const isOfToday = isRecord(noted) && noted.day === serverToday(serverNowMs())
  return isOfToday && Array.isArray(noted.ids) ? noted.ids : []
}

function noteUnanswered(id: string, isUnanswered: boolean) {
  const others = unansweredToday().filter(other => other !== id)
  const ids = isUnanswered ? [...others, id] : others
  const day = serverToday(serverNowMs())
  deviceStorage.set(UNANSWERED_KEY, JSON.stringify({ day, ids }))
}

const isRefusal = ({ status }: FollowupFailure) => status >= 400 && status < 500

const isAnswer = ({ status }: FollowupCheckin) =>
  FOLLOWUP_OUTCOMES.some(outcome => outcome === status)

const inOrder = (codes: readonly string[]) => [...codes].sort().join()

function isSame(recorded: FollowupCheckin, answer: OfficersAnswer) {
  const { outcome, symptom_codes = [], temperature } = answer
  return (
    recorded.answered_via === 'OFFICER' &&
    recorded.status === outcome &&
    inOrder(recorded.symptom_codes) === inOrder(symptom_codes) &&
    readCount(recorded.temperature_value) === readCount(temperature)
  )
}

/** A colleague's or the traveller's own, which a late one must not replace unseen. */
function otherAnswer({ status }: FollowupCheckin): FollowupFailure {
  const text = tf('Another answer was recorded today: {answer}. Save again to replace it.', {
    answer: checkinStateLabel(status),
  })
  return { reason: null, status: 409, serverText: text }
}
