// @vitest-environment node
import { expect, test } from 'vitest'
import { createAppServer } from '../appServer'
import { travellerNamed } from '../practice/namedTravellers'
import { ask } from '../testing'

/**
 * Both tests share this server and its practice data, so the void in the second must not precede
 * the lists of the first.
 */
const server = createAppServer({ practice: true })

test('the lists are of the user’s area, newest first, and tell no more than a summary', async () => {
  // The query asks for 500 rows to show that a page stops at 200.
  const { data } = await ask(server, '/primary-records?user_id=1&per_page=500&temp_min=38.5')
  const times = data.items.map((row: { created_at: string }) => row.created_at)
  expect(data.per_page).toBe(200)
  // The list is compared with its own sorted and reversed copy.
  expect(times).toEqual(times.toSorted().toReversed())
  for (const row of data.items) {
    expect(row).toMatchObject({ poe_code: 'Northgate Land Post', referral_created: 1 })
    expect(row).not.toHaveProperty('travel_document_number')
  }

  const { data: cases } = await ask(server, '/screening-records?user_id=1&syndrome=VHF')
  expect(cases.items).toMatchObject([{ traveler_full_name: 'Augustin Mbuyi' }])
  // The pulse rate is absent from the list but present when the same case is fetched by id.
  expect(cases.items[0]).not.toHaveProperty('pulse_rate')
  const { data: whole } = await ask(server, `/screening-records/${cases.items[0].id}?user_id=1`)
  expect(whole).toMatchObject({ pulse_rate: expect.any(Number), alert: { status: 'CLOSED' } })
  expect(whole.symptoms[0].id).toEqual(expect.any(Number))

  // An unknown user gets 401, while a known one from outside the area gets 404, as if the case did
  // not exist.
  expect(await ask(server, '/screening-records?user_id=999')).toMatchObject({ status: 401 })
  expect(await ask(server, `/screening-records/${whole.id}?user_id=11`)).toMatchObject({
    status: 404,
  })
})

test('a void needs a reason, happens once and outlasts a later push', async () => {
  // This is the stored row itself, so the last check sees what the requests did to it.
  const { screening } = travellerNamed(server.state, 'Alice Mwandila')
  // Copied before the void, this push knows nothing of it, yet its version 9 beats the stored 2.
  const sent = { ...screening, record_version: 9 }
  const voidWith = (void_reason: string) =>
    ask(server, `/primary-records/${screening.id}/void`, { user_id: 1, void_reason }, 'PATCH')

  // Untrimmed this reason has 11 characters, trimmed only 9, one short of the 10 required.
  expect(await voidWith(' too short ')).toMatchObject({ status: 422 })
  expect(await voidWith('Entered twice')).toMatchObject({ data: { record_version: 2 } })
  expect(await voidWith('Entered twice')).toMatchObject({ status: 409 })
  await ask(server, '/primary-screenings', sent)
  expect(screening).toMatchObject({ record_status: 'VOIDED', record_version: 9 })
})
