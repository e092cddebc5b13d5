/*
 * Exercises saving, duplicate lookup and the identity keys on both ways of storing. The native
 * store is mocked as present, so capEmbedding.embedded alone decides: standInCamera sets it to
 * true and rows land in memoryStore, while the last test clears it and inspects the statements
 * handed to NativeStore.batch. Time is the fake clock of standInCamera, moved on by pass.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { emptyIdentityDraft, type IdentityDraft } from '@/recognition/identityDraft'
import { NativeStore } from '../../scanner/nativeStore'
import { capEmbedding } from '../../settings/captureApp'
import { pass, standInCamera } from '../../testing'
import { useScreening } from '../review/useScreening'
import { countByDedupeHash, findRecentDuplicate, memoryStore, saveRecord } from './captureStore'
import { dedupeHashOf, personIdOf } from './identityHashes'
import type { RecordInput, ScreeningValues } from './recordRow'

vi.mock('../../scanner/nativeStore', async original => ({
  ...(await original<object>()),
  hasNativeStore: true,
}))

const draftOf = (given: Partial<IdentityDraft>) => ({ ...emptyIdentityDraft(), ...given })
/**
 * The apostrophe would show up in the SQL if a value were ever written into it.
 */
const passport = draftOf({ surname: "D'ARC", documentNumber: 'AK0512345' })

const inputOf = (identity: IdentityDraft, answers: Partial<ScreeningValues> = {}): RecordInput => ({
  identity,
  screening: { ...useScreening(null).values, outcome: 'cleared', ...answers },
  officerId: null,
  poeCode: null,
  deviceId: 'phone',
  clock: { deviceTimeMs: 1, elapsedMs: 2 },
  evidenceName: null,
  evidenceThumb: null,
  faceName: null,
  ageYears: null,
  documents: [],
})

// memoryStore outlives a single test, so its rows are emptied; otherwise counts would include
// records of earlier tests.
beforeEach(() => {
  standInCamera()
  memoryStore.rows = []
})

it('finds the same document for twelve hours, and none without a number', async () => {
  await expect(saveRecord(inputOf(passport, { outcome: null }))).rejects.toThrow('Choose a')
  const { id } = await saveRecord(inputOf(passport))
  const nameless = await saveRecord(inputOf(draftOf({})))
  const hash = await dedupeHashOf(passport)
  // Eleven hours lie within the default twelve. Two more make thirteen, past the window, though
  // countByDedupeHash still finds the one record.
  await pass(11 * 3_600_000)
  expect(await findRecentDuplicate(hash)).toMatchObject({ id })
  expect(await findRecentDuplicate(nameless.dedupe_hash)).toBeNull()
  await pass(2 * 3_600_000)
  expect([await findRecentDuplicate(hash), await countByDedupeHash(hash)]).toEqual([null, 1])
})

it('knows a person over documents and spellings', async () => {
  const born = { dateOfBirth: '1990-02-14', nationality: 'FRA' }
  const accented = await personIdOf(draftOf({ ...born, surname: 'Lefèvre', documentNumber: '1' }))
  expect(await personIdOf(draftOf({ ...born, surname: 'LEFEVRE', documentNumber: '2' }))).toBe(
    accented,
  )
  // Without a birth date the id falls back on the document number; with neither a name nor a
  // number it is null.
  expect(await personIdOf(passport)).toMatch(/^[\da-f]{64}$/)
  expect(await personIdOf(draftOf(born))).toBeNull()
})

it('writes a record in one batch, within its limits and with no value in the SQL', async () => {
  capEmbedding.embedded = false
  const batch = vi.spyOn(NativeStore, 'batch')
  const evidence = Array.from({ length: 2500 }, (_, line) => ({
    kind: 'line' as const,
    text: `a long line of printed text, number ${line}`,
    pass: 'ocr',
  }))
  await saveRecord(inputOf({ ...passport, evidence }, { conveyanceId: 'bus' }))

  const statements = batch.mock.calls.flatMap(([{ statements }]) => statements)
  const tables = statements.map(({ sql }) => /(?:INTO|UPDATE) (\w+)/.exec(sql)?.[1])
  // A Set keeps first occurrences in order, so this also checks the order in which the tables are
  // first written.
  expect([...new Set(tables)]).toEqual([
    'records',
    'documents',
    'evidence',
    'audit',
    'outbox',
    'conveyances',
  ])
  expect(tables.filter(table => table === 'evidence')).toHaveLength(2000)
  // Counted from the end: elapsed_ms, device_time_ms, chip_state, then evidence_text, which had
  // over 90,000 characters before the cut.
  expect(statements[0]?.params?.at(-4)).toHaveLength(60_000)
  for (const { sql, params } of statements) {
    expect([sql.includes("'"), sql.split('?').length - 1]).toEqual([false, params?.length])
  }
  expect(memoryStore.rows).toEqual([])
})
