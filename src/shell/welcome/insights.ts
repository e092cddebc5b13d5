import type { SessionUser } from '@/records/access/session'
import { t, tn } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { WelcomeCounts } from './welcomeCounts'

export interface WelcomeInsight {
  tone: Tone
  text: string
}

/** What the phone has counted itself, later than the home page has heard of it. */
interface PhoneCounts {
  openReferrals: number
  /** Missing until it has been counted. */
  unsent?: number
}

/** More unsent records than this are worth a warning. */
const MANY_PENDING = 20

const ALL_QUIET = 'All quiet. Start capturing travellers when they arrive.'
const ALL_CLEAR = 'System nominal — everything within your scope is in order.'
const QUEUE_CLEAR = 'Referral queue is clear. You can review case records or alerts.'

/** What the user should know before starting, in at most three lines. */
export function welcomeInsights(
  user: SessionUser,
  online: boolean,
  counts: WelcomeCounts,
  onPhone: PhoneCounts,
): WelcomeInsight[] {
  const insights = [
    connectionInsight(user, online),
    pendingInsight(counts),
    urgentInsight(user, counts),
  ].filter(insight => insight !== null)
  if (insights.length) return insights
  const quiet = quietWords(user.role_key, counts, onPhone)
  return quiet ? [{ tone: 'success', text: t(quiet) }] : []
}

/** An all-clear needs counts of these minutes, all 0; the screeners' line only says what to do. */
function quietWords(
  role: SessionUser['role_key'],
  { isFresh, openReferrals, openAlerts }: WelcomeCounts,
  onPhone: PhoneCounts,
) {
  if (role === 'POE_PRIMARY' || role === 'SCREENER') return ALL_QUIET
  if (!isFresh || openReferrals > 0 || onPhone.openReferrals > 0) return ''
  if (role === 'POE_SECONDARY') return QUEUE_CLEAR
  return openAlerts === 0 && onPhone.unsent === 0 ? ALL_CLEAR : ''
}

function connectionInsight(user: SessionUser, online: boolean): WelcomeInsight | null {
  if (!online) {
    return {
      tone: 'warning',
      text: t("You are offline — capture still works; records will sync when you're back online."),
    }
  }
  if (!user._offline_login) return null
  return {
    tone: 'info',
    text: t('Signed in from the offline cache — session will refresh against the server shortly.'),
  }
}

function pendingInsight({ pending }: WelcomeCounts): WelcomeInsight | null {
  if (pending <= 0) return null
  return {
    tone: pending > MANY_PENDING ? 'warning' : 'info',
    text: tn(
      pending,
      '{n} record pending sync — push from the Sync hub when ready.',
      '{n} records pending sync — push from the Sync hub when ready.',
    ),
  }
}

/** The one thing that should not wait, if there is any. */
function urgentInsight(user: SessionUser, counts: WelcomeCounts): WelcomeInsight | null {
  const { criticalAlerts, criticalReferrals, openReferrals } = counts
  if (criticalAlerts > 0) {
    return {
      tone: 'danger',
      text: tn(
        criticalAlerts,
        '{n} critical alert open in your scope — open Active Alerts first.',
        '{n} critical alerts open in your scope — open Active Alerts first.',
      ),
    }
  }
  if (!worksReferrals(user.role_key ?? '')) return null
  if (criticalReferrals > 0) {
    return {
      tone: 'danger',
      text: tn(
        criticalReferrals,
        '{n} critical referral awaiting secondary screening.',
        '{n} critical referrals awaiting secondary screening.',
      ),
    }
  }
  if (openReferrals <= 0) return null
  return {
    tone: 'info',
    text: tn(
      openReferrals,
      '{n} open referral in your queue.',
      '{n} open referrals in your queue.',
    ),
  }
}

function worksReferrals(roleKey: string) {
  return roleKey === 'POE_SECONDARY' || /ADMIN|SUPERVISOR|PHEOC/.test(roleKey)
}
