/*
 * Drives the capture form through its state and actions: a test sets fields or calls an action on
 * `desk`, waits a tick for the watchers and reads `state` or `derived`. Each test starts with a
 * newly opened desk. Tests of an interruption close it and open a second view, which finds what
 * storage has kept. Where time matters `Date` alone is faked, so ticks and timers still run, and
 * the clock is faked before the form is filled so that stored times come from it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { actAs } from '@/shell/testing'
import { type Desk, fillTraveller, openDesk, openView } from '../testing'
import { CAPTURE_INPUT_IDS, STEP_BODY_ID } from './fieldFocus'

const HOUR_MS = 60 * 60_000

/**
 * Tests that need another post or role close this desk and assign a new one, so the cleanup closes
 * whichever is current.
 */
let desk: Desk

beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  desk = await openDesk()
})
afterEach(() => {
  // Some tests have closed the desk already, so `close` has to bear a second call.
  desk.close()
  vi.useRealTimers()
  document.body.innerHTML = ''
})

const labels = () => desk.derived.unmetRequirements.map(({ label }) => label)

describe('the temperature', () => {
  // Stands for one input event: it sets the raw text, runs the handler and returns what the
  // handler made of it.
  function type(text: string) {
    desk.state.form.temp = text
    desk.onTemperatureInput()
    return desk.state.form.temp
  }

  // A comma becomes a point, a second point is dropped with its digits kept, and the unit and
  // spaces go.
  it.each([
    ['36,8', '36.8'],
    ['37.5.1', '37.51'],
    [' 38 °C', '38'],
  ])('typed as %j reads %j', (typed, text) => {
    expect(type(typed)).toBe(text)
  })

  const LOW = 'Below 34 °C — verify the reading'
  const HIGH = 'Above 42 °C — verify the reading'
  // The limits belong to the allowed range: 30.0 and 45.0 stay with a warning, 34.0 and 42.0
  // without one. 29.9 and 45.1 are cleared, and so is 368, a reading typed without its point.
  it.each([
    ['29.9', '', { temp: '29.9°C is below survivable body temp (min 30°C). Cleared.' }],
    ['30.0', '30.0', { tempWarn: LOW }],
    ['34.0', '34.0', {}],
    ['42.0', '42.0', {}],
    ['45.0', '45.0', { tempWarn: HIGH }],
    ['45.1', '', { temp: '45.1°C exceeds survivable limit (max 45°C). Cleared.' }],
    ['368', '', { temp: '368°C exceeds survivable limit (max 45°C). Cleared.' }],
    ['.', '', { temp: 'Not a valid number — cleared.' }],
  ])('%j is left as %j', (typed, text, errors) => {
    // Typing passes no judgement: even 45.1 stays in the field without an error until
    // `checkTemperature` runs.
    expect(type(typed)).toBe(typed)
    expect(desk.state.fieldErrors.temp).toBeUndefined()
    expect(desk.checkTemperature()).toBe(text !== '')
    expect(desk.state.form.temp).toBe(text)
    // `toEqual` compares the whole object, so a warning and a refusal cannot stand side by side.
    expect(desk.state.fieldErrors).toEqual(errors)
    // Leaving the field once more, as a second tap on the save does, takes no refusal back.
    expect(desk.checkTemperature()).toBe(text !== '')
    expect(desk.derived.unmetRequirements.some(({ key }) => key === 'temp')).toBe(text === '')
  })

  it('moves the focus on when a reading is complete', async () => {
    // The focus moves by element id, so both elements have to be in the real document.
    document.body.innerHTML = `<input id="${CAPTURE_INPUT_IDS.temp}"><button id="${CAPTURE_INPUT_IDS.symptoms}">`
    document.getElementById(CAPTURE_INPUT_IDS.temp)?.focus()
    // 36 may still get a decimal, so the focus stays. With 36,8 the reading is complete and the
    // focus goes to the symptoms button.
    type('36')
    await nextTick()
    expect(document.activeElement?.id).toBe(CAPTURE_INPUT_IDS.temp)
    type('36,8')
    await nextTick()
    expect(document.activeElement?.id).toBe(CAPTURE_INPUT_IDS.symptoms)
  })

  it('of a fever is a symptom, which comes and goes with it', async () => {
    fillTraveller(desk)
    // Returns a copy, since the list in the state goes on changing after the reading.
    const readAt = async (text: string) => {
      type(text)
      await nextTick()
      return [...desk.state.quickSymptoms]
    }
    // With "no symptoms" chosen, 38 does not add the fever by itself. The contradiction becomes an
    // unmet requirement for the officer to settle.
    desk.setSymptoms(0)
    expect(await readAt('38')).toEqual([])
    expect(labels()).toEqual([
      'Fever ≥38 °C is a symptom — mark Symptomatic, or clear the temperature',
    ])
    desk.setSymptoms(1)
    desk.toggleQuickSymptom('pain')
    // The fever added at 38.4 goes again at 37, while the pain chosen by hand stays.
    expect(await readAt('38.4')).toEqual(['pain', 'fever'])
    expect(await readAt('37')).toEqual(['pain'])
    // Marked by hand at 37, the fever stays although the temperature does not call for it.
    // Choosing "no symptoms" below empties the list.
    desk.toggleQuickSymptom('fever')
    desk.toggleQuickSymptom('pain')
    await nextTick()
    expect(desk.state.quickSymptoms).toEqual(['fever'])
    desk.setSymptoms(0)
    await nextTick()
    expect(desk.state.quickSymptoms).toEqual([])
  })
})

describe('the direction of the shift', () => {
  // The border is exact: one millisecond short of 12 hours asks nothing, 12 hours asks for a
  // confirmation.
  it.each([
    [12 * HOUR_MS - 1, []],
    [12 * HOUR_MS, ["Confirm TRANSIT as this shift's direction"]],
  ])('after %i ms asks for %j', async (age, asked) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    fillTraveller(desk)
    desk.chooseDirection('TRANSIT')
    vi.setSystemTime(Date.now() + age)
    desk.clearForNextTraveller()
    // The direction that is carried over does not make the form count as begun.
    expect(desk.derived.isBlank).toBe(true)
    expect(desk.state.form.direction).toBe('TRANSIT')
    expect(labels().filter(label => label.includes('direction'))).toEqual(asked)
  })

  // In the second row TRANSIT was chosen before, but a land border does not offer it, so the next
  // officer has to choose instead of confirm.
  it.each([
    ['is offered to the next officer, who confirms it', {}, 'TRANSIT', /^Confirm TRANSIT/],
    ['is none where the post does not offer it', { poe_type: 'land_border' }, null, /^Choose the/],
  ])('%s', async (_, post, direction, asked) => {
    desk.chooseDirection('TRANSIT')
    desk.close()
    actAs({ id: 99, ...post })
    const next = await openView()
    expect(next.state.form.direction).toBe(direction)
    expect(next.derived.unmetRequirements[0]?.label).toMatch(asked)
    next.close()
  })

  // A post whose type is not known offers all three directions.
  it.each([
    ['land_border', ['ENTRY', 'EXIT']],
    ['International Airport', ['ENTRY', 'EXIT', 'TRANSIT']],
    [undefined, ['ENTRY', 'EXIT', 'TRANSIT']],
  ])('at a post of type %j is one of %j', async (poe_type, offered) => {
    desk.close()
    desk = await openDesk({ poe_type })
    expect(desk.derived.directionOptions.map(({ value }) => value)).toEqual(offered)
  })
})

it('tells a user who may not screen only that', async () => {
  desk.close()
  desk = await openDesk({ role_key: 'POE_SECONDARY' })
  // The form is still empty here, yet none of its gaps is listed beside the missing permission.
  expect(labels()).toEqual(['No permission to screen at this POE'])
})

describe('the steps', () => {
  it('go on by themselves once the open one lacks nothing and nobody is typing', async () => {
    // The text input stands for typing; a focused radio button does not hold the step back.
    document.body.innerHTML = `<div id="${STEP_BODY_ID}"><input><input type="radio"></div>`
    const [text, radio] = document.querySelectorAll('input')
    fillTraveller(desk)
    // Both gaps are needed: the name makes `who` incomplete when it opens, and the missing origin
    // gives the sheet a next step to stop at.
    desk.state.form.name = ''
    desk.state.journey.origin = ''
    desk.toggleStep('who')
    text?.focus()
    await nextTick()
    desk.state.form.name = 'ANNA BELL'
    await nextTick()
    await nextTick()
    // The step is complete by now, but the focus is still in the text input.
    expect(desk.state.activeStep).toBe('who')

    radio?.focus()
    desk.onFormFocusOut()
    await vi.waitFor(() => expect(desk.state.activeStep).toBe('journey'))
    // A step that was complete when it was opened stays open.
    desk.toggleStep('who')
    await nextTick()
    desk.onFormFocusOut()
    // Waits for a timer turn, so that a late move to another step would show in the check below.
    await new Promise(resolve => setTimeout(resolve))
    expect(desk.state.activeStep).toBe('who')
  })

  it('follow the direction, and the sheet closes past either end', () => {
    desk.chooseDirection('EXIT')
    // On the way out there is no `contact` step, so `health` is the last and one move further
    // closes the sheet.
    expect(desk.derived.steps).toEqual(['who', 'journey', 'health'])
    desk.toggleStep('journey')
    desk.moveStep(1)
    expect(desk.state.activeStep).toBe('health')
    desk.moveStep(1)
    expect(desk.state.activeStep).toBe(null)
    desk.toggleStep('who')
    desk.moveStep(-1)
    expect(desk.state.activeStep).toBe(null)
  })

  it('are done only when they hold something', async () => {
    expect(desk.derived.stepStates.health).toBe('todo')
    desk.toggleStep('health')
    expect(desk.derived.stepStates.health).toBe('now')
    desk.setSymptoms(0)
    expect(desk.derived.stepStates.health).toBe('done')
    await desk.submitCapture()
    expect(desk.derived.stepStates.who).toBe('miss')
  })

  it('stop marking what is missing when nothing is', async () => {
    // The list is opened by hand, while `triedSave` comes from the failed save. Both fall back
    // once `fillTraveller` leaves no gap.
    desk.state.unmetListOpen = true
    await desk.submitCapture()
    expect(desk.state.triedSave).toBe(true)
    fillTraveller(desk)
    await nextTick()
    expect([desk.state.triedSave, desk.state.unmetListOpen]).toEqual([false, false])
  })
})

describe('an interrupted traveller', () => {
  async function interrupt(ms: number) {
    vi.useFakeTimers({ toFake: ['Date'] })
    fillTraveller(desk)
    desk.setSymptoms(1)
    desk.toggleQuickSymptom('fever')
    // The change to 37 takes the first fever mark away, so the second toggle sets it by hand at a
    // temperature that would not add it. The restored form has to keep that mark.
    desk.state.form.temp = '37'
    await nextTick()
    desk.toggleQuickSymptom('fever')
    desk.toggleStep('contact')
    // The watcher that writes the draft runs on this tick; closing before it would lose the last
    // changes.
    await nextTick()
    desk.close()
    vi.setSystemTime(Date.now() + ms)
  }

  it('is back on the form within half an hour, as the officer left them', async () => {
    await interrupt(30 * 60_000)
    const { state, close } = await openView()
    // Gives the watchers of the new view their turn, so a fever wrongly removed after restoring
    // would be noticed.
    await nextTick()
    expect(state.form).toMatchObject({ name: 'ANNA BELL', direction: 'ENTRY', temp: '37' })
    expect(state.journey).toMatchObject({ origin: 'TZ', address: 'Hill Road 5' })
    expect([state.activeStep, state.quickSymptoms]).toEqual(['contact', ['fever']])
    close()
  })

  // The first row is one millisecond over the limit. The second lets no time pass, so the other
  // user id alone decides.
  it.each([
    ['is forgotten after that', 30 * 60_000 + 1, {}],
    ['is kept from another user', 0, { id: 99 }],
  ])('%s', async (_, ms, user) => {
    await interrupt(ms)
    const session = JSON.parse(sessionStorage.getItem('AUTH_DATA') ?? '{}')
    sessionStorage.setItem('AUTH_DATA', JSON.stringify({ ...session, ...user }))
    const { derived, close } = await openView()
    expect(derived.isBlank).toBe(true)
    // The record is deleted and not just passed over, so the first user would not find it again
    // either.
    expect(sessionStorage.getItem('ps.draft.v1')).toBe(null)
    close()
  })
})

it('starts the next traveller with the journey of the last, until it is changed', async () => {
  fillTraveller(desk)
  Object.assign(desk.state.journey, { conveyanceType: 'AIR', conveyanceId: 'KQ 706' })
  await desk.submitCapture()
  expect(desk.state.journey).toMatchObject({ origin: 'TZ', conveyanceId: 'KQ 706' })
  expect(desk.state.carriedParts).toEqual(['origin', 'conveyance'])
  // Changing one part takes the carried mark from that part alone; the conveyance keeps its own.
  desk.state.journey.origin = 'ZM'
  await nextTick()
  expect(desk.state.carriedParts).toEqual(['conveyance'])
})

it.each([
  ['on foot', 'FOOT', '', true],
  ['by bus', 'LAND', 'BAH 1234', true],
  ['by boat', 'SEA', '', true],
  ['by plane', 'AIR', 'KQ 706', false],
] as const)(
  'asks how somebody of another country came after one %s (%s %s): %s',
  async (_, conveyanceType, conveyanceId, isAsked) => {
    const way = { conveyanceType, conveyanceId }
    fillTraveller(desk)
    Object.assign(desk.state.journey, way)
    await desk.submitCapture()

    const { journey } = desk.state
    // Returns the tick, so that awaiting it lets the watchers react to the new country.
    const comeFrom = (origin: string) => {
      journey.origin = origin
      return nextTick()
    }
    await comeFrom('')
    await comeFrom('ZM')
    desk.chooseDirection('TRANSIT')
    // After a plane the flight is kept for the other country and nothing is asked. After the other
    // ways the conveyance has to be given again.
    expect(desk.derived.unmetRequirements.some(({ key }) => key === 'conveyance')).toBe(isAsked)
    // The other country was a slip of the finger.
    await comeFrom('TZ')
    // Going back to TZ restores type and id in every row, also where the change of country had
    // made them unmet.
    expect(journey).toMatchObject(way)
  },
)

it('keeps the country that is chosen, also when the last traveller is forgotten by then', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  fillTraveller(desk)
  await desk.submitCapture()
  vi.setSystemTime(Date.now() + 60 * 60_000)
  // The second choice is the last traveller's own country. It has to stand as the officer's choice
  // although there is no longer a journey to take it from.
  for (const origin of ['ZM', 'TZ']) {
    desk.state.journey.origin = origin
    await nextTick()
  }
  expect(desk.state.journey.origin).toBe('TZ')
})
