/*
 * Drives the real sign-in form against a practice server and checks what the user reads, where the
 * router leads and what stays in storage. Each test begins with empty storage, a new server and a
 * mounted form; openForm then plays a new tab, which loses the session but keeps what the device
 * has saved. Most cases therefore sign in online first, reopen the form, take away the network or
 * make the server fail, and sign in again. The last group follows the PIN and the session marks
 * from one officer to the next.
 */
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { AUTH_KEY, readSession } from '@/records/access/session'
import {
  enrollPin,
  hasPin,
  isBiometricEnabled,
  setBiometricEnabled,
} from '@/shell/plugins/biometric'
import { PRACTICE_PASSWORD } from '../../../app-server/accounts'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { currentUser } from './currentUser'
import { isSessionEnded } from './endedSessions'
import { restoreSession } from './restoreSession'
import SignInForm from './SignInForm.vue'

const CREDENTIALS_KEY = 'POE_OFFLINE_CREDS'
const NO_CACHE = 'You are offline and no cached credentials were found.'

let server: AppServer
let router: Router
let form: VueWrapper

// jsdom has no layout to scroll.
Element.prototype.scrollIntoView = () => {}

beforeEach(() => {
  // Only here is the device's storage emptied. openForm leaves it alone, so saved credentials and
  // the PIN last through a whole test.
  localStorage.clear()
  server = connectAppServer()
  for (const method of ['info', 'warn', 'groupCollapsed'] as const) {
    vi.spyOn(console, method).mockReturnValue()
  }
  openForm()
})

function openForm() {
  sessionStorage.clear()
  currentUser.value = null
  const component = { template: '<div />' }
  const routes = ['/', '/home', '/welcome'].map(path => ({ path, name: path, component }))
  router = createRouter({ history: createMemoryHistory(), routes })
  form = mount(SignInForm, { global: { plugins: [router] } })
}

/** Fills the form in and waits until it has decided. */
async function signIn(login = 'screener', password = PRACTICE_PASSWORD) {
  await form.get('[autocomplete=username]').setValue(login)
  await form.get('[autocomplete=current-password]').setValue(password)
  await form.trigger('submit')
  // The throw makes waitFor try again until a user is set or a message shows; checking a password
  // against saved credentials takes a while.
  await vi.waitFor(() => {
    if (!currentUser.value && !form.find('strong').exists()) throw new Error('undecided')
  })
  // The user is set before the navigation has settled, so the route can be tested only after this.
  await flushPromises()
  return form.find('strong').exists() ? form.get('[role=alert]').text() : 'signed in'
}

function loseNetwork() {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
}

const EMAIL = 'screener@border.example'

function deactivate() {
  for (const account of server.state.accounts) account.is_active = false
}

const refuseWith = (status: number, body: object) => server.fail('/auth/login', { status, body })

const passwordField = () => form.get<HTMLInputElement>('[autocomplete=current-password]').element

describe('with the server in reach', () => {
  it('starts a session and shows the welcome, or the home page to those who know it', async () => {
    // The blanks are cut off before sending but the capital stays; only the text hashed for
    // offline use is put in small letters.
    expect(await signIn(' Screener ')).toBe('signed in')
    expect(server.requests[0]?.body).toEqual({ login: 'Screener', password: PRACTICE_PASSWORD })
    expect(readSession()).toMatchObject({
      username: 'screener',
      _permissions: { can_do_primary_screening: true, can_do_secondary_screening: false },
      _server_key: 'https://server.test/staging/api',
    })
    // The stored session and the live one must agree, or a reload would bring back another user
    // state.
    expect(readSession()).toEqual(currentUser.value)
    expect(router.currentRoute.value.path).toBe('/welcome')

    localStorage.setItem(`welcome.skip_for_user_${readSession()?.id}`, '1')
    openForm()
    await signIn()
    expect(router.currentRoute.value.path).toBe('/home')
  })

  it.each([
    ['fails', () => Promise.reject(new Error('no network'))],
    ['stalls', () => new Promise<never>(() => {})],
  ])('shows the home page, whatever was open, when the welcome %s', async (_, component) => {
    // The page open before may belong to somebody else's work, so a failed welcome must not leave
    // the new user on it.
    router.addRoute({ path: '/Users', component: { template: '<div />' } })
    // A route added under a name already taken replaces the earlier one.
    router.addRoute({ path: '/welcome', name: '/welcome', component })
    await router.push('/Users')
    expect(await signIn()).toBe('signed in')
    expect(router.currentRoute.value.path).toBe('/home')
    expect(passwordField().disabled).toBe(false)
  })

  it.each([
    ['the hint', { hint: 'Ask your supervisor.' }, 'Ask your supervisor.'],
    [
      'every invalid field',
      { validation_errors: { login: ['Too short.'], password: ['Too old.', 'Too weak.'] } },
      'Too short. Too old. Too weak.',
    ],
    [
      'its reason in words',
      { validation_errors: {}, message: 'Too many tries.' },
      'Too many tries.',
    ],
    ['no detail', undefined, ''],
  ])(
    'shows a refusal with %s, and does not look for saved credentials',
    async (_, error, detail) => {
      // Saves credentials that would let the user in, so a refusal that fell back on them would
      // show up as a sign-in.
      await signIn()
      openForm()
      server.fail('/auth/login', {
        status: 423,
        body: { success: false, message: 'Locked.', error },
      })
      // The message and its detail are separate elements, so their texts meet without a blank.
      expect(await signIn()).toBe(`Locked.${detail}`)
      expect(passwordField().value).toBe('')
      expect(readSession()).toBe(null)
    },
  )

  it('takes an answer without a user id for a refusal', async () => {
    const data = { role_key: 'SCREENER', is_active: true }
    // Status 200 and success are not enough: without an id there is no user to start a session
    // for.
    server.fail('/auth/login', { status: 200, body: { success: true, data } })
    expect(await signIn()).toBe('Login failed.')
    expect(sessionStorage.getItem(AUTH_KEY)).toBe(null)
  })
})

describe('with saved credentials', () => {
  beforeEach(async () => {
    // Signing in online fills the credential cache; the new form then starts without a session.
    await signIn()
    openForm()
  })

  it('signs in without network, whatever the capitals of the login', async () => {
    loseNetwork()
    expect(await signIn(' SCREENER')).toBe('signed in')
    expect(readSession()).toMatchObject({ username: 'screener', _offline_login: true })
  })

  it('signs in when the server stays silent for 10 seconds', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    server.fail('/auth/login', { delayMs: 60_000 })
    // Not awaited yet, because the clock has to be moved while the attempt is under way.
    const outcome = signIn()
    // The answer would come after 60 seconds, so at 10 the form has to have given up waiting by
    // itself.
    await vi.advanceTimersByTimeAsync(10_000)
    vi.useRealTimers()
    expect(await outcome).toBe('signed in')
  })

  it('signs in with the saved password, and no other, while the server is out of order', async () => {
    // Two attempts follow, so the failure is asked for twice.
    server.fail('/auth/login', { status: 503, body: { success: false, message: 'Back at 6' } }, 2)
    expect(await signIn('screener', 'another password')).toContain('Back at 6')
    expect(await signIn()).toBe('signed in')
  })

  it('refuses another password as if nothing were saved, and keeps what was typed', async () => {
    loseNetwork()
    // A blank after the password counts, unlike one around the login: the hashed texts differ in
    // their last character.
    expect(await signIn('screener', `${PRACTICE_PASSWORD} `)).toContain(NO_CACHE)
    expect(passwordField().value).toBe(`${PRACTICE_PASSWORD} `)
  })

  it('knows only the last person who signed in online', async () => {
    // There is one entry for the whole device, so this sign-in overwrites the screener's.
    await signIn('secondary')
    loseNetwork()
    openForm()
    expect(await signIn('screener')).toContain(NO_CACHE)
    openForm()
    expect(await signIn('secondary')).toBe('signed in')
  })

  const NOT_ALLOWED = { success: false, message: 'No.' }

  // The saved entry goes only if the refused login and password hash to it. An e-mail works too,
  // because forgetRefusedCredentials then tries the user name as well. A mistyped password or
  // another login gives a different hash, so the entry stays. It also stays after a 403 without
  // the server's own success field, and after a 429, which says nothing about the password.
  it.each([
    ['a deactivated account', () => deactivate(), [], NO_CACHE],
    ['a deactivated account that gives its e-mail', () => deactivate(), [EMAIL], NO_CACHE],
    ['a password that was changed', () => refuseWith(401, NOT_ALLOWED), [], NO_CACHE],
    ['a mistyped password', () => {}, ['screener', 'border-2062'], 'signed in'],
    ['somebody else', () => refuseWith(403, NOT_ALLOWED), ['secondary'], 'signed in'],
    ['a gateway', () => refuseWith(403, { message: 'Forbidden' }), [], 'signed in'],
    ['too many tries', () => refuseWith(429, NOT_ALLOWED), [], 'signed in'],
  ] as const)(
    'a refusal of %s decides who signs in without network',
    async (_, happen, typed, then) => {
      happen()
      // An empty list falls back on the defaults of signIn, which are the saved credentials.
      expect(await signIn(...typed)).not.toBe('signed in')
      loseNetwork()
      openForm()
      expect(await signIn()).toContain(then)
    },
  )

  it('forgets them once the application talks to another server', async () => {
    loseNetwork()
    // The entry's serverKey no longer equals serverScopeKey, so it is removed before the password
    // is even hashed.
    globalThis.SERVER_URL = 'https://other.test/api'
    expect(await signIn()).toContain(NO_CACHE)
    expect(localStorage.getItem(CREDENTIALS_KEY)).toBe(null)
  })

  it('salts the password, and still takes what older installations saved without', async () => {
    // Takes salt and hash out and keeps the rest; the older entry built below still needs the
    // matching serverKey.
    const { salt, hash, ...entry } = JSON.parse(localStorage.getItem(CREDENTIALS_KEY) ?? '')
    await signIn()
    // Login and password are the same, so only a new random salt can make the hash differ.
    expect(JSON.parse(localStorage.getItem(CREDENTIALS_KEY) ?? '').hash).not.toBe(hash)

    const text = new TextEncoder().encode(`screener:${PRACTICE_PASSWORD}`)
    const plain = Buffer.from(await crypto.subtle.digest('SHA-256', text)).toString('hex')
    // JSON.stringify drops the undefined iterations. With no salt either, hashLike takes the
    // single SHA-256.
    const older = { ...entry, hash: plain, iterations: undefined }
    localStorage.setItem(CREDENTIALS_KEY, JSON.stringify(older))
    loseNetwork()
    openForm()
    expect(await signIn()).toBe('signed in')
  })
})

it('tells apart a device without network and a server out of reach', async () => {
  // Nothing is saved in this test, so neither attempt can fall back and each shows its own
  // message.
  server.fail('/auth/login', { drop: true })
  expect(await signIn()).toContain('Unable to reach the server.')
  loseNetwork()
  openForm()
  expect(await signIn()).toContain(NO_CACHE)
})

describe('the PIN of the last officer', () => {
  beforeEach(async () => {
    await signIn()
    await enrollPin('123456')
    setBiometricEnabled(true)
  })

  /** As the application starts after an update from a version that noted no user. */
  function update() {
    localStorage.removeItem('app.lock.pin_user')
    // The session still running in this tab tells whose PIN it is, so the user is noted again.
    restoreSession()
  }

  it.each([
    ['stays when they sign in again', () => {}, 'screener', true],
    ['ends with the fingerprint when another one signs in', () => {}, 'secondary', false],
    ['is still theirs after an update', update, 'screener', true],
    ['ends after an update, too', update, 'secondary', false],
  ])('%s', async (_, happen, next, stays) => {
    happen()
    // Copied before openForm empties the storage, to stand for a tab that the first officer left
    // open.
    const tab = { ...sessionStorage }
    openForm()
    expect(await signIn(next)).toBe('signed in')
    expect([hasPin(), isBiometricEnabled()]).toEqual([stays, stays])
    // The new session began after any end, so it carries the device's current mark.
    expect(isSessionEnded()).toBe(false)
    // Another tab of theirs would offer to set a new PIN.
    Object.assign(sessionStorage, tab)
    // The copy puts the old tab's mark back. If the PIN ended, the device has a newer mark and the
    // old session is over; if it stayed, the session goes on.
    expect(isSessionEnded()).toBe(!stays)
  })
})
