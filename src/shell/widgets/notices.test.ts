/*
 * Drives the real dialogs, choice sheets and toasts of the kit through the document, as a user
 * would, and checks what their promises answer. A dialog test starts the question without awaiting
 * it, waits for the control to appear, operates it and only then awaits the answer; awaiting
 * earlier would hang. The body is emptied before each test, because the kit's overlays are
 * attached to the document and not to a mounted component.
 */
import { toastController, useBackButton } from '@ionic/vue'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pressBackKey } from '../testing'
import { choiceSheet } from './sheets/choiceSheet'
import { confirmSheet } from './sheets/confirmSheet'
import { castrelError, castrelToast } from './toasts'

beforeEach(() => {
  document.body.innerHTML = ''
})

function find(selector: string) {
  return vi.waitFor(() => {
    const element = document.querySelector<HTMLElement>(selector)
    if (!element) throw new Error(`No ${selector}`)
    return element
  })
}

test.each([
  ['.alert-button-role-confirm', {}, true],
  ['.alert-button-role-destructive', { destructive: true }, true],
  ['.alert-button-role-cancel', {}, false],
  ['ion-backdrop', { destructive: true }, false],
])('a dialog left by its %s with %j answers %s', async (control, options, answer) => {
  const asked = confirmSheet({ title: 'Sure?', ...options })
  // The kit marks an overlay as hidden until it is presented, so this waits for a dialog that can
  // be operated.
  const button = await find(`.castrel-confirm-sheet:not(.overlay-hidden) ${control}`)
  // The kit's alert listens for the backdrop's own event. No action is given here, so the answer
  // rests on the role alone: "backdrop" is not the confirm role and gives false.
  if (control === 'ion-backdrop')
    button.dispatchEvent(new CustomEvent('ionBackdropTap', { bubbles: true }))
  else button.click()
  expect(await asked).toBe(answer)
})

test('whom a question names is kept from a translation of the page', async () => {
  const asked = confirmSheet({ title: 'Cancel the referral?', subtitle: 'GRACE OKELLO' })
  const name = await find('.alert-sub-title')
  expect(name.closest('[translate=no]')?.textContent).toContain('Cancel the referral?')
  // Closes the dialog without a role, so that the pending question ends before the next test.
  name.closest('ion-alert')?.dismiss()
  await asked
})

test('a dialog stays while its action runs, runs it once and hands its failure on', async () => {
  // Does nothing until the action has run and put its `reject` here, which is why the test waits
  // for the call before failing it.
  let fail = (_: Error) => {}
  const action = vi.fn(() => new Promise((_, reject) => (fail = reject)))
  const asked = confirmSheet({ title: 'Delete district', subtitle: 'Northgate', action })
  const button = await find(
    '.castrel-confirm-sheet:not(.overlay-hidden) .alert-button-role-confirm',
  )
  button.click()
  // The disabled button or the check of `running` turns this second click away.
  button.click()
  await vi.waitFor(() => expect(action).toHaveBeenCalledOnce())
  const leaveScreen = vi.fn()
  // Stands for the screen's own back handling, which a busy dialog must keep the key from
  // reaching.
  onTestFinished(useBackButton(0, leaveScreen).unregister)
  await pressBackKey()
  expect(leaveScreen).not.toHaveBeenCalled()
  expect(document.querySelector('ion-alert[aria-busy]')?.textContent).toContain('Northgate')
  // `runAction` waits for the action to settle either way and lets the dialog close; only then
  // does `await running` throw. So the alert is already gone when the caller sees the failure.
  fail(new Error('refused'))
  await expect(asked).rejects.toThrow('refused')
  expect(document.querySelector('ion-alert')).toBeNull()
})

// An empty string is a real choice here, and only leaving by the cancel button gives null; a
// caller must not test the answer for truthiness.
test.each([
  ['Not specified', ''],
  ['Duplicate', 'DUPLICATE'],
  ['Keep the case open', null],
])('a sheet of choices left by "%s" gives %j', async (label, answer) => {
  const choices = [
    { value: '', label: 'Not specified' },
    { value: 'DUPLICATE', label: 'Duplicate', destructive: true },
  ]
  const asked = choiceSheet('Why?', choices, { cancelText: 'Keep the case open' })
  await find('ion-action-sheet:not(.overlay-hidden) button')
  const buttons = [...document.querySelectorAll('button')]
  buttons.find(button => button.textContent === label)?.click()
  expect(await asked).toBe(answer)
})

test('of the notices that replace each other the last one stays, beside an undo', async () => {
  const messages = () => [...document.querySelectorAll('ion-toast')].map(toast => toast.message)
  await castrelToast('Undo', 'dark', { position: 'bottom' })
  const shown = new AbortController()
  const sent = ['1 sent', '2 sent', '3 sent']
  // All three start at once, so each replaces a notice that may still be on its way in. "Undo" was
  // sent without `replace` and must survive them.
  await Promise.all(
    sent.map(text => castrelToast(text, 'success', { replace: true, signal: shown.signal })),
  )
  expect(messages()).toEqual(['Undo', '3 sent'])
  shown.abort()
  await vi.waitFor(() => expect(messages()).toEqual(['Undo']))
  await toastController.dismiss()
})

// Four calls leave three toasts: the empty text shows none. 300 characters are cut to 240, a
// duration of 0 is kept as it is, and NaN falls back to 2500.
test('a notice shows a short text for as long as asked', async () => {
  await castrelToast('')
  await castrelToast('x'.repeat(300), undefined, { duration: 0 })
  await castrelToast('Later', 'primary', { duration: Number.NaN })
  await castrelError('Not saved')
  const toasts = [...document.querySelectorAll('ion-toast')]
  expect(toasts.map(({ message, color, duration }) => [message, color, duration])).toEqual([
    ['x'.repeat(240), 'warning', 0],
    ['Later', 'primary', 2500],
    ['Not saved', 'danger', 2500],
  ])
  await Promise.all(toasts.map(toast => toast.dismiss()))
})

test('a notice that cannot be shown stops nobody', async () => {
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {})
  // Makes the kit itself fail; `castrelToast` must still resolve and leave only a debug line.
  vi.spyOn(toastController, 'create').mockRejectedValue(new Error('no kit'))
  await castrelToast('Saved')
  expect(debug).toHaveBeenCalledWith('[castrel] toast failed:', 'no kit')
})
