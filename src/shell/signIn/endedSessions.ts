import { deviceStorage, sessionStore } from '@/records/keyValueStorage'
import { newClientUuid } from '@/records/recordEnvelope'

// A copied tab brings its session along, so one tab can end what another still holds. Both sides
// keep the same mark, not a time: the phone's clock may be set back.
const ON_DEVICE = 'app.lock.sessions_ended'
const IN_SESSION = 'app.lock.session_mark'

/** Ends the sessions that the tabs of this browser hold now, each at its next start or return. */
export function endAllSessions() {
  deviceStorage.set(ON_DEVICE, newClientUuid())
}

/** A session that begins now outlasts every end before it. */
export function markNewSession() {
  sessionStore.set(IN_SESSION, deviceStorage.get(ON_DEVICE) ?? '')
}

export function isSessionEnded() {
  const mark = deviceStorage.get(ON_DEVICE)
  return mark !== null && mark !== sessionStore.get(IN_SESSION)
}
