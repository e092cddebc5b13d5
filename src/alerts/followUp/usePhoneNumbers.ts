import { looseText } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { followupApiRequest } from './followupApi'

export type PhoneNumbers = ReturnType<typeof usePhoneNumbers>

/** The queue's rows carry no number, so it is fetched while the officer reads the row's actions. */
export function usePhoneNumbers() {
  const known = new Map<string, string>()
  const fetching = new Map<string, Promise<void>>()

  function remember(id: string, phone: string) {
    if (phone) known.set(id, phone)
  }

  async function fetchPhone(id: string) {
    // A failure only leaves the number unknown, which "Call" then says.
    const answer = await followupApiRequest([id])
    if (!answer.failure) remember(id, looseText(answer.data.phone_e164))
    fetching.delete(id)
  }

  function prefetchFollowupPhone(id: string) {
    if (known.has(id) || fetching.has(id) || !isOnline.value) return
    fetching.set(id, fetchPhone(id))
  }

  /** Waits for a number that is on its way. */
  async function numberOf(id: string) {
    if (!known.has(id)) await fetching.get(id)
    return known.get(id)
  }

  return { remember, prefetchFollowupPhone, numberOf }
}
