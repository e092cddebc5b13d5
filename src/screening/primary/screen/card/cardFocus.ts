import type { CaptureStep } from '../../steps'

/** The choice of how to start a traveller. */
export const START_ID = 'ps-start'
/** The row of the card that opens a step: a button, or the section around one. */
export const stepRowId = (step: CaptureStep) => `ps-row-${step}`

/** What had the focus is gone from the screen. */
function isFocusLost() {
  const { activeElement: focused, body } = document
  return !focused || focused === body || focused.getClientRects().length === 0
}

/** After what had the focus has gone, the officer goes on from the row of the step. */
export function returnToStepRow(step: CaptureStep) {
  const row = document.getElementById(stepRowId(step))
  if (isFocusLost()) (row?.querySelector('button') ?? row)?.focus({ preventScroll: true })
}

export function returnToStart() {
  if (isFocusLost()) document.getElementById(START_ID)?.focus({ preventScroll: true })
}
