/*
 * Loads the server's statistics for the chosen period and its trend of the last days, and keeps
 * each as a ref that starts at null. Both go through `useFigures`, which asks with the user's id
 * and a query, and turns an accepted answer into plain figures with its own reader. The two load
 * separately, so one can fail without touching the other.
 */
import { shallowRef } from 'vue'
import { isRecord, recordsIn } from '@/records/guards'
import { askPatiently } from '@/records/server/askPatiently'
import type { JsonObject, Query } from '@/records/server/requestJson'
import { ALL_TIME_START, serverToday } from '@/records/time/calendar'
import { looseText, readCount } from '@/records/values'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { type PrimaryRegisterFilters, registerDateRange } from '../filters'

const TREND_DAYS = 7

export type ServerStats = ReturnType<typeof readStats>
export type TrendPoint = ReturnType<typeof readTrend>[number]

const partOf = (value: unknown) => (isRecord(value) ? value : {})

/**
 * Missing or unreadable parts do not break the reading. The rates and today's total stay empty, so
 * that unknown is not shown as zero, while the comparison and the open referrals fall back to 0.
 */
function readStats({ windowed, today, by_gender }: JsonObject) {
  return {
    symptomaticRate: readCount(partOf(windowed).symptomatic_rate),
    pickUpRate: readCount(partOf(windowed).referral_pickup_rate),
    today: readCount(partOf(today).total),
    vsYesterday: readCount(partOf(today).vs_yesterday) ?? 0,
    openReferrals: readCount(partOf(today).open_referrals) ?? 0,
    byGender: isRecord(by_gender)
      ? { MALE: readCount(by_gender.MALE) ?? 0, FEMALE: readCount(by_gender.FEMALE) ?? 0 }
      : null,
  }
}

function readTrend({ series }: JsonObject) {
  return recordsIn(series).map(point => ({
    date: looseText(point.date),
    total: readCount(point.total) ?? 0,
    symptomatic: readCount(point.symptomatic) ?? 0,
  }))
}

/** The server's figures of the period and of the last days; a failure leaves the last ones. */
export function useServerFigures(filters: PrimaryRegisterFilters) {
  const user = useUser()

  // The query is a function because the filters change: it is called at each load and so sees the
  // period chosen by then.
  function useFigures<T>(path: string, read: (data: JsonObject) => T, query: () => Query) {
    const figures = shallowRef<T | null>(null)
    const { run, cancel } = useLatest()
    const load = () =>
      run(
        signal => askPatiently(path, { query: { user_id: user.id, ...query() }, signal }),
        ({ accepted, data }) => {
          if (accepted) figures.value = read(partOf(data))
        },
      )
    return { figures, load, cancel }
  }

  const stats = useFigures('/primary-records/stats', readStats, () => {
    const { from, to } = registerDateRange(filters)
    // The server gets a closed range in calendar days. On 2026-03-10, "7 days" is 2026-03-04 to
    // 2026-03-10, and "All time" runs from `ALL_TIME_START` to today.
    return { date_from: from ?? ALL_TIME_START, date_to: to ?? serverToday() }
  })
  const trend = useFigures('/primary-records/trend', readTrend, () => ({ days: TREND_DAYS }))

  return {
    serverStats: stats.figures,
    trendSeries: trend.figures,
    loadServerStats: stats.load,
    loadServerTrend: trend.load,
    dropStatsUnderWay: stats.cancel,
  }
}
