/*
 * Checks the select field together with the sheet it opens, on one list of options that holds the
 * awkward cases: a separator, a falsy value, a disabled row and accented letters. `field` mounts
 * it in the document, because the sheet is looked up there and focus works only on attached
 * elements.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import SearchableSelect from './SearchableSelect.vue'

// Simulated documents such as jsdom have no layout and lack this method.
Element.prototype.scrollIntoView = () => {}

const countries = [
  { code: 'KE', name: 'Kenya' },
  { code: '__sep__', name: '─'.repeat(13) },
  { code: 0, name: 'Nowhere' },
  { code: 'x', name: 'Islands', disabled: true },
  { code: 'ST', name: 'São Tomé and Príncipe' },
]

beforeEach(() => {
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  // Vitest runs the returned function after each test.
  return () => vi.unstubAllGlobals()
})

function field(props: Partial<InstanceType<typeof SearchableSelect>['$props']>) {
  const options = { options: countries, valueKey: 'code', labelKey: 'name', ...props }
  return mount(SearchableSelect, { props: options, attachTo: document.body })
}

test('the field shows what is chosen, and the sheet groups what follows a separator', async () => {
  // 0 is a valid value and must not be taken for "nothing chosen".
  const wrapper = field({ modelValue: 0, placeholder: '— Country —' })
  expect(wrapper.text()).toBe('Nowhere')
  await wrapper.find('button').trigger('click')

  const sheet = document.querySelector('dialog')
  expect(sheet?.querySelector('h2')?.textContent).toBe('Country')
  const list = sheet?.querySelector('[role=listbox]')
  expect(list?.id).toBe(wrapper.find('[aria-expanded=true]').attributes('aria-controls'))
  const sections = [...(sheet?.querySelectorAll('fieldset') ?? [])]
  // The separator becomes a section of its own title, and the disabled "Islands" heads the rows
  // after it.
  expect(sections.map(section => [...section.children].map(row => row.textContent))).toEqual([
    ['— Country —', 'Kenya'],
    ['All countries', 'Nowhere'],
    ['Islands', 'São Tomé and Príncipe'],
  ])
  expect(sheet?.querySelector('[aria-selected=true]')?.textContent).toBe('Nowhere')

  // The first row is the placeholder, so picking it clears the value to an empty string.
  sheet?.querySelector<HTMLElement>('[role=option]')?.click()
  await flushPromises()
  expect([wrapper.emitted('update:modelValue'), wrapper.emitted('change')]).toEqual([
    [['']],
    [['']],
  ])
  expect(document.querySelector('dialog')).toBeNull()
  expect(document.activeElement).toBe(wrapper.find('button').element)
  wrapper.unmount()
})

// Null and the `emptyValue` show the placeholder, with -1 matching "-1" as text. A value without
// an option leaves the field blank.
test.each([
  [{ modelValue: null }, '— Select —'],
  [{ modelValue: -1, emptyValue: '-1' }, '— Select —'],
  [{ modelValue: 'gone' }, ''],
  [{ modelValue: '', placeholder: null }, ''],
  [
    { disabled: true, disabledReason: 'Pick a province first.' },
    '— Select —Pick a province first.',
  ],
])('with %j the field reads "%s"', async (props, text) => {
  const wrapper = field(props)
  expect(wrapper.text()).toBe(text)
  wrapper.unmount()
})
