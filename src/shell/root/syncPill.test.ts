/*
 * Takes one phone through offline, pending, syncing and synced, polling by hand before each look
 * at the pill. Each step builds on the records and engine state that the last one left.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { STORES } from '@/records/database/stores'
import { engineState } from '@/records/sync/engineState'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { pollSyncPill, syncPill, syncPillLabel } from './syncPill'

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  startPhone()
})

async function label() {
  await pollSyncPill()
  return syncPillLabel(syncPill)
}

// One phone from its start without network on: the order matters.
it('tells how sending stands, also after a start without network', async () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  for (const uuid of ['a', 'b', 'c']) await keepRecord(STORES.PRIMARY_SCREENINGS, uuid)
  expect(await label()).toBe('Offline — auto-sync paused')
  expect(syncPill.pending).toBe(3)

  // Offline, a poll counts only while `pending` is 0. It stands at 3 already, so this fourth
  // record stays unseen until the network is back.
  await keepRecord(STORES.ALERTS, 'd', { needs_attention: true, _4xx_streak: 5 })
  await pollSyncPill()
  expect(syncPill.pending).toBe(3)

  online.mockReturnValue(true)
  expect(await label()).toBe('4 pending (1 stuck)')
  expect(syncPill.attention).toBe(1)

  engineState.flushing = true
  expect(await label()).toBe('Syncing… 4 pending')

  engineState.flushing = false
  // Both fields go over the stored records, so nothing waits any more and the total falls from 4
  // to 0.
  const sent = { sync_status: 'SYNCED', last_synced_record_version: 1 }
  for (const uuid of ['a', 'b', 'c']) await keepRecord(STORES.PRIMARY_SCREENINGS, uuid, sent)
  await keepRecord(STORES.ALERTS, 'd', sent)
  expect(await label()).toBe('All synced')
})
