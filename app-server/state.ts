import type { PoeBundle } from '@/reference/poeBundle'
import builtinBundle from '../src/reference/data/pointsOfEntry.json'
import { type Account, accounts } from './accounts'
import type { PasswordHash } from './passwords'
import { type Place, placeOf } from './place'
import type { Tables } from './tables'
import { serverTime } from './time'

export type Fields = Record<string, unknown>

/** What the server writes on every row; the place only where the row or its author has one. */
interface Stamps extends Partial<Place> {
  id: number
  client_uuid?: string
  created_at: string
  updated_at: string
  server_received_at: string
}

type FieldsOf<Table extends string> = Table extends keyof Tables ? Tables[Table] & Fields : Fields

export type Row<Table extends string = string> = FieldsOf<Table> & Stamps

/** How far the practice world has been made. */
export interface PracticeProgress {
  subjects: string[]
  /** The first `serverDay` whose travellers all have rows. */
  firstDay: number
  /** Travellers have been arriving until this moment. */
  filledUntil: number
}

/** Everything the stand-in server knows. `npm start` keeps all of it over a restart. */
export interface ServerState {
  accounts: Account[]
  /** By account id. Never in an account: phones store the answer to a sign-in whole. */
  passwords: Map<number, PasswordHash>
  /** The points of entry; a change to them shows in the next answer. */
  poeBundle: PoeBundle
  /** Signing secrets by device id, given out at sign-in. */
  deviceSecrets: Map<string, string>
  /** Rows of each kind in the order in which they were accepted. */
  tables: Map<string, Row[]>
  lastId: number
  practice?: PracticeProgress
}

export function newServerState(): ServerState {
  return {
    accounts: structuredClone([...accounts]),
    passwords: new Map(),
    poeBundle: structuredClone<PoeBundle>(builtinBundle),
    deviceSecrets: new Map(),
    tables: new Map(),
    lastId: 0,
  }
}

export function rowsOf<Table extends string>(state: ServerState, table: Table): Row<Table>[]
export function rowsOf(state: ServerState, table: string): Row[] {
  const rows = state.tables.get(table) ?? []
  state.tables.set(table, rows)
  return rows
}

export function nextId(state: ServerState) {
  state.lastId += 1
  return state.lastId
}

/** Adds a row under a new server id, stamped with its place and the time. */
export function insertRow<Table extends string>(
  state: ServerState,
  table: Table,
  fields: FieldsOf<Table>,
  at?: number,
): Row<Table>
export function insertRow(state: ServerState, table: string, fields: Fields, at?: number): Row {
  const now = serverTime(at)
  const stamps = { id: nextId(state), created_at: now, updated_at: now, server_received_at: now }
  const row = { ...fields, ...placeOf(state, fields), ...stamps }
  rowsOf(state, table).push(row)
  return row
}

/** Changes a row and stamps the time. */
export function updateRow<R extends Row>(row: R, changes: NoInfer<Partial<R>>, at?: number): R {
  return Object.assign(row, changes, { id: row.id, updated_at: serverTime(at) })
}

export function deleteRow(state: ServerState, table: string, row: Row) {
  const kept = rowsOf(state, table).filter(other => other !== row)
  state.tables.set(table, kept)
}

/** A change made on the server: it also raises the version, so that phones take it over. */
export function reviseRow<R extends Row>(row: R, changes: NoInfer<Partial<R>>, at?: number): R {
  return updateRow(row, { ...changes, record_version: versionOf(row) + 1 }, at)
}

/** A record that is here already keeps its id and only gives way to a version that is not older. */
export function keepNewest<Table extends string>(
  state: ServerState,
  table: Table,
  sent: FieldsOf<Table>,
): Row<Table>
export function keepNewest(state: ServerState, table: string, sent: Fields): Row {
  const known = findByUuid(state, table, sent.client_uuid)
  if (!known) return insertRow(state, table, sent)
  return versionOf(sent) < versionOf(known) ? known : updateRow(known, sent)
}

export function versionOf({ record_version }: Fields) {
  return Number(record_version) || 1
}

export function findByUuid<Table extends string>(state: ServerState, table: Table, uuid: unknown) {
  return rowsOf(state, table).find(row => row.client_uuid === uuid)
}

export function findById<Table extends string>(state: ServerState, table: Table, id: unknown) {
  const wanted = Number(id)
  return rowsOf(state, table).find(row => row.id === wanted)
}
