/*
 * Checks the order in which a case, its alert and the alert's tasks reach the server, and what
 * each record says while it waits. The tests store records under plain keys such as 'case', send
 * them through the queue or singly, and compare the phone's records with the server's rows.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { insertRow, rowsOf } from '../../../../app-server/state'
import { STORES } from '../../database/stores'
import { flushAll } from '../flush/flush'
import { syncRecordNow } from '../sendNow/sendNow'
import { keepRecord, startPhone, storedRecord, syncRequests } from '../testing'

const { ALERTS, ALERT_FOLLOWUPS, SECONDARY_SCREENINGS } = STORES

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
})

describe('an alert', () => {
  it('waits for its case, and its tasks wait for it', async () => {
    // The alert and the task are stored before the case they depend on, and the first flush leaves
    // both unsent with their reasons.
    await keepRecord(ALERTS, 'alert', { secondary_screening_id: 'case' })
    const bySecondaryOfficer = { created_by_user_id: 3, blocks_closure: true }
    await keepRecord(ALERT_FOLLOWUPS, 'task', { alert_client_uuid: 'alert', ...bySecondaryOfficer })
    await keepRecord(SECONDARY_SCREENINGS, 'case')
    await flushAll()
    expect(await storedRecord(ALERTS, 'alert')).toMatchObject({
      last_sync_error: 'alert deferred — secondary phase 1 not done',
    })
    expect(await storedRecord(ALERT_FOLLOWUPS, 'task')).toMatchObject({
      last_sync_error: 'Waiting for its alert to be sent first.',
    })

    // With its screening on the server the case can be sent by itself; one more flush must then
    // carry both the alert and its task.
    insertRow(server.state, 'primary_screenings', { client_uuid: 'screening' })
    await syncRecordNow(SECONDARY_SCREENINGS, 'case')
    await flushAll()
    // The links are compared with the ids of the server's rows, because the phone's own keys,
    // 'case' and 'alert', mean nothing there.
    const [openCase] = rowsOf(server.state, SECONDARY_SCREENINGS)
    const [alert] = rowsOf(server.state, ALERTS)
    expect(alert).toMatchObject({
      secondary_screening_id: openCase?.id,
      alert_title: 'VHF',
      risk_level: 'HIGH',
      routed_to_level: 'DISTRICT',
    })
    expect(rowsOf(server.state, ALERT_FOLLOWUPS)).toMatchObject([
      { alert_id: alert?.id, status: 'PENDING', blocks_closure: 1 },
    ])
    expect(await storedRecord(ALERT_FOLLOWUPS, 'task')).toMatchObject({ alert_id: alert?.id })
  })

  it.each([
    ['1234', 1234],
    ['12a4', undefined],
  ])(
    'of a case that is not on this phone (%s) names its number, if it is one',
    async (id, sent) => {
      await keepRecord(ALERTS, 'alert', { secondary_screening_id: id })
      await flushAll()
      const [request] = syncRequests(server)
      // For '12a4' the expected value is undefined, which holds only if no request with a body
      // came first.
      expect(request?.body).toEqual(
        sent && expect.objectContaining({ secondary_screening_id: sent }),
      )
    },
  )
})

it('parks a task without an action', async () => {
  await keepRecord(ALERT_FOLLOWUPS, 'task', { action_code: '' })
  expect(await syncRecordNow(ALERT_FOLLOWUPS, 'task')).toMatchObject({
    state: 'parked',
    error: 'This follow-up has no action recorded, so the server cannot accept it.',
  })
})
