import { readonly, ref, watch } from 'vue'
import { readSession, type SessionUser } from '@/records/access/session'
import { onAppEvent } from '@/records/appEvents'
import { dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { ReferralStatus } from '@/records/kinds/codes'
import type { ReferralNotification } from '@/records/kinds/referral'
import { currentUser } from '@/shell/signIn/currentUser'

const REFRESH_MS = 12_000
const REFRESHING_EVENTS = [
  'focus',
  'online',
  'sync-engine:flush-end',
  'sync-engine:primary-synced',
  'sync-engine:secondary-phase2',
  'sync-engine:alert-synced',
  'referrals:followed',
]

const count = ref(0)
/** Referrals that wait for the signed-in user's place, or are being seen to there. */
export const openReferrals = readonly(count)

type PlaceCode = 'poe_code' | 'district_code' | 'pheoc_code' | 'country_code'

const PLACE_OF_ROLE = new Map<string, PlaceCode>([
  ['POE_PRIMARY', 'poe_code'],
  ['POE_SECONDARY', 'poe_code'],
  ['POE_DATA_OFFICER', 'poe_code'],
  ['POE_ADMIN', 'poe_code'],
  ['SCREENER', 'poe_code'],
  ['DISTRICT_SUPERVISOR', 'district_code'],
  ['PHEOC_OFFICER', 'pheoc_code'],
])

type Placed = Partial<Record<PlaceCode, string | null>> & { deleted_at?: string | null }

/** A user without the code of their level sees every place. */
function isInUserScope(
  record: Placed | null | undefined,
  user: SessionUser,
  role: string,
): boolean {
  if (!record || record.deleted_at) return false
  const place = PLACE_OF_ROLE.get(role) ?? 'country_code'
  return !user[place] || record[place] === user[place]
}

async function refreshBadges() {
  const user: SessionUser = readSession() ?? {}
  const waiting = [...(await referralsWith('OPEN')), ...(await referralsWith('IN_PROGRESS'))]
  count.value = waiting.filter(
    referral =>
      referral.notification_type === 'SECONDARY_REFERRAL' &&
      isInUserScope(referral, user, user.role_key ?? ''),
  ).length
}

/** A store that cannot be read must not leave an old number standing. */
async function referralsWith(status: ReferralStatus): Promise<ReferralNotification[]> {
  try {
    return await dbGetAllByIndex(STORES.NOTIFICATIONS, 'status', status)
  } catch {
    return []
  }
}

/** Keeps the count fresh for the life of the page. */
export function watchReferrals() {
  watch(currentUser, refreshBadges, { immediate: true })
  setInterval(refreshBadges, REFRESH_MS)
  for (const event of REFRESHING_EVENTS) onAppEvent(event, refreshBadges)
}
