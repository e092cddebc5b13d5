// @vitest-environment node
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import { getDb } from './connection'
import { dbGetAll, dbPut } from './operations'
import { STORE_INDEXES, STORE_KEY_PATHS, STORES } from './stores'

const NAME = 'poe_offline_db'
const ALL = Object.values(STORES)

let lines: string[]

beforeEach(() => {
  // A fresh factory holds no database, so the stores and versions of one test cannot reach the
  // next. The shared promise must be cleared with it, or `getDb` would hand out a connection to
  // the former factory.
  globalThis.indexedDB = new IDBFactory()
  globalThis.__POE_CENTRAL_DB__ = null
  lines = []
  vi.spyOn(console, 'log').mockImplementation(line => lines.push(line))
})

/** Another tab or an earlier release: opens the database with these stores and no index. */
function openElsewhere(version: number, stores: readonly (keyof typeof STORE_KEY_PATHS)[] = []) {
  return new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(NAME, version)
    request.onupgradeneeded = () => {
      for (const name of stores) {
        request.result.createObjectStore(name, { keyPath: STORE_KEY_PATHS[name] })
      }
    }
    // This connection gets no `onversionchange` handler, so it stays open when a higher version is
    // asked for.
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

test('a new device gets every store with its key and its indexes', async () => {
  // The second call comes while the opening is still pending and gets the same promise.
  const [db, same] = await Promise.all([getDb(), getDb()])
  expect(same).toBe(db)
  // With nothing stored, every store is missing: max(0, 16 - 1) + 1 = 16.
  expect(db.version).toBe(16)
  expect([...db.objectStoreNames]).toEqual(ALL.toSorted())
  const transaction = db.transaction(ALL)
  for (const name of ALL) {
    const store = transaction.objectStore(name)
    expect(store.keyPath).toBe(STORE_KEY_PATHS[name])
    expect([...store.indexNames]).toEqual(STORE_INDEXES[name].toSorted())
  }
  const found = `Upgrade needed [${ALL.join(', ')}] → opening v16 (probed v0)`
  expect(lines[0]).toMatch(/^\[POE-DB\]\[INFO\] \d\d:\d\d:\d\d\.\d{3} — /)
  expect(lines[0]).toContain(found)
  expect(lines[1]).toContain('DB ready v16 (19 stores)')
})

const allButOne = ALL.filter(name => name !== STORES.SELF_SCREEN_ROUTES)

// A missing store asks for one version more, max(16, 15) + 1 = 17; with all stores present it is
// max(12, 16) = 16. Opening at the version already there runs no upgrade, so the index count stays
// 0.
test.each([
  { had: 16, stores: ALL, opens: 16, indexes: 0 },
  { had: 16, stores: allButOne, opens: 17, indexes: 5 },
  { had: 12, stores: ALL, opens: 16, indexes: 5 },
  { had: 20, stores: ALL, opens: 20, indexes: 0 },
  { had: 20, stores: allButOne, opens: 21, indexes: 5 },
])('version $had with $stores.length stores opens as version $opens', async upgrade => {
  const earlier = await openElsewhere(upgrade.had, upgrade.stores)
  const alert = { client_uuid: 'a' }
  earlier.transaction('alerts', 'readwrite').objectStore('alerts').put(alert)
  // Left open, this connection would block the rows that need an upgrade.
  earlier.close()

  const db = await getDb()
  expect(db.version).toBe(upgrade.opens)
  expect(db.objectStoreNames).toHaveLength(19)
  expect(db.transaction('alerts').objectStore('alerts').indexNames).toHaveLength(upgrade.indexes)
  expect(await dbGetAll('alerts')).toEqual([alert])
})

test('a newer release in another tab gets the database, and the next call opens it again', async () => {
  const old = await getDb()
  // Asking for version 18 fires `versionchange` on the old connection. Its handler closes it,
  // which lets this opening go on.
  const newer = await openElsewhere(18)
  expect(lines.at(-1)).toContain('DB versionchange → closed v16, singleton cleared')
  newer.close()
  await dbPut('alerts', { client_uuid: 'a' })
  expect(await getDb()).not.toBe(old)
  expect((await getDb()).version).toBe(18)
})

test('an upgrade waits for a tab that keeps the old version open', async () => {
  const older = await openElsewhere(12)
  const opening = getDb()
  // The probe names no version and passes; only the opening at 16 has to wait for the connection
  // at 12.
  await vi.waitFor(() => expect(lines.at(-1)).toContain('DB upgrade BLOCKED'))
  older.close()
  expect((await opening).version).toBe(16)
})

test('a failed opening fails all who wait for it, and the next call tries again', async () => {
  const full = new DOMException('full', 'QuotaExceededError')
  // The probe meets this error too, but takes it for an absent database. The opening that follows
  // passes it on to both callers.
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw full
  })
  const waiting = await Promise.allSettled([getDb(), dbGetAll('alerts')])
  expect(waiting).toEqual(Array(2).fill({ status: 'rejected', reason: full }))
  vi.mocked(indexedDB.open).mockRestore()
  // This works only because the failed opening removed its rejected promise from the global.
  expect(await dbGetAll('alerts')).toEqual([])
})
