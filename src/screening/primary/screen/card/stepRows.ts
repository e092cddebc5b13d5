import type { CaptureStep } from '../../steps'

/** The row of the card that opens a step: a button, or the section around one. */
export const stepRowId = (step: CaptureStep) => `ps-row-${step}`

export function focusStepRow(step: CaptureStep) {
  const row = document.getElementById(stepRowId(step))
  const button = row?.querySelector('button') ?? row
  button?.focus({ preventScroll: true })
}
