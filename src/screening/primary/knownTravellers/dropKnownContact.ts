import { blankTraveller, type CaptureState } from '../captureState'

/** Takes back the contact details that earlier visits filled in; what was typed since stays. */
export function dropKnownContact(state: CaptureState) {
  const { journey, returningFilled: filled } = state
  if (journey.email === filled.email) journey.email = ''
  if (journey.phone === filled.phone) journey.phone = ''
  state.returningFilled = blankTraveller().returningFilled
}
