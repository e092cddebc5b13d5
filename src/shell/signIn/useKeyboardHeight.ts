import { onScopeDispose, readonly, ref } from 'vue'
import { followKeyboardHeight } from '@/shell/plugins/keyboard'

/** The height in pixels that the phone's keyboard covers; the focused field stays in view. */
export function useKeyboardHeight() {
  const height = ref(0)
  const following = new AbortController()
  void followKeyboardHeight(covered => {
    height.value = covered
    requestAnimationFrame(() =>
      document.activeElement?.scrollIntoView({ block: 'center', behavior: 'smooth' }),
    )
  }, following.signal)
  onScopeDispose(() => following.abort())
  return readonly(height)
}
