import { toastController } from '@ionic/vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { confirmSheet } from './confirmSheet'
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
  const button = await find(`.castrel-confirm-sheet:not(.overlay-hidden) ${control}`)
  if (control === 'ion-backdrop')
    button.dispatchEvent(new CustomEvent('ionBackdropTap', { bubbles: true }))
  else button.click()
  expect(await asked).toBe(answer)
})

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
  vi.spyOn(toastController, 'create').mockRejectedValue(new Error('no kit'))
  await castrelToast('Saved')
  expect(debug).toHaveBeenCalledWith('[castrel] toast failed:', 'no kit')
})
