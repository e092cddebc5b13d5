import { computed, reactive } from 'vue'
import { useUser } from '@/shell/screen/useUser'
import { allowedLevels } from '../levels'
import type { Roster } from '../useRoster'
import { groupContacts, NO_FILTERS, PLACE_FIELDS } from './groupContacts'

/** Which contacts are listed, and whether one may be added there. */
export function useRosterFilters({ contacts }: Roster) {
  const isAdministrator = allowedLevels(useUser()).length > 0
  const filters = reactive({ ...NO_FILTERS })

  /** Where a place is chosen, the narrowest one decides: the user must keep a contact there. */
  const mayAdd = computed(() => {
    const field = PLACE_FIELDS.findLast(field => filters[field])
    if (!isAdministrator || !field) return isAdministrator
    return contacts.value.some(other => other[field] === filters[field] && other.can_edit_by_me)
  })

  /** Chooses a country, a district and a point of entry; what the path lacks is cleared. */
  function choosePlace(path: readonly string[]) {
    for (const [depth, field] of PLACE_FIELDS.entries()) filters[field] = path[depth] ?? ''
  }

  return {
    filters,
    groups: computed(() => groupContacts(contacts.value, filters)),
    isFiltered: computed(() => Object.values(filters).some(Boolean)),
    chosenPlace: computed(() => PLACE_FIELDS.map(field => filters[field])),
    isAdministrator,
    mayAdd,
    choosePlace,
    clearFilters: () => Object.assign(filters, NO_FILTERS),
  }
}
