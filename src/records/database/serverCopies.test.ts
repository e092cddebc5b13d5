/*
 * Runs transactions, merges of server rows and kept lists against a phone set up anew for each
 * test by `startPhone`. Records go in through `keepRecord` or the plain operations, and the
 * outcome is read back from the store. Where a write must not happen, the commit count of the
 * store is compared before and after, since the stored rows alone would not show a needless write.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { keepRecord, startPhone } from '../sync/testing'
import { commitsTo } from './commits'
import { keptRows } from './keptRows'
import { dbDelete, dbGet, dbGetAll, dbPut, dbPutBatch } from './operations'
import { isSent, storeServerRows } from './serverCopies'
import { STORES } from './stores'
import { transact } from './transact'

const { ALERTS, NOTIFICATIONS, SECONDARY_SYMPTOMS, SELF_SCREENINGS_CACHE } = STORES

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  startPhone()
})

test('a transaction changes, adds and replaces records together, or not at all', async () => {
  await keepRecord(ALERTS, 'a', { status: 'OPEN' })
  await keepRecord(SECONDARY_SYMPTOMS, 's', { secondary_screening_id: 'case' })
  // The store is named in the transaction but never put to or deleted from, so its count must stay
  // the same even after the commit that succeeds.
  const referralCommits = commitsTo(NOTIFICATIONS)
  const closeAlert = (lastStep: () => void) =>
    transact([ALERTS, NOTIFICATIONS, SECONDARY_SYMPTOMS], async tx => {
      const alert = await tx.get(ALERTS, 'a')
      if (alert) tx.put(ALERTS, { ...alert, status: 'CLOSED' })
      await tx.replaceByIndex(SECONDARY_SYMPTOMS, 'secondary_screening_id', 'case', [])
      // Throwing here comes after the put and the deletion, so the abort has both to undo.
      lastStep()
      // Finds the alert as closed only because a read sees the put made earlier in the same
      // transaction.
      return tx.getAllByIndex(ALERTS, 'status', 'CLOSED')
    })

  const failing = closeAlert(() => {
    throw new Error('refused')
  })
  await expect(failing).rejects.toThrow('refused')
  expect(await dbGet(ALERTS, 'a')).toMatchObject({ status: 'OPEN' })
  expect(await dbGetAll(SECONDARY_SYMPTOMS)).toHaveLength(1)

  expect(await closeAlert(() => {})).toMatchObject([{ client_uuid: 'a' }])
  expect(await dbGetAll(SECONDARY_SYMPTOMS)).toEqual([])
  expect(commitsTo(NOTIFICATIONS)).toBe(referralCommits)
})

test('server rows are merged with what is stored, count as sent, and are written only once', async () => {
  await keepRecord(ALERTS, 'unsent', { status: 'CLOSED' })
  const pull = (hours: number) =>
    storeServerRows(
      ALERTS,
      [
        { client_uuid: 'new', status: 'OPEN', record_version: 3, hours },
        { client_uuid: 'unsent', status: 'OPEN', record_version: 9, hours },
        { client_uuid: null },
      ],
      (stored, row) =>
        stored && !isSent(stored) ? null : { ...row, sync_status: 'SYNCED', synced_at: hours },
      { ignore: ['hours'] },
    )

  // Three rows give two results, as the one with a null key is dropped. For `unsent` the merge
  // returns null, so the phone's own CLOSED stands against version 9.
  expect(await pull(1)).toMatchObject([
    { outcome: 'inserted', record: { last_synced_record_version: 3 } },
    { outcome: 'kept', record: { status: 'CLOSED', sync_status: 'UNSYNCED' } },
  ])
  const commits = commitsTo(ALERTS)
  // For `new` only `hours` and `synced_at` went from 1 to 2, and neither counts as a change.
  expect(await pull(2)).toMatchObject([{ outcome: 'kept' }, { outcome: 'kept' }])
  expect(commitsTo(ALERTS)).toBe(commits)
})

test('a row that a page lists twice meets its own first copy', async () => {
  // Both copies are looked up before either is written; the second counts as an update because
  // `storeServerRows` puts the first into its map of records.
  const rows = [1, 2].map(record_version => ({ client_uuid: 'a', record_version }))
  const results = await storeServerRows(ALERTS, rows, (_stored, row) => row)
  expect(results.map(({ outcome }) => outcome)).toEqual(['inserted', 'updated'])
})

test('the rows of a whole store are read once, by its own key, and then only those written', async () => {
  const passes = Array.from({ length: 250 }, (_, at) => ({ public_ref: `P${at}`, odd: at % 2 }))
  await dbPutBatch(SELF_SCREENINGS_CACHE, passes)
  const read = keptRows(SELF_SCREENINGS_CACHE, pass => (pass.odd ? pass.public_ref : null))

  const [first, second] = await Promise.all([read(), read()])
  expect(first).toHaveLength(125)
  expect(second).toBe(first)
  await dbPut(SELF_SCREENINGS_CACHE, { public_ref: 'Z', odd: 1 })
  expect(await read()).toEqual([...first, 'Z'])

  const pass = vi.spyOn(IDBObjectStore.prototype, 'getAll')
  await dbDelete(SELF_SCREENINGS_CACHE, 'P1')
  await dbPutBatch(SELF_SCREENINGS_CACHE, [
    { public_ref: 'P3', odd: 0 },
    { public_ref: 'P20', odd: 1 },
    { public_ref: 'P5', odd: 1 },
  ])
  // P1 is deleted and P3 is no longer odd, which leaves 123 of the 125; P20 turns odd and joins,
  // while P5 is written again and stays.
  const left = first.filter(ref => ref !== 'P1' && ref !== 'P3')
  expect(await read()).toEqual([...left, 'P20', 'Z'].sort())
  // The array given out earlier must not change under whoever still holds it.
  expect(first).toHaveLength(125)
  expect(pass).not.toHaveBeenCalled()
})
