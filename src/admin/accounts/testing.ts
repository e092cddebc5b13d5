import { expect, vi } from 'vitest'
import { nextTick } from 'vue'
import { dbGetAll } from '@/records/database/operations'
import { isRecord } from '@/records/guards'
import { appears, openScreen, press, setOnline, shown, textOf, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { USERS } from './store/storedAccounts'

export const PASSWORD = 'river-stone-42'
export const WAIT = { timeout: 15_000, interval: 20 }

/** Waits until the list stands: no load and no upload is under way. */
export function settled() {
  return vi.waitFor(() => expect(textOf()).not.toMatch(/Loading users…|Uploading…|Saving…/), WAIT)
}

export async function openUsers(who = 'national') {
  await openScreen('/Users', who)
  await settled()
}

function editorOpens() {
  return vi.waitFor(() => expect(shown('[autocomplete=new-password]')).toHaveLength(1), WAIT)
}

/** Opens the editor and fills in a new screener, ready to be saved. */
export async function enterNewUser(username = 'm.daka', fullName = 'Mercy Daka') {
  await press('Add user')
  await editorOpens()
  await type('Full Name *', fullName)
  await type('Username *', username)
  await type('[type=password]', PASSWORD)
  await press('— Select POE —', 'Northgate Land Post')
}

export async function editUser(fullName: string) {
  await press(`Actions for ${fullName}`, /^Edit Profile/)
  await editorOpens()
}

export function editorCloses() {
  return vi.waitFor(() => expect(shown('ion-modal .sheet-frame')).toEqual([]), WAIT)
}

/** Saves the open editor into the void, and leaves the phone offline. */
export async function saveOffline(button: string) {
  setOnline(false)
  const recover = interceptWrites(noAnswer)
  await press(button)
  await appears('Saved offline. Will upload when online.')
  await press('Close')
  await editorCloses()
  recover()
}

/** Waits until the one card of a user name reads so. */
export function cardReads(username: string, text: RegExp) {
  const cards = () => shown('.account-card').filter(card => card.includes(`@${username} `))
  return vi.waitFor(() => expect(cards()).toEqual([expect.stringMatching(text)]), WAIT)
}

export async function storedRows(username: string) {
  return (await dbGetAll(USERS)).filter(row => row.username === username)
}

/** Waits until the phone holds one row of a user name, with these fields. */
export function rowBecomes(username: string, fields: object) {
  return vi.waitFor(async () => expect(await storedRows(username)).toMatchObject([fields]), WAIT)
}

/** What was sent to create or change accounts. */
export function sentBodies(server: AppServer) {
  return server.requests
    .filter(({ method, path }) => method !== 'GET' && path.startsWith('/users'))
    .map(({ body }) => body)
    .filter(isRecord)
}

/** Answers every write of an account in the server's place, until the result is called. */
export function interceptWrites(
  answer: (send: () => Promise<Response>) => Promise<Response> | Response,
) {
  const { fetch } = globalThis
  globalThis.fetch = async (input, init) => {
    const send = () => fetch(input, init)
    return init?.method !== 'GET' && String(input).includes('/users') ? answer(send) : send()
  }
  return () => {
    globalThis.fetch = fetch
  }
}

export const noAnswer = () => Promise.reject(new TypeError('Failed to fetch'))
export const signInPage = () => new Response('<html>Welcome to the hotel</html>')
export const refusal =
  (status: number, body: object = {}) =>
  () =>
    Response.json({ success: false, ...body }, { status })

/** Keeps the writes of accounts on their way until the result is called. */
export function holdWrites() {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  interceptWrites(send => released.then(send))
  return release
}

/** Loads the list again. */
export async function pullDown() {
  document.querySelector('ion-refresher')?.dispatchEvent(new CustomEvent('ionRefresh'))
  await nextTick()
  expect(textOf()).toContain('Loading users…')
  await settled()
}
