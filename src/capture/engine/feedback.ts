/*
 * Tells the officer how a step went, by a flash, tones and vibration, and shows short toasts. Each
 * outcome goes through signal, which looks up its pattern and then heeds the sound and haptics
 * settings; the flash is given regardless. Screens follow the reactive capPulse and capToast.
 */
import { shallowReactive } from 'vue'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { hapticFailure, hapticSuccess, hapticWarning } from '@/shell/plugins/haptics'
import { playTone } from '@/shell/plugins/tone'
import { capApp } from '../settings/captureApp'

type PulseKind = 'ok' | 'warn' | 'bad'

interface Signal {
  hertz: number
  ms: number
  /** In seconds, one a tone. */
  delays: number[]
  wave: OscillatorType
  vibrate: () => void
}

/**
 * Delays count from the signal, not from the tone before: warn tones of 90 ms at 0, 140 and 280 ms
 * leave gaps of 50 ms.
 */
const SIGNALS: Record<PulseKind, Signal> = {
  ok: { hertz: 1320, ms: 180, delays: [0], wave: 'sine', vibrate: hapticSuccess },
  warn: { hertz: 880, ms: 90, delays: [0, 0.14, 0.28], wave: 'sine', vibrate: hapticWarning },
  bad: { hertz: 330, ms: 260, delays: [0, 0.32], wave: 'square', vibrate: hapticFailure },
}

/** `n` counts the pulses, so that the same kind flashes again. */
export const capPulse = shallowReactive<{ kind: PulseKind | ''; n: number }>({ kind: '', n: 0 })
export const capToast = shallowReactive({ msg: '' })

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** The officer looks at the traveller, so an outcome is flashed, sounded and felt at once. */
function signal(kind: PulseKind) {
  const { hertz, ms, delays, wave, vibrate } = SIGNALS[kind]
  capPulse.kind = kind
  capPulse.n += 1
  if (capApp.settings.sound) for (const delay of delays) playTone(hertz, ms, delay, wave)
  if (capApp.settings.haptics) vibrate()
}

export const okFeedback = () => signal('ok')
export const warnFeedback = () => signal('warn')
export const badFeedback = () => signal('bad')

export function feedbackByConfidence({ confidence }: IdentityDraft) {
  // Any other confidence, such as manual, gives the warning signal.
  signal(['validated', 'chip', 'chip-verified'].includes(confidence) ? 'ok' : 'warn')
}

export function showToast(text: string, ms = 1800) {
  capToast.msg = text
  // Otherwise a toast shown 1000 ms after another would be wiped after 800 ms by the earlier
  // timer.
  clearTimeout(toastTimer)
  toastTimer = setTimeout(() => (capToast.msg = ''), ms)
}
