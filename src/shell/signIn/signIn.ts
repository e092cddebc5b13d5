import type { Router } from 'vue-router'
import { applyRoleAlias } from '@/records/access/roles'
import { AUTH_KEY, type AuthSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { sessionStore } from '@/records/keyValueStorage'
import { adoptDevice, loadBootstrap } from '@/records/server/bootstrap'
import { requestJson } from '@/records/server/requestJson'
import { looseText } from '@/records/values'
import { t } from '@/shell/language/translate'
import { endPinOfOther } from '@/shell/plugins/biometric'
import { skipsWelcome } from '@/shell/welcome/skipWelcome'
import { currentUser } from './currentUser'
import { endAllSessions, markNewSession } from './endedSessions'
import {
  cacheOfflineCredentials,
  forgetRefusedCredentials,
  matchOfflineCredentials,
} from './offlineCredentials'
import { permissionFlagsForRole } from './permissionFlags'
import { serverScopeKey } from './serverScope'
import { logSession } from './sessionLog'

const SIGN_IN_TIMEOUT_MS = 10_000

/** Why nobody was signed in, in words for the form. */
export interface SignInRefusal {
  message: string
  detail: string
  /** The server answered and said no: the password is not worth keeping. */
  byServer: boolean
}

export type SignInOutcome = { session: AuthSession } | { refusal: SignInRefusal }

/**
 * Asks the server first. Only when it cannot be reached do the credentials saved on this device
 * decide; its refusal is final.
 */
export async function checkCredentials(login: string, password: string): Promise<SignInOutcome> {
  const outcome = navigator.onLine ? await signInOnline(login, password) : null
  return outcome ?? signInOffline(login, password)
}

/**
 * Puts a new session to work. The address may name any screen by now, so the way leads over the
 * home page, which every role may open and which needs no file: a welcome guide that is slow to
 * load, or never does, leaves the user there.
 */
export async function afterSignIn(session: AuthSession, router: Router) {
  void loadBootstrap({ force: true, userId: Number(session.id) || 0 })
  await router.replace('/home')
  if (!skipsWelcome(session)) {
    router.replace('/welcome').catch(error => {
      console.warn('[POE AUTH] First screen did not open:', error)
    })
    // A guide that is loaded already opens within this turn, and the home page does not flash.
    await new Promise(resolve => setTimeout(resolve))
  }
  currentUser.value = session
}

/** Null when the server has not decided, or the phone cannot keep what it decided. */
async function signInOnline(login: string, password: string): Promise<SignInOutcome | null> {
  const { body, status, failure } = await requestJson('/auth/login', {
    body: { login, password },
    headers: { 'X-Requested-With': 'XMLHttpRequest' },
    timeoutMs: SIGN_IN_TIMEOUT_MS,
  })
  if (!body) return giveUpOnline(failure === 'timeout' ? ' (timed out)' : '')
  if (status >= 500) {
    // A server that is out of order has not judged the password; its words may still explain.
    const offline = await signInOffline(login, password)
    return 'session' in offline ? offline : { refusal: { ...readRefusal(body), byServer: false } }
  }
  if (body.success !== true) {
    const isOwnWord = body.success === false && (status === 401 || status === 403)
    if (isOwnWord) await forgetRefusedCredentials(login, password)
    return { refusal: readRefusal(body) }
  }
  const user = applyRoleAlias(body.data)
  if (!isSignedInUser(user)) return { refusal: readRefusal({}) }

  const session = startSession(user)
  if (!session) return giveUpOnline()
  await adoptDevice(body.device, session.id)
  await cacheOfflineCredentials(login, password, session)
  logSession('Signed in', session)
  return { session }
}

function giveUpOnline(reason = '') {
  console.warn(`[POE AUTH] Online login failed, trying offline cache${reason}`)
  return null
}

async function signInOffline(login: string, password: string): Promise<SignInOutcome> {
  const cached = applyRoleAlias(await matchOfflineCredentials(login, password))
  if (!cached) return { refusal: navigator.onLine ? unreachable() : neverSignedInHere() }
  const session = startSession({ ...cached, _offline_login: true })
  if (!session) return { refusal: unreachable() }
  logSession('Signed in offline', session)
  return { session }
}

/** Stores the session; null when the phone does not take it. */
function startSession(user: AuthSession): AuthSession | null {
  const session = {
    ...user,
    _permissions: permissionFlagsForRole(user.role_key),
    _logged_in_at: new Date().toISOString(),
    _server_key: serverScopeKey(),
  }
  // Another tab of the last user would offer anybody to set a new PIN.
  if (endPinOfOther(user.id)) endAllSessions()
  markNewSession()
  return sessionStore.set(AUTH_KEY, JSON.stringify(session)) ? session : null
}

function isSignedInUser(user: unknown): user is AuthSession {
  return isRecord(user) && Boolean(user.id)
}

function readRefusal({ message, error }: Record<string, unknown>): SignInRefusal {
  return {
    message: looseText(message) || t('Login failed.'),
    detail: isRecord(error) ? readDetail(error) : '',
    byServer: true,
  }
}

function readDetail({ reason, hint, validation_errors, message }: Record<string, unknown>) {
  const faults = isRecord(validation_errors)
    ? Object.values(validation_errors).flat().join(' ')
    : ''
  return String(reason || hint || faults || message || '')
}

const unreachable = (): SignInRefusal => ({
  message: t('Unable to reach the server.'),
  detail: t('Check your network connection and try again.'),
  byServer: false,
})

const neverSignedInHere = (): SignInRefusal => ({
  message: t('You are offline and no cached credentials were found.'),
  detail: t('Connect to the internet and sign in once to enable offline login on this device.'),
  byServer: false,
})
