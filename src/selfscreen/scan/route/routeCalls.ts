import { readSession } from '@/records/access/session'
import { TAXONOMY_CODES } from '@/records/diagnosticCodes'
import { isRecord } from '@/records/guards'
import { logger } from '@/records/logger/logger'
import { number, row, text, texts, words } from '@/records/rowReader'
import { askPatiently } from '@/records/server/askPatiently'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { endingOfReferral, type Unexamined } from '@/screening/secondary/unexamined'
import { upperKey } from '@/shell/wording'
import type { BoothTemperature } from '../aids/boothTemperature'
import { readDeclaration } from './declaration'

/** The traveller stands before the officer: a slow server is not waited for. */
const ENDING_TIMEOUT_MS = 4000

/** The pass in hand. A bare reference has no token. */
export interface Scan {
  ref: string
  token: string | null
  /** How it was read, and when its check began. */
  source: string
  startedAt: number
  /** The traveller's, once the server has told it. */
  fullName?: string | null
}

export interface PassRouteRequest {
  dry_run?: true
  force_refer?: true
  observed_symptom_codes?: string[]
}

const readOutcome = row({
  ...texts('next_action', 'primary_screening_id', 'reason', 'blocked_reason', 'risk_band'),
  ...texts('recorded_at', 'recorded_poe_name', 'recorded_poe_code'),
  ...texts('traveller_display', 'nationality', 'poe_notice', 'bearing_label'),
  ...texts('declared_poe_name', 'declared_poe_code', 'screening_poe_name', 'screening_poe_code'),
  ...texts('intended_poe_name', 'intended_poe_code'),
  already_routed: isFlagSet,
  follow_up_required: isFlagSet,
  poe_mismatch: isFlagSet,
  referral: row({ notification_uuid: text, notification_id: number, status: text }),
  visited_countries: words,
  symptom_count: number,
  distance_km: number,
})

export type RouteData = ReturnType<typeof readRouteData> & {
  /** Of a closed referral: what to tell unless somebody has examined the traveller. */
  unexamined?: Unexamined | null
}

/** `sent` is the answer's `data` as it came. */
export function readRouteData(data: unknown) {
  return { ...readDeclaration(data), ...readOutcome(data), sent: isRecord(data) ? data : {} }
}

export const isReferralClosed = ({ referral }: RouteData) => upperKey(referral.status) === 'CLOSED'

/** Looks up how the referral of an earlier scan ended, as its status does not tell it. */
export async function withEnding(data: RouteData): Promise<RouteData> {
  const { notification_uuid: uuid, notification_id: id } = data.referral
  if (!data.already_routed || !uuid || !isReferralClosed(data)) return data
  const keys = { client_uuid: uuid, server_uuid: uuid, id }
  const user = readSession()
  const post = data.recorded_poe_code
  const isOfOwnPost = !post || !user?.poe_code || post === user.poe_code
  const { told } = await endingOfReferral(keys, user?.id, ENDING_TIMEOUT_MS, isOfOwnPost)
  return { ...data, unexamined: told }
}

/** Refusals have their `data` too. */
export type PassRouteResponse = Omit<JsonAnswer, 'data'> & { data: RouteData }

/** Asks what a pass means at this post, or records it, which the server does only once. */
export async function postRoute(
  { ref, token }: Scan,
  request: PassRouteRequest,
  booth: BoothTemperature | null,
  signal?: AbortSignal,
): Promise<PassRouteResponse> {
  const answer = await askPatiently(`/self-screenings/${encodeURIComponent(ref)}/route`, {
    query: { user_id: readSession()?.id },
    body: {
      ...request,
      token: token ?? undefined,
      observed_temperature_value: booth?.value,
      observed_temperature_unit: booth?.unit,
    },
    signal,
  })
  const response = { ...answer, data: readRouteData(answer.body?.data) }
  reportTrouble(ref, response)
  return response
}

/** The server has recorded the pass, now or before. */
export const holdsScreening = ({ accepted, data }: PassRouteResponse) =>
  accepted && data.primary_screening_id !== ''

/** A log may hold the reference, but never the token. */
function reportTrouble(ref: string, { failure, status, message, data }: PassRouteResponse) {
  if (failure === 'timeout') {
    logger.report(TAXONOMY_CODES.SYNC_TIMEOUT, 'route timed out', { ref }, 'WARN')
  } else if (failure === 'network') {
    logger.report(TAXONOMY_CODES.SYNC_NETWORK, 'route network failure', { ref }, 'WARN')
  } else if (status === 401) {
    logger.report(TAXONOMY_CODES.SESSION_EXPIRED, 'route refused 401', { ref })
  } else if (status === 403) {
    const extra = { ref, intended_poe_code: data.intended_poe_code }
    logger.report(TAXONOMY_CODES.ROUTE_REFUSED_SCOPE, 'route refused: wrong POE', extra, 'WARN')
  } else if (status >= 500) {
    logger.report(TAXONOMY_CODES.ROUTE_FAILED, `route HTTP ${status}`, { ref, message })
  }
}

/** Trying again will not help. */
export const isRefusal = (status: number) =>
  status >= 400 && status < 500 && status !== 408 && status !== 429

const readVerification = row(
  texts(
    'pass_status',
    'public_ref',
    'name_initial',
    'intended_poe_name',
    'intended_poe_code',
    'expected_arrival_date',
  ),
)

export type PassVerifyResponse = ReturnType<typeof readVerification>

/** The check that anybody may make; it records nothing. */
export async function askPublicly({ ref, token }: Scan, signal: AbortSignal) {
  const path = `/public/self-screen/verify/${encodeURIComponent(token ?? ref)}`
  const { accepted, ok, body, status, data } = await requestJson(path, { timeoutMs: null, signal })
  if (accepted) return readVerification(data)
  return isRefusal(status) || (ok && body) ? 'invalid' : 'unanswered'
}
