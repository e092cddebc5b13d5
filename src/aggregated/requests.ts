import type { AuthSession } from '@/records/access/session'
import { tenantCountryCode } from '@/records/countryRules'
import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { dotted } from '@/shell/wording'

export const REPORT_TIMEOUT_MS = 15_000

/** Whose templates a user works with. */
export const countryOf = (user: AuthSession) => user.country_code || tenantCountryCode()

/** Why a read gave nothing; each screen has its own words for a server that takes too long. */
export function failureReason(answer: JsonAnswer, timedOut: string) {
  if (answer.failure === 'timeout') return timedOut
  if (answer.failure) return answer.failureText || t('The server could not be reached')
  const message = answer.accepted ? '' : answer.message
  return dotted(tf('The server answered {status}', { status: answer.status }), message)
}
