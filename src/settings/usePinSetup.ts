import { readonly, ref } from 'vue'
import { emitAppEvent } from '@/records/appEvents'
import { hasPin } from '@/shell/plugins/biometric'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useView } from '@/shell/screen/useView'

/** Whether the lock has a PIN, and the way to the shell's pad that sets one. */
export function usePinSetup() {
  const isPinSet = ref(hasPin())
  const readPin = () => (isPinSet.value = hasPin())
  useView({ enter: readPin })
  useAppEvent('app-lock-changed', readPin)

  function requestPinSetup() {
    emitAppEvent('app-lock-request-setup')
    readPin()
  }
  return { isPinSet: readonly(isPinSet), requestPinSetup }
}
