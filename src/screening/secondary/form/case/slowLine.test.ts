/*
 * Measures how the form behaves on bad lines, in held time that moves only when a test lets it
 * pass. Each test lays a line or plans faults on the practice server, opens the form for one
 * traveller and lets seconds go by until the screen shows what it waits for. The bounds say how
 * long an officer may be kept waiting, and the checks in between say what must not be shown or
 * overwritten meanwhile. The request log counts how often the server is asked, so openForm empties
 * it first.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { dbPut } from '@/records/database/operations'
import { consoleOutput } from '@/records/logger/consoleOutput'
import { find, openScreen, setOnline, shown, textOf, type } from '@/shell/testing'
import { holdTime, type Line, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../../../../app-server/appServer'
import { travellerNamed } from '../../../../../app-server/practice/namedTravellers'
import { openCase, saveCase } from '../../../../../app-server/rows/cases'
import { fieldValue, startDesk, stored } from '../testing'

const NOT_FOUND = 'Notification Not Found'

let server: AppServer
/**
 * Looked up at each call, because every test has a new server with its own state.
 */
const traveller = () => travellerNamed(server.state, 'Josué Kitenge')

beforeEach(async () => {
  // Comes before time is held, so loading the engine takes no part in the seconds that are
  // measured.
  await loadDiseaseEngine()
  server = startDesk({ practice: true })
  setOnline(true)
  vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
  holdTime()
})

function openForm() {
  server.requests.length = 0
  return openScreen(`/secondary-screening/${traveller().referral.client_uuid}`)
}

/** Lets time go on until the screen shows it; `whatever` sees all that it shows before. */
async function secondsUntil(isThere: () => boolean, whatever: (text: string) => void = () => {}) {
  // Five minutes are the ceiling. If they run out, the next line fails and prints the screen as it
  // was.
  const passed = await pass(5 * 60_000, () => {
    whatever(textOf())
    return isThere()
  })
  expect(isThere(), textOf()).toBe(true)
  return passed / 1000
}

/** The lower sections of step 1 come last. */
const isOpen = () => textOf().includes('Journey Information')
const isLeftUnanswered = () => textOf().includes('The server did not answer in time. Retrying.')

// biome-ignore format: a line a line
it.each<[Line, number, number]>([
  ['slow', 1, 20],
  ['lossy', 1, 90],
  ['lossy', 2, 90],
  ['lossy', 3, 90],
])('on a %s line (%i) a referral that only the server has comes within %i s', async (line, seed, limit) => {
  layLine(server, line, seed)
  await openForm()
  // While the answers are late or lost, the screen must not claim even for a moment that the
  // referral does not exist.
  const seconds = await secondsUntil(isOpen, text => expect(text).not.toContain(NOT_FOUND))
  expect(seconds).toBeLessThan(limit)
})

it('a silent server is asked again until it speaks, and believed when it knows no such referral', async () => {
  layLine(server, 'silent')
  await openForm()
  expect(await secondsUntil(isLeftUnanswered)).toBeLessThan(33)
  expect(find('Try again')).toBeDefined()
  const isAskedAgain = () => server.requests.length > 3
  await secondsUntil(isAskedAgain, text => expect(text).not.toContain(NOT_FOUND))
  server.recover()
  // The line works again and the server itself says no. This 404 is believed, and the minute that
  // follows must bring no further request.
  server.fail('/notifications/by-uuid/', { status: 404 })
  expect(await secondsUntil(() => textOf().includes(NOT_FOUND))).toBeLessThan(45)
  server.requests.length = 0
  await pass(60_000)
  expect(server.requests).toEqual([])
})

it.each([
  { status: 429 },
  { status: 502 },
  { status: 200, body: '<html>Sign in to the network</html>' },
])('the answer %j is asked past, at most every 10 s', async fault => {
  // Three answers in a row are no word of the server's, the sign-in page included despite its
  // status of 200. Two waits of about ten seconds account for the bound of 19.
  server.fail('', fault, 3)
  await openForm()
  await secondsUntil(isLeftUnanswered)
  expect(await secondsUntil(isOpen)).toBeGreaterThan(19)
})

/** The phone has the referral alone; the server also has the screening and what a colleague found. */
async function openBegun(line: Line) {
  const { referral, screening } = traveller()
  await dbPut('notifications', { ...referral, sync_status: 'SYNCED' })
  // The colleague's case is opened as version 1 and saved as version 2 with a phone number and an
  // occupation. One will clash with what the officer types, the other fills a gap.
  const opening = { client_uuid: 'colleagues-case', opened_by_user_id: 1, record_version: 1 }
  const found = { phone_number: '0970', traveler_occupation: 'Nurse', record_version: 2 }
  saveCase(server.state, openCase(server.state, screening, opening), found)
  layLine(server, line)
  await openForm()
}

it.each<Line>(['slow', 'lossy', 'silent'])(
  'on a %s line the form opens with what the phone has, and a late answer comes in beneath',
  async line => {
    await openBegun(line)
    expect(await secondsUntil(isOpen)).toBeLessThan(7.5)
    await type('Phone Number', '0972')
    if (line === 'silent') {
      // This line would not answer by itself, so it recovers after more than five requests; from
      // there on the test is the same for all three.
      await secondsUntil(() => server.requests.length > 5)
      server.recover()
    }
    await secondsUntil(() => fieldValue('Occupation') === 'Nurse')
    await secondsUntil(() => !textOf().includes('is not on this phone'))
    // The late answer has filled the empty occupation by now, yet the number typed before it came
    // stands against the colleague's 0970.
    expect(fieldValue('Phone Number')).toBe('0972')
    expect(shown('.screen__hero .title')).toEqual(['Josué Kitenge'])
  },
)

it('an answer that comes after a save neither holds it up nor takes the place of its case', async () => {
  await openBegun('slow')
  await secondsUntil(isOpen)
  await type('Phone Number', '0972')
  find('Save & continue')?.click()
  const isSaved = () => shown('[aria-current=step]')[0]?.includes('Symptoms') ?? false
  expect(await secondsUntil(isSaved)).toBeLessThan(2)
  // Once this notice has gone the late answer has been taken in. Only then does the stored number
  // tell that it did not replace the saved case.
  await secondsUntil(() => !textOf().includes('is not on this phone'))
  expect((await stored()).secondaryCase).toMatchObject({ phone_number: '0972' })
})

it('a form in view asks about once a minute what others have saved, one question at a time', async () => {
  await openForm()
  await secondsUntil(isOpen)
  // Lets the questions of the start pass, so that the colleague's case can only be noticed by the
  // regular one.
  await pass(20_000)
  const opening = { client_uuid: 'colleagues-case', opened_by_user_id: 1, record_version: 1 }
  const held = openCase(server.state, traveller().screening, opening)
  saveCase(server.state, held, { traveler_occupation: 'Nurse', record_version: 2 })
  expect(await secondsUntil(() => fieldValue('Occupation') === 'Nurse')).toBeLessThan(65)

  saveCase(server.state, held, {
    case_status: 'CLOSED',
    final_disposition: 'OTHER',
    disposition_details: 'Closed without screening: Duplicate',
    record_version: 3,
  })
  const asked = async () => {
    server.requests.length = 0
    await pass(10 * 60_000)
    return server.requests.filter(({ path }) => path.includes('/by-notification/')).length
  }
  // Ten minutes bring ten questions, also after the colleague has closed the case. That closing is
  // not taken over, so the officer can still save.
  expect(await asked()).toBe(10)
  expect(find('Save & continue')).toBeDefined()
  layLine(server, 'silent')
  // Unanswered questions are repeated, but fewer than 20 requests in ten minutes leave no room for
  // a new round beside one that is still waiting.
  expect(await asked()).toBeLessThan(20)
})

it('a tap that was on its way when the screener’s findings came in answers nothing', async () => {
  const { referral } = traveller()
  await dbPut('notifications', { ...referral, sync_status: 'SYNCED' })
  layLine(server, 'slow')
  await openForm()
  await secondsUntil(isOpen)
  find(/^Section 2:/)?.click()
  await secondsUntil(() => textOf().includes('Bleeding'))
  // Gives the form a second to settle after the section opened; the pane must not be there without
  // new findings.
  await pass(1000)
  expect(document.querySelector('.tap-pane')).toBeNull()
  await secondsUntil(() => textOf().includes('Bleeding From primary Yes'))
  // The findings have just changed the answers under the officer's finger. The pane lies over them
  // for a tap that was meant for the earlier state.
  expect(document.querySelector('.tap-pane')).not.toBeNull()
})
