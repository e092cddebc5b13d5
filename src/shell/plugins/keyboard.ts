import { makePluginSandbox } from './sandbox'

const plugin = makePluginSandbox({
  name: 'keyboard',
  importer: () => import('@capacitor/keyboard'),
})

/** The page at its present width, as high as it is without a keyboard. */
let fullPage = { width: window.innerWidth, height: window.innerHeight }

/** By how much the phone has made the page smaller for the keyboard. */
function heightGivenWay() {
  const { innerWidth: width, innerHeight: height } = window
  if (width !== fullPage.width || height > fullPage.height) fullPage = { width, height }
  return fullPage.height - height
}

/**
 * Tells how many pixels of the page the soft keyboard covers, until the signal aborts. Phones that
 * make the page smaller leave none covered. Silent where there is no plugin.
 */
export function followKeyboardHeight(tell: (height: number) => void, signal: AbortSignal) {
  let keyboardHeight = 0
  const update = () => tell(Math.max(0, keyboardHeight - heightGivenWay()))
  const changeTo = (height = 0) => {
    keyboardHeight = height
    update()
  }
  return plugin.run(async ({ Keyboard }) => {
    const shown = (info: { keyboardHeight?: number }) => changeTo(info.keyboardHeight)
    const hidden = () => changeTo(0)
    const handles = await Promise.all([
      Keyboard.addListener('keyboardWillShow', shown),
      Keyboard.addListener('keyboardDidShow', shown),
      Keyboard.addListener('keyboardWillHide', hidden),
      Keyboard.addListener('keyboardDidHide', hidden),
    ])
    const removeAll = () => handles.forEach(handle => void handle.remove())
    if (signal.aborted) return removeAll()
    signal.addEventListener('abort', removeAll)
    window.addEventListener('resize', update, { signal })
  })
}
