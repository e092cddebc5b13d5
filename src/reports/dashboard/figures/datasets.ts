/*
 * Describes the shape of each dashboard dataset once, as readers, and derives the types from them.
 * `readDatasets` joins the readers under the keys that the requests use, and both fresh answers
 * and saved copies pass through it. The rest of the dashboard can therefore rely on one shape,
 * with null for a dataset that is absent. A field has to be listed here to reach the screen, and a
 * change of shape also applies to copies saved earlier.
 */
import { count, number, optional, row, rows, text } from '@/records/rowReader'
import { isFlagSet } from '@/records/values'

/**
 * The whole summary may be null, but its parts are not `optional`: once it is there, `sum.today`
 * or `sum.alerts` can be read without a check, even when the answer held just some of them.
 */
const summary = optional(
  row({
    scope: row({ poe_code: text, district_code: text, country_code: text }),
    today: row({
      total: count,
      symptomatic: count,
      symptomatic_rate: count,
      referrals: count,
      fever_count: count,
      high_fever_count: count,
      avg_temp_c: number,
      vs_yesterday: count,
      first_capture_at: text,
      last_capture_at: text,
    }),
    all_time: row({
      total: number,
      completed: count,
      voided: count,
      symptomatic: count,
      asymptomatic: count,
      symptomatic_rate: count,
      referrals: count,
      male: count,
      female: count,
      last_capture_at: text,
    }),
    this_week: row({ total: count, symptomatic: count, referrals: count }),
    this_month: row({ total: count, symptomatic: count }),
    referral_queue: row({
      open: count,
      in_progress: count,
      closed_total: count,
      critical_open: count,
      high_open: count,
      oldest_open_minutes: count,
      queue_critical: isFlagSet,
    }),
    alerts: row({ open: count, critical_open: count, high_open: count }),
  }),
)

/**
 * Read from the same path as `todaySum` but for the chosen period. `symptomatic` and `total` are
 * also what the rate in the ring is worked out from.
 */
const periodSum = optional(
  row({
    total: count,
    symptomatic: count,
    symptomatic_rate: count,
    referrals: count,
    fever_count: count,
    high_fever_count: count,
    avg_temp_c: number,
    male: count,
    female: count,
    first_at: text,
    last_at: text,
  }),
)

/** What it lacks of the first four is taken from the summary. */
const todaySum = optional(
  row({
    total: number,
    symptomatic: number,
    symptomatic_rate: number,
    referrals: number,
    fever_count: count,
    high_fever_count: count,
    avg_temp_c: number,
  }),
)

/**
 * The funnel, the notifications and the secondary cases come in one answer. The last two may each
 * be null while the funnel is there, so they need their own checks.
 */
const fun = optional(
  row({
    funnel: rows({ stage: text, description: text, count, rate: count }),
    notifications: optional(
      row({
        avg_pickup_minutes: number,
        open: count,
        priority_critical: count,
        priority_high: count,
        priority_normal: count,
      }),
    ),
    secondary_cases: optional(
      row({
        total: count,
        open: count,
        in_progress: count,
        dispositioned: count,
        closed: count,
        referred: count,
        released: count,
        quarantined: count,
        isolated: count,
        risk_high: count,
        risk_critical: count,
        avg_case_duration_minutes: number,
      }),
    ),
  }),
)

/**
 * `temperature` and the `bands` in it can be null separately. The names of the bands are also the
 * keys that the temperature chart looks up, so they must change together.
 */
const epi = optional(
  row({
    by_gender: rows({ gender: text, total: count, symp_rate: count }),
    temperature: optional(
      row({
        count_with_temp: count,
        avg_c: number,
        min_c: number,
        max_c: number,
        bands: optional(
          row({
            high_fever: count,
            low_grade_fever: count,
            normal: count,
            hypothermia: count,
          }),
        ),
      }),
    ),
    syndromes: rows({ syndrome: text, count, high_risk: count }),
    symp_by_weekday: rows({ label: text, total: count, symptomatic: count, symp_rate: count }),
  }),
)

/**
 * Kept as plain fields, not yet a reader, because two readers are built from it: `readWeek` and
 * the nullable `report` in `weekly`. A field added here reaches both.
 */
const week = {
  total_screened: count,
  total_symptomatic: count,
  symptomatic_rate: count,
  total_referrals: count,
  fever_count: count,
  high_fever_count: count,
  avg_daily: count,
  peak_day: optional(row({ date: text, count })),
  vs_previous_week: count,
  previous_week_total: count,
  male: count,
  female: count,
  other: count,
  unknown: count,
  secondary_cases: count,
  cases_high_risk: count,
  cases_released: count,
  cases_quarantined: count,
  cases_isolated: count,
  alerts_raised: count,
  screener_count: count,
  device_count: count,
}

/**
 * Reads a week on its own and, unlike `weekly.report`, gives no null for the caller to check.
 */
export const readWeek = row(week)

/**
 * The totals stand beside the list as the server gave them; they are not added up from the rows
 * here. The same holds for `officers`.
 */
const devices = optional(
  row({
    device_count: count,
    devices_at_risk: count,
    total_unsynced: count,
    total_failed: count,
    devices: rows({
      device_id: text,
      status: text,
      platform: text,
      total_records: count,
      unsynced: count,
    }),
  }),
)

const officers = optional(
  row({
    screener_count: count,
    screeners: rows({
      user_id: text,
      full_name: text,
      username: text,
      total: count,
      symptomatic: count,
      referrals: count,
      active_days: count,
    }),
  }),
)

/**
 * Shared in the same way as `week`, by `readAlertTotals` and by the nullable `totals` of
 * `alertsData`.
 */
const alertTotals = {
  total: count,
  open: count,
  acknowledged: count,
  closed: count,
  critical: count,
  high: count,
  rule_based: count,
  officer_raised: count,
  avg_ack_minutes: number,
}

export const readAlertTotals = row(alertTotals)

/**
 * `totals` may be null while `recent_open` still has alerts, so the list must not depend on the
 * totals.
 */
const alertsData = optional(
  row({
    totals: optional(row(alertTotals)),
    recent_open: rows({
      risk_level: text,
      alert_title: text,
      alert_code: text,
      syndrome_classification: text,
      poe_code: text,
    }),
  }),
)

/** Shapes the server's answers, or a saved copy of them, by their keys. What is missing is null. */
export const readDatasets = row({
  sum: summary,
  periodSum,
  todaySum,
  trend: optional(row({ series: rows({ date: text, total: count, symptomatic: count }) })),
  hmap: optional(row({ buckets: rows({ bucket: number, total: count }) })),
  fun,
  epi,
  weekly: optional(row({ week_label: text, report: optional(row(week)) })),
  devices,
  officers,
  alertsData,
})

/**
 * Taken from the reader, so type and reading cannot drift apart. Its keys also limit what a
 * request may be filed under.
 */
export type DashboardDatasets = ReturnType<typeof readDatasets>
/**
 * A dataset without its null, for functions whose caller has already checked that it came.
 */
export type Dataset<Key extends keyof DashboardDatasets> = NonNullable<DashboardDatasets[Key]>
export type DashboardSummary = Dataset<'sum'>

/** The datasets once the summary, which everything else leans on, is there. */
export type LoadedDatasets = DashboardDatasets & { sum: DashboardSummary }

/** The primary screenings on this phone that the server lacks; `failed` are among the `unsent`. */
export interface PhoneCounts {
  /**
   * Waiting and refused records together: one of each gives `unsent` 2 and `failed` 1, so the two
   * must not be added.
   */
  unsent: number
  failed: number
}
