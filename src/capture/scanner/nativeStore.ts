/*
 * Gives callers one interface for SQL statements, encrypted files and device facts, with or
 * without the phone's plugin. The plugin is looked up once, as the module loads, and a substitute
 * of the same shape takes its place when the lookup gives null. Callers therefore need no branch
 * of their own, and `hasNativeStore` tells them whether anything they write will last.
 */
import { failWith } from './fallbacks'
import { nativePlugin } from './nativePlugin'

export interface SqlStatement {
  sql: string
  params?: (string | number | null)[]
}

export interface DeviceFacts {
  deviceId: string
  manufacturer: string
  model: string
  sdk: number
  release: string
  nfcSupported: boolean
  nfcEnabled: boolean
  webView: string
  elapsedRealtime: number
  wallClock: number
  timeZone: string
  autoTime: boolean
  abis: string
  lowRam: boolean
  totalMem: number
}

interface EncryptedFile {
  name: string
  /** 0 when nothing was stored. */
  bytes: number
}

export interface NativeStorePlugin {
  exec(statement: SqlStatement): Promise<{ changes: number; lastId: number }>
  query(statement: SqlStatement): Promise<{ rows: Record<string, unknown>[] }>
  batch(options: { statements: SqlStatement[] }): Promise<{ count: number }>
  encryptFile(file: { path: string; name: string }): Promise<EncryptedFile>
  writeEncrypted(file: { name: string; base64: string }): Promise<EncryptedFile>
  readEncrypted(file: { name: string }): Promise<{ base64: string }>
  deleteFile(file: { name: string }): Promise<{ deleted: boolean }>
  info(): Promise<DeviceFacts>
}

const storesNothing: NativeStorePlugin = {
  exec: async () => ({ changes: 0, lastId: 0 }),
  query: async () => ({ rows: [] }),
  // The count echoes the request, though no statement runs: a batch of three answers 3, while
  // `exec` reports 0 changes for the same work.
  batch: async ({ statements }) => ({ count: statements.length }),
  encryptFile: async ({ name }) => ({ name, bytes: 0 }),
  writeEncrypted: async ({ name }) => ({ name, bytes: 0 }),
  readEncrypted: failWith('not-found'),
  deleteFile: async () => ({ deleted: false }),
  // Built anew on each call, so both clocks are current; `elapsedRealtime` counts here from the
  // page's time origin, in milliseconds.
  info: async () => ({
    deviceId: 'web',
    manufacturer: 'web',
    model: navigator.userAgent.slice(0, 40),
    sdk: 0,
    release: 'web',
    nfcSupported: false,
    nfcEnabled: false,
    webView: navigator.userAgent,
    elapsedRealtime: performance.now(),
    wallClock: Date.now(),
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    autoTime: true,
    abis: 'web',
    lowRam: false,
    totalMem: 0,
  }),
}

const native = nativePlugin<NativeStorePlugin>('NativeStore')

/** Without the phone's plugin, `NativeStore` answers success and keeps nothing. */
export const hasNativeStore = native !== null

export const NativeStore = native ?? storesNothing
