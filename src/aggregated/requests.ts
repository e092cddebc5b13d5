/*
 * Settles which country's templates a user works with, and words a read that gave nothing.
 */
import type { AuthSession } from '@/records/access/session'
import { tenantCountryCode } from '@/records/countryRules'
import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { dotted } from '@/shell/wording'

/** Whose templates a user works with. */
export const countryOf = (user: AuthSession) => user.country_code || tenantCountryCode()

/** Why a read gave nothing. */
export function failureReason(answer: JsonAnswer) {
  if (answer.failure === 'timeout') return t('The server did not answer')
  if (answer.failure) return answer.failureText || t('The server could not be reached')
  // Reached only when the server did answer. Its message is added for a refusal; an accepted
  // answer shows the status alone.
  const message = answer.accepted ? '' : answer.message
  return dotted(tf('The server answered {status}', { status: answer.status }), message)
}
