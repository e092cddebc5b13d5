/*
 * Exercises the country picker through its rendered tiles, search field and hit list. openPicker
 * mounts it with an owner that feeds each reported value back as a prop, so a test can press, type
 * and then read the value that results. The later tests concern typed text that was not picked
 * from the list: when it becomes a choice, and how it combines with a press on a tile.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import CountryTiles from './CountryTiles.vue'

// Test DOMs such as jsdom lack this method, and a call to it would throw.
Element.prototype.scrollIntoView = () => {}
enableAutoUnmount(afterEach)

/**
 * Twelve in all: KE, UG and M0 to M9.
 */
const COUNTRIES = [
  ...['Kenya', 'Uganda'].map(name => ({ code: name.slice(0, 2).toUpperCase(), name })),
  ...Array.from({ length: 10 }, (_, n) => ({ code: `M${n}`, name: `Mara ${n}` })),
]

type Props = Partial<InstanceType<typeof CountryTiles>['$props']>

/** A picker whose owner keeps what it reports. */
function openPicker(props: Props) {
  // Attached to the document because focus and document.activeElement do not work on detached
  // elements. The given props are spread last and so override the defaults.
  const picker = mount(CountryTiles, {
    attachTo: document.body,
    props: {
      label: 'Country',
      quick: [{ code: 'KE', name: 'Kenya', risk: true }],
      countries: COUNTRIES,
      'onUpdate:modelValue': modelValue => picker.setProps({ modelValue }),
      ...props,
    },
  })
  const tiles = () => picker.findAll('[aria-pressed]')
  const hits = () => picker.findAll('#cty-list [role=option]')
  const find = (name: string) => {
    // Matches the whole text and looks at tiles first, so a country present as both tile and hit
    // is pressed as a tile.
    const found = [...tiles(), ...hits()].find(button => button.text() === name)
    if (!found) throw new Error(`Nothing reads ${name}`)
    return found
  }
  const input = picker.get<HTMLInputElement>('input')
  return {
    picker,
    input,
    press: (name: string) => find(name).trigger('click'),
    /** A star marks what is chosen. */
    tiles: () =>
      tiles().map(tile => tile.text() + (tile.attributes('aria-pressed') === 'true' ? '*' : '')),
    hits: () => hits().map(hit => hit.text()),
    async openSearch(text = '') {
      input.element.focus()
      await input.setValue(text)
    },
  }
}

it('takes one country or none, and keeps one that was searched for in sight', async () => {
  const { picker, press, tiles, hits, openSearch } = openPicker({
    noneValue: 'UNKNOWN',
    noneLabel: 'Not known',
  })
  await press('Kenya')
  expect(tiles()).toEqual(['Kenya*', 'Not known'])
  await press('Kenya')
  // A second press on the chosen tile clears the value to an empty string.
  expect(picker.props('modelValue')).toBe('')

  await openSearch('ug')
  await press('Uganda')
  // Uganda is not among the quick countries; it has a tile for as long as it is chosen.
  expect(tiles()).toEqual(['Kenya', 'Uganda*', 'Not known'])
  await openSearch('ug')
  expect(hits()).toEqual(['Uganda'])

  await press('Not known')
  expect(tiles()).toEqual(['Kenya', 'Not known*'])
  await press('Not known')
  expect(picker.props('modelValue')).toBe('')
})

it('takes several countries, and leaves their owner to settle them with "none"', async () => {
  const { picker, press, tiles, hits, openSearch } = openPicker({
    modelValue: ['UG', 'M1'],
    multiple: true,
    noneLabel: 'Nowhere else',
    exclude: ['ke', 'M1'],
  })
  // Excluding 'ke' removes the tile of KE, so case does not matter. M1 is excluded too and gets no
  // tile, though it is part of the value.
  expect(tiles()).toEqual(['Uganda*', 'Nowhere else'])
  await openSearch()
  // Nine hits remain of twelve: Kenya and Mara 1 are excluded, and Uganda is already chosen.
  expect(hits()).toEqual(
    COUNTRIES.slice(2)
      .map(({ name }) => name)
      .filter(name => name !== 'Mara 1'),
  )
  await press('Mara 5')
  await press('Uganda')
  // The hidden M1 survives both presses, and M5 is added at the end.
  expect(picker.props('modelValue')).toEqual(['M1', 'M5'])

  await press('Nowhere else')
  // Without a noneValue the press is reported as an event of its own and the list stays untouched.
  expect(picker.emitted('update:none')).toEqual([[true]])
  expect(picker.props('modelValue')).toEqual(['M1', 'M5'])
})

it('searches by keyboard, and forgets the search when it is left', async () => {
  const { picker, input, hits, openSearch } = openPicker({})
  await openSearch()
  expect(hits()).toHaveLength(COUNTRIES.length)
  await openSearch('ma')
  // Ten names match "ma" but eight are shown, whereas the empty search above lists all twelve.
  expect(hits()).toHaveLength(8)

  // One step down reaches Mara 1, the second hit, so the first is already marked when the list
  // opens.
  await input.trigger('keydown', { key: 'ArrowDown' })
  await input.trigger('keydown', { key: 'Enter' })
  expect([picker.props('modelValue'), hits(), input.element.value]).toEqual(['M1', [], ''])
  expect(document.activeElement).toBe(document.body)

  for (const leave of [
    () => input.trigger('keydown', { key: 'Escape' }),
    () => input.trigger('focusout'),
  ]) {
    await openSearch('zz')
    expect(picker.get('[role=status]').text()).toBe('No country matches')
    await leave()
    expect([picker.find('[role=status]').exists(), input.element.value]).toEqual([false, ''])
  }
  expect(picker.props('modelValue')).toBe('M1')
})

// Each row gives the title, extra props, the typed text and the value expected once the field
// loses focus. In the last row Niger is chosen already, and Nigeria, which also matches, must not
// be taken instead.
it.each<[string, Props, string, string | string[]]>([
  ['the only one found', {}, 'ugan', 'UG'],
  ['one named in full among others', {}, 'mara 1', 'M1'],
  ['nothing of several', {}, 'mara', 'KE'],
  ['the one that was chosen already', {}, 'kenya', 'KE'],
  ['one more', { multiple: true, modelValue: ['M1'] }, 'Uganda', ['M1', 'UG']],
  [
    'no other in place of one that is hidden',
    { multiple: true, modelValue: ['NG'] },
    'Niger',
    ['NG'],
  ],
])('whoever goes on after typing a country has chosen %s', async (_, props, text, chosen) => {
  const niger = [
    { code: 'NG', name: 'Niger' },
    { code: 'NI', name: 'Nigeria' },
  ]
  const countries = [...COUNTRIES, ...niger]
  const { picker, input, openSearch } = openPicker({ modelValue: 'KE', countries, ...props })
  await openSearch(text)
  await input.trigger('focusout')
  expect([picker.props('modelValue'), input.element.value]).toEqual([chosen, ''])
})

it('a typed country is chosen before a press elsewhere arrives, but no sooner', async () => {
  const { picker, input, openSearch } = openPicker({ modelValue: 'KE' })
  const seen: unknown[] = []
  const next = document.body.appendChild(document.createElement('button'))
  next.onclick = () => seen.push(picker.emitted('update:modelValue')?.at(-1))
  await openSearch('uganda')
  // Follows the order of a real press: mousedown, loss of focus, then click. The value must still
  // be KE between the last two.
  next.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  await input.trigger('focusout')
  expect(picker.props('modelValue')).toBe('KE')
  next.click()
  // The button's own handler already saw UG, so the picker reported it before that handler ran.
  expect(seen).toEqual([['UG']])
  // The button sits outside the mounted picker, so the automatic unmount would leave it behind.
  next.remove()
})

it('a tile pressed after typing a country counts beside it, or in its place', async () => {
  const one = openPicker({ modelValue: 'KE' })
  await one.openSearch('uganda')
  await one.press('Kenya')
  // Kenya was chosen already, so pressing it does not bring it back over the typed Uganda. Below,
  // Kenya is not the current choice and wins over the typed Mara 1.
  expect(one.picker.props('modelValue')).toBe('UG')
  await one.openSearch('mara 1')
  await one.press('Kenya')
  expect(one.picker.props('modelValue')).toBe('KE')
  one.picker.unmount()

  const several = openPicker({ multiple: true, modelValue: [] })
  await several.openSearch('uganda')
  await several.press('Kenya')
  // With several allowed both count, the pressed tile ahead of the typed country.
  expect(several.picker.props('modelValue')).toEqual(['KE', 'UG'])
})
