import { looseText } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { type FollowupFailure, followupApiRequest } from './followupApi'
import { isDetail } from './travellerFollowup'

export type PhoneNumbers = ReturnType<typeof usePhoneNumbers>

/** The queue's rows carry no number, so it is fetched while the officer reads the row's actions. */
export function usePhoneNumbers() {
  /** Empty for a traveller who left none. */
  const known = new Map<string, string>()
  const fetching = new Map<string, Promise<void>>()
  const failures = new Map<string, FollowupFailure>()

  function remember(id: string, phone: string) {
    known.set(id, phone)
    failures.delete(id)
  }

  async function fetchPhone(id: string) {
    const answer = await followupApiRequest([id], { isWhole: isDetail })
    if (answer.failure) failures.set(id, answer.failure)
    else remember(id, looseText(answer.data.phone_e164))
    fetching.delete(id)
  }

  function prefetchFollowupPhone(id: string) {
    if (known.get(id) || fetching.has(id) || !isOnline.value) return
    fetching.set(id, fetchPhone(id))
  }

  /** Waits for a number that is on its way; the failure is that of the last request for it. */
  async function numberOf(id: string) {
    if (!known.has(id) && !failures.has(id)) prefetchFollowupPhone(id)
    if (!known.get(id)) await fetching.get(id)
    return { phone: known.get(id), failure: failures.get(id) }
  }

  return { remember, prefetchFollowupPhone, numberOf }
}
