import { emitAppEvent } from '@/records/appEvents'
import { deviceStorage, sessionStore } from '@/records/keyValueStorage'
import { CAPTURE_DRAFT_KEY, RECENT_JOURNEY_KEY } from '@/records/storageKeys'

/**
 * Takes away what one user began, before another may see it; the capture form resets itself. What an
 * examiner has entered stays with its traveller, under the examiner's name.
 */
export function clearSessionDrafts() {
  sessionStore.remove(CAPTURE_DRAFT_KEY)
  deviceStorage.remove(RECENT_JOURNEY_KEY)
  emitAppEvent('poe-auth-cleared')
}
