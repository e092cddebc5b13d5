import { errorText } from '@/records/logger/errorText'

/**
 * For a call that the capture can do without: a camera that will not focus, pause or stop is no
 * reason to keep a traveller waiting. Gives null when it fails.
 */
export async function quietly<Answer>(call: Promise<Answer>): Promise<Answer | null> {
  try {
    return await call
  } catch (error) {
    console.debug('[capture] call failed:', errorText(error))
    return null
  }
}
