/*
 * Prints the report now on screen as a PDF: first the head, then a notice if the server's answer
 * is incomplete, the key figures, the tables and the methodology, and last of all the file is
 * saved or shared. Nothing is fetched or counted here; the numbers arrive ready in
 * `report.figures`. Both the head and the body test `rowsInPeriod`, where null means the
 * screenings are not loaded and 0 means there were none, so the two must not be treated alike.
 */
import type { AuthSession } from '@/records/access/session'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { formatDayKey } from '../dayText'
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
import { daysText } from '../periodRange'
import { reportPeriodLabel } from '../reportPeriod'
import { PRIMARY_CARDS as CARDS } from './cardTexts'
import { FEVER_TEXT, type PrimaryFigures } from './figures'
import { SYMPTOM_OPTIONS } from './filters'
import type { PrimaryReport } from './usePrimaryReport'

/**
 * The hourly and the daily table share these three widths, so a column added to one of them needs
 * widths of its own.
 */
const COLUMN_WIDTHS = [160, 120, 120]

/** @english */
const METHODOLOGY =
  'All data is captured at point-of-entry primary screening per WHO IHR 2005 Article 23. ' +
  'Filters above scope this report. Voided records are left out. "Referred to secondary" counts ' +
  `screenings that raised a referral. Fever is ${FEVER_TEXT} or more, converted from °F where the ` +
  'officer typed °F. Days and hours are on the Vemora calendar and clock.'

/** @english */
const LIST_GAP =
  'Made without the list of screenings from the server: a dash stands for what is not known.'

/** Prints what the screen shows at this moment, with tables in place of the charts. */
export async function buildPrimaryReportPdf(report: PrimaryReport, user: AuthSession) {
  const { figures, scope, poeLabel, newestOnly, hasFullAnswer, answeredAt } = report
  const pdf = await createPdf(headOf(report, user))
  const isKnown = figures.rowsInPeriod !== null
  // The notice is printed for any incomplete answer, but the sentence about dashes goes along only
  // when the screenings themselves are unknown.
  if (!hasFullAnswer) printServerGap(pdf, answeredAt, isKnown ? undefined : LIST_GAP)

  pdf.section('Key indicators')
  // Without the rows there is no count to put under the peak hour, so its sublabel is left
  // undefined. With 5 screenings at the peak and only the newest rows at hand it reads "5
  // screenings, newest only".
  pdf.kpiGrid([
    { label: 'Travellers screened', value: figures.total },
    {
      label: 'Symptomatic',
      value: figures.symptomatic,
      accent: 'warn',
      sublabel: `${figures.sympRate}% of total`,
    },
    { label: 'Asymptomatic', value: figures.asymptomatic, accent: 'good' },
    { label: `Fever ≥ ${FEVER_TEXT}`, value: figures.fever, accent: 'bad' },
    { label: 'Referred to secondary', value: figures.referred, accent: 'accent' },
    {
      label: 'Peak hour',
      value: figures.peakHour,
      sublabel: isKnown
        ? `${figures.peakHourCount} screenings${newestOnly ? ', newest only' : ''}`
        : undefined,
    },
  ])
  printBars(pdf, CARDS.funnel.title, figures.funnel)
  printVolumes(pdf, figures)
  printBars(pdf, CARDS.symptoms.title, figures.symptomRows, 'warn')
  // With a single POE the table would hold one row with the whole count, so it is printed from two
  // on.
  if (figures.poeRows.length > 1) {
    printTable(
      pdf,
      'Per-POE breakdown',
      figures.poeRows.map(row => [poeLabel(row.poe), row.count, row.marked, `${row.pct}%`]),
      { headers: ['POE', 'Total', 'Symptomatic', 'Share'], columnWidths: [240, 80, 100, 80] },
    )
  }
  printMethodology(pdf, METHODOLOGY)

  // Each character that is not a digit becomes a hyphen, which keeps colons and spaces out of the
  // file name: 2026-03-31 06:30:00 would give 2026-03-31-06-30-00.
  const stamp = sqlTimestampNow().replace(/\D/g, '-')
  await pdf.saveOrShare(`primary-screening-report-${placeInFileName(scope)}-${stamp}.pdf`)
}

function headOf(report: PrimaryReport, user: AuthSession): PdfReportOptions {
  const { figures, filters, scope, range, partial, newestOnly, totalsInUse } = report
  const period = reportPeriodLabel(filters.period)
  const fromNewest = newestOnly && !totalsInUse ? 'all figures' : 'charts'
  // A partial list is tested first: 1200 rows shown of 5000 give "charts from the newest 1200 of
  // 5000", or "all figures from…" when no totals are in use.
  const records = partial
    ? `${fromNewest} from the newest ${partial.shown} of ${partial.total}`
    : figures.rowsInPeriod === null
      ? 'records not loaded'
      : `${figures.rowsInPeriod} records`
  const what = `Primary screening surveillance summary - ${figures.total} screened (${records})`
  // The order matters: keys from `reportHead` would replace the title and subtitle above the
  // spread, while `filters` below it stands. An empty direction or gender, or a symptoms value
  // without an option, prints as "All".
  return {
    title: 'Primary Screening Report',
    subtitle: 'Real-time POE health surveillance - WHO IHR 2005 Article 23',
    ...reportHead(user, scope, what, `${period} (${daysText(range)})`),
    filters: [
      ['Period', period],
      ['POE filter', scope.label],
      ['Direction', filters.direction || 'All'],
      ['Symptoms', SYMPTOM_OPTIONS.find(({ value }) => value === filters.symptoms)?.label ?? 'All'],
      ['Gender', filters.gender || 'All'],
      ['Records', records],
    ],
  }
}

function printVolumes(pdf: PdfReportBuilder, figures: PrimaryFigures) {
  printTable(pdf, CARDS.hour.title, figures.hourRows, {
    note: figures.hourChart.caption,
    headers: ['Hour (Vemora)', 'Screenings', 'Symptomatic'],
    columnWidths: COLUMN_WIDTHS,
  })
  // Both captions can be empty, when no day is fully known; the trim then reduces the joining
  // space to an empty note.
  printTable(
    pdf,
    CARDS.daily.title,
    figures.days.map(({ key, total, fever }) => [formatDayKey(key), total, fever]),
    {
      note: `${figures.trendCaption} ${figures.feverSentence}`.trim(),
      headers: ['Day', 'Screenings', `Fever (≥ ${FEVER_TEXT})`],
      columnWidths: COLUMN_WIDTHS,
    },
  )
}
