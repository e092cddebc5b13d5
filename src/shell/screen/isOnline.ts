import { readonly, ref } from 'vue'
import { subscribe } from '@/shell/plugins/network'

const online = ref(true)

subscribe(({ connected }) => (online.value = connected))
window.addEventListener('online', () => (online.value = true))
window.addEventListener('offline', () => (online.value = false))

/**
 * Whether the device has a network, by whoever told last: the network monitor or the browser.
 * `whenever(isOnline, …)` hears its return.
 */
export const isOnline = readonly(online)
