import { tf } from '@/shell/language/translate'

/** From which values on an indicator is shown in another colour, with the legend beside it. */
export const KPI_THRESHOLDS = {
  /** Per cent of the screened travellers: red from `amber` up. */
  symptomaticRate: {
    green: 10,
    amber: 20,
    legend: 'Green: under 10% · Amber: 10–20% · Red: above 20%',
    explain: explainSymptomaticRate,
  },
  feverC: {
    threshold: 37.5,
    high: 38.5,
    legend: 'Fever ≥ 37.5°C · High fever ≥ 38.5°C (WHO IHR 2005)',
  },
  /** Per cent of the alerts that met their deadline. */
  notify247Pct: {
    target: 80,
    legend:
      'Amber: less than 8 in 10 alerts hit the deadline · Red: a top-priority alert is open OR a deadline was missed.',
  },
} as const

/** Says in one sentence what a rate of travellers with symptoms means. */
export function explainSymptomaticRate(rate: unknown): string {
  const percent = Number(rate) || 0
  const { green, amber } = KPI_THRESHOLDS.symptomaticRate
  const n = Math.round(percent)
  if (percent < green)
    return tf('Of every 100 travellers, about {n} had symptoms — within normal range.', { n })
  if (percent < amber) {
    return tf(
      "Of every 100 travellers, about {n} had symptoms — slightly above normal, watch the day's case mix.",
      { n },
    )
  }
  return tf("Of every 100 travellers, about {n} had symptoms — investigate today's case mix.", {
    n,
  })
}
