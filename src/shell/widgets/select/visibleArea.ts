import { ref } from 'vue'
import { followKeyboardHeight } from '@/shell/plugins/keyboard'

/** The part of the window, in pixels, that the soft keyboard leaves to a sheet. */
function visibleArea(keyboardHeight: number) {
  const windowHeight = window.innerHeight
  const viewport = window.visualViewport
  if (viewport && viewport.height > 100 && windowHeight - viewport.height > 80) {
    return { top: viewport.offsetTop, height: viewport.height }
  }
  const aboveKeyboard = windowHeight - keyboardHeight
  const isCovered = keyboardHeight > 0 && aboveKeyboard > 120
  return { top: 0, height: isCovered ? aboveKeyboard : windowHeight }
}

/** Keeps the visible area up to date from `follow` until its signal aborts. */
export function useVisibleArea() {
  const area = ref(visibleArea(0))

  function follow(signal: AbortSignal) {
    let keyboardHeight = 0
    const update = () => {
      area.value = visibleArea(keyboardHeight)
    }
    window.addEventListener('resize', update, { signal })
    window.visualViewport?.addEventListener('resize', update, { signal })
    window.visualViewport?.addEventListener('scroll', update, { signal })
    void followKeyboardHeight(height => {
      keyboardHeight = height
      update()
    }, signal)
    update()
  }

  return { area, follow }
}
