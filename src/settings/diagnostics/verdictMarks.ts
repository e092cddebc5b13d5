/*
 * Gives each probe status and suite outcome its tone and icon; the `Record` type makes a new
 * status without an entry a compile error.
 */
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import type { ProbeStatus } from './probe'
import type { SuiteOverall } from './runDiagnostics'

export const VERDICT_MARKS: Record<ProbeStatus | SuiteOverall, { tone: Tone; icon: IconName }> = {
  pass: { tone: 'success', icon: 'check' },
  warn: { tone: 'warning', icon: 'alert' },
  partial: { tone: 'warning', icon: 'alert' },
  fail: { tone: 'danger', icon: 'close' },
  skip: { tone: 'neutral', icon: 'minus' },
}
