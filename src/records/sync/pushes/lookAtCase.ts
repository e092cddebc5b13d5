import { dbGet } from '../../database/operations'
import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import type { PrimaryScreeningRecord } from '../../kinds/primaryScreening'
import type { ReferralNotification } from '../../kinds/referral'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { referralUuidPath } from '../../referralUuid'
import { readServerCase, type ServerCase } from '../../serverCase'
import { looseText } from '../../values'
import {
  getJson,
  isAccepted,
  isClientError,
  type ServerResult,
  valueAt,
} from '../attempt/serverCalls'
import { caseOpener } from '../payloads/caseOpeningPayload'
import { hasServerId, type ServerId } from '../syncFields'

/** What the server holds of a case; or the answer that left it open, after which nothing is sent. */
export type CaseLook =
  | { unanswered: ServerResult; serverCase?: undefined }
  | { unanswered?: undefined; serverCase: ServerCase | null }

/** The case that has this id on the server. */
export function lookById(secondaryCase: SecondaryCase, serverId: ServerId) {
  return look(`/screening-records/${encodeURIComponent(serverId)}`, secondaryCase)
}

/** The case that somebody has opened for the traveller, if anybody has. */
export async function lookByReferral(
  secondaryCase: SecondaryCase,
  parents: CaseParents,
): Promise<CaseLook> {
  const known = await serversReferralUuid(secondaryCase, parents)
  if (typeof known === 'object') return { unanswered: known }
  return look(`/secondary-screenings/by-notification/${encodeURIComponent(known)}`, secondaryCase)
}

export interface CaseParents {
  referral: ReferralNotification | null
  screening: PrimaryScreeningRecord | null
}

export async function readParents(secondaryCase: SecondaryCase): Promise<CaseParents> {
  const { notification_id, primary_screening_id } = secondaryCase
  const [referral, screening] = await Promise.all([
    dbGet(STORES.NOTIFICATIONS, notification_id),
    dbGet(STORES.PRIMARY_SCREENINGS, primary_screening_id),
  ])
  return { referral, screening }
}

/**
 * The screening is still to be sent, or its answer was lost: then the server has it all the same,
 * and somebody may have opened a case for it.
 */
export function awaitsScreening({ screening }: CaseParents) {
  return screening !== null && !hasServerId(screening) && !isSent(screening)
}

async function serversReferralUuid(
  secondaryCase: SecondaryCase,
  { referral, screening }: CaseParents,
): Promise<string | ServerResult> {
  const known = referral?.server_uuid || looseText(secondaryCase.notification_id)
  const path = referralUuidPath(referral, screening)
  if (!path) return known
  const answer = await ask(path, secondaryCase)
  if (isUnanswered(answer)) return answer
  return looseText(valueAt(answer.body, 'data', 'notification_uuid')) || known
}

async function look(path: string, secondaryCase: SecondaryCase): Promise<CaseLook> {
  const answer = await ask(path, secondaryCase)
  if (isUnanswered(answer)) return { unanswered: answer }
  return { serverCase: isAccepted(answer) ? readServerCase(answer.body.data) : null }
}

/** Asks in the name under which the case is sent: whoever may not see it may not change it either. */
function ask(path: string, secondaryCase: SecondaryCase) {
  return getJson(path, { user_id: caseOpener(secondaryCase) })
}

/** Only the server's own refusal says that there is nothing to see. */
function isUnanswered(answer: ServerResult) {
  const isRefusal = isClientError(answer.status) && answer.status !== 408
  return !isAccepted(answer) && !isRefusal
}
