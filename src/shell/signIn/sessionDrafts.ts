import { emitAppEvent } from '@/records/appEvents'
import { deviceStorage, sessionStore } from '@/records/keyValueStorage'

/** Takes away what one user began, before another may see it; the capture form resets itself. */
export function clearSessionDrafts() {
  sessionStore.remove('ps.draft.v1')
  deviceStorage.remove('ps.recent.v1')
  emitAppEvent('poe-auth-cleared')
}
