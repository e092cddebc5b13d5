import { expect, it } from 'vitest'
import { valueAt } from './attempt/serverCalls'
import { clearNeedsAttention } from './status/attention'
import { beginShift, missing, RECORDS, SEED, settle, TIME_LIMIT_MS } from './testingShift'

/** What a record says while the one that it belongs to is not on the server. */
const WAITS_FOR_PARENT = /parent|secondary phase 1 not done|Waiting for its alert/

it(
  `brings every record to the server, in its last version, through a storm (seed ${SEED})`,
  async () => {
    const { server, officer, work } = beginShift()
    await work()

    const refused = await missing(server, officer.made)
    expect(refused.length).toBeGreaterThan(0)
    expect(refused.length).toBeLessThan(RECORDS / 4)
    for (const { store, record, flaws } of refused) {
      const isExplained =
        record.needs_attention || WAITS_FOR_PARENT.test(`${record.last_sync_error}`)
      expect(isExplained && record.last_sync_error, flaws.join(', ')).toBeTruthy()
      if (record.needs_attention) await clearNeedsAttention(store, record.client_uuid)
    }

    // A person gave them another chance: only what lacks a field is refused again.
    await settle()
    const incomplete = await missing(server, officer.made)
    expect(incomplete.filter(({ record }) => valueAt(record, 'gender') !== null)).toEqual([])
    for (const { record } of incomplete) {
      expect(record).toMatchObject({
        needs_attention: true,
        last_sync_error: 'The given data was invalid (gender).',
      })
    }
  },
  TIME_LIMIT_MS,
)
