import { computed, type Ref, reactive, ref } from 'vue'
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
  const search = ref('')
  const filters = reactive({ ...NO_FILTERS })
  const isFiltered = computed(() => Boolean(filters.status || filters.risk || filters.overdue))
  const found = computed(() => searchAlerts(scopeList.value, search.value))

  // The clock has the rows judged again; between its ticks the present counts.
  const filtered = computed(() =>
    filterAlerts(found.value, filters, Math.max(now.value, Date.now())),
  )
  const shownList = computed(() => filtered.value.passed)
  const counters = computed(() => filtered.value.counters)

  function toggle<Name extends keyof AlertFilters>(name: Name, value: AlertFilters[Name]) {
    filters[name] = filters[name] === value ? NO_FILTERS[name] : value
  }

  function clearFilters() {
    Object.assign(filters, NO_FILTERS)
  }

  /** Leaves nothing but this search. */
  function searchOnly(text: string) {
    clearFilters()
    search.value = text
  }

  return { search, filters, isFiltered, shownList, counters, toggle, clearFilters, searchOnly }
}
