import { IonicVue } from '@ionic/vue'
import { createMemoryHistory, createRouter } from '@ionic/vue-router'
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AuthSession } from '@/records/session'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { initCountries } from '@/reference/countries'
import PrimaryScreening from './PrimaryScreening.vue'
import { signInScreener } from './testing'

const MRZ = `P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<
L898902C36UTO7408122F1204159ZE184226B<<<<<10`

enableAutoUnmount(afterEach)
initCountries()
// jsdom has no layout.
Element.prototype.scrollIntoView = () => {}

beforeEach(() => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  sessionStorage.clear()
  startPhone()
})

async function openScreen(user?: Partial<AuthSession>) {
  signInScreener(user)
  const component = { template: '<div />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:path(.*)', component }],
  })
  await router.push('/PrimaryScreening')
  mount(PrimaryScreening, {
    attachTo: document.body,
    global: { plugins: [[IonicVue, { animated: false }], router] },
  })
  await flushPromises()
  return router
}

const isShown = (element: Element | null): boolean =>
  !element || (getComputedStyle(element).display !== 'none' && isShown(element.parentElement))
/** The parts of a text lie apart, also where only the layout parts them. */
function textOf(element: Element) {
  const parts: string[] = []
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) parts.push(texts.currentNode.textContent ?? '')
  return parts.join(' ').replace(/\s+/g, ' ').trim()
}

/** What can be pressed and reads or is called `name`, whole or as a pattern. */
function find(name: string | RegExp) {
  const isMeant = (text: string) => (typeof name === 'string' ? text === name : name.test(text))
  return [...document.querySelectorAll<HTMLElement>('button, label')].find(
    element =>
      isShown(element) &&
      (isMeant(textOf(element)) || isMeant(element.getAttribute('aria-label') ?? '')),
  )
}

async function press(...names: (string | RegExp)[]) {
  for (const name of names) {
    const element = find(name)
    if (!element) throw new Error(`Nothing to press reads ${name}`)
    const control = element.querySelector('input') ?? element
    control.focus()
    control.click()
    await flushPromises()
  }
}

async function type(selector: string, text: string) {
  const input = document.querySelector<HTMLInputElement>(selector)
  if (!input) throw new Error(`No input ${selector}`)
  input.focus()
  input.value = text
  input.dispatchEvent(new Event('input', { bubbles: true }))
  await flushPromises()
}

/** The texts of what is to be seen, without that of hidden parts. */
function shown(selector: string) {
  return [...document.querySelectorAll(selector)].filter(isShown).map(textOf)
}

const isDisabled = (name: string) => find(name)?.hasAttribute('disabled')
const sheetTitle = () => shown('[aria-labelledby=ps-step-title] h2')[0]
const appears = (text: string) => vi.waitFor(() => expect(textOf(document.body)).toContain(text))

/** Fills in all that is asked of an arriving traveller without symptoms. */
async function fillIn(name: string) {
  await press('→ Entry', 'Type instead')
  await type('#ps-name', name)
  await press('Female', 'Not known', 'Nowhere else', 'On foot')
}

it.each<[string, Partial<AuthSession>, RegExp]>([
  ['nobody', { id: '' }, /Not signed in\. Tap the menu/],
  ['an inactive user', { is_active: false }, /Your account is inactive/],
  ['another role', { role_key: 'POE_SECONDARY' }, /Role POE_SECONDARY is not permitted/],
  [
    'a user without a post',
    { poe_code: null },
    /Your account screener \(SCREENER\) is not attached to a Point of Entry/,
  ],
])('tells %s why there is no screening, on every tab', async (_, user, reason) => {
  await openScreen(user)
  for (const tab of ['Records', 'Referrals', 'Screen']) {
    await press(tab)
    expect(shown('[role=alert]')).toEqual([expect.stringMatching(reason)])
  }
})

it.each([
  [12, '9+', 'Referrals 12'],
  [150, '9+', 'Referrals 99+'],
])('counts %i open referrals as %j and %j', async (count, onButton, onTab) => {
  signInScreener()
  for (let n = 0; n < count; n++) {
    await keepRecord('notifications', `referral-${n}`, { status: 'OPEN' })
  }
  await openScreen()
  await vi.waitFor(() => expect(shown('dd').at(-1)).toBe(String(count)))
  expect([textOf(find('Queue') ?? document.body), shown('[role=tab]').at(-1)]).toEqual([
    onButton,
    onTab,
  ])
})

it('leads from a refused save to what is missing, one thing after the other', async () => {
  await openScreen()
  expect(shown('footer')).toEqual([])
  await press('Type instead')
  expect(shown('footer')).toEqual(['Symptomatic Save · no symptoms'])

  await press('Save · no symptoms')
  expect(shown('.unmet')).toEqual(['6 Next Choose the direction of travel All'])
  // The choice of the direction lies under the steps.
  expect(sheetTitle()).toBeUndefined()
  await press('→ Entry', /^5 Next Scan the document/)
  expect([sheetTitle(), document.activeElement?.id]).toEqual(['Traveller', 'ps-name'])
  await type('#ps-name', 'ANNA BELL')
  await press('All', 'Choose how the traveller arrived')
  expect([sheetTitle(), find('Hide')]).toEqual(['Journey', undefined])

  await press('Step 1', 'Female', 'Not known', 'All', 'Nowhere else')
  expect(shown('.unmet')).toEqual(['1 Next Choose how the traveller arrived'])
  await press('On foot')
  expect(shown('.unmet')).toEqual([''])
})

it('tells on every tab, and beside an open step, that a traveller was not saved', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await openScreen()
  await fillIn('ANNA BELL')
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new Error('No space left')
  })
  await press('Step 1', 'Save · no symptoms')
  const error = 'Save failed: No space left. NOT saved — retry.'
  await vi.waitFor(() => expect(shown('[role=alert]')).toEqual([error]))
  expect(document.querySelector('.view [role=alert]')).toBeNull()
  await press('Close', 'Records')
  expect(shown('[role=alert]')).toEqual([error])
  await press('Dismiss')
  expect(shown('[role=alert]')).toEqual([])
})

it('tells for a moment that a traveller was cleared, and is ready for the next', async () => {
  await openScreen()
  await fillIn('ANNA BELL')
  await press('Save · no symptoms')
  await appears('Saved · cleared')
  expect(shown('.saved')).toEqual([])
  await press('Next traveller')
  await vi.waitFor(() => expect(shown('.saved')[0]).toMatch(/^Saved · ANNA BELL · cleared/))
  expect(find(/^Scan document/)).toBeDefined()
})

it('refers a traveller with symptoms, and voids the record once', async () => {
  await openScreen()
  await fillIn('BEN HILL')
  await press('Symptomatic', 'Pain', 'Step 3', 'No email or phone')
  await type('#ps-tvl-addr', 'Hill Road 5')
  await press('Save and refer')
  await vi.waitFor(() => expect(shown('[role=dialog] dd')).toContain('Pain'))
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Saved · referred')
  await press('Next traveller')
  await vi.waitFor(() => expect(shown('.saved')[0]).toMatch(/^Saved · BEN HILL · referred/))
  expect(find('Start secondary screening')).toBeDefined()

  await press('Void')
  await vi.waitFor(() => expect(find('Confirm Void')).toBeDefined())
  const judged = []
  for (const reason of [' '.repeat(10), 'nine char', 'ten chars.']) {
    await type('[aria-label="Void reason"]', reason)
    judged.push([isDisabled('Confirm Void'), shown('#ps-void-length.field__error').length])
  }
  expect(judged).toEqual([
    [true, 0],
    [true, 1],
    [false, 0],
  ])
  await press('Test or training record', 'Confirm Void')
  await vi.waitFor(() => expect(find('Void')).toBeUndefined())
  expect(shown('.saved')[0]).toMatch(/^Saved · BEN HILL · referred/)
  expect(find('Start secondary screening')).toBeUndefined()
})

it('asks one step after the other', async () => {
  await openScreen()
  await press('→ Entry', 'Type instead')
  expect(shown('.title .caption').at(-1)).toBe('Step 1 of 4')
  expect(shown('.foot :disabled')).toEqual(['Back'])
  await press('Step 4')
  expect([sheetTitle(), document.activeElement?.id]).toEqual(['Health check', 'ps-step-title'])
  await press('Done')
  expect([sheetTitle(), textOf(document.activeElement ?? document.body)]).toEqual([
    undefined,
    '4 Health check',
  ])
  await press('← Exit', '2 Journey')
  expect(shown('.title .caption').at(-1)).toBe('Step 2 of 3')
})

it('takes an identity out of a pasted text', async () => {
  await openScreen()
  await press('→ Entry', 'Type instead', 'More ways to enter the name')
  await type('#ps-paste', '12345 ***')
  await press('Read')
  expect(shown('.paste-box [role=alert]')[0]).toMatch(/^Could not find a name/)
  await type('#ps-paste', MRZ)
  expect(shown('.paste-box [role=alert]')).toEqual([])
  await press('Read')
  expect(shown('.paste-box [role=status]')).toEqual([
    'Anna Maria Eriksson FEMALE · 1974-08-12 · UTO',
  ])
  await press('Use these details')
  expect(sheetTitle()).toBe('Journey')
  await press('Close')
  expect(textOf(find(/^Traveller: Anna Maria Eriksson/) ?? document.body)).toMatch(
    /^Anna Maria Eriksson Female · Passport · L898902C3 · \d+ yrs Read from text Change$/,
  )
})

it('judges the temperature and asks which symptoms there are', async () => {
  await openScreen()
  await press('→ Entry', 'Type instead', 'Step 4')
  const badges = []
  for (const reading of ['39.2', '37.6', '35.0', '34.9', '']) {
    await type('[aria-label="Temperature value"]', reading)
    badges.push(shown('#ps-f-temp .tag')[0])
  }
  expect(badges).toEqual(['High fever', 'Elevated', 'Normal', undefined, undefined])

  await press('! Symptomatic')
  expect(shown('.categories .notice')).toEqual([
    'NORMAL priority Symptoms present — no elevated temperature',
  ])
  expect(shown('.categories [role=alert]')).toEqual([])
  await press('Save and refer', 'Step 4')
  expect(shown('.categories [role=alert]')).toEqual(['Mark at least one symptom'])
  await press('Pain')
  expect(shown('.categories [role=alert]')).toEqual([])
})
