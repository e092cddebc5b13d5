import { computed, type Ref, reactive, toRef } from 'vue'
import { linkedFilters } from '@/shell/lists/linkedFilters'
import {
  type AlertFilters,
  filterAlerts,
  type ListedAlert,
  NO_FILTERS,
  searchAlerts,
} from './listedAlert'

/** The search and the filters of the list, what they leave of it, and what each counter would. */
export function useAlertFilters(
  scopeList: Readonly<Ref<readonly ListedAlert[]>>,
  now: Readonly<Ref<number>>,
) {
  const filters = reactive({ ...NO_FILTERS, search: '' })
  const search = toRef(filters, 'search')
  const link = linkedFilters(filters)
  const isFiltered = computed(() => Boolean(filters.status || filters.risk || filters.overdue))
  const isNarrowed = computed(() => isFiltered.value || search.value !== '')
  const found = computed(() => searchAlerts(scopeList.value, search.value))

  // The clock has the rows judged again; between its ticks the present counts.
  const filtered = computed(() =>
    filterAlerts(found.value, filters, Math.max(now.value, Date.now())),
  )
  const shownList = computed(() => filtered.value.passed)
  const counters = computed(() => filtered.value.counters)

  function toggle<Name extends keyof AlertFilters>(name: Name, value: AlertFilters[Name]) {
    Object.assign(filters, { [name]: filters[name] === value ? NO_FILTERS[name] : value })
  }

  function clearFilters() {
    Object.assign(filters, NO_FILTERS)
  }

  function clearAll() {
    clearFilters()
    search.value = ''
  }

  /** Leaves nothing but the search of a link; an empty one ends what the last link has set. */
  function searchByLink(text: string) {
    if (text) link.narrow({ ...NO_FILTERS, search: text })
    else link.release()
  }

  return {
    search,
    filters,
    isFiltered,
    isNarrowed,
    shownList,
    counters,
    toggle,
    clearFilters,
    clearAll,
    searchByLink,
  }
}
