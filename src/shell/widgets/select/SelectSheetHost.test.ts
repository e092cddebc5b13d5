/*
 * Mounts one host and checks how it takes over the selects of the page: it catches presses, keys
 * and taps on them, shows its sheet and writes the pick back with the events a native select would
 * send. The helpers send raw DOM events and flush promises after each, because the sheet opens,
 * redraws and closes asynchronously. `changes` collects the events of the main select and starts
 * empty for each test. The last test skips the page's selects and asks `openSelectSheet` directly.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import SelectSheetHost from './SelectSheetHost.vue'
import { openSelectSheet } from './selectSheet'

Element.prototype.scrollIntoView = () => {}
Element.prototype.scrollTo = () => {}

let changes: string[]

beforeEach(() => {
  // One plain select with a disabled option, one with `multiple`, one that asks for the native
  // picker and one inside a modal. The spaces in "Other   sex" are there to be collapsed in the
  // sheet.
  document.body.innerHTML = `
    <label>Sex
      <select id="sex">
        <option value="">— Select —</option>
        <option value="F">Female</option>
        <option value="M" disabled>Male</option>
        <option value="X">Other   sex</option>
      </select>
    </label>
    <select id="many" multiple><option>One</option></select>
    <div data-native-select><select id="own"><option>One</option></select></div>
    <ion-modal><select id="inside"><option>One</option></select></ion-modal>`
  changes = []
  for (const name of ['input', 'change']) {
    // Notes the value at the time of the event, which shows that it is set before `input` and
    // `change` go out.
    select().addEventListener(name, () => changes.push(`${name} ${select().value}`))
  }
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  const host = mount(SelectSheetHost, { attachTo: document.body })
  return () => {
    host.unmount()
    vi.unstubAllGlobals()
  }
})

function select(id = 'sex') {
  const found = document.getElementById(id)
  if (!(found instanceof HTMLSelectElement)) throw new Error(`No select ${id}`)
  return found
}

const sheet = () => document.querySelector('dialog')
const rows = () => [...(sheet()?.querySelectorAll('[role=option]') ?? [])]
const activeRow = () => sheet()?.querySelector('.active')?.textContent

/**
 * Tells whether the default action was prevented: true means that the host took the press and the
 * platform's picker stays closed.
 */
async function press(target: Element | null | undefined) {
  const event = new MouseEvent('mousedown', { bubbles: true, cancelable: true })
  target?.dispatchEvent(event)
  await flushPromises()
  return event.defaultPrevented
}

async function keys(...names: string[]) {
  for (const key of names) {
    // The target is read again for each key, since the focus moves from the select into the sheet
    // and back.
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    )
    await flushPromises()
  }
}

async function search(text: string) {
  const input = sheet()?.querySelector('input')
  if (!input) throw new Error('No search field')
  input.value = text
  input.dispatchEvent(new Event('input'))
  await flushPromises()
}

test('a press on a select opens the sheet under its own name, and a pick changes the select', async () => {
  expect(await press(select())).toBe(true)
  expect(sheet()?.querySelector('h2')?.textContent).toBe('Sex')
  expect(rows().map(row => row.textContent)).toEqual(['— Select —', 'Female', 'Male', 'Other sex'])

  rows()[3]?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await flushPromises()
  expect(changes).toEqual(['input X', 'change X'])
  expect(sheet()).toBeNull()
  expect(document.activeElement).toBe(select())
})

test('the keyboard opens, walks over what can be picked, picks and closes', async () => {
  select().focus()
  await keys('Enter')
  // From "— Select —" the first step reaches "Female", the second skips the disabled "Male".
  await keys('ArrowDown', 'ArrowDown')
  expect(activeRow()).toBe('Other sex')
  // Down finds no further row and stays; up skips "Male" again and lands on "Female", which Enter
  // picks.
  await keys('ArrowDown', 'ArrowUp', 'Enter')
  expect(select().value).toBe('F')

  await keys(' ')
  // Escape drops the move: the value stays "F" and the focus returns to the select.
  await keys('ArrowDown', 'Escape')
  expect(sheet()).toBeNull()
  expect([select().value, document.activeElement]).toEqual(['F', select()])
  await keys('F4')
  // Enter picks the row that is already selected, so no second pair of events follows.
  await keys('Enter')
  expect(changes).toEqual(['input F', 'change F'])
})

test('Enter picks the only match of a search, but never one of several', async () => {
  await press(select())
  await search('male')
  // "Male" is listed first although it comes after "Female" in the select. It is disabled but
  // still shown.
  expect(rows().map(row => row.textContent)).toEqual(['Male', 'Female'])
  await search('e')
  // A search leaves no active row, and "e" matches several that can be picked, so Enter has
  // nothing definite to take.
  await keys('Enter')
  expect(sheet()).not.toBeNull()
  await search('xyz')
  expect(sheet()?.querySelector('[role=status]')?.textContent).toContain('No matches')
  await search('fem')
  await keys('Enter')
  expect(select().value).toBe('F')
})

test('the focus stays inside the sheet', async () => {
  await press(select())
  const [close] = sheet()?.querySelectorAll('button') ?? []
  const list = sheet()?.querySelector<HTMLElement>('[role=listbox]')
  list?.focus()
  // A dispatched Tab does not move the focus by itself, so the step from the list to the first
  // button is the sheet's own doing.
  await keys('Tab')
  expect(document.activeElement).toBe(close)
})

test('a tap opens the sheet, a scroll does not, nor does a tap in a locked form', async () => {
  const touch = (name: string, clientY: number) => {
    const event = new Event(name, { bubbles: true, cancelable: true })
    const touches = [{ clientX: 5, clientY }]
    // A plain event is given the touch lists by hand, so the test does not need a `TouchEvent`
    // constructor.
    select().dispatchEvent(Object.assign(event, { touches, changedTouches: touches }))
    return flushPromises()
  }
  await touch('touchstart', 100)
  // The finger moved 11 pixels, which counts as a scroll; the 10 pixels below still count as a
  // tap.
  await touch('touchend', 111)
  expect(sheet()).toBeNull()

  const form = Object.assign(document.createElement('fieldset'), { disabled: true })
  // The fieldset takes the select's place before the select moves into it, so both stay inside the
  // label. The select itself is not disabled, only its surroundings are.
  select().before(form)
  form.append(select())
  await touch('touchstart', 100)
  await touch('touchend', 110)
  expect(sheet()).toBeNull()

  form.disabled = false
  await touch('touchstart', 100)
  await touch('touchend', 110)
  expect(sheet()).not.toBeNull()
})

test('a select of the control kit gets its value and tells the change', async () => {
  const kit = Object.assign(document.createElement('ion-select'), { value: 1, label: 'Mode' })
  for (const value of [1, 2]) {
    const option = Object.assign(document.createElement('ion-select-option'), { value })
    option.textContent = `Way ${value}`
    kit.append(option)
  }
  document.body.append(kit)
  const told: unknown[] = []
  kit.addEventListener('ionChange', event => told.push(event.detail))
  // Listens on the element itself and must stay uncalled: the host has to stop the click on its
  // way down, before the kit opens its own picker.
  const kitHandler = vi.fn()
  kit.addEventListener('click', kitHandler)

  kit.click()
  await flushPromises()
  expect(sheet()?.querySelector('h2')?.textContent).toBe('Mode')
  expect(rows()[0]?.getAttribute('aria-selected')).toBe('true')
  rows()[1]?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await flushPromises()
  // The value stays the number 2 and does not become text, both on the element and in the event's
  // detail.
  expect([kit.value, told, kitHandler.mock.calls]).toEqual([2, [{ value: 2 }], []])
})

test('selects that ask for the platform’s picker keep it', async () => {
  // False twice: the press goes on to the browser untouched.
  expect([await press(select('many')), await press(select('own'))]).toEqual([false, false])
  expect(sheet()).toBeNull()
})

test('a sheet for a field in a modal stands in that modal', async () => {
  await press(select('inside'))
  expect(select('inside').closest('ion-modal')?.contains(sheet())).toBe(true)
})

test.each(['ionModalWillDismiss', 'ionViewWillLeave'])('a sheet is gone at %s', async leaving => {
  await press(select('inside'))
  // This event does not bubble, so a listener further up hears it only in the capture phase.
  document.querySelector('ion-modal')?.dispatchEvent(new CustomEvent(leaving))
  await flushPromises()
  expect(sheet()).toBeNull()
})

test('a choice is dropped when the options changed meanwhile', async () => {
  await press(select())
  // The sheet still shows the removed row. Picking it must neither change the value nor send
  // events.
  select().options[3]?.remove()
  rows()[3]?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await flushPromises()
  expect([select().value, changes]).toEqual(['', []])
})

test('a new request takes the place of the older one, which gets no answer', async () => {
  const request = { title: 'One', options: [], selectedIndex: -1, anchor: null }
  const first = openSelectSheet(request)
  // The sheet has to be drawn before there is a field to search in.
  await flushPromises()
  await search('old')
  void openSelectSheet({ ...request, title: 'Two' })
  // The older promise resolves with null and does not stay pending. The text "old" must not carry
  // over into the second sheet either.
  expect(await first).toBeNull()
  await flushPromises()
  expect([
    sheet()?.querySelector('h2')?.textContent,
    sheet()?.querySelector('input')?.value,
  ]).toEqual(['Two', ''])
})
