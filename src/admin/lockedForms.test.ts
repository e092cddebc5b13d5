/*
 * Saves three administration forms while the server's answer is held back, and checks that their
 * fields are locked for that time. Each row of the table gives the screen, the step that opens or
 * fills the form, the label of its save button and the path to hold.
 */
import { expect, it, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { BUILTIN_POE_BUNDLE } from '@/reference/poeBundle'
import { find, openScreen, press } from '@/shell/testing'
import { holdBack } from '../alerts/followUp/testing'
import { enterNewUser } from './accounts/testing'

/** What is changed while a form is on its way would not be sent, under a "Saved". */
it.each([
  ['an account', '/Users', enterNewUser, 'Create User', '/users'],
  ['an alert contact', '/admin/poe-contacts', () => press('Edit'), 'Save contact', '/poe-contacts'],
  [
    'a point of entry',
    '/POEs',
    () => press('Northgate Land Post, Land', 'Edit POE'),
    'Save Changes',
    '/poes',
  ],
])('the fields of %s are locked while it is being saved', async (_, screen, fill, save, path) => {
  startPhone({ practice: true })
  globalThis.POE_MAIN = BUILTIN_POE_BUNDLE
  await openScreen(screen, 'national')
  await fill()
  await vi.waitFor(() => expect(find(save)).toBeDefined())
  const fields = () => [
    ...document.querySelectorAll('ion-modal :is(input, textarea, fieldset button)'),
  ]
  const areLocked = () => fields().every(field => field.matches(':disabled'))
  // Shows that the form was open to input before, or one that is locked for good would pass too.
  expect(areLocked()).toBe(false)
  // Must come before the press, or the answer could arrive before the lock is looked at.
  const release = holdBack(path)
  await press(save)
  await vi.waitFor(() => expect(find('Saving…')).toBeDefined())
  // Needed because every() is true for an empty list, so a form that had vanished would count as
  // locked.
  expect(fields()).not.toEqual([])
  expect(areLocked()).toBe(true)
  release()
  await vi.waitFor(() => expect(find('Saving…')).toBeUndefined())
})
