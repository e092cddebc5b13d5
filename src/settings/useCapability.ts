import { computed, onScopeDispose, ref } from 'vue'
import { isEnabled, type SwitchKey, setEnabled, subscribe } from '@/shell/capabilities'
import { useView } from '@/shell/screen/useView'

/** One of the phone's switches, to read and to set. It follows a change made anywhere else. */
export function useCapability(key: SwitchKey) {
  const isOn = ref(isEnabled(key))
  onScopeDispose(subscribe(key, value => (isOn.value = Boolean(value))))
  useView({ enter: () => (isOn.value = isEnabled(key)) })
  return computed({ get: () => isOn.value, set: on => setEnabled(key, on) })
}
