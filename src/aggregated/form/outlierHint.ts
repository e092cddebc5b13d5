/*
 * Collects a column's earlier figures, measures the new one against them and words the result with
 * a tone. The order of the reports matters, since the first figure found serves as the last
 * period.
 */
import { sumOf } from '@/records/numbers'
import { tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { coreTotal, type ReportRow, readTemplateValues } from '../model/submissions'
import { rounded } from '../model/values'

function earlierValues(reports: readonly ReportRow[], key: string) {
  // A report without this figure drops out, so the comparison reaches back to the newest one that
  // has it.
  return reports.flatMap(report => {
    const entry = readTemplateValues(report.template_values).find(each => each.column_key === key)
    return entry?.value_numeric ?? coreTotal(report, key) ?? []
  })
}

/** By three standard deviations; with too few values for that, by four times the last one. */
function isOutlier(value: number, last: number, earlier: number[]) {
  // After a last value of 0 the limit is 20, as a multiple of 0 would flag everything.
  if (earlier.length < 3) return last > 0 ? value > 4 * last || value < last / 4 : value > 20
  const average = (of: (value: number) => number) => sumOf(earlier, of) / earlier.length
  const mean = average(each => each)
  // Rounding turns the tiny remainder from 0.1, 0.1, 0.1 into 0, which selects the fixed margin of
  // at least 3.
  const deviation = rounded(Math.sqrt(average(each => (each - mean) ** 2)))
  return rounded(Math.abs(value - mean)) > (deviation > 0 ? 3 * deviation : Math.max(3, mean))
}

/** How a figure compares with the earlier reports, the newest first; null without one. */
export function outlierHint(reports: readonly ReportRow[], key: string, value: number) {
  const earlier = earlierValues(reports, key)
  const [last] = earlier
  if (last === undefined) return null
  const difference = rounded(value - last)
  const isUnusual = isOutlier(value, last, earlier)
  const text = tf(
    isUnusual
      ? '{change} vs last period ({last}) · unusual — check before submitting'
      : '{change} vs last period ({last})',
    { change: difference > 0 ? `+${difference}` : difference, last },
  )
  const usualTone: Tone = difference === 0 ? 'neutral' : 'success'
  return { text, isUnusual, tone: isUnusual ? 'danger' : usualTone }
}
