import { captureText } from '../captureText'
import type { MessageKey } from '../data/messages/en'
import { type CaptureHint, cap } from './state'

const HINT_MS = 2500

let timer: ReturnType<typeof setTimeout> | undefined
/** The last hint that goes by itself, for as long as it has to stay. */
let passing: CaptureHint | null = null

/** Unless it is sticky, the guidance comes back after a moment. */
export function showHint(text: string, kind: CaptureHint['kind'] = 'info', sticky = false) {
  cap.hint = { text, kind }
  clearTimeout(timer)
  passing = sticky ? null : cap.hint
  if (sticky) return
  timer = setTimeout(() => {
    passing = null
    if (cap.hint.text !== text) return
    cap.hint = { text: captureText(`g_${cap.guidance.instruction}`), kind: 'info' }
  }, HINT_MS)
}

/** Whether a warning is still within the time that it needs to be read: frames must not replace it. */
export const isWarningShown = () => cap.hint === passing && passing.kind === 'warn'

/** Tells how to aim, unless there is no camera to aim and the hint says why. */
export function showAimHint(key: MessageKey = 'g_findDocument') {
  if (!cap.cameraError) showHint(captureText(key), 'info', true)
}
