/*
 * Names a source for each part of the form by comparing its present value with the one filled in.
 * A boarding pass goes before a value carried over.
 */
import type { CaptureState } from '../captureState'
import type { AutofillSources } from '../documents/documentProvenance'

/** Where the values on the form came from, as far as nobody has changed them since. */
export function autofillSources(state: CaptureState): AutofillSources {
  const { form, journey, passFilled, returningFilled, carriedParts } = state
  // Two empty texts are equal as well, so without the first test an untouched field would be
  // credited to a source.
  const isKept = (value: string, filled: string) => value !== '' && value === filled
  const carried = (part: 'origin' | 'conveyance') => (carriedParts.includes(part) ? 'CARRY' : null)
  const isKnownContact =
    isKept(journey.email, returningFilled.email) || isKept(journey.phone, returningFilled.phone)
  return {
    identity: form._capture_method || null,
    origin: isKept(journey.origin, passFilled.origin) ? 'BOARDING_PASS' : carried('origin'),
    conveyance: isKept(journey.conveyanceId, passFilled.conveyanceId)
      ? 'BOARDING_PASS'
      : carried('conveyance'),
    contact: isKnownContact ? 'RETURNING' : null,
  }
}
