import { onScopeDispose, readonly, ref } from 'vue'
import { subscribe } from '@/shell/plugins/network'

/** Whether the device is cut off, by whoever told last: the network monitor or the browser. */
export function useOffline() {
  const offline = ref(false)
  const goOffline = () => {
    offline.value = true
  }
  const goOnline = () => {
    offline.value = false
  }
  const unsubscribe = subscribe(({ connected }) => {
    offline.value = !connected
  })
  window.addEventListener('offline', goOffline)
  window.addEventListener('online', goOnline)
  onScopeDispose(() => {
    unsubscribe()
    window.removeEventListener('offline', goOffline)
    window.removeEventListener('online', goOnline)
  })
  return readonly(offline)
}
