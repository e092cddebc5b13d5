/*
 * Turns the report that the screen holds into a PDF, then saves or shares it. One builder takes
 * everything in call order: the head with its filters, notes on incomplete data, the indicators,
 * the two charts, the breakdowns and the method text. The counting is already done in
 * `report.figures`, so what is printed here follows the same filters as those figures. The chart
 * steps are asynchronous and are awaited one by one, because the sections after them go to the
 * same builder.
 */
import type { AuthSession } from '@/records/access/session'
import { localDateKey } from '@/records/time/timeText'
import { createPdf, type PdfReportBuilder } from '../pdf/createPdf'
import type { PdfReportOptions } from '../pdf/frame'
import {
  placeInFileName,
  printBars,
  printMethodology,
  printServerGap,
  printTable,
  reportHead,
} from '../pdf/screeningReports'
import { reportPeriodLabel } from '../reportPeriod'
import { SECONDARY_CARDS as CARDS } from './cardTexts'
import { type Chart, dailyCaseloadChart, decisionTimeChart } from './charts/drawCharts'
import { printedChart } from './charts/paintChart'
import { REPORT_RISK_LABELS } from './figures/reportCase'
import { RISK_OPTIONS } from './filters'
import type { SecondaryReport } from './useSecondaryReport'

/** @english */
const METHODOLOGY =
  'Cases are captured via the secondary screening case-investigation form per WHO IHR 2005 Annex 2 ' +
  '/ IDSR Technical Guidelines. A case counts as dispositioned when an outcome is recorded or it ' +
  'reached the dispositioned or closed state. A case with no risk level is counted as not assessed, ' +
  "never as low. Days are calendar days on the officer's clock. Time-to-disposition is computed " +
  'from opened_at to dispositioned_at (or closed_at if disposition not separately recorded). All ' +
  'counts are filter-scoped per the parameters block above.'

/** Prints what the screen shows at this moment. */
export async function buildSecondaryReportPdf(report: SecondaryReport, user: AuthSession) {
  const { figures, scope, partial, hasFullAnswer, lastServerLoad } = report
  const { metrics } = figures
  const pdf = await createPdf(headOf(report, user))
  // The two notes are independent, so both, one or neither may appear. They stand before the first
  // figure, so that a reader meets the limits of the data before the numbers.
  if (!hasFullAnswer) printServerGap(pdf, lastServerLoad)
  if (partial) pdf.note(`Partial: the figures count ${partial.shown} of ${partial.total} cases.`)

  pdf.section('Key indicators')
  pdf.kpiGrid([
    { label: 'Cases opened', value: metrics.total },
    {
      label: 'Dispositioned',
      value: metrics.dispositioned,
      accent: 'accent',
      sublabel: `${metrics.dispRate}% of total`,
    },
    { label: 'Closed', value: metrics.closed, accent: 'good' },
    { label: 'High risk', value: metrics.high, accent: 'warn' },
    { label: 'Critical', value: metrics.critical, accent: 'bad' },
    { label: 'Median TTD', value: metrics.medianTtd, sublabel: 'time to disposition' },
  ])
  // A decided case also counts as in progress, and a closed one as decided, so the stage counts
  // never rise from one bar to the next. The last bar is not a stage: it adds the cases without a
  // risk level, which may stand at any stage.
  printBars(pdf, CARDS.funnel.title, [
    ...figures.funnel,
    { label: REPORT_RISK_LABELS.NONE, count: metrics.notAssessed, pct: figures.notAssessedShare },
  ])
  // Without a second argument the legend keeps the English labels of `REPORT_RISK_LABELS`, in line
  // with the English caption.
  await printChart(
    pdf,
    CARDS.daily.title,
    dailyCaseloadChart(figures.dailyRows),
    'Stacked by risk level; grey is not assessed. Red dot marks days with ≥3 high-risk cases.',
  )
  await printChart(
    pdf,
    CARDS.decisionTimes.title,
    decisionTimeChart(figures.buckets),
    'Distribution of resolution latency from open to disposition.',
  )
  printBars(pdf, CARDS.risk.title, figures.riskRows)
  printBars(pdf, CARDS.disposition.title, figures.dispositionRows)
  printBars(pdf, CARDS.syndromes.title, figures.syndromeRows)
  printBars(pdf, 'Top suspected diseases', figures.diseaseRows, 'bad')
  printBars(pdf, 'Travel-origin countries', figures.originRows)
  // With no rows the heading is left out too, rather than printed over an empty table.
  if (figures.poeRows.length > 0) {
    // Cells, headers and widths are matched by position, so a new column has to be added to all
    // three.
    printTable(
      pdf,
      CARDS.posts.title,
      figures.poeRows.map(({ label, count, marked, pct }) => [label, count, marked, `${pct}%`]),
      { headers: ['POE', 'Cases', 'High/Critical', 'Share'], columnWidths: [240, 80, 100, 80] },
    )
  }
  printMethodology(pdf, METHODOLOGY)

  // The day on the phone's calendar: at 00:30 on 10 March the name already ends in `2026-03-10`,
  // even where UTC is still on the 9th.
  const today = localDateKey(Date.now())
  await pdf.saveOrShare(`secondary-screening-report-${placeInFileName(scope)}-${today}.pdf`)
}

function headOf(report: SecondaryReport, user: AuthSession): PdfReportOptions {
  const { figures, filters, scope, casesLoaded } = report
  const period = reportPeriodLabel(filters.period)
  // Cases that pass the filters, out of those loaded. The same text goes into the summary and the
  // `Cases` row, so the two cannot differ.
  const cases = `${figures.metrics.total} of ${casesLoaded}`
  // `reportHead` is spread after the title and subtitle and before `filters`: a key it shares with
  // the first two would replace them, while the `filters` below would replace its own. An empty
  // status, or a risk level that is not among the options, reads `All`.
  return {
    title: 'Secondary Screening Report',
    subtitle: 'Clinical case investigation analytics - WHO IHR Annex 2',
    ...reportHead(user, scope, `Secondary case investigation summary - ${cases} cases`, period),
    filters: [
      ['Period', period],
      ['POE filter', scope.label],
      ['Case status', filters.case_status || 'All'],
      [
        'Risk level',
        RISK_OPTIONS.find(({ value }) => value === filters.risk_level)?.label ?? 'All',
      ],
      ['Cases', cases],
    ],
  }
}

/**
 * Returns the result of `embedChart` for the caller to await. An error while drawing is caught and
 * logged in `paintChart`, so a canvas is still embedded and the report goes on.
 */
function printChart(pdf: PdfReportBuilder, title: string, chart: Chart, caption: string) {
  pdf.section(title, chart.height)
  return pdf.embedChart(printedChart(chart), { caption })
}
