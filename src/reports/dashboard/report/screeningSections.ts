/*
 * Draws the report's sections on the screenings themselves: the summary of all time, today, week
 * and month, the epidemiological profile, and the weekly report. Figures flow from the loaded
 * datasets through the row helpers, which pick text and tone, to the ReportPages that places them.
 * Values that are unknown are passed on as null, which the page prints as a dash, so that they are
 * not mistaken for zeros. The caller starts a new page before each later section.
 */
import { spaced } from '@/records/values'
import type { ReportScope } from '../../reportScope'
import { genderShares, isRateHigh } from '../figures/chartValues'
import {
  type DashboardDatasets,
  type Dataset,
  type LoadedDatasets,
  readWeek,
} from '../figures/datasets'
import { MENINGITIS_CODES, VHF_CODES } from '../signals/healthRules'
import type { ReportPages, ReportRow } from './pages'
import { change, degrees, rate, watched } from './rowKinds'

/** @english */
const SEX_REPORT_LABELS = new Map([
  ['MALE', 'Male'],
  ['FEMALE', 'Female'],
  ['OTHER', '—'],
  ['UNKNOWN', '—'],
])

export function executiveSummary(
  pages: ReportPages,
  { sum, todaySum }: LoadedDatasets,
  { level, label }: ReportScope,
) {
  const { all_time: ever, today, this_week: week, this_month: month } = sum
  // A post reads "at Northgate Land Post Point of Entry"; a wider area reads "in Lakeside
  // District".
  const place = level === 'POE' ? `at ${label} Point of Entry` : `in ${label}`
  // The total can be null, and is then given as 0 both in the sentence and in the table.
  const total = ever.total ?? 0
  pages.heading('1. Executive Summary')
  pages.paragraph(
    `This report summarizes screening operations ${place}. A total of ${total} travelers have been screened (all time), of which ${ever.symptomatic} (${ever.symptomatic_rate}%) were assessed as symptomatic. ${ever.referrals} referrals were issued for secondary screening. Today, ${today.total} travelers were screened with a ${today.symptomatic_rate}% symptomatic rate.`,
  )
  pages.y += 2
  // Colours follow the row kind: watched turns red from a count of 1, and rate leaves it to
  // isRateHigh. An empty time of the last screening becomes null and prints a dash.
  pages.group('All-Time Totals', [
    ['Total Travelers Screened', total],
    ['Completed Screenings', ever.completed],
    ['Voided Records', ever.voided],
    watched('Symptomatic (All Time)', ever.symptomatic, 'red'),
    ['Asymptomatic (All Time)', ever.asymptomatic, 'green'],
    rate('All-Time Symptomatic Rate', ever.symptomatic_rate),
    ['Total Referrals Issued', ever.referrals],
    ['Male Travelers', ever.male],
    ['Female Travelers', ever.female],
    ['Last Screening', ever.last_capture_at || null],
  ])
  pages.rule()
  // The fever counts are read from today but depend on todaySum having loaded. If it is null, the
  // expression is null and the row shows a dash without a tone; otherwise a count of 0 prints as
  // 0. An average temperature of 0 is taken as not measured. In the change row a fall is red, and
  // no change counts as green.
  pages.group("Today's Situation", [
    ['Screened Today', today.total],
    watched('Symptomatic Today', today.symptomatic, 'red'),
    rate('Symptomatic Rate Today', today.symptomatic_rate),
    ['Referrals Today', today.referrals],
    watched('Fever Cases (≥37.5°C)', todaySum && today.fever_count, 'amber'),
    watched('High Fever (≥38.5°C)', todaySum && today.high_fever_count, 'red'),
    ['Avg Temperature Today', degrees(today.avg_temp_c || null)],
    change('Change vs Yesterday', today.vs_yesterday),
    ['First Screening Today', today.first_capture_at || null],
    ['Last Screening Today', today.last_capture_at || null],
  ])
  pages.rule()
  pages.group('This Week / This Month', [
    ['This Week Total', week.total],
    ['This Week Symptomatic', week.symptomatic],
    ['This Week Referrals', week.referrals],
    ['This Month Total', month.total],
    ['This Month Symptomatic', month.symptomatic],
  ])
}

export function epidemiologicalProfile(pages: ReportPages, epi: DashboardDatasets['epi']) {
  pages.heading('4. Epidemiological Profile')
  // The missing dataset covers the whole section, so one notice under the heading is enough.
  if (!epi) return pages.notAvailable()
  // A gender code without a label is printed as it came. OTHER and UNKNOWN both show a dash as
  // their label but keep separate rows.
  pages.group(
    'Gender Distribution',
    genderShares(epi.by_gender).map(({ gender, total, genderPct, symp_rate }) => [
      SEX_REPORT_LABELS.get(gender) ?? gender,
      `${total}  (${genderPct}%)  —  ${symp_rate}% symptomatic`,
    ]),
  )
  pages.rule()

  // The sub-heading is written on its own because either rows or a sentence may follow it.
  pages.subHeading('Temperature Analysis')
  if (epi.temperature) pages.rows(temperatureRows(epi.temperature))
  else pages.paragraph('No temperature data available for this period.')
  pages.rule()

  // An empty list drops the heading, the explanation and the closing rule together.
  if (epi.syndromes.length) {
    pages.subHeading('Syndrome Classification (from Secondary Screening)')
    pages.paragraph(
      'Syndromes are classified during secondary screening per WHO IHR case definitions.',
    )
    pages.rows(epi.syndromes.map(syndromeRow))
    pages.rule()
  }

  // Days without screenings are left out, so that a day on which nobody was screened does not
  // appear as a 0% rate.
  const weekdays = epi.symp_by_weekday.filter(day => day.total > 0)
  if (weekdays.length === 0) return
  // The tone depends on the rate alone, so a day with few travelers can be red as well.
  pages.group(
    'Symptomatic Rate by Day of Week',
    weekdays.map(({ label, total, symptomatic, symp_rate }) => [
      label,
      `${total} screened  ·  ${symptomatic} symptomatic  ·  ${symp_rate}% rate`,
      isRateHigh(symp_rate) && 'red',
    ]),
  )
}

function temperatureRows(temperature: NonNullable<Dataset<'epi'>['temperature']>): ReportRow[] {
  const { count_with_temp, avg_c, min_c, max_c, bands } = temperature
  // A null average prints a dash, and each missing end of the range is replaced by a dash of its
  // own before the unit.
  const rows: ReportRow[] = [
    ['Travelers with Temp Recorded', count_with_temp],
    ['Average Temperature', degrees(avg_c)],
    ['Temperature Range', `${min_c ?? '—'}°C — ${max_c ?? '—'}°C`],
  ]
  // Without bands the three general rows stand alone, rather than four rows of made-up zeros.
  if (!bands) return rows
  return [
    ...rows,
    watched('High Fever (≥38.5°C)', bands.high_fever, 'red'),
    watched('Low-Grade Fever (37.5–38.5°C)', bands.low_grade_fever, 'amber'),
    ['Normal (36.0–37.5°C)', bands.normal, 'green'],
    ['Hypothermia (<36.0°C)', bands.hypothermia],
  ]
}

function syndromeRow({
  syndrome,
  count,
  high_risk,
}: Dataset<'epi'>['syndromes'][number]): ReportRow {
  // Added when at least one case is high risk: a count of 3 with 2 at high risk gives "3 cases  (2
  // high/critical risk)", and a count of 1 with none gives "1 case".
  const risky = high_risk > 0 ? `  (${high_risk} high/critical risk)` : ''
  // Red marks the syndrome itself, by its place in the VHF or meningitis codes. Neither the count
  // nor the number of high-risk cases changes the colour.
  return [
    spaced(syndrome),
    `${count} ${count === 1 ? 'case' : 'cases'}${risky}`,
    [...VHF_CODES, ...MENINGITIS_CODES].includes(syndrome) && 'red',
  ]
}

export function weeklyReport(pages: ReportPages, weekly: DashboardDatasets['weekly']) {
  // Written before the check for null, so a missing week or an empty label falls back to "Current
  // Week" and the section keeps its heading.
  pages.heading(`6. Weekly Operational Report — ${weekly?.week_label || 'Current Week'}`)
  if (!weekly) return pages.notAvailable()
  const week = readWeek(weekly.report)
  // A list of one row or none, spread into the table below, so that a week without a peak day has
  // no such row instead of a dash.
  const peak: ReportRow[] = week.peak_day
    ? [['Peak Day', `${week.peak_day.date} (${week.peak_day.count} screenings)`]]
    : []
  pages.rows([
    ['Total Screened This Week', week.total_screened],
    watched('Symptomatic This Week', week.total_symptomatic, 'red'),
    rate('Symptomatic Rate', week.symptomatic_rate),
    ['Referrals This Week', week.total_referrals],
    watched('Fever Cases', week.fever_count, 'amber'),
    watched('High Fever (≥38.5°C)', week.high_fever_count, 'red'),
    ['Daily Average', week.avg_daily],
    ...peak,
    change('Change vs Previous Week', week.vs_previous_week),
    ['Previous Week Total', week.previous_week_total],
  ])
  pages.rule()
  // The two smaller groups share one row: 2 other and 3 unknown print as 5.
  pages.group('Weekly Gender Breakdown', [
    ['Male', week.male],
    ['Female', week.female],
    ['Other/Unknown', week.other + week.unknown],
  ])
  pages.rule()
  // Watched rows take their colour from a count of 1 upwards and stay plain at 0; the others have
  // no tone.
  pages.group('Weekly Secondary Outcomes', [
    ['Secondary Cases Opened', week.secondary_cases],
    watched('High Risk Cases', week.cases_high_risk, 'red'),
    ['Cases Released', week.cases_released],
    watched('Cases Quarantined', week.cases_quarantined, 'amber'),
    watched('Cases Isolated', week.cases_isolated, 'red'),
    watched('IHR Alerts Raised', week.alerts_raised, 'amber'),
    ['Screening Officers Active', week.screener_count],
    ['Devices Used', week.device_count],
  ])
}
