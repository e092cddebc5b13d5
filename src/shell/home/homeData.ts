import { isRecord, recordList } from '@/records/guards'
import { looseText, readCount } from '@/records/values'

/** The server writes some of its sums as text. */
type Count = number | string | null

/** The server's picture of the user's area; it may leave out anything. */
export interface HomeSummary {
  screening_today?: Partial<
    Record<'total' | 'symptomatic' | 'fever' | 'referrals' | 'vs_yesterday', Count>
  > | null
  referral_queue?: Partial<Record<'open' | 'open_critical' | 'in_progress', Count>> | null
  secondary_cases?: Partial<Record<'active' | 'active_critical' | 'emergency_active', Count>> | null
  alerts?: Partial<Record<'open' | 'open_critical' | 'open_national', Count>> | null
  operational_status?: string | null
  week_snapshot?: Partial<Record<'this_week' | 'vs_last_week', Count>> | null
  sync_health?: SyncHealth | null
}

type SentRecords = Partial<Record<'total' | 'pending', Count>> | null

/** How much of what the area's phones hold has reached the server. */
export interface SyncHealth {
  primary_screenings?: SentRecords
  secondary_screenings?: SentRecords
  notifications?: SentRecords
  alerts?: SentRecords
  grand_total_unsynced?: Count
}

/** The few figures that are asked for every half minute. */
export interface HomeLive {
  screened_today?: Count
  symptomatic_today?: Count
  open_referrals?: Count
  critical_referrals?: Count
  active_cases?: Count
  open_alerts?: Count
  critical_alerts?: Count
  has_critical_alert?: boolean
  queue_critical?: boolean
}

export interface TrendDay {
  total: number
  symptomatic: number
  referrals: number
}

export interface HomeActivityEvent {
  type: string
  entity_uuid: string
  risk_level: string
  /** Written by the server for people to read. */
  title: string
  subtitle: string
  age_minutes: number | null
}

/** An object without any section is no picture of anything. */
export function isSummary(value: unknown): value is HomeSummary {
  return isRecord(value) && Object.values(value).some(isRecord)
}

export function isLive(value: unknown): value is HomeLive {
  return isRecord(value)
}

/** The days in their order, or null when the answer holds no list of them. */
export function readTrend(series: unknown): TrendDay[] | null {
  if (!Array.isArray(series)) return null
  return series.map((day: unknown) => {
    const count = (field: keyof TrendDay) => (isRecord(day) && readCount(day[field])) || 0
    return {
      total: count('total'),
      symptomatic: count('symptomatic'),
      referrals: count('referrals'),
    }
  })
}

export function readActivity(events: unknown): HomeActivityEvent[] | null {
  const sent = recordList(events)
  if (!sent) return null
  return sent.map(event => {
    const text = (field: keyof HomeActivityEvent) => looseText(event[field])
    return {
      type: text('type'),
      entity_uuid: text('entity_uuid'),
      risk_level: text('risk_level'),
      title: text('title'),
      subtitle: text('subtitle'),
      age_minutes: readCount(event.age_minutes),
    }
  })
}
