import type { Ref } from 'vue'

/**
 * Does the work with a sign of loading, and gives the officer's wait for it. Both end with the work, or
 * before it: once it has called `goOn`, it goes on alone.
 */
export function underSign(
  sign: Ref<boolean>,
  work: (goOn: () => void) => Promise<unknown>,
  onLate: () => unknown = () => {},
) {
  sign.value = true
  return new Promise<void>(resolve => {
    let isAwaited = true
    function stopWaiting() {
      if (isAwaited) sign.value = false
      isAwaited = false
      resolve()
    }
    function goOn() {
      if (isAwaited) onLate()
      stopWaiting()
    }
    void work(goOn).finally(stopWaiting)
  })
}
