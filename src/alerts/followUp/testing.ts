import { expect, vi } from 'vitest'
import { find, press, shown } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { type FollowedTraveller, followNamed } from '../../../app-server/practice/followUps'

const WAIT = { timeout: 15_000, interval: 20 }

/** Overdue on day 5, unless told otherwise. */
export function follow(server: AppServer, name: string, more: Partial<FollowedTraveller> = {}) {
  return followNamed(server.state, { name, day: 5, answeredUntil: 2, ...more })
}

export const listed = () => shown('ion-content .row__title')

export const listBecomes = (names: string[]) =>
  vi.waitFor(() => expect(listed()).toEqual(names), WAIT)

/** Taps a traveller's row, and then one of its actions. */
export async function act(name: string, action: string) {
  await press(new RegExp(`^${name} .*Day`), action)
  await vi.waitFor(() => expect(find('Full history')).toBeUndefined(), WAIT)
}

/** The bodies of what was posted to paths with this ending. */
export function posted(server: AppServer, ending: string) {
  return server.requests.filter(({ path }) => path.includes(`/${ending}?`)).map(({ body }) => body)
}

/** Holds back the next request whose address holds this text, until the result is called. */
export function holdBack(text: string, standIn?: Response) {
  const send = globalThis.fetch
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  let isSpent = false
  globalThis.fetch = async (input, init) => {
    if (isSpent || !String(input).includes(text)) return send(input, init)
    isSpent = true
    await released
    return standIn ?? send(input, init)
  }
  return release
}
