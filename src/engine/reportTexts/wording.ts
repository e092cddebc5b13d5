/** How the reports cite the textbook behind the symptom weights. */
export const TEXTBOOK = 'Principles and Practice of Infectious Diseases, 9th edition'

/** Takes the place of a finding: without it the report would tell of a low score. */
export const ANALYSIS_FAILED =
  'The automatic analysis failed and no disease was scored. Assess the traveller clinically and run the analysis again.'

/** The items in one line, or what stands there when there are none. */
export const listed = (items: readonly string[], none = '') => items.join(', ') || none

/** A score out of 100 as a bar of `cells`, with its figure behind it. */
export function scoreBar(score: number, cells: number): string {
  const filled = Math.min(cells, Math.max(0, Math.round((score * cells) / 100)))
  return `${'█'.repeat(filled)}${'░'.repeat(cells - filled)} ${score}/100`
}
