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

  function rowsWith(more: Partial<AlertFilters> = {}) {
    // The clock makes the rows be judged again; between its ticks the present counts.
    return filterAlerts(found.value, { ...filters, ...more }, Math.max(now.value, Date.now()))
  }

  const counters = computed(() => ({
    total: found.value.length,
    critical: rowsWith({ risk: 'CRITICAL' }).length,
    high: rowsWith({ risk: 'HIGH' }).length,
    overdue: rowsWith({ overdue: true }).length,
    closed: rowsWith({ status: 'CLOSED' }).length,
  }))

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

  const shownList = computed(() => rowsWith())
  return { search, filters, isFiltered, shownList, counters, toggle, clearFilters, searchOnly }
}
