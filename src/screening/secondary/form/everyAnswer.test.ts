/*
 * Fills in a whole examination with answers drawn from a seed, then checks that later readers find
 * the same answers by way of the practice server. One test carries a single traveller through four
 * phones: the first examines and analyses, the second reopens the form and files, and a district
 * and a national user read the register and the war room. Each change of phone starts from an
 * empty database, so what is read afterwards has to have reached the server. The draws share one
 * random sequence, so their order matters.
 */
import { IDBFactory } from 'fake-indexeddb'
import { expect, test, vi } from 'vitest'
import { flushAll } from '@/records/sync'
import { randomFrom } from '@/records/testingRandom'
import { spaced } from '@/records/values'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import {
  appears,
  closeScreens,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import { travellerNamed } from '../../../../app-server/practice/namedTravellers'
import { signInAs } from '../../../../app-server/testing'
import { ACTION_CATALOGUE, DISPOSITION_OPTIONS } from './data/decisionOptions'
import { PURPOSE_OF_TRAVEL_OPTIONS } from './data/identityOptions'
import { SYMPTOM_GROUPS } from './data/symptomGroups'
import { answerButton, atStep, file, openForm, openStep, startDesk } from './testing'

/** Other answers: `SEED=7 npx vitest run everyAnswer`. */
const SEED = Number(process.env.SEED ?? 1)

/**
 * Fever is left to the temperature that is typed in step 2, so it is not clicked; the symptom
 * count expected in the war room is one higher than the signs marked present.
 */
const SIGNS = SYMPTOM_GROUPS.flatMap(group => group.symptoms).filter(({ code }) => code !== 'fever')

/** Where the two say an outcome in their own words, those mean the same. */
const OUTCOMES = new Map([
  ['RELEASED_NO_CONDITION', ['Allowed to continue', 'Released']],
  ['REFERRED_HEALTH_FACILITY', ['Sent to a health facility', 'Referred']],
  ['ISOLATED_ADMITTED', ['Isolated', 'Isolated']],
])

const labelOf = (input: HTMLInputElement | HTMLSelectElement) =>
  [...(input.labels ?? [])].map(label => textOf(label)).join() || input.getAttribute('aria-label')

/** Every answer of the first three steps, by its question. */
async function answersShown() {
  // The queries below run over the whole page, so each step has to be opened before they read it.
  for (const step of [1, 2, 3]) await openStep(step)
  const all = <Kind extends Element>(selector: string) => [
    ...document.querySelectorAll<Kind>(selector),
  ]
  // A checked radio button's own label is the answer, so the question comes from the group around
  // it.
  const groupOf = (input: Element) => input.closest('[role=radiogroup]')?.getAttribute('aria-label')
  return Object.fromEntries([
    ...all<HTMLInputElement>('input:not([type=radio]), select').map(input => [
      labelOf(input),
      input.value,
    ]),
    ...all<HTMLInputElement>('input:checked').map(input => [groupOf(input), labelOf(input)]),
    ...all('[role=combobox]').map(field => [field.getAttribute('aria-label'), textOf(field)]),
    ...all('li > .choice').map(sign => [
      sign.getAttribute('aria-label'),
      sign.lastElementChild?.textContent,
    ]),
    ...all('fieldset').map(question => [
      question.getAttribute('aria-label'),
      [...question.querySelectorAll('[aria-pressed=true]')].map(textOf).join(),
    ]),
  ])
}

/** What the register or the war room says, without regard to capitals and hyphens. */
const plain = (text: string) => text.toLowerCase().replaceAll('-', ' ')

/**
 * Both sides are made plain, so Laissez-Passer matches laissez passer; the lines may stand
 * anywhere in the text and in any order.
 */
function expectSaid(said: string, lines: readonly string[]) {
  for (const line of lines) expect(plain(said)).toContain(plain(line))
}

test(`others read what the examiner has answered (seed ${SEED})`, async () => {
  const random = randomFrom(SEED)
  // Takes one draw from the sequence: with three choices, a draw of 0.5 gives index 1. A pick that
  // is added or moved changes the later answers of the same seed.
  function pick<Choice>(choices: readonly Choice[]): Choice {
    const choice = choices[Math.floor(random() * choices.length)]
    return choice ?? expect.fail('Nothing to choose from')
  }
  const server = startDesk({ practice: true })
  setOnline(true)
  // Looked up anew at each call, because the case and the alert come into being on the server
  // during the test.
  const held = () => travellerNamed(server.state, 'Josué Kitenge')
  const { client_uuid } = held().referral
  async function changePhone(username: string) {
    closeScreens()
    // The phone before puts its work down first.
    await vi.waitFor(async () => {
      // Tried again until the count is zero; answers still waiting would be lost with the database
      // that is replaced below.
      await flushAll()
      await countWaitingWork()
      expect(waitingWork.value?.total).toBe(0)
    })
    // Both globals are reset before the sign-in, so that the next user starts without the earlier
    // user's records.
    globalThis.indexedDB = new IDBFactory()
    globalThis.__POE_CENTRAL_DB__ = null
    signInAs(server, username)
  }

  await openForm(client_uuid)
  const sex = pick(['Female', 'Male'])
  const paper = pick(['Passport', 'National ID', 'Laissez-Passer'])
  const [way, craft] = pick([
    ['Air', 'Flight Number'],
    ['Sea', 'Vessel Name'],
  ] as const)
  const purpose = pick(PURPOSE_OF_TRAVEL_OPTIONS)
  const role = pick(['Visited', 'Transit'])
  // An age of 0 needs the months as well, so the typed value and the text that others read are
  // kept as a pair.
  const [age, ageRead] = pick([
    ['34', '34 years'],
    ['0', '7 months'],
  ] as const)
  await press(sex, paper, way)
  await type('Age (years) or Year of Birth *', age)
  if (age === '0') await press('7 mo')
  const texts = {
    'Full Name *': 'Grace Okello',
    'Document Number': 'AB 12',
    [craft]: 'QV 7',
    'Seat Number': '4C',
    'Phone Number': '0970 1',
    'Address in Kavelia': 'Lake Road',
    Email: 'grace@example.org',
    'Alternative Phone': '0970 2',
    'Residential Address / Nearest Landmark': 'Old Mill',
    Occupation: 'Trader',
    'Next of Kin — Name': 'Peter Okello',
    'Next of Kin — Phone': '0970 3',
    'Arrival Date/Time': '2026-03-01T08:15',
    'Purpose of Travel': purpose.value,
    'Destination District in Kavelia': 'Greywater District',
  }
  for (const [label, text] of Object.entries(texts)) await type(label, text)
  await press('Nationality', 'Uganda', 'Journey origin country', 'Burundi')
  await press('Country of residence', 'Kenya', 'Add Country', 'Country 1', 'Rwanda')
  await type('Role for country 1', role.toUpperCase())

  await openStep(2)
  await type('Temperature (°C)', '39.6')
  const signs = SIGNS.map(({ code, label }) => {
    // Bleeding is present with every seed, and the short circuit means that it uses up no draw;
    // the wait for CRITICAL below counts on a grave case.
    const isPresent = code === 'bleeding' || random() < 0.5
    const button = document.querySelector<HTMLElement>(`li > [aria-label="${label}"]`)
    // The screener has seen the bleeding. Any other sign turns from nothing to Yes, and then to No.
    if (code !== 'bleeding') button?.click()
    if (!isPresent) button?.click()
    return { code, isPresent }
  })
  await openStep(3)
  const exposures = (globalThis.EXPOSURES?.getAll() ?? []).map(({ code, label }) => {
    const response = pick(['Yes', 'No', 'Unknown'])
    answerButton(label, response)?.click()
    // Kept as the line that the war room is to show, code first and response after it; the
    // register's wording is adapted later.
    return `${spaced(code)} ${response}`
  })
  const answers = await answersShown()
  await press('Analyse →')
  await atStep('Analysis')
  // Waits for the verdict to arrive at the server, from where the next phone has to fetch it.
  await vi.waitFor(() => expect(held().secondaryCase?.risk_level).toBe('CRITICAL'))

  await changePhone('post')
  await openForm(client_uuid)
  // This phone began with an empty database, so a match shows that the answers came back from the
  // server into the same fields.
  expect(await answersShown()).toMatchObject(answers)

  // A death at first; the next seeds go through the others.
  const outcome =
    DISPOSITION_OPTIONS.at(-SEED % DISPOSITION_OPTIONS.length) ?? expect.fail('No outcome')
  // Isolation precautions are in the list with every seed, because a grave case cannot be filed
  // without isolation or referral.
  const actions = Object.entries(ACTION_CATALOGUE)
    .filter(([code]) => code === 'ISOLATION_PRECAUTIONS' || random() < 0.5)
    .map(([, { label }]) => label)
  await openStep(5)
  // Anything but letters, digits and underscores becomes a dot, so a label A / B is sought as
  // ^A...B and a bracket has no meaning of its own. The end stays open for further text in the
  // button.
  for (const label of actions) await press(new RegExp(`^${label.replace(/\W/g, '.')}`))
  await press(outcome.label, /^Traveller consents/, 'E-mail')
  await type('Officer notes', 'Fell ill on the way')
  await file()
  await vi.waitFor(() => expect(held().alert).toBeDefined())
  expect(held().secondaryCase).toMatchObject({
    traveler_full_name: 'Grace Okello',
    traveler_gender: sex.toUpperCase(),
    purpose_of_travel: purpose.value,
    emergency_contact_phone: '0970 3',
    temperature_value: 39.6,
    followup_channel_pref: 'EMAIL',
    officer_notes: 'Fell ill on the way',
  })

  const [inRegister, inWarRoom] = OUTCOMES.get(outcome.value) ?? [outcome.label, outcome.label]
  const [why] = purpose.label.split(' / ')
  const present = signs.filter(({ isPresent }) => isPresent).map(({ code }) => spaced(code))
  const absent = signs.filter(({ isPresent }) => !isPresent).map(({ code }) => spaced(code))

  await changePhone('district')
  await openScreen(
    `/primary-screening/records?open=${held().secondaryCase?.client_uuid}`,
    'district',
  )
  const sheet = async (tab: string) => {
    await press(new RegExp(`^${tab}`))
    return shown('ion-modal').join()
  }
  // The countries can arrive after the sheet has opened, so the tab is pressed again until Rwanda
  // shows.
  await vi.waitFor(async () => expect(await sheet('Traveler')).toContain('Rwanda'))
  expectSaid(await sheet('Traveler'), [
    'Full Name Grace Okello',
    `Gender ${sex}`,
    `Age ${ageRead}`,
    'Nationality Uganda',
    'Occupation Trader',
    `Document Type ${paper}`,
    'Document No. AB 12',
    'Phone 0970 1',
    'Alt. Phone 0970 2',
    'Email grace@example.org',
    'Residence Kenya',
    'Destination District Greywater District',
    'Emergency Contact Peter Okello · 0970 3',
    'Journey Start Burundi',
    `Conveyance ${way} · QV 7`,
    'Seat 4C',
    'Arrival 01 Mar 2026, 08:15',
    `Purpose ${why}`,
    'Countries Visited (Last 21 Days)',
    `Rwanda ${role === 'Transit' ? 'Passed through' : role}`,
  ])
  const clinical = await sheet('Clinical')
  expectSaid(clinical, ['39.6 °C', ...present, ...actions])
  for (const sign of absent) expect(plain(clinical)).not.toContain(sign)
  expectSaid(
    await sheet('Exposures'),
    exposures.map(answer => answer.replace('Unknown', 'Not known')),
  )
  const overview = await sheet('Overview')
  expectSaid(overview, [`Disposition ${inRegister}`, 'Fell ill on the way'])

  await changePhone('national')
  await openScreen(`/alerts/${held().alert?.id}/war-room`, 'national')
  await press(/^Case file/)
  await appears('Officer Assessment')
  const warRoom = textOf()
  // The form does not ask about these, so nobody has ruled them out.
  for (const said of [overview, warRoom]) expect(said).not.toMatch(/emergency signs/i)
  // The same answers in the war room's own layout: the country shows as its code, with TRANSIT
  // added when it was passed through and nothing added when it was visited.
  expectSaid(warRoom, [
    'Full name Grace Okello',
    `Gender ${sex}`,
    `Age ${ageRead}`,
    'Nationality Uganda',
    'Occupation Trader',
    `Travel Document AB 12 ${paper}`,
    'Phone 0970 1 Alt · 0970 2',
    'Email grace@example.org',
    'Residence Old Mill Kenya',
    'Destination Lake Road Greywater District',
    'Emergency Contact Peter Okello 0970 3',
    'Origin Burundi',
    `Conveyance ${way} QV 7`,
    'Seat 4C',
    'Arrival 01 Mar 2026, 08:15',
    `Purpose ${why}`,
    `Travel · last 21 days · 1 RW${role === 'Transit' ? ' · TRANSIT' : ''}`,
    ...present,
    `Symptoms · ${present.length + 1}`,
    ...exposures,
    ...actions,
    `Disposition ${inWarRoom}`,
    'Fell ill on the way',
  ])
}, 60_000)
