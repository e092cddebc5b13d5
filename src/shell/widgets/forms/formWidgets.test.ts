/*
 * Mounts the switch row and the form field in the real document and checks the state of their
 * native inputs. Both tests change props after mounting, to see that the input follows its owner,
 * and unmount at the end so that nothing stays in the shared document.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import FormField from './FormField.vue'
import SwitchRow from './SwitchRow.vue'

test('a switch falls back when its owner refuses the change', async () => {
  const props = { title: 'Sounds', modelValue: false }
  const row = mount(SwitchRow, { props, attachTo: document.body })
  const input = row.get('input').element
  input.click()
  await flushPromises()
  expect(row.emitted('update:modelValue')).toEqual([[true]])
  // The click has already turned the native checkbox on, while the prop is still false, so the row
  // has to set it back.
  expect(input.checked).toBe(false)
  await row.setProps({ modelValue: true })
  expect(input.checked).toBe(true)
  row.unmount()
})

test('a field ties its label to the input, and its error in place of the hint', async () => {
  const field = mount(FormField, {
    props: { label: 'Age', hint: 'In years' },
    slots: { default: ({ input }) => h('input', input) },
    attachTo: document.body,
  })
  const input = field.get('input').element
  // Looked up anew on each call, since the note and its id may change with the error.
  const note = () => document.getElementById(input.getAttribute('aria-describedby') ?? '')
  expect(input.labels?.[0]?.textContent?.trim()).toBe('Age')
  expect([note()?.textContent, input.getAttribute('aria-invalid')]).toEqual(['In years', null])
  await field.setProps({ error: 'Too old' })
  expect([note()?.textContent, input.getAttribute('aria-invalid')]).toEqual(['Too old', 'true'])
  field.unmount()
})
