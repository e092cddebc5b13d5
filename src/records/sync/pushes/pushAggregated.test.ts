/*
 * Checks what an aggregated report looks like once a flush has sent it, and when it stays on the
 * phone. Each test stores one report, runs the whole queue, then reads the server's rows, the
 * requests or the stored record.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { rowsOf } from '../../../../app-server/state'
import { STORES } from '../../database/stores'
import { flushAll } from '../flush/flush'
import { keepRecord, startPhone, storedRecord, syncRequests } from '../testing'

const { AGGREGATED_SUBMISSIONS } = STORES

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
})

it('never reports travellers of other or unknown sex in an aggregated submission', async () => {
  const report = { period_start: '2026-03-02 00:00:00', period_end: '2026-03-08 23:59:59' }
  // Of these, 3 men arrive as 3, while the 2 and the 1 must arrive as 0, as does the female total
  // that is not given.
  const totals = { total_male: 3, total_other: 2, total_unknown_gender: 1 }
  await keepRecord(AGGREGATED_SUBMISSIONS, 'report', { ...report, ...totals })
  await flushAll()
  expect(rowsOf(server.state, AGGREGATED_SUBMISSIONS)).toMatchObject([
    { total_male: 3, total_female: 0, total_other: 0, total_unknown_gender: 0 },
  ])
  expect(await storedRecord(AGGREGATED_SUBMISSIONS, 'report')).toMatchObject({
    server_received_at: expect.any(String),
  })
})

it('sends an empty list for template values that are none', async () => {
  // The bracket is never closed, so the text cannot be parsed as a list.
  await keepRecord(AGGREGATED_SUBMISSIONS, 'report', { template_values: '[damaged' })
  await flushAll()
  expect(syncRequests(server)).toMatchObject([{ body: { template_values: [] } }])
})

it('keeps back the draft of an older build, which calls itself unsent', async () => {
  const period = { period_start: '2026-03-02 00:00:00', period_end: '2026-03-08 23:59:59' }
  await keepRecord(AGGREGATED_SUBMISSIONS, 'draft', { ...period, is_local_draft: true })
  await flushAll()
  expect(syncRequests(server)).toEqual([])
})
