import type { Router } from 'vue-router'
import { isRecord } from '@/records/guards'
import { deviceStorage, sessionStore } from '@/records/keyValueStorage'
import { applyRoleAlias } from '@/records/roles'
import { adoptDevice, loadBootstrap } from '@/records/server/bootstrap'
import { withTimeout } from '@/records/server/withTimeout'
import { AUTH_KEY, type AuthSession } from '@/records/session'
import { t } from '@/shell/language/translate'
import { currentUser } from './currentUser'
import { cacheOfflineCredentials, matchOfflineCredentials } from './offlineCredentials'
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
  if (navigator.onLine) {
    try {
      return await signInOnline(login, password)
    } catch (error) {
      const timedOut = error instanceof DOMException && error.name === 'AbortError'
      console.warn(
        `[POE AUTH] Online login failed, trying offline cache${timedOut ? ' (timed out)' : ''}`,
      )
    }
  }
  return signInOffline(login, password)
}

/**
 * Puts a new session to work. The address may name any screen by now, so the way leads over the
 * home page, which every role may open and which needs no file: a welcome guide that is slow to
 * load, or never does, leaves the user there.
 */
export async function afterSignIn(session: AuthSession, router: Router) {
  void loadBootstrap({ force: true, userId: Number(session.id) || 0 })
  await router.replace('/home')
  if (deviceStorage.get(`welcome.skip_for_user_${session.id}`) !== '1') {
    router.replace('/welcome').catch(error => {
      console.warn('[POE AUTH] First screen did not open:', error)
    })
    // A guide that is loaded already opens within this turn, and the home page does not flash.
    await new Promise(resolve => setTimeout(resolve))
  }
  currentUser.value = session
}

async function signInOnline(login: string, password: string): Promise<SignInOutcome> {
  const answer = await requestSignIn(login, password)
  if (answer.success !== true) return { refusal: readRefusal(answer) }
  const user = applyRoleAlias(answer.data)
  if (!isSignedInUser(user)) return { refusal: readRefusal({}) }

  const session = startSession(user)
  await adoptDevice(answer.device, session.id)
  await cacheOfflineCredentials(login, password, session)
  logSession('Signed in', session)
  return { session }
}

function requestSignIn(login: string, password: string): Promise<Record<string, unknown>> {
  return withTimeout(SIGN_IN_TIMEOUT_MS, async signal => {
    const response = await fetch(`${globalThis.SERVER_URL}/auth/login`, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        Accept: 'application/json',
        'X-Requested-With': 'XMLHttpRequest',
      },
      body: JSON.stringify({ login, password }),
      signal,
    })
    const answer: unknown = await response.json()
    return isRecord(answer) ? answer : {}
  })
}

async function signInOffline(login: string, password: string): Promise<SignInOutcome> {
  const cached = applyRoleAlias(await matchOfflineCredentials(login, password))
  if (!cached) return { refusal: navigator.onLine ? unreachable() : neverSignedInHere() }
  try {
    const session = startSession({ ...cached, _offline_login: true })
    logSession('Signed in offline', session)
    return { session }
  } catch {
    return { refusal: unreachable() }
  }
}

/** Stores the session; throws when the phone does not take it. */
function startSession(user: AuthSession): AuthSession {
  const session = {
    ...user,
    _permissions: permissionFlagsForRole(user.role_key),
    _logged_in_at: new Date().toISOString(),
    _server_key: serverScopeKey(),
  }
  if (!sessionStore.set(AUTH_KEY, JSON.stringify(session))) throw new Error('Session not stored')
  return session
}

function isSignedInUser(user: unknown): user is AuthSession {
  return isRecord(user) && Boolean(user.id)
}

function readRefusal({ message, error }: Record<string, unknown>): SignInRefusal {
  return {
    message: message ? String(message) : t('Login failed.'),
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
