// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import type { Alert } from '../kinds/alert'
import { getDb } from './connection'
import {
  asServerCopy,
  dbAtomicTransform,
  dbAtomicWrite,
  dbCount,
  dbCountByIndex,
  dbDelete,
  dbDeleteByIndex,
  dbGet,
  dbGetAll,
  dbGetAllByIndex,
  dbPut,
  dbPutBatch,
  dbReplaceAll,
  safeDbPut,
} from './operations'
import { STORES } from './stores'

const { ALERTS, NOTIFICATIONS, PRIMARY_SCREENINGS, SECONDARY_SYMPTOMS } = STORES

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const db = await getDb()
  const stores = db.transaction(db.objectStoreNames, 'readwrite')
  // The clearing is not awaited: IndexedDB runs overlapping write transactions in the order of
  // their creation, so what a test does next waits for it. The connection itself is kept from test
  // to test.
  for (const name of db.objectStoreNames) stores.objectStore(name).clear()
})

test('records are found by key and by the exact value of an index', async () => {
  // The keys come out of order to show that reading sorts them. A boolean is no valid IndexedDB
  // key, so the index on `symptoms_present` leaves out record b, while the number 1 and the text
  // '1' are separate entries.
  await dbPutBatch(PRIMARY_SCREENINGS, [
    { client_uuid: 'c', symptoms_present: 1 },
    { client_uuid: 'a', symptoms_present: '1' },
    { client_uuid: 'b', symptoms_present: true },
  ])
  expect(await dbGet(PRIMARY_SCREENINGS, 'x')).toBe(null)
  expect((await dbGetAll(PRIMARY_SCREENINGS)).map(row => row.client_uuid)).toEqual(['a', 'b', 'c'])
  expect(await dbGetAllByIndex(PRIMARY_SCREENINGS, 'symptoms_present', 1)).toEqual([
    { client_uuid: 'c', symptoms_present: 1 },
  ])
  expect(await dbCountByIndex(PRIMARY_SCREENINGS, 'symptoms_present', '1')).toBe(1)
  await dbDelete(PRIMARY_SCREENINGS, 'c')
  // Deleting a key that is no longer there succeeds and changes nothing.
  await dbDelete(PRIMARY_SCREENINGS, 'c')
  expect(await dbCount(PRIMARY_SCREENINGS)).toBe(2)
})

test('a record is stored as the plain data that it was when it was handed over', async () => {
  const record = {
    client_uuid: 'a',
    at: new Date(0),
    label: () => 'x',
    gone: undefined,
    temperature: Number.NaN,
  }
  const saved = dbPut(ALERTS, record)
  // `dbPut` clones the record before it first waits, so this later change must not reach the
  // store.
  record.client_uuid = 'b'
  await saved
  // JSON turns the date into text and NaN into null, and drops the function and the undefined
  // field.
  const plain = { client_uuid: 'a', at: '1970-01-01T00:00:00.000Z', temperature: null }
  expect(await dbGetAll(ALERTS)).toEqual([plain])

  // A bigint makes `JSON.stringify` throw, so the fallback copies the fields one by one. It drops
  // only the function; the date stays a Date, since the database can store it and the bigint as
  // they are.
  const withoutJson = { client_uuid: 'a', at: new Date(0), label: () => 'x', count: 7n }
  await dbPut(ALERTS, withoutJson)
  expect(await dbGet(ALERTS, 'a')).toEqual({ client_uuid: 'a', at: new Date(0), count: 7n })
})

test('the rows of one case are replaced and deleted together', async () => {
  const row = (client_uuid: string, secondary_screening_id: string) => ({
    client_uuid,
    secondary_screening_id,
  })
  await dbPutBatch(SECONDARY_SYMPTOMS, [row('1', 'a'), row('2', 'a'), row('3', 'b')])
  const replace = (rows?: object[]) =>
    dbReplaceAll(SECONDARY_SYMPTOMS, 'secondary_screening_id', 'a', rows)
  // Both rows of case a go, then one comes back under the same key 2. The row of case b is not
  // touched.
  expect(await replace([row('2', 'a')])).toEqual({ deleted: 2, inserted: 1 })
  expect(await dbGetAll(SECONDARY_SYMPTOMS)).toEqual([row('2', 'a'), row('3', 'b')])
  // Without new rows, a replacement is a plain deletion.
  expect(await replace()).toEqual({ deleted: 1, inserted: 0 })
  expect(await dbDeleteByIndex(SECONDARY_SYMPTOMS, 'secondary_screening_id', 'b')).toBe(1)
  expect(await dbCount(SECONDARY_SYMPTOMS)).toBe(0)
})

test('a missing value matches nothing, above all not every record', async () => {
  // `Reflect.get` returns `any`, which lets undefined past the type check. IndexedDB reads an
  // undefined query as no restriction, so a deletion that passed it on would empty the store.
  const missing = Reflect.get({}, 'id')
  await dbPut(ALERTS, { client_uuid: 'a', status: 'OPEN' })
  for (const operation of [dbDeleteByIndex, dbReplaceAll, dbGetAllByIndex, dbCountByIndex]) {
    await expect(operation(ALERTS, 'status', missing)).rejects.toMatchObject({ name: 'DataError' })
  }
  expect(await dbCount(ALERTS)).toBe(1)
})

test('an older copy never takes the place of a newer edit', async () => {
  const edit = (record_version: number | undefined, status: string) => ({
    client_uuid: 'a',
    record_version,
    status,
  })
  const status = async () => (await dbGet(ALERTS, 'a'))?.status
  // A record without a version counts as 0, so this first write is accepted and version 3 may
  // follow it.
  await safeDbPut(ALERTS, edit(undefined, 'first'))
  await safeDbPut(ALERTS, edit(3, 'officer'))
  // The refused write resolves like a successful one; only the log line tells of it.
  await safeDbPut(ALERTS, edit(2, 'older'))
  expect(await status()).toBe('officer')
  expect(console.log).toHaveBeenLastCalledWith(
    expect.stringContaining('safeDbPut: stale write BLOCKED — alerts/a (stored v3 > write v2)'),
  )
  // Equal versions may overwrite, since 3 > 3 is false, so the first server copy is stored. Edit 4
  // replaces it, and the last copy is refused because 4 > 3. The check holds for overlapping calls
  // because it reads in the same transaction that writes.
  await Promise.all([
    safeDbPut(ALERTS, edit(3, 'server')),
    dbPut(ALERTS, edit(4, 'next edit')),
    safeDbPut(ALERTS, edit(3, 'server again')),
  ])
  expect(await status()).toBe('next edit')
})

test('records with one bad key among them are not written at all', async () => {
  const good = { client_uuid: 'a' }
  // Null is no valid key, so putting this record fails with a `DataError`. The good record stands
  // before it in the lists, so its put has to be undone.
  const bad = { client_uuid: null }
  // These are functions so that each write starts only after the one before it has failed.
  const writes = [
    () => dbPutBatch(ALERTS, [good, bad]),
    () => dbReplaceAll(ALERTS, 'status', 'OPEN', [good, bad]),
    () =>
      dbAtomicWrite([
        { store: NOTIFICATIONS, record: good },
        { store: ALERTS, record: bad },
      ]),
    () => safeDbPut(ALERTS, bad),
  ]
  for (const write of writes) {
    await expect(write()).rejects.toMatchObject({ name: 'DataError' })
  }
  expect(await dbCount(ALERTS)).toBe(0)
  expect(await dbCount(NOTIFICATIONS)).toBe(0)
})

test('records of several stores change together', async () => {
  await dbAtomicWrite([
    { store: ALERTS, record: { client_uuid: 'a', record_version: 1 } },
    { store: NOTIFICATIONS, record: { client_uuid: 'n', status: 'OPEN' } },
  ])
  // The answers stand in the order of the items, each with the type of its own store.
  const written = await dbAtomicTransform([
    {
      store: ALERTS,
      key: 'a',
      transform: alert => ({
        ...alert,
        record_version: alert.record_version + 1,
      }),
    },
    {
      store: NOTIFICATIONS,
      key: 'n',
      transform: referral => ({
        ...referral,
        status: 'CLOSED',
      }),
    },
  ])
  expect(written[0].record_version).toBe(2)
  expect(written[1].status).toBe('CLOSED')
  expect(await dbGet(ALERTS, 'a')).toEqual(written[0])
  expect(await dbGet(NOTIFICATIONS, 'n')).toEqual(written[1])
  expect(await dbAtomicTransform([])).toEqual([])
})

/**
 * It never returns, so its type fits where a transform is expected.
 */
const refuse = () => {
  throw new Error('refused')
}

// The cases are a key that is not stored, a transform that changes the key, one that returns a
// promise, and one that throws. The promise becomes an empty object in `cloneForDb`, so its key is
// undefined instead of b and the key check catches it.
test.each<[string, (row: Alert) => Alert, string]>([
  ['x', row => row, 'Missing alerts record for atomic update'],
  ['b', row => ({ ...row, client_uuid: 'c' }), 'Atomic update changed alerts key'],
  // @ts-expect-error: a change cannot wait for anything
  ['b', async row => row, 'Atomic update changed alerts key'],
  ['b', refuse, 'refused'],
])('a change of record %s by %s undoes the others', async (key, transform, message) => {
  const rows = [{ client_uuid: 'a' }, { client_uuid: 'b' }]
  await dbPutBatch(ALERTS, rows)
  const close = (row: Alert): Alert => ({ ...row, status: 'CLOSED' })
  // The valid change comes first: record a has already been put when the second item fails, so the
  // last check shows that the put was rolled back.
  const changes = [
    { store: ALERTS, key: 'a', transform: close },
    { store: ALERTS, key, transform },
  ]
  await expect(dbAtomicTransform(changes)).rejects.toThrow(message)
  expect(await dbGetAll(ALERTS)).toEqual(rows)
})

test('a write that the engine gives up fails with its own text', async () => {
  const db = await getDb()
  // The real method is bound before the spy takes its place; calling `db.transaction` inside the
  // mock would call the mock again.
  const begin = db.transaction.bind(db)
  vi.spyOn(db, 'transaction').mockImplementation((stores, mode) => {
    const transaction = begin(stores, mode)
    // The abort waits for a microtask so that the caller gets its transaction first. No request
    // has failed, so the transaction carries no error of its own, and the message must come from
    // the text that each operation hands to `writeTo`.
    queueMicrotask(() => transaction.abort())
    return transaction
  })
  const record = { client_uuid: 'a' }
  await expect(dbPut(ALERTS, record)).rejects.toThrow('IDB put aborted on alerts')
  await expect(safeDbPut(ALERTS, record)).rejects.toThrow('IDB put aborted on alerts')
  const replace = dbReplaceAll(ALERTS, 'status', 'OPEN', [record])
  await expect(replace).rejects.toThrow('dbReplaceAll aborted on alerts')
  const write = dbAtomicWrite([{ store: ALERTS, record }])
  await expect(write).rejects.toThrow('dbAtomicWrite aborted')
})

test('a row that is up to date on the server says so', () => {
  const row = { client_uuid: 'a', record_version: 3 }
  // The version is copied from `record_version`, here 3. An unsynced row must not get the field,
  // as it would claim that the server has this version.
  expect(asServerCopy({ ...row, sync_status: 'SYNCED' })).toMatchObject({
    last_synced_record_version: 3,
  })
  expect(asServerCopy({ ...row, sync_status: 'UNSYNCED' })).not.toHaveProperty(
    'last_synced_record_version',
  )
})
