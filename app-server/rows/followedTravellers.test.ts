// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { DAY_MS } from '@/records/time/calendar'
import { sqlTimestamp } from '@/records/time/timestamps'
import { type AppServer, createAppServer } from '../appServer'
import { NAMED_PASSES, WELL } from '../practice/data/passes'
import { issueNamedPass } from '../practice/passes'
import { NORTHGATE } from '../practice/posts'
import { insertRow, rowsOf, updateRow } from '../state'
import { ask } from '../testing'
import { type CaseFields, openCase, saveCase } from './cases'

/**
 * A new server for each test, so the rows and alerts that one test leaves behind cannot reach
 * another.
 */
let server: AppServer
beforeEach(() => (server = createAppServer()))

/**
 * Asks for the three groups of the queue and joins them into lines such as "Ann, day 2". Sorting
 * makes the result independent of the group in which a traveller turns up.
 */
async function followed() {
  const groups = ['due_today', 'overdue', 'upcoming'].map(group =>
    ask(server, `/follow-up/queue?group=${group}&user_id=1`),
  )
  const rows = (await Promise.all(groups)).flatMap(({ data }) => data.rows)
  return rows.map(({ name, day_no }) => `${name}, day ${day_no}`).sort()
}

/**
 * Puts a screening straight into the table. The birth date is the same for everyone, so two
 * arrivals called Ann differ only in when they came. `fields` is spread last and can replace a
 * default, such as the direction.
 */
const arrive = (name: string, country: string, daysAgo: number, fields: object = {}) =>
  insertRow(server.state, 'primary_screenings', {
    client_uuid: crypto.randomUUID(),
    captured_at: sqlTimestamp(Date.now() - daysAgo * DAY_MS),
    traveler_full_name: name,
    traveler_dob: '1990-02-14',
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: country,
    poe_code: NORTHGATE,
    ...fields,
  })

/** The queue has been asked for before the case is filed. */
async function examine(name: string, country: string, decision: Partial<CaseFields>) {
  // Symptoms are needed here: the follow-up code looks for a case only where the screening has
  // them.
  const screening = arrive(name, country, 1, { symptoms_present: 1 })
  const held = openCase(server.state, screening, { client_uuid: crypto.randomUUID() })
  // Someone from a designated country gets a follow-up row at this point, still without a case.
  // The next request must then renew that row with what the case says, instead of creating one.
  await followed()
  saveCase(server.state, held, { case_status: 'CLOSED', ...decision })
}

test('whoever comes from or through a designated country is followed once, from the last arrival', async () => {
  arrive('Ann', 'KE', 6)
  arrive('Ann', 'KE', 2)
  arrive('Ben', 'TZ', 2, { countries_visited_json: '["CD"]' })
  arrive('Cleo', 'KE', 2, { traveler_direction: 'EXIT' })
  arrive('Dan', 'TZ', 2)
  const mistake = arrive('Eve', 'KE', 1)
  expect(await followed()).toEqual(['Ann, day 2', 'Ben, day 2', 'Eve, day 1'])
  // Ann's screenings were entered first, so the first follow-up row is hers.
  const [ann] = rowsOf(server.state, 'traveller_followups')
  await ask(server, `/follow-up/${ann?.id}/outcome?user_id=1`, { outcome: 'OK' })

  updateRow(mistake, { record_status: 'VOIDED' })
  // Ann's row is kept and moved to the new arrival, which is one day later than the old one. Her
  // check-in of day 2 therefore becomes 2 - 1 = day 1, as the last expectation shows.
  arrive('Ann', 'KE', 1)
  expect(await followed()).toEqual(['Ann, day 1', 'Ben, day 2'])
  const { data } = await ask(server, `/follow-up/${ann?.id}?user_id=1`)
  expect(data.checkins).toMatchObject([{ day_no: 1, status: 'OK' }])
})

test('a health pass counts as what is entered by hand, and a flagged one calls for it by itself', async () => {
  const passes = [
    { ...NAMED_PASSES.flagged, nationality: 'GN' },
    { ...NAMED_PASSES.well, answers: { ...WELL, visited: ['CD'] } },
    NAMED_PASSES.byPassport,
  ]
  const promised = []
  for (const pass of passes) {
    const { public_ref } = issueNamedPass(server.state, pass)
    const { data } = await ask(server, `/self-screenings/${public_ref}/route?user_id=1`, {})
    promised.push(data.follow_up_required)
  }
  // What the route promises has to agree with the queue below: the two passes with `true` are the
  // two travellers listed there.
  expect(promised).toEqual([true, true, false])
  expect(await followed()).toEqual(['Jonas Brandt, day 0', 'Samuel Otieno, day 0'])
})

test('a filed case tells who has consented, how they are reached, and who has died', async () => {
  const contact = { phone_number: '+15550100', email: 'ann@travel.example' }
  const consent = { followup_consent_at: '2026-03-01 08:00:00', followup_consent_version: 'v7' }
  await examine('Ann', 'TZ', { ...contact, ...consent, followup_channel_pref: 'EMAIL' })
  await examine('Ben', 'TZ', contact)
  await examine('Cleo', 'KE', { disposition_details: 'Deceased at point of entry' })
  await examine('Dan', 'KE', contact)
  // Ann is here by her consent alone and Dan by his country. Ben has given contact details but no
  // consent, and Cleo's disposition begins with "Deceased".
  expect(await followed()).toEqual(['Ann, day 1', 'Dan, day 1'])

  const rows = rowsOf(server.state, 'traveller_followups')
  const [ann, dan] = ['Ann', 'Dan'].map(name => rows.find(row => row.name === name))
  const { data } = await ask(server, `/follow-up/${ann?.id}?user_id=1`)
  expect(data).toMatchObject({ active_channel: 'EMAIL', consent: { version: 'v7' } })
  // The screenings have no phone number, so these come from the cases. Dan's row is older than his
  // filed case, which proves the renewal.
  expect([ann?.phone_e164, dan?.phone_e164]).toEqual(['+15550100', '+15550100'])

  const ill = { outcome: 'SYMPTOMATIC', symptom_codes: ['fever'] }
  await ask(server, `/follow-up/${dan?.id}/outcome?user_id=1`, ill)
  // Closes whatever alerts there are by now. Only Dan's follow-up is tied to one, so Ann must stay
  // in the queue.
  for (const alert of rowsOf(server.state, 'alerts')) {
    updateRow(alert, { status: 'CLOSED', close_category: 'DECEASED' })
  }
  expect(await followed()).toEqual(['Ann, day 1'])
})
