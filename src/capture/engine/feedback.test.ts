/*
 * Checks that the flash does not depend on the sound setting, and that toasts do not cut each
 * other short.
 */
import { expect, it, vi } from 'vitest'
import { playTone } from '@/shell/plugins/tone'
import { saveCaptureSettings } from '../settings/captureSettings'
import { pass, standInCamera } from '../testing'
import { capPulse, capToast, showToast, warnFeedback } from './feedback'

vi.mock('@/shell/plugins/tone')

it('flashes at every outcome, and sounds only while the sound is on', async () => {
  standInCamera()
  warnFeedback()
  await saveCaptureSettings({ sound: false })
  warnFeedback()
  expect(capPulse).toEqual({ kind: 'warn', n: 2 })
  // These three tones all belong to the first warning; the second one, with the sound off, added
  // only a pulse.
  expect(vi.mocked(playTone).mock.calls.map(([, , delay]) => delay)).toEqual([0, 0.14, 0.28])
})

it('gives a second toast its own full time', async () => {
  standInCamera()
  showToast('first')
  await pass(1000)
  showToast('second')
  // The first toast's timer would have fired at 1800 ms, well within this wait.
  await pass(1799)
  expect(capToast.msg).toBe('second')
  await pass(1)
  expect(capToast.msg).toBe('')
})
