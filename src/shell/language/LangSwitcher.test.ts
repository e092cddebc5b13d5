/*
 * Checks that a chosen language is stored and shown at once, and reaches the host page's
 * translation only when the timers run.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import LangSwitcher from './LangSwitcher.vue'

test('a language is chosen for the application first and then for the page, also the current one', async () => {
  vi.useFakeTimers()
  const asked: string[] = []
  vi.stubGlobal('__POE_TRANSLATE_TO__', (lang: string) => {
    // Notes what is stored at the moment of the call: "pt pt" proves that storing came first.
    asked.push(`${lang} ${localStorage.getItem('sc_display_lang')}`)
    // A failing page translation must not disturb the switch.
    throw new Error('no widget')
  })
  const switcher = mount(LangSwitcher)
  const pressed = () => switcher.findAll('[aria-pressed=true]').map(button => button.text())
  expect(pressed()).toEqual(['EN'])

  await switcher.find('[aria-label="Português"]').trigger('click')
  expect([pressed(), asked]).toEqual([['PT'], []])
  expect(document.documentElement.lang).toBe('pt')
  vi.runOnlyPendingTimers()
  await switcher.find('[aria-label="Português"]').trigger('click')
  vi.runOnlyPendingTimers()
  expect(asked).toEqual(['pt pt', 'pt pt'])
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
