import { computed } from 'vue'
import { canActOnAlert, type Feature } from '@/records/access/permissions'
import { isNationalAdmin } from '@/records/access/roles'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { currentUser } from '@/shell/signIn/currentUser'

/** What the signed-in user may do with alerts, as far as the phone can tell. */
export function useAlertPermissions() {
  return {
    /** With an alert, the level that it is routed to counts as well. */
    can: (feature: Feature, alert?: ServerAlertRow | null) =>
      canActOnAlert(feature, currentUser.value, alert),
    isAdmin: computed(() => isNationalAdmin(currentUser.value)),
  }
}
