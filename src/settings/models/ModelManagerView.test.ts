/*
 * Drives the model settings screen as a user would: by pressing buttons named by their spoken
 * labels and reading the text that appears. The first test follows one model from download to
 * removal. The second starts a download on cellular, answers the question and then leaves the
 * screen.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { appears, find, goTo, openScreen, press, shown, textOf } from '@/shell/testing'
import { resumeDownload } from './modelManager'
import { getModelState } from './modelStates'

const FACE = 'Face-match embedding (FaceNet)'

beforeEach(async () => {
  startPhone()
  await openScreen('/settings/castrel-models')
})

test('a model is downloaded through a pause, counted, and removed after a question', async () => {
  expect(textOf()).not.toContain('fixture')
  await press(`Download ${FACE}`)
  await appears('0.2 MB of 1.0 MB · 17%')
  await press(`Pause ${FACE}`)
  // A paused model counts as queued. The nine listed models give 1 + 8; the fixture entry of the
  // catalogue is not among them.
  expect(shown('.figure-tile')).toEqual(['1 Queued', '0 Ready', '0 Error', '8 Missing'])
  await press(`Resume ${FACE}`)
  await appears('4 MB Storage 0 Queued 1 Ready')
  await press(`Remove ${FACE}`)
  await appears(`Remove "${FACE}"? You can re-download it later. This frees 4 MB.`)
  const dialog = 'ion-alert:not(.overlay-hidden)'
  await vi.waitFor(() => expect(document.querySelector(dialog)).not.toBeNull())
  // The search is kept to the open alert, because the page behind it has a Remove button too.
  find('Remove', document.querySelector(dialog) ?? undefined)?.click()
  await appears(/0 MB Storage.*Removed/)
}, 15_000)

test('the cellular question is answered from here, and leaving ends the download', async () => {
  Object.defineProperty(navigator, 'connection', { value: { type: 'cellular' } })
  // Not awaited, since the promise stays pending until the question is answered. `ensureModel`
  // would refuse this model, whose entry says `bundled: false`.
  void resumeDownload('translate-en-fr')
  await appears('This model is 30 MB. Downloading now will use cellular data.')
  await press('Wait for Wi-Fi', 'Resume Translate English <-> French', 'Download now')
  await appears('Downloading Pause')
  await goTo('/home')
  const cancelled = { status: 'missing', lastError: 'cancelled' }
  await vi.waitFor(() => expect(getModelState('translate-en-fr')).toMatchObject(cancelled))
}, 15_000)
