import { AUTH_KEY, type AuthSession } from '@/records/access/session'
import { installDeviceFetch } from '@/records/server/deviceFetch'
import { type AppServer, type AppServerOptions, BASE_PATH, createAppServer } from './appServer'

const ORIGIN = 'https://server.test'

/** Asks the server itself, without the application; with a body it is a POST unless told otherwise. */
export async function ask(
  server: Pick<AppServer, 'fetch'>,
  path: string,
  body?: object,
  method = 'POST',
) {
  const options = body && { method, body: JSON.stringify(body) }
  const answer = await server.fetch(new Request(ORIGIN + BASE_PATH + path, options))
  return { status: answer.status, ...(await answer.json()) }
}

/** The session that a sign-in with this account leaves, without the sign-in. */
export function signInAs(server: AppServer, username: string): AuthSession {
  const account = server.state.accounts.find(candidate => candidate.username === username)
  if (!account) throw new Error(`No account ${username}`)
  const session = { ...account, _logged_in_at: new Date().toISOString() }
  sessionStorage.setItem(AUTH_KEY, JSON.stringify(session))
  return session
}

/** Puts a fresh stand-in server behind the application's own requests and signs an account in. */
export function connectAppServer(username = 'screener', setUp?: AppServerOptions): AppServer {
  const server = createAppServer(setUp)
  globalThis.SERVER_URL = ORIGIN + BASE_PATH
  globalThis.fetch = (input, init) => {
    const { signal, ...options } = init ?? {}
    const answer = server.fetch(new Request(input, options))
    if (!signal) return answer
    return new Promise((resolve, reject) => {
      const abort = () => reject(signal.reason)
      if (signal.aborted) return abort()
      signal.addEventListener('abort', abort, { once: true })
      answer.then(resolve, reject)
    })
  }
  globalThis.__poeFetchIntercepted = undefined
  installDeviceFetch()
  signInAs(server, username)
  return server
}
