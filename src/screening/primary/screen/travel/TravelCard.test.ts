/*
 * Mounts the travel card in the document and works it as an officer would, pressing buttons found
 * by their text and filling inputs found by their id. The helper plays the parent: each journey
 * the card reports goes back in as its prop, so a press starts from what the one before left
 * behind. The tests check which sections are asked for, how one answer changes another, how
 * contact details are tidied, and how the gaps of a refused save are marked.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, describe, expect, it } from 'vitest'
import { emptyJourney, type JourneyDetails } from '../../journey/journeyDetails'
import TravelCard from './TravelCard.vue'

// A test DOM such as jsdom has no scrollIntoView, and a component that calls it there would throw.
Element.prototype.scrollIntoView = () => {}
// The cards are attached to the body, so one left mounted would put a second element with the same
// id before the next test.
enableAutoUnmount(afterEach)

const COUNTRIES = [
  { code: 'TZ', name: 'Tanzania, United Republic of' },
  { code: 'UG', name: 'Uganda' },
]
const RECENT = { conveyance: { type: 'AIR' as const, id: 'KQ 706' }, addresses: ['Hill Road 5'] }

type Props = Partial<InstanceType<typeof TravelCard>['$props']>

/** The card of a traveller, whose owner keeps what it reports. */
function openCard(journey: Partial<JourneyDetails> = {}, props: Props = {}) {
  // The listener returns each update through setProps, as v-model would; without it the card would
  // go on showing the starting journey. The extra props are spread last so that a case can replace
  // a default.
  const card = mount(TravelCard, {
    attachTo: document.body,
    props: {
      modelValue: { ...emptyJourney(), ...journey },
      countries: COUNTRIES,
      recent: RECENT,
      'onUpdate:modelValue': modelValue => card.setProps({ modelValue }),
      ...props,
    },
  })
  const section = (name: string) => card.get(`#ps-f-${name}`)
  return {
    card,
    // Read afresh at each call, so a test sees the journey after the latest update.
    journey: () => card.props('modelValue'),
    sections: () => card.findAll('section').map(({ element }) => element.id.slice('ps-f-'.length)),
    buttons: (name: string) =>
      section(name)
        .findAll('button')
        .map(button => button.text()),
    async press(name: string, text: string) {
      const button = section(name)
        .findAll('button')
        .find(found => found.text() === text)
      // Names the missing button, where a click on undefined would give an error that says little.
      if (!button) throw new Error(`No button ${text}`)
      await button.trigger('click')
    },
    // Leaves the field after the input, so expectations see the value once both events are
    // handled.
    async type(input: string, text: string) {
      await card.get(`#tvl-${input}`).setValue(text)
      await card.get(`#tvl-${input}`).trigger('blur')
    },
  }
}

const contact = ['contact', 'address']
// A section opens when the answer before it is given, UNKNOWN included, or when it holds an answer
// itself: SEA alone shows the conveyance without the visited countries. EXIT stays at the origin
// even with later answers filled in.
it.each<[string | null, Partial<JourneyDetails>, string[]]>([
  [null, {}, ['origin', ...contact]],
  ['ENTRY', { origin: 'UNKNOWN' }, ['origin', 'visited', ...contact]],
  ['ENTRY', { visited: ['UG'] }, ['origin', 'visited', ...contact]],
  ['TRANSIT', { origin: 'UG', visitedNone: true }, ['origin', 'visited', 'conveyance', ...contact]],
  ['ENTRY', { conveyanceType: 'SEA' }, ['origin', 'conveyance', ...contact]],
  ['EXIT', { origin: 'CD', visitedNone: true, conveyanceType: 'AIR' }, ['origin']],
])('asks who travels %s with %j for %j', (direction, journey, expected) => {
  const { card, sections } = openCard(journey, { direction })
  expect(sections()).toEqual(expected)
  // The lone origin section of EXIT has no address to label, and on ENTRY the address is not
  // optional; that leaves TRANSIT and an unset direction.
  expect(card.text().includes('Address in Kavelia · optional')).toBe(
    expected.length > 1 && direction !== 'ENTRY',
  )
})

describe('the journey', () => {
  it('counts no country both as the origin and as visited', async () => {
    const { card, journey, press, buttons } = openCard({ visited: ['KE', 'UG'] })
    // Kenya starts among the visited countries, so choosing it as the origin must turn KE, UG into
    // UG alone.
    await press('origin', 'Kenya')
    expect(journey()).toMatchObject({ origin: 'KE', visited: ['UG'] })
    expect(buttons('visited')).toEqual(['DR Congo', 'Brennia', 'Uganda', 'Nowhere else'])
    expect(card.get('.follow-up').text()).toContain('21-day follow-up starts on save')

    await press('origin', 'Not known')
    // Giving up Kenya as the origin offers it again as a visited country.
    expect(buttons('visited')).toContain('Kenya')
    expect(card.get('.follow-up').text()).toBe('')
    expect(card.emitted('touch')).toHaveLength(2)
  })

  it('is either through other countries or through none', async () => {
    const { journey, press, sections } = openCard({ origin: 'TZ', visited: ['UG'] })
    await press('visited', 'Nowhere else')
    expect(journey()).toMatchObject({ visited: [], visitedNone: true })
    await press('visited', 'DR Congo')
    expect(journey()).toMatchObject({ visited: ['CD'], visitedNone: false })
    // A second press takes the country back. No country and no "Nowhere else" means unanswered, so
    // the conveyance stays hidden.
    await press('visited', 'DR Congo')
    expect(journey()).toMatchObject({ visited: [], visitedNone: false })
    expect(sections()).not.toContain('conveyance')
  })

  it('keeps the number of a flight as long as it is one', async () => {
    const { card, journey, press, type } = openCard({ conveyanceType: 'AIR' })
    await press('conveyance', 'Same as last · KQ 706')
    // Typed kq0706 becomes KQ 706: capitals, a space, and no leading zero.
    await type('convid', 'kq0706')
    expect(journey().conveyanceId).toBe('KQ 706')
    expect(card.text()).not.toContain('Same as last')

    // Text that is no flight number brings a warning but is kept, in capitals.
    await type('convid', 'Kenya')
    expect(card.text()).toContain('A flight number looks like KQ 706 — check it')
    // Pressing the kind already chosen keeps the number; changing to another kind empties it.
    await press('conveyance', 'Flight')
    expect(journey().conveyanceId).toBe('KENYA')
    await press('conveyance', 'Boat')
    expect(journey().conveyanceId).toBe('')
    expect(card.text()).toContain('Boat name or number · optional')
    // The number is empty again here, so the shortcut is absent because the last conveyance was a
    // flight, not a boat.
    expect(card.text()).not.toContain('Same as last')
    await press('conveyance', 'On foot')
    expect(card.find('#tvl-convid').exists()).toBe(false)
  })
})

describe('the contact details', () => {
  it('are written in one form once they are complete', async () => {
    const { card, journey, press, type } = openCard({}, { part: 'contact' })
    // Capitals are lowered at once, but a likely slip in the domain is only offered for correction
    // and stays until the button is pressed.
    await type('email', 'Ann.Bell@GMIAL.com')
    expect(journey().email).toBe('ann.bell@gmial.com')
    await press('contact', 'Use ann.bell@gmail.com')
    expect(journey().email).toBe('ann.bell@gmail.com')

    // An incomplete number stays as typed, so the officer can go on from it.
    await type('phone', '0970 12')
    expect(journey().phone).toBe('0970 12')
    expect(card.get('#tvl-phone-err').text()).toBe('This phone number is too short')
    await type('phone', '0970 123 456')
    // The leading zero gives way to a country code, whose digits the pattern leaves open.
    expect(journey().phone).toMatch(/^\+\d+970123456$/)
    expect(card.find('#tvl-phone-err').exists()).toBe(false)
    expect(card.get('#tvl-phone-hint').text()).toMatch(/^Saved as a number in Kavelia\./)
  })

  it('come back when the traveller has some after all', async () => {
    const { card, press } = openCard({ email: 'ann@x.org' })
    await press('contact', 'No email or phone')
    expect(card.find('#tvl-email').exists()).toBe(false)
    // The same button undoes itself, and the email given before must be back in the field.
    await press('contact', 'No email or phone')
    expect(card.get<HTMLInputElement>('#tvl-email').element.value).toBe('ann@x.org')
  })

  it('offer the addresses of the travellers before', async () => {
    const { card, journey, press } = openCard()
    await press('address', 'Hill Road 5')
    expect(journey().address).toBe('Hill Road 5')
    expect(card.find('[aria-label="Recent addresses"]').exists()).toBe(false)
  })
})

it('marks what a refused save lacked', () => {
  // The marks follow this list and not the journey: origin is marked although UG is given. The
  // conveyance is marked through its number, as its kind is known.
  const missing = ['origin', 'visited', 'conveyanceId', 'email', 'address']
  const { card } = openCard(
    { origin: 'UG', conveyanceType: 'AIR' },
    { direction: 'ENTRY', missing },
  )
  const marks = card
    .findAll('section')
    .map(({ element }) => element.textContent?.match(/Required|One is required/)?.[0])
  // Email or phone will do, so the contact section says that one is required, and neither input is
  // flagged invalid below.
  expect(marks).toEqual(['Required', 'Required', 'Required', 'One is required', 'Required'])
  expect(card.findAll('[aria-invalid=true]').map(({ element }) => element.id)).toEqual([
    'tvl-convid',
    'tvl-addr',
  ])
})
