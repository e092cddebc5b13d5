import { looseText, readCount } from '@/records/values'
import type { HomeLive, HomeSummary } from './homeData'

export type HomeFigures = ReturnType<typeof homeFigures>

/** The first count that is there: 0 is one, null is none. */
function firstCount(...values: unknown[]) {
  return values.map(readCount).find(count => count !== null) ?? null
}

/** The figures as they are shown: the live ones first, the last summary for the rest. */
export function homeFigures(summary: HomeSummary | null, live: HomeLive | null) {
  const { screening_today, referral_queue, secondary_cases, alerts, week_snapshot } = summary ?? {}
  return {
    /** Null while nobody has told. */
    screenedToday: firstCount(live?.screened_today, screening_today?.total),
    symptomaticToday: firstCount(live?.symptomatic_today, screening_today?.symptomatic),
    feverToday: firstCount(screening_today?.fever) ?? 0,
    referredToday: firstCount(screening_today?.referrals) ?? 0,
    vsYesterday: firstCount(screening_today?.vs_yesterday) ?? 0,
    openReferrals: firstCount(live?.open_referrals, referral_queue?.open) ?? 0,
    criticalReferrals: firstCount(live?.critical_referrals, referral_queue?.open_critical) ?? 0,
    referralsInProgress: firstCount(referral_queue?.in_progress) ?? 0,
    activeCases: firstCount(live?.active_cases, secondary_cases?.active) ?? 0,
    criticalCases: firstCount(secondary_cases?.active_critical) ?? 0,
    emergencyCases: firstCount(secondary_cases?.emergency_active) ?? 0,
    openAlerts: firstCount(live?.open_alerts, alerts?.open) ?? 0,
    criticalAlerts: firstCount(live?.critical_alerts, alerts?.open_critical) ?? 0,
    nationalAlerts: firstCount(alerts?.open_national) ?? 0,
    operatingStatus: looseText(summary?.operational_status) || 'NORMAL',
    thisWeek: firstCount(week_snapshot?.this_week) ?? 0,
    vsLastWeek: firstCount(week_snapshot?.vs_last_week) ?? 0,
  }
}

/** A figure for the eye, and a dash while it is unknown. */
export function shownFigure(figure: number | null) {
  return figure ?? '--'
}
