/*
 * Builds the label, value and tone of the small figure cells on the dashboard, one list for each
 * loaded dataset or part of one. Averages that are null show as "--", while counts and rates are
 * shown as they come. The functions keep no state, and labels are translated on each call.
 */
import { withSign } from '@/records/numbers'
import { t } from '@/shell/language/translate'
import type { Dataset } from '../figures/datasets'
import type { FigureCell } from './figureCell'
import { changeTone, whileAny } from './tones'

/**
 * Used with ??, so an average of 0 is still shown as 0.
 */
const UNKNOWN = '--'

/**
 * Either part may be missing. Its count then becomes 0 and its average "--". The waiting figure
 * here counts open notifications, unlike the one in caseCells, which counts open cases.
 */
export function pipelineCells({ notifications, secondary_cases }: Dataset<'fun'>): FigureCell[] {
  const waiting = notifications?.open ?? 0
  const critical = secondary_cases?.risk_critical ?? 0
  return [
    { label: t('min to pick up'), value: notifications?.avg_pickup_minutes ?? UNKNOWN },
    { label: t('min per case'), value: secondary_cases?.avg_case_duration_minutes ?? UNKNOWN },
    { label: t('waiting'), value: waiting, tone: whileAny(waiting, 'warning') },
    { label: t('critical'), value: critical, tone: whileAny(critical, 'danger') },
  ]
}

/**
 * Tones belong to the label and not to the count, so a cell with 0 is coloured like one with 5.
 */
export function caseCells(cases: NonNullable<Dataset<'fun'>['secondary_cases']>): FigureCell[] {
  return [
    { label: t('Waiting'), value: cases.open, tone: 'info' },
    { label: t('In progress'), value: cases.in_progress, tone: 'warning' },
    { label: t('Closed'), value: cases.closed, tone: 'success' },
    { label: t('Critical'), value: cases.risk_critical, tone: 'danger' },
    { label: t('High risk'), value: cases.risk_high, tone: 'warning' },
    { label: t('Quarantined'), value: cases.quarantined },
  ]
}

export function alertCells(totals: NonNullable<Dataset<'alertsData'>['totals']>): FigureCell[] {
  return [
    { label: t('Total'), value: totals.total },
    { label: t('Open'), value: totals.open, tone: 'danger' },
    { label: t('Acknowledged'), value: totals.acknowledged, tone: 'warning' },
    { label: t('Closed'), value: totals.closed, tone: 'success' },
    { label: t('Critical'), value: totals.critical, tone: 'danger' },
    { label: t('Avg ack min'), value: totals.avg_ack_minutes ?? UNKNOWN },
  ]
}

/**
 * The same difference feeds the signed text and the tone, so the two agree. The caller must have a
 * report, as null is not accepted.
 */
export function weekCells(week: NonNullable<Dataset<'weekly'>['report']>): FigureCell[] {
  const change = week.vs_previous_week
  return [
    { label: t('Screened'), value: week.total_screened },
    { label: t('Symp. rate'), value: `${week.symptomatic_rate}%`, tone: 'danger' },
    { label: t('Referrals'), value: week.total_referrals },
    { label: t('Fever ≥37.5'), value: week.fever_count, tone: 'warning' },
    { label: t('Daily avg'), value: week.avg_daily },
    { label: t('vs last week'), value: withSign(change), tone: changeTone(change) },
  ]
}
