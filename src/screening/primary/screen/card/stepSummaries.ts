/*
 * Boils the state of a capture down to one line of text for each step. An entry takes the raw
 * state and the values derived from it, translates its fixed words when it is called, and hands
 * the parts to `dotted`, which joins those that are not empty.
 */
import { t } from '@/shell/language/translate'
import { dotted } from '@/shell/wording'
import type { CaptureDerived } from '../../capture'
import type { CaptureState } from '../../captureState'
import { visibleText } from '../../form/visibleText'
import { findConveyance } from '../../journey/conveyance'
import type { CaptureStep } from '../../steps'
import { countryText } from '../allCountries'

const SEX_WORDS = { MALE: 'Male', FEMALE: 'Female' } as const
const SYMPTOM_WORDS = { 0: 'No symptoms', 1: 'Symptomatic' } as const

type Summary = (state: CaptureState, derived: CaptureDerived) => string

/** "Vehicle BAH 1234" */
export function conveyanceText({ conveyanceType, conveyanceId }: CaptureState['journey']) {
  // An identifier without a known type gives an empty string. The trim takes off the space that is
  // left when a type has no identifier, as in "On foot".
  const conveyance = findConveyance(conveyanceType)
  return conveyance ? `${t(conveyance.label)} ${conveyanceId}`.trim() : ''
}

/** What each step holds, in one line. */
export const STEP_SUMMARIES: Readonly<Record<CaptureStep, Summary>> = {
  who: ({ form }) => dotted(visibleText(form.name), form.gender && t(SEX_WORDS[form.gender])),
  journey: ({ journey, carriedParts }, { followUp }) =>
    dotted(
      followUp.required ? t('21-day follow-up') : '',
      countryText(journey.origin),
      journey.visited.length > 0 ? `+${journey.visited.length}` : '',
      conveyanceText(journey),
      carriedParts.length > 0 ? t('same as last traveller') : '',
    ),
  contact: ({ journey }) =>
    dotted(
      journey.noContact ? t('No email or phone') : journey.email || journey.phone,
      visibleText(journey.address),
    ),
  // Zero is an answer to the symptoms, hence the check against null: 36.8 and 0 give "36.8 °C · No
  // symptoms".
  health: ({ form }) =>
    dotted(
      form.temp.trim() && `${form.temp.trim()} °C`,
      form.symptoms !== null ? t(SYMPTOM_WORDS[form.symptoms]) : '',
    ),
}
