import type { ExposureAnswer } from '../exposures/exposureCatalogue'

/** The answers of one kind, in any case of letters. No response counts as unknown. */
export function answersWith(
  response: 'YES' | 'NO' | 'UNKNOWN',
  answers: readonly ExposureAnswer[],
): ExposureAnswer[] {
  return answers.filter(answer => (answer.response || 'UNKNOWN').toUpperCase() === response)
}

/** The number that the summaries give: they count only a YES as the case form spells it. */
export const countConfirmed = (answers: readonly ExposureAnswer[]) =>
  answers.filter(({ response }) => response === 'YES').length
