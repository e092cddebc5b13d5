import { vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { NAMED_PASSES } from '../../app-server/practice/data/passes'
import { issueNamedPass } from '../../app-server/practice/passes'
import { referenceOf } from './passText'

export type PassName = keyof typeof NAMED_PASSES

export const tokenOf = (name: PassName) => NAMED_PASSES[name].token
export const refOf = (name: PassName) => referenceOf(tokenOf(name))

/** A screener's phone, and a server that has issued the named passes. */
export function startWithPasses() {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  sessionStorage.clear()
  const server = startPhone()
  for (const pass of Object.values(NAMED_PASSES)) issueNamedPass(server.state, pass)
  return server
}

/** The next request gets the sign-in page of a public network. */
export function answerWithPage() {
  const send = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    if (!String(input).includes('self-screen')) return send(input, init)
    globalThis.fetch = send
    return new Response('<html>Welcome to the airport network</html>')
  }
}
