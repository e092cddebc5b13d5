import type { UserId } from './kinds/codes'

// Keys that one subsystem writes and another reads or clears. The others stand with their owners.

/** In `deviceStorage`: when the referral queue last pulled. Without it the next pull is a full one. */
export const QUEUE_PULL_MARKER_KEY = 'qu_nq_last_sync'

/** When the phone's copy of the referrals last followed the server for other screens, and for whom. */
export const REFERRALS_FOLLOWED_KEY = 'qu_nq_last_follow'

/** When the register of cases last pulled, one for the phone. */
export const CASE_PULL_MARKER_KEY = 'qu_ssr_last_server_sync'

/** The same for the register of primary screenings, one for each user. */
export function lastServerSyncKey(userId: UserId | null | undefined): string {
  return `qw_pr_last_server_sync:${userId || 'anon'}`
}

/** In `sessionStore`: the traveller on the capture form. No update and no other user may meet it. */
export const CAPTURE_DRAFT_KEY = 'ps.draft.v1'

/** In `sessionStore`: an open case's answers begin with this, then its referral's uuid follows. */
export const CASE_DRAFT_PREFIX = 'ss_draft_full_'

/** In `deviceStorage`: the journeys of the last travellers, which the next one is offered. */
export const RECENT_JOURNEY_KEY = 'ps.recent.v1'

/** In the store `users_local`, a key that begins with this and ":" is a dashboard's copy, no account. */
export const DASHBOARD_CACHE_PREFIX = 'dashboard_cache'
