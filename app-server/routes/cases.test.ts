// @vitest-environment node
import { expect, test } from 'vitest'
import { createAppServer } from '../appServer'
import { rowsOf } from '../state'
import { ask } from '../testing'

/**
 * The screening is sent with the post alone, so a district on the referral or the alert shows that
 * the server looked it up.
 */
const NORTHGATE = { poe_code: 'Northgate Land Post', district_code: 'Northgate District' }

// Runs once with the uuid that the phone made and once with the id from the server, since a case
// may name its screening by either.
test.each(['client_uuid', 'id'])(
  'a referral follows the case that names its screening by %s, and the alert has a place',
  async key => {
    const server = createAppServer()
    const { data: screening } = await ask(server, '/primary-screenings', {
      client_uuid: 'screening',
      captured_by_user_id: 1,
      gender: 'FEMALE',
      captured_at: '2026-03-11 10:00:00',
      poe_code: NORTHGATE.poe_code,
      symptoms_present: 1,
      temperature_value: 101.5,
      temperature_unit: 'F',
    })
    // This is the stored row itself, so the later expectations see each change the server makes to
    // it.
    const [referral] = rowsOf(server.state, 'notifications')
    expect(referral).toMatchObject({ status: 'OPEN', priority: 'CRITICAL', ...NORTHGATE })

    // The national administrator has no post of her own.
    const { data: opened } = await ask(server, '/secondary-screenings', {
      client_uuid: 'case',
      notification_id: 'as the phone knows it',
      primary_screening_id: String(screening[key]),
      opened_by_user_id: 8,
    })
    // The notification_id sent above matches no row, so the referral can only have been found
    // through the screening.
    expect(referral).toMatchObject({
      status: 'IN_PROGRESS',
      assigned_user_id: 8,
      record_version: 2,
    })

    // The sync route drops a version below the stored one. Version 3 gets through, and closing the
    // case closes its referral too.
    const filing = { record_version: 3, case_status: 'CLOSED' }
    await ask(server, `/secondary-screenings/${opened.id}/sync`, filing)
    expect(referral).toMatchObject({ status: 'CLOSED', record_version: 3 })

    const { data: alert } = await ask(server, '/alerts', {
      client_uuid: 'alert',
      created_by_user_id: 8,
      secondary_screening_id: opened.id,
      alert_code: 'CASE_HIGH',
    })
    // Neither the request nor its creator gives a place, so this one has to come from the case.
    expect(alert).toMatchObject({ status: 'OPEN', created_at: expect.any(String), ...NORTHGATE })
  },
)
