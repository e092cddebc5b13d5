/*
 * Runs the returning-traveller lookup at a desk whose server answers slowly or not at all. The
 * tests check that the answer arrives in time to be useful, that saving does not wait for it, and
 * that it never overwrites what happened meanwhile. Each test gets a newly opened desk with seeded
 * travellers, and a line laid with layLine affects the requests made after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { initCountries } from '@/reference/countries'
import { holdTime, layLine, pass } from '@/testingLine'
import { seedReturningTravellers } from '../../../../app-server/practice/returningTravellers'
import { type Desk, fillTraveller, openDesk } from '../testing'

const EMAIL = 'amina.diallo@travel.example'

let desk: Desk
beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  initCountries()
  holdTime()
  desk = await openDesk()
  seedReturningTravellers(desk.server.state)
})
afterEach(() => desk.close())

/** Reads the document of a traveller who is followed up, whom only the server knows. */
async function readDocument() {
  desk.state.pasteText = 'name=Amina Diallo|passport=VS7730041|nationality=SEN|sex=F'
  desk.readPastedText()
  desk.applyScannedDocument()
  await pass(1000)
}

const followUp = () => desk.state.returningTraveller?.active_followup

async function save() {
  // Read beforehand, because the form is empty again after a save.
  const { name } = desk.state.form
  fillTraveller(desk, name)
  // The watch starts before the submit and is awaited after it, so the measured time covers the
  // whole save.
  const took = pass(20_000, () => desk.state.lastSaved?.traveler_full_name === name)
  void desk.submitCapture()
  expect(await took).toBeLessThan(2000)
}

test('on a slow line an open follow-up is told while they stand there', async () => {
  layLine(desk.server, 'slow')
  await readDocument()
  // The device knows nothing of this traveller, and after one second the slow answer is still on
  // its way.
  expect(desk.state.returningTraveller).toBe(null)
  expect(await pass(60_000, () => Boolean(followUp()))).toBeLessThan(30_000)
  expect(desk.state.journey.email).toBe(EMAIL)
})

test('nobody waits for a silent server, and it is asked once', async () => {
  layLine(desk.server, 'silent')
  await readDocument()
  await save()
  await pass(60_000)
  // Counted after a further minute, so a repeated request would show up here.
  const lookups = desk.server.requests.filter(({ path }) => path === '/travellers/lookup')
  expect(lookups).toHaveLength(1)
})

// The last column lists just the fields that matter; the third case leaves the name out because
// ticking the box does not touch it.
test.each<[string, () => unknown, object]>([
  ['the next traveller', () => save(), { name: '', email: '' }],
  ['another name', () => (desk.state.form.name = 'JOHN'), { name: 'JOHN', email: '' }],
  ['a ticked "No email or phone"', () => (desk.state.journey.noContact = true), { email: '' }],
])('a late answer leaves %s alone', async (_, act, left) => {
  layLine(desk.server, 'slow')
  await readDocument()
  // The action falls between the question and its answer, which is the moment under test.
  await act()
  await pass(30_000)
  const { form, journey } = desk.state
  expect({ name: form.name, email: journey.email }).toMatchObject(left)
})

test('a late answer does not bring back what the officer has taken out', async () => {
  await readDocument()
  await pass(5000, () => Boolean(followUp()))
  // The email is emptied after it was filled in, which marks the contact details as the officer's
  // own. The untouched phone has to survive the second lookup.
  Object.assign(desk.state.journey, { email: '' })
  layLine(desk.server, 'slow')
  void desk.lookupReturningTraveller()
  await pass(30_000)
  expect(desk.state.journey).toMatchObject({ email: '', phone: '+15550100141' })
})
