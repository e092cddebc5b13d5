import type { SessionUser } from '@/records/access/session'

/** What keeps a user from screening; null when nothing does. */
export function screeningObstacle(
  user: SessionUser | null | undefined,
): 'not signed in' | 'not permitted' | null {
  if (!user?.id || !user.is_active) return 'not signed in'
  const isPermitted = user._permissions?.can_do_primary_screening && user.poe_code
  return isPermitted ? null : 'not permitted'
}
