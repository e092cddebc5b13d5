import type { AuthSession } from '@/records/access/session'
import { currentUser } from '@/shell/signIn/currentUser'

/** The screen's user. Screens end with their user, so it never changes and is never nobody. */
export function useUser(): AuthSession {
  if (!currentUser.value) throw new Error('A screen needs a signed-in user')
  return currentUser.value
}
