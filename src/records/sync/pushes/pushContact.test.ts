/*
 * Sends contacts from a fresh phone to a test server, signed in as a user of the post, and checks
 * the rows that arrive and the outcome that the caller is told.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { rowsOf } from '../../../../app-server/state'
import { signInAs } from '../../../../app-server/testing'
import { STORES } from '../../database/stores'
import { syncRecordNow } from '../sendNow/sendNow'
import { keepRecord, startPhone } from '../testing'

const contacts = STORES.POE_NOTIFICATION_CONTACTS

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
  signInAs(server, 'post')
})

it('sends a contact with the notices it wants, active unless it says otherwise', async () => {
  // This one says nothing of is_active or priority_order and must arrive as true and 1. The next
  // one's explicit false must survive that default.
  await keepRecord(contacts, 'a', { receives_high: 1 })
  await keepRecord(contacts, 'b', { is_active: false, priority_order: 2 })
  await syncRecordNow(contacts, 'a')
  await syncRecordNow(contacts, 'b')
  expect(rowsOf(server.state, contacts)).toMatchObject([
    { receives_high: true, receives_low: false, is_active: true, priority_order: 1 },
    { receives_high: false, is_active: false, priority_order: 2 },
  ])
})

it('parks a contact without a level', async () => {
  // The push stops at its own check of the fields, so the text expected below is the phone's and
  // has to equal the one in pushPoeContact.
  await keepRecord(contacts, 'contact', { level: null })
  expect(await syncRecordNow(contacts, 'contact')).toMatchObject({
    state: 'parked',
    error: 'This contact has no name or no level, so the server cannot accept it.',
  })
})
