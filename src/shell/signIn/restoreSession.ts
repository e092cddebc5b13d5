/*
 * Decides whether the session stored in this tab goes on. One that is complete, fits this server
 * and has not been ended is brought up to date, written back if that changed it, and then
 * published through currentUser. Anything else that was stored is removed together with the user's
 * drafts, and currentUser is left as it was.
 */
import { applyRoleAlias } from '@/records/access/roles'
import { AUTH_KEY, type AuthSession, readSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import { claimPin } from '@/shell/plugins/biometric'
import { currentUser } from './currentUser'
import { isSessionEnded } from './endedSessions'
import { permissionFlagsForRole } from './permissionFlags'
import { serverScopeKey } from './serverScope'
import { clearSessionDrafts } from './sessionDrafts'
import { logSession } from './sessionLog'

/**
 * Takes up the session that a reload of the page interrupted, if this server may still trust it.
 * False when there was none.
 */
export function restoreSession(): boolean {
  const stored = sessionStore.get(AUTH_KEY)
  // Tested on the raw text: broken JSON is not null, so it goes on to be cleared below.
  if (stored === null) {
    clearSessionDrafts()
    return false
  }
  const session = readSession()
  if (session && isComplete(session) && isOfThisServer(session) && !isSessionEnded()) {
    currentUser.value = bringUpToDate(session)
    claimPin(session.id)
    logSession('Session restored', currentUser.value)
  } else {
    warnOfStale(parseJson(stored))
    sessionStore.remove(AUTH_KEY)
    clearSessionDrafts()
  }
  // Also true when the session was refused, since something was stored.
  return true
}

function isComplete(session: AuthSession) {
  return session.is_active === true && typeof session._logged_in_at === 'string'
}

function isOfThisServer({ _server_key: key }: AuthSession) {
  // A session without a key passes here and gets this server's key in bringUpToDate.
  return typeof key !== 'string' || key === serverScopeKey()
}

/** Older installations stored sessions without a server, and roles by keys that are gone. */
function bringUpToDate(stored: AuthSession): AuthSession {
  let session = applyRoleAlias(stored)
  // Another object means another role key, so the flags stored for the old one must be worked out
  // anew.
  if (session !== stored) {
    session = { ...session, _permissions: permissionFlagsForRole(session.role_key) }
  }
  if (typeof session._server_key !== 'string') {
    session = { ...session, _server_key: serverScopeKey() }
    console.info('[POE AUTH] Legacy session adopted current server key')
  }
  if (session !== stored) sessionStore.set(AUTH_KEY, JSON.stringify(session))
  return session
}

function warnOfStale(stored: unknown) {
  if (!isRecord(stored)) return
  // Only whether a field is filled reaches the console, not its value.
  const present = (field: string) => Boolean(stored[field])
  console.warn('[POE AUTH] Stale/invalid session cleared', {
    id: present('id'),
    is_active: present('is_active'),
    _logged_in_at: present('_logged_in_at'),
  })
}
