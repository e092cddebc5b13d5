import { ref, watch } from 'vue'
import type { AuthSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { currentUser } from '@/shell/signIn/currentUser'

const storageKey = (user: AuthSession | null) => `menu.collapsed.v1.${user?.id ?? 'anon'}`

/** Officers at a point of entry start with little to administer: that group is closed for them. */
function initialGroups(user: AuthSession | null): Record<string, unknown> {
  const stored = parseJson(deviceStorage.get(storageKey(user)))
  if (isRecord(stored)) return stored
  return user?.role_key?.startsWith('POE_') ? { administer: true } : {}
}

/** Which groups of the menu are closed; each user of the phone keeps their own. */
export function useCollapsedGroups() {
  const collapsed = ref<Record<string, unknown>>({})
  watch(
    () => currentUser.value?.id,
    () => {
      collapsed.value = initialGroups(currentUser.value)
    },
    { immediate: true },
  )

  function toggleGroup(id: string) {
    collapsed.value = { ...collapsed.value, [id]: !collapsed.value[id] }
    deviceStorage.set(storageKey(currentUser.value), JSON.stringify(collapsed.value))
  }

  return { isCollapsed: (id: string) => Boolean(collapsed.value[id]), toggleGroup }
}
