/*
 * Looks up earlier visits of the traveller on the form and writes the findings into the shared
 * capture state. The returned function asks the device first and then the server, whose answer
 * replaces the local one. Both answers arrive late, so each is applied only if no newer lookup has
 * started and the name is unchanged. The closure remembers whose visits are shown and the running
 * server request, so successive lookups have to go through the same returned function.
 */
import { readSession } from '@/records/access/session'
import { hapticSuccess } from '@/shell/plugins/haptics'
import { isOnline } from '@/shell/screen/isOnline'
import type { CaptureState } from '../captureState'
import { isTypingInStep } from '../form/fieldFocus'
import { visibleText } from '../form/visibleText'
import { fillContactFromReturning } from '../journey/journeyAutofill'
import { journeyFields } from '../journey/journeyFields'
import { dropKnownContact } from './dropKnownContact'
import { type TravellerLookupRequest, visitsOnDevice, visitsOnServer } from './earlierVisits'
import type { ReturningTraveller } from './returningTraveller'
import { travellerKeyOf } from './travellerKey'
import { visitIndex } from './visitIndex'

const MAX_ADDRESSES = 3

function lookupRequestOf({ form, journey }: CaptureState): TravellerLookupRequest {
  // Contact details pass through journeyFields, so the lookup compares them as a record would
  // store them, and a ticked noContact sends neither.
  const { email, phone_number } = journeyFields(journey, form.direction)
  return {
    travel_document_number: form._passport_doc_number || null,
    traveler_nationality_country_code: form._passport_nationality || null,
    traveler_full_name: visibleText(form.name) || null,
    traveler_dob: form._passport_dob_iso || null,
    gender: form.gender,
    email,
    phone_number,
  }
}

const isDocumentKey = (key: string) => key.startsWith('DOC|')

export function returningLookup(state: CaptureState) {
  const index = visitIndex()
  /** Whose earlier visits the form shows. */
  let shownKey = ''
  // Belongs to the latest lookup; the next one aborts it before asking again.
  let question = new AbortController()

  /** Contact details that the officer is writing, or has taken out again, are theirs. */
  function isContactTaken() {
    const { journey, returningFilled: filled, activeStep } = state
    // A field that was filled and is now empty was cleared by hand. One such field is enough to
    // stop the filling of both.
    const isEmptied = (filled.email && !journey.email) || (filled.phone && !journey.phone)
    return Boolean(isEmptied) || (activeStep === 'contact' && isTypingInStep())
  }

  function applyReturningTraveller(traveller: ReturningTraveller, key: string) {
    state.returningTraveller = traveller
    shownKey = key
    const { journey, recentJourney, returningFilled } = state
    const filled = isContactTaken() ? [] : fillContactFromReturning(journey, traveller)
    if (filled.length > 0) {
      // Keeps the values as they now stand in the form, since dropKnownContact recognizes
      // untouched ones by equality.
      state.returningFilled = {
        email: filled.includes('email') ? journey.email : returningFilled.email,
        phone: filled.includes('phone') ? journey.phone : returningFilled.phone,
        travellerKey: key,
      }
      hapticSuccess()
    }
    const { address_text: address } = traveller
    if (address && !recentJourney.addresses.includes(address)) {
      // With A, B and C on offer, a new D gives D, A, B.
      recentJourney.addresses = [address, ...recentJourney.addresses].slice(0, MAX_ADDRESSES)
    }
  }

  /** Another document is another traveller, who must not get the contact details of the first. */
  function dropContactOfOther(key: string) {
    const { travellerKey } = state.returningFilled
    // Both keys must come from documents: a change from another kind of key to a document may be
    // the same person identified better.
    const isOther = [key, travellerKey].every(isDocumentKey) && key !== travellerKey
    if (isOther) dropKnownContact(state)
    // Read from state again, because dropKnownContact has replaced the returningFilled object.
    state.returningFilled.travellerKey = key
  }

  /** Shows what earlier screenings tell of the traveller, first from this device. */
  async function lookupReturningTraveller() {
    // Raised before the check for a key, so that even a lookup that ends early makes older ones
    // stale.
    state.lookupSequence += 1
    const lookup = state.lookupSequence
    const { name } = state.form
    // Whoever is writing another name has another traveller.
    const isLatest = () => lookup === state.lookupSequence && name === state.form.name
    question.abort()
    question = new AbortController()
    const key = travellerKeyOf(lookupRequestOf(state))
    if (!key) {
      state.returningTraveller = null
      return
    }
    dropContactOfOther(key)
    // Built anew because the step before may have cleared the email and phone of the previous
    // traveller.
    const request = lookupRequestOf(state)
    const user = readSession()

    // A failing local search counts as finding nothing, so the server is still asked.
    const onDevice = await visitsOnDevice(request, user?.poe_code, index).catch(error => {
      console.error('[PS] local traveller lookup', error)
      return null
    })
    if (!isLatest()) return
    // A repeated lookup for the same key leaves the earlier summary in place while the server is
    // asked.
    if (onDevice) applyReturningTraveller(onDevice, key)
    else if (key !== shownKey) state.returningTraveller = null

    const canAsk = isOnline.value && Boolean(globalThis.SERVER_URL)
    const onServer = canAsk ? await visitsOnServer(request, user?.id, question.signal) : null
    if (!isLatest()) return
    // undefined, a request without an answer, leaves the display alone; null clears it unless the
    // device knew something.
    if (onServer) applyReturningTraveller(onServer, key)
    else if (!onDevice && onServer === null) state.returningTraveller = null
  }

  return lookupReturningTraveller
}
