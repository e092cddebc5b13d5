import { type Account, accounts } from './accounts'

export type Row = Record<string, unknown> & { id: number; client_uuid?: string }

/** Everything the stand-in server knows; it lives as long as the process. */
export interface ServerState {
  accounts: Account[]
  /** Signing secrets by device id, given out at sign-in. */
  deviceSecrets: Map<string, string>
  /** Rows of each kind in the order in which they were accepted. */
  tables: Map<string, Row[]>
  lastId: number
}

export function newServerState(): ServerState {
  return { accounts, deviceSecrets: new Map(), tables: new Map(), lastId: 0 }
}

export function rowsOf(state: ServerState, table: string): Row[] {
  const rows = state.tables.get(table) ?? []
  state.tables.set(table, rows)
  return rows
}

/** Adds a row under a new server id. */
export function insertRow(state: ServerState, table: string, fields: Record<string, unknown>): Row {
  state.lastId += 1
  const row = { ...fields, id: state.lastId }
  rowsOf(state, table).push(row)
  return row
}

export function findByUuid(state: ServerState, table: string, clientUuid: unknown) {
  return rowsOf(state, table).find(row => row.client_uuid === clientUuid)
}
