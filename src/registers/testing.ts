import { expect, vi } from 'vitest'
import { readSession } from '@/records/access/session'
import { dbPutBatch } from '@/records/database/operations'
import { flushAll, getPendingCounts } from '@/records/sync'
import { minutesAgo, startPhone, syncRequests } from '@/records/sync/testing'
import * as csv from '@/shell/lists/csv'
import { find, holdClock, openScreen, shown } from '@/shell/testing'
import type { AppServer } from '../../app-server/appServer'
import { openCase, saveCase } from '../../app-server/rows/cases'
import { refer } from '../../app-server/rows/referrals'
import { insertRow } from '../../app-server/state'

type Fields = Record<string, unknown>

export const SCREENINGS_PATH = '/secondary-screening/records'
export const CASES_PATH = '/primary-screening/records'
export const LOGIN_PAGE = { status: 200, body: '<html>Sign in to this network</html>' }

/** 10:00 on 10 March at the server's clock. */
const NOW = Date.parse('2026-03-10T08:00:00Z')

export function startRegisterPhone() {
  holdClock(NOW)
  sessionStorage.clear()
  return startPhone()
}

export const named = (traveler_full_name: string, fields = {}) => ({
  traveler_full_name,
  ...fields,
})

export const eventually = (check: () => unknown) => vi.waitFor(check)

/** The names on the cards, in their order. */
export const names = () => [...document.querySelectorAll('.opener')].map(n => n.textContent?.trim())

export const lists = (...expected: string[]) => eventually(() => expect(names()).toEqual(expected))

export const cardOf = (name: string) => shown('article').find(text => text.includes(name))

/** Opens a register, and waits until its rows are counted and the reload has something to show. */
export async function openSettled(address: string, who?: string) {
  const router = await openScreen(address, who)
  await eventually(() => {
    expect(find('Refresh')).toHaveProperty('disabled', false)
    expect(shown('.stats-bar').join()).not.toContain('…')
  })
  return router
}

/** Sent records of the user's post, each named as its key, the first the newest. */
export function keepNamed(store: 'primary_screenings' | 'secondary_screenings', rows: Fields[]) {
  const { id, poe_code, country_code } = readSession() ?? {}
  const records = rows.map((row, index) => ({
    client_uuid: row.traveler_full_name,
    poe_code,
    country_code,
    gender: 'MALE',
    captured_by_user_id: id,
    [store === 'primary_screenings' ? 'captured_at' : 'opened_at']: minutesAgo(index + 1),
    sync_status: 'SYNCED',
    record_version: 1,
    ...row,
  }))
  return dbPutBatch(store, records)
}

export function many(count: number, name: string, fields: Fields = {}) {
  return Array.from({ length: count }, (_, n) => ({
    traveler_full_name: `${name} ${n + 1}`,
    ...fields,
  }))
}

/** A screening that another phone of the post has sent. */
export function screenElsewhere({ state }: AppServer, name: string, fields: Fields = {}) {
  return insertRow(state, 'primary_screenings', {
    client_uuid: name,
    captured_by_user_id: 2,
    captured_at: minutesAgo(1),
    poe_code: readSession()?.poe_code ?? '',
    traveler_full_name: name,
    gender: 'FEMALE',
    record_version: 1,
    ...fields,
  })
}

/** A case that another phone of the post has sent. */
export function examineElsewhere(server: AppServer, name: string, fields: Fields = {}) {
  const screening = screenElsewhere(server, `screening of ${name}`)
  const held = openCase(server.state, screening, {
    client_uuid: name,
    notification_id: refer(server.state, screening).client_uuid,
    opened_by_user_id: 2,
    opened_at: minutesAgo(1),
    traveler_full_name: name,
    record_version: 1,
  })
  return saveCase(server.state, held, fields)
}

/** The queries of the requests for exactly this path. */
export function queriesOf(server: AppServer, path: string) {
  return server.requests
    .filter(request => request.path.startsWith(`${path}?`))
    .map(request => Object.fromEntries(new URLSearchParams(request.path.slice(path.length))))
}

export async function expectNothingToSend(server: AppServer) {
  await flushAll()
  expect(syncRequests(server).filter(({ method }) => method !== 'GET')).toEqual([])
  expect((await getPendingCounts()).filter(({ pending }) => pending > 0)).toEqual([])
}

/** Stands in for the device: gives the name and the lines of each file that is exported. */
export function catchExports({ shared = true } = {}) {
  const files: { name: string; lines: string[] }[] = []
  vi.spyOn(csv, 'exportListCsv').mockImplementation(async (rows, columns, name) => {
    const cells = (row: unknown) =>
      columns.map(({ value }) => (typeof value === 'function' ? value(row) : Object(row)[value]))
    files.push({ name, lines: rows.map(row => cells(row).join()) })
    return shared
      ? { shared, target: 'browser-download', rows: rows.length }
      : { shared, reason: 'no-channel', rows: rows.length }
  })
  return files
}
