/*
 * Gives the practice server its report templates and a past of submitted reports.
 * seedAggregatedReports creates the templates, then walks back through the weeks and days of each
 * reporter and calls addReport for each period. The figures come from totalsOf, which counts the
 * screenings and history already in the state, so these and the accounts must be seeded before.
 * Whatever screenings cannot tell, such as chlorine or stocks, is drawn by chance.
 */
import { isFebrile } from '@/records/temperature'
import { findAccount } from '../accounts'
import { addColumn, addTemplate, columnsOf, type TemplateRow } from '../rows/aggregated'
import { capturedAt, isVoided, type ScreeningRow } from '../rows/screenings'
import { type Fields, insertRow, rowsOf, type ServerState, updateRow } from '../state'
import { dateOfDay, daysSinceMonday, HOUR_MS, serverDay, serverTime, startOfDay } from '../time'
import { Chance } from './chance'
import { BASELINE_COLUMNS, totalsAnd } from './data/reportColumns'
import { historyOf } from './history'
import { AIRPORT, GREYWATER, NORTHGATE, type PracticePost } from './posts'

/** Phones offer six periods; one more is left open for a phone whose day is not the server's. */
const FIRST_REPORTED = 8
const NATIONAL_ADMIN_ID = 8

/** Who reports for each post, and for how many weeks and days back. */
const REPORTERS = [
  { post: NORTHGATE, userId: 4, weeks: 30, days: 28 },
  { post: GREYWATER, userId: 14, weeks: 8, days: 0 },
  { post: AIRPORT, userId: 16, weeks: 8, days: 0 },
] as const

function seedTemplates(state: ServerState, now: number) {
  // The standing comes last, so a template has its columns before it is published or locked.
  function add(fields: Fields, columns: Fields[], standing: Partial<TemplateRow> = {}) {
    const template = addTemplate(state, fields, now)
    for (const column of columns) addColumn(state, template, column)
    return updateRow(template, standing, now)
  }
  // Shared by the weekly and the daily template, the two that get reports; only the weekly one is
  // also the default.
  const published = { status: 'PUBLISHED', is_active: 1 } as const

  const weekly = add(
    {
      template_code: 'WHO_BASELINE_POE_V1',
      template_name: 'Weekly surveillance report',
      description: 'The WHO AFRO baseline that every point of entry sends by Monday.',
    },
    BASELINE_COLUMNS,
    { ...published, is_default: 1 },
  )
  const daily = add(
    {
      template_code: 'DAILY_POE_TALLY_V1',
      template_name: 'Daily POE tally',
      description: 'The count of the day, sent when the post closes.',
      reporting_frequency: 'DAILY',
      colour: '#059669',
    },
    totalsAnd('fever_above_38', 'ill_travellers_detected', 'isolated_on_site', 'scanner_working'),
    published,
  )
  // Gets no standing and so stays as addTemplate made it.
  add(
    {
      template_code: 'MONTHLY_CONVEYANCES_V1',
      template_name: 'Monthly conveyance inspections',
      reporting_frequency: 'MONTHLY',
      colour: '#9333EA',
    },
    totalsAnd('aircraft_inspected', 'ships_inspected', 'vehicles_inspected'),
  )
  add(
    {
      template_code: 'CHOLERA_SITREP_V1',
      template_name: 'Cholera situation report',
      description: 'Used during the outbreak of the last rainy season.',
      reporting_frequency: 'EVENT',
      colour: '#DC2626',
    },
    totalsAnd('diarrhoea', 'suspected_cholera', 'samples_collected'),
    {
      status: 'RETIRED',
      locked: 1,
      locked_by_user_id: NATIONAL_ADMIN_ID,
      locked_at: serverTime(now - 90 * 24 * HOUR_MS),
    },
  )
  // The monthly and the cholera template are left out, since no reports are made for them.
  return { weekly, daily }
}

/** What a post counted from one `serverDay` to another: its rows, and the history before them. */
function totalsOf(state: ServerState, post: PracticePost, first: number, last: number) {
  // Both ends count, so a daily report passes the same day twice. The voided are left out, as in
  // the figures of the server.
  const rows = rowsOf(state, 'primary_screenings').filter(row => {
    if (row.poe_code !== post || isVoided(row)) return false
    const day = serverDay(capturedAt(row))
    return day >= first && day <= last
  })
  const count = (isOne: (row: ScreeningRow) => unknown) => rows.filter(isOne).length
  let screened = rows.length
  let male = count(row => row.gender === 'MALE')
  let symptomatic = count(row => row.symptoms_present)
  let fever = count(isFebrile)
  // Rows and history are added together, so a period may begin in the history and end among the
  // rows.
  for (let day = first; day <= last; day += 1) {
    const earlier = historyOf(state, post, day)
    screened += earlier.total
    // Rounded day by day, while women are what remains of the total: a day of 50 gives 27 men and
    // 23 women.
    male += Math.round(earlier.total * 0.54)
    symptomatic += earlier.symptomatic
    fever += earlier.fever
  }
  return {
    total_screened: screened,
    total_male: male,
    total_female: screened - male,
    total_symptomatic: symptomatic,
    total_asymptomatic: screened - symptomatic,
    fever_above_38: fever,
  }
}

function addReport(
  state: ServerState,
  template: TemplateRow,
  { post, userId }: (typeof REPORTERS)[number],
  [first, last]: [number, number],
) {
  // One Chance for each report, named after its template, post and first day, so its draws do not
  // shift when other reports are added or removed.
  const chance = new Chance(`${template.template_code} ${post} ${first}`)
  const name = findAccount(state.accounts, userId)?.full_name
  // Fever is taken out because `totals` is also spread into the submission itself, where fever is
  // to appear only among the template values.
  const { fever_above_38, ...totals } = totalsOf(state, post, first, last)
  // Holds an answer for columns of either template; the enabled columns decide below which are
  // used. Those isolated are never more than those with fever: 1 fever allows at most 1, and 5
  // allow at most 2.
  const values: Fields = {
    ...totals,
    fever_above_38,
    ill_travellers_detected: totals.total_symptomatic,
    isolated_on_site: chance.between(0, Math.min(fever_above_38, 2)),
    water_chlorine: chance.between(2, 8) / 10,
    last_vector_check: dateOfDay(first),
    screening_coverage: chance.between(92, 100),
    scanner_working: chance.happens(0.85),
    ppe_stock: chance.pick(['Enough', 'Enough', 'Running low']),
    officer_in_charge: name,
  }
  const template_values = columnsOf(state, template)
    .filter(column => column.is_enabled)
    .map(({ id, column_key, data_type }) => {
      // A column without an answer here is reported as 0. Since ?? passes over only null and
      // undefined, a scanner that does not work stays false.
      const value = values[column_key] ?? 0
      // The type of the value, not the data_type of the column, picks the one field that is
      // filled: false goes to value_boolean and leaves the other two null.
      return {
        template_id: template.id,
        template_column_id: id,
        column_key,
        data_type,
        value_numeric: typeof value === 'number' ? value : null,
        value_text: typeof value === 'string' ? value : null,
        value_boolean: typeof value === 'boolean' ? value : null,
      }
    })
  const report = {
    client_uuid: chance.uuid(),
    submitted_by_user_id: userId,
    submitted_by_name: name,
    period_start: `${dateOfDay(first)} 00:00:00`,
    period_end: `${dateOfDay(last)} 23:59:59`,
    ...totals,
    notes: values.scanner_working ? null : 'Scanner out of order; hand thermometers were used.',
    template_id: template.id,
    template_code: template.template_code,
    template_version: template.version,
    template_values,
  }
  // Sent on the morning after the period, from 8:00 on: a draw of 0.5 gives 9:30. Rounded below,
  // because the draw can leave a fraction of a millisecond.
  const nextMorning = startOfDay(last + 1) + (8 + 3 * chance.next()) * HOUR_MS
  insertRow(state, 'aggregated_submissions', report, Math.round(nextMorning))
}

export function seedAggregatedReports(state: ServerState, now: number) {
  const { weekly, daily } = seedTemplates(state, now)
  const today = serverDay(now)
  // The current week is the fixed point, so each weekly report runs from a Monday to a Sunday
  // whatever day the server starts.
  const thisMonday = today - daysSinceMonday(today)
  for (const reporter of REPORTERS) {
    for (let week = 0; week < reporter.weeks; week += 1) {
      // Week 0 begins 56 days before this Monday, and the last of 30 weeks 7 * 37 = 259 days
      // before it.
      const monday = thisMonday - 7 * (FIRST_REPORTED + week)
      addReport(state, weekly, reporter, [monday, monday + 6])
    }
    for (let back = 0; back < reporter.days; back += 1) {
      // With 28 days this runs from 8 to 35 days ago. Reporters with 0 days send weekly reports
      // only.
      const day = today - FIRST_REPORTED - back
      addReport(state, daily, reporter, [day, day])
    }
  }
}
