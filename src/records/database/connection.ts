import { APP_CONFIG } from '../appConfig'
import { STORE_INDEXES, STORE_KEY_PATHS, STORES, type StoreName } from './stores'

declare global {
  /** The one shared connection: its opening, pending or finished, or nothing. */
  var __POE_CENTRAL_DB__: Promise<IDBDatabase> | null | undefined
}

const STORE_NAMES: readonly StoreName[] = Object.values(STORES)

/** Always plain console output: a warning would go on to the client log, and these lines need not. */
export function dbLog(level: 'INFO' | 'WARN' | 'ERROR', message: string) {
  const time = new Date().toISOString().slice(11, 23)
  console.log(`[POE-DB][${level}] ${time} — ${message}`)
}

/** The shared connection. All callers wait for one opening; after a failed one the next call retries. */
export function getDb(): Promise<IDBDatabase> {
  const current = globalThis.__POE_CENTRAL_DB__
  if (current) return current
  const release = () => {
    if (globalThis.__POE_CENTRAL_DB__ === opening) globalThis.__POE_CENTRAL_DB__ = null
  }
  const opening = openDb(release)
  globalThis.__POE_CENTRAL_DB__ = opening
  opening.catch(release)
  return opening
}

async function openDb(release: () => void): Promise<IDBDatabase> {
  const probed = await probeDb()
  const missing = STORE_NAMES.filter(name => !probed.stores.includes(name))
  // Only an upgrade can add a store, so a missing one asks for a version above the present one.
  const version =
    missing.length > 0
      ? Math.max(probed.version, APP_CONFIG.MIN_SCHEMA_VERSION - 1) + 1
      : Math.max(probed.version, APP_CONFIG.MIN_SCHEMA_VERSION)
  const finding =
    missing.length > 0 ? `Upgrade needed [${missing.join(', ')}]` : 'All stores present'
  dbLog('INFO', `${finding} → opening v${version} (probed v${probed.version})`)

  const db = await openDbAtVersion(version)
  db.onversionchange = () => {
    db.close()
    release()
    dbLog('INFO', `DB versionchange → closed v${db.version}, singleton cleared`)
  }
  db.onclose = () => {
    release()
    dbLog('INFO', 'DB connection closed — singleton cleared')
  }
  dbLog('INFO', `DB ready v${db.version} (${db.objectStoreNames.length} stores)`)
  return db
}

interface ProbedDb {
  version: number
  stores: string[]
}

/** What the device holds now. Whatever cannot be read counts as no database. */
export function probeDb(): Promise<ProbedDb> {
  const absent: ProbedDb = { version: 0, stores: [] }
  return new Promise<ProbedDb>((resolve, reject) => {
    const request = indexedDB.open(APP_CONFIG.DB_NAME)
    // There is no database yet. Undone, the request leaves none behind and ends in an error.
    request.onupgradeneeded = () => request.transaction?.abort()
    request.onerror = () => reject(request.error)
    request.onsuccess = () => {
      const db = request.result
      resolve({ version: db.version, stores: [...db.objectStoreNames] })
      db.close()
    }
  }).catch(() => absent)
}

function openDbAtVersion(version: number): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(APP_CONFIG.DB_NAME, version)
    request.onupgradeneeded = () => {
      if (request.transaction) upgradeDbSchema(request.result, request.transaction)
    }
    request.onblocked = () => {
      dbLog(
        'WARN',
        'DB upgrade BLOCKED — close all other tabs running this app, then reload. ' +
          `Waiting to open v${version}…`,
      )
    }
    request.onerror = () => reject(request.error)
    request.onsuccess = () => resolve(request.result)
  })
}

/** Creates what is missing. What a device has stays as it is, whichever release made it. */
function upgradeDbSchema(db: IDBDatabase, upgrade: IDBTransaction) {
  for (const name of STORE_NAMES) {
    const store = db.objectStoreNames.contains(name)
      ? upgrade.objectStore(name)
      : db.createObjectStore(name, { keyPath: STORE_KEY_PATHS[name] })
    for (const field of STORE_INDEXES[name]) {
      if (!store.indexNames.contains(field)) store.createIndex(field, field)
    }
  }
}
