import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { type Account, PRACTICE_PASSWORD } from './accounts'
import type { ServerState } from './state'

export interface PasswordHash {
  salt: string
  hash: string
}

/** A quarter of the usual cost: every test signs in. */
const SCRYPT_COST = 4096

function hashOf(password: string, salt = randomBytes(16).toString('hex')): PasswordHash {
  return { salt, hash: scryptSync(password, salt, 32, { cost: SCRYPT_COST }).toString('hex') }
}

let practiceHash: PasswordHash | undefined

export function setPassword(state: ServerState, account: Account, password: string) {
  state.passwords.set(Number(account.id), hashOf(password))
}

/** An account that came with the server has the practice password until it is given its own. */
export function hasPassword(state: ServerState, account: Account, password: unknown) {
  practiceHash ??= hashOf(PRACTICE_PASSWORD)
  const { salt, hash } = state.passwords.get(Number(account.id)) ?? practiceHash
  if (typeof password !== 'string') return false
  return timingSafeEqual(Buffer.from(hashOf(password, salt).hash), Buffer.from(hash))
}
