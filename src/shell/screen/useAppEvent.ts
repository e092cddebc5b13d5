import { onScopeDispose } from 'vue'
import { onAppEvent } from '@/records/appEvents'

/** Hears an app-wide event for as long as the screen lives, also while another one covers it. */
export function useAppEvent(...[name, listener]: Parameters<typeof onAppEvent>) {
  onScopeDispose(onAppEvent(name, listener))
}
