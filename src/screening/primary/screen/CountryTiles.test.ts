import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import CountryTiles from './CountryTiles.vue'

Element.prototype.scrollIntoView = () => {}
enableAutoUnmount(afterEach)

const COUNTRIES = [
  ...['Kenya', 'Uganda'].map(name => ({ code: name.slice(0, 2).toUpperCase(), name })),
  ...Array.from({ length: 10 }, (_, n) => ({ code: `M${n}`, name: `Mara ${n}` })),
]

type Props = Partial<InstanceType<typeof CountryTiles>['$props']>

/** A picker whose owner keeps what it reports. */
function openPicker(props: Props) {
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
  expect(picker.props('modelValue')).toBe('')

  await openSearch('ug')
  await press('Uganda')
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
  expect(tiles()).toEqual(['Uganda*', 'Nowhere else'])
  await openSearch()
  expect(hits()).toEqual(
    COUNTRIES.slice(2)
      .map(({ name }) => name)
      .filter(name => name !== 'Mara 1'),
  )
  await press('Mara 5')
  await press('Uganda')
  expect(picker.props('modelValue')).toEqual(['M1', 'M5'])

  await press('Nowhere else')
  expect(picker.emitted('update:none')).toEqual([[true]])
  expect(picker.props('modelValue')).toEqual(['M1', 'M5'])
})

it('searches by keyboard, and forgets the search when it is left', async () => {
  const { picker, input, hits, openSearch } = openPicker({})
  await openSearch()
  expect(hits()).toHaveLength(COUNTRIES.length)
  await openSearch('ma')
  expect(hits()).toHaveLength(8)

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
