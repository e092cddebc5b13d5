import { looseText, readCount } from '@/records/values'
import type { HomeLive, HomeSummary } from './homeData'

export type HomeFigures = ReturnType<typeof homeFigures>

/** The first count that is there: 0 is one, null is none. */
function firstCount(...values: unknown[]) {
  return values.map(readCount).find(count => count !== null) ?? null
}

/** What the server has told last; null where it is too old, or has told nothing. */
export interface Answers {
  summary: HomeSummary | null
  live: HomeLive | null
}

/**
 * The figures as they are shown: the live ones first, the last summary for the rest. Those of the day
 * and the week are taken from `today`'s answers alone. A field that a loaded answer lacks is 0, but a
 * figure that nobody has told is null.
 */
export function homeFigures({ summary, live }: Answers, today: Answers) {
  const { referral_queue, secondary_cases, alerts } = summary ?? {}
  const { screening_today, week_snapshot } = today.summary ?? {}
  const ofSummary = (value: unknown) => summary && (firstCount(value) ?? 0)
  const ofToday = (value: unknown) => today.summary && (firstCount(value) ?? 0)
  const ofEither = (liveValue: unknown, value: unknown) =>
    live ? (firstCount(liveValue, value) ?? 0) : ofSummary(value)
  return {
    screenedToday: firstCount(today.live?.screened_today, screening_today?.total),
    symptomaticToday: firstCount(today.live?.symptomatic_today, screening_today?.symptomatic),
    feverToday: ofToday(screening_today?.fever),
    referredToday: ofToday(screening_today?.referrals),
    vsYesterday: ofToday(screening_today?.vs_yesterday),
    openReferrals: ofEither(live?.open_referrals, referral_queue?.open),
    criticalReferrals: ofEither(live?.critical_referrals, referral_queue?.open_critical),
    referralsInProgress: ofSummary(referral_queue?.in_progress),
    activeCases: ofEither(live?.active_cases, secondary_cases?.active),
    criticalCases: ofSummary(secondary_cases?.active_critical),
    emergencyCases: ofSummary(secondary_cases?.emergency_active),
    openAlerts: ofEither(live?.open_alerts, alerts?.open),
    criticalAlerts: ofEither(live?.critical_alerts, alerts?.open_critical),
    nationalAlerts: ofSummary(alerts?.open_national),
    operatingStatus: summary ? looseText(summary.operational_status) || 'NORMAL' : 'UNKNOWN',
    thisWeek: ofToday(week_snapshot?.this_week),
    vsLastWeek: ofToday(week_snapshot?.vs_last_week),
  }
}

/** A figure for the eye, and a dash while it is unknown. */
export function shownFigure(figure: number | null | undefined) {
  return figure ?? '--'
}
