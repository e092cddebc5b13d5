import { onScopeDispose, readonly, ref } from 'vue'
import { makePluginSandbox } from '@/shell/plugins/sandbox'

const plugin = makePluginSandbox({
  name: 'keyboard',
  importer: () => import('@capacitor/keyboard'),
})

/** The height in pixels that the phone's keyboard takes; the focused field stays in view. */
export function useKeyboardHeight() {
  const height = ref(0)

  const listening = plugin.run(({ Keyboard }) =>
    Promise.all([
      Keyboard.addListener('keyboardWillShow', ({ keyboardHeight }) => {
        height.value = keyboardHeight
        requestAnimationFrame(() =>
          document.activeElement?.scrollIntoView({ block: 'center', behavior: 'smooth' }),
        )
      }),
      Keyboard.addListener('keyboardWillHide', () => {
        height.value = 0
      }),
    ]),
  )
  onScopeDispose(async () => {
    for (const listener of (await listening) ?? []) void listener.remove()
  })
  return readonly(height)
}
