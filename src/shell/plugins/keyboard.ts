import { makePluginSandbox } from './sandbox'

const plugin = makePluginSandbox({
  name: 'keyboard',
  importer: () => import('@capacitor/keyboard'),
})

/**
 * Tells the height of the soft keyboard in pixels, 0 when it is hidden, until the signal aborts.
 * Silent where there is no plugin.
 */
export function followKeyboardHeight(tell: (height: number) => void, signal: AbortSignal) {
  return plugin.run(async ({ Keyboard }) => {
    const shown = (info: { keyboardHeight?: number }) => tell(info.keyboardHeight ?? 0)
    const hidden = () => tell(0)
    const handles = await Promise.all([
      Keyboard.addListener('keyboardWillShow', shown),
      Keyboard.addListener('keyboardDidShow', shown),
      Keyboard.addListener('keyboardWillHide', hidden),
      Keyboard.addListener('keyboardDidHide', hidden),
    ])
    const removeAll = () => handles.forEach(handle => void handle.remove())
    if (signal.aborted) removeAll()
    else signal.addEventListener('abort', removeAll)
  })
}
