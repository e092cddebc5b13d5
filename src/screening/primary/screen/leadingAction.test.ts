/*
 * Checks which button leads at the foot of the screen. A row starts from a filled traveller in the
 * step `who`, changes the state in place and then compares the answer of `leadingAction`, so it
 * states only what differs from a traveller who is ready to be saved.
 */
import { expect, it, vi } from 'vitest'
import type { CaptureState } from '../captureState'
import { fillTraveller, openDesk } from '../testing'
import { type LeadingAction, leadingAction } from './leadingAction'

/**
 * This origin requires a follow-up, so unanswered symptoms hold back the save until they are
 * answered or the last step is open.
 */
function comeFromKenya(state: CaptureState) {
  state.journey.origin = 'KE'
  return state
}

// An expected null means that no button leads: the card has no next step to offer while the save
// is held back.
it.each<[LeadingAction | null, string, (state: CaptureState) => void]>([
  ['next', 'in a step that lacks something', state => (state.form.name = '')],
  ['save', 'once nothing is missing', () => {}],
  [
    null,
    'on the card of one who cannot be saved',
    state => Object.assign(state, { activeStep: null, shiftConfirmed: false }),
  ],
  ['save', 'in the last step', state => (state.activeStep = 'health')],
  ['save', 'on the card', state => (state.activeStep = null)],
  ['read', 'beside a pasted text', state => (state.pasteOpen = true)],
  ['symptomatic', 'with a fever', state => (state.form.temp = '38')],
  ['next', 'to the health check of one from a listed country', comeFromKenya],
  [
    null,
    'on the card of one from a listed country',
    state => Object.assign(comeFromKenya(state), { activeStep: null }),
  ],
  [
    'save',
    'in the health check of one from a listed country',
    state => Object.assign(comeFromKenya(state), { activeStep: 'health' }),
  ],
  [
    'save',
    'once one from a listed country has no symptoms',
    state => (comeFromKenya(state).form.symptoms = 0),
  ],
])('leads on by %j %s', async (action, _, change) => {
  vi.spyOn(console, 'log').mockReturnValue()
  const desk = await openDesk()
  fillTraveller(desk)
  desk.state.activeStep = 'who'
  change(desk.state)
  expect(leadingAction(desk.state, desk.derived)).toBe(action)
  desk.close()
})
