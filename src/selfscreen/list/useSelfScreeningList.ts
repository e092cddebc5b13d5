/*
 * Joins the pages of summaries to the screen: filters and search choose the rows, the chassis
 * groups and windows them, and they are drawn bit by bit. A change of filters changes the key of
 * the query, which starts a reload while the screen is shown. On entering, the remembered state is
 * recalled first, then the rows are loaded, and the scroll position comes last.
 */
import { until, watchDebounced } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import { upperCode } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { firstOfGroups } from '@/shell/lists/dayGroups'
import { LIST_SEARCH_DEBOUNCE_MS, useListChassis } from '@/shell/lists/listChassis'
import { useDrawnRows } from '@/shell/lists/useDrawnRows'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useView } from '@/shell/screen/useView'
import { choiceSheet, type SheetChoice } from '@/shell/widgets/sheets/choiceSheet'
import {
  type FilterOption,
  hasFilter,
  isOn,
  NO_FILTERS,
  readFilters,
  SHEET_OPTIONS,
  toggled,
} from './listFilters'
import { useSummaryPages } from './useSummaryPages'

export function useSelfScreeningList() {
  const filters = shallowRef(readFilters({}))
  const typedSearch = ref('')
  const detailReference = ref<string | null>(null)
  const pages = useSummaryPages(filters)

  // The field keeps the search as it was typed, and the query gets it trimmed. An empty record
  // resets both.
  function setFilters(remembered: Record<string, unknown>) {
    const { q, ...others } = readFilters(remembered)
    typedSearch.value = q
    filters.value = { ...others, q: q.trim() }
  }

  const chassis = useListChassis({
    key: 'self-screening-list',
    items: pages.shownRows,
    // The rows come already narrowed by the search, so the chassis is given no field to search
    // again.
    searchFields: () => [],
    dateOf: row => row.created_at ?? row.expected_arrival_date,
    clockOf: () => 'server',
    recededOf: row => ['REVOKED', 'EXPIRED'].includes(upperCode(row.pass_status)),
    getFilters: () => ({ ...filters.value, q: typedSearch.value }),
    setFilters,
  })

  const drawnRows = useDrawnRows(() => chassis.windowed.value)
  const isDrawn = computed(() => drawnRows.value.length === chassis.windowed.value.length)
  const groups = computed(() => firstOfGroups(chassis.groups.value, drawnRows.value.length))

  const { isShown } = useFollowing(pages.reload, { enter })
  useView({ leave })

  async function enter() {
    const memory = chassis.recall()
    // The phone's copy fills an empty list while the server is asked; nobody waits for it.
    if (pages.rows.value.length === 0) void pages.loadCache()
    await pages.reload()
    // The old position can be reached only when all rows of the window are drawn.
    void until(isDrawn)
      .toBe(true)
      .then(() => chassis.restoreScroll(memory))
  }

  function leave() {
    chassis.remember()
    detailReference.value = null
  }

  const reload = () => isShown.value && pages.reload()
  // At once, so that the load on entering is the last one after filters were recalled.
  watch(pages.filterKey, reload, { flush: 'sync' })
  watch(isOnline, online => (pages.online.value = online))
  // A space typed at the end leaves the trimmed search, and so the key, as it was: no request
  // follows.
  watchDebounced(typedSearch, typed => (filters.value = { ...filters.value, q: typed.trim() }), {
    debounce: LIST_SEARCH_DEBOUNCE_MS,
  })

  /** Null for all rows; the search stays. */
  function toggleFilter(option: FilterOption | null) {
    filters.value = option ? toggled(filters.value, option) : { ...filters.value, ...NO_FILTERS }
  }

  async function openFilterSheet() {
    const choices = SHEET_OPTIONS.map((option): SheetChoice<FilterOption | 'clear'> => {
      const label = t(option.label)
      const chosen = isOn(filters.value, option)
      return { value: option, chosen, label: chosen ? tf('{label} (on)', { label }) : label }
    })
    // A search alone does not bring up this choice, since it would leave the search in place.
    if (hasFilter(filters.value)) choices.push({ value: 'clear', label: t('Show all') })
    const choice = await choiceSheet(t('Show only'), choices)
    if (choice) toggleFilter(choice === 'clear' ? null : choice)
  }

  return {
    pages,
    chassis,
    groups,
    isDrawn,
    filters,
    typedSearch,
    detailReference,
    reload,
    toggleFilter,
    openFilterSheet,
    // Sets the filters at once, without waiting for the debounce of the search.
    clearFiltersAndSearch: () => setFilters({}),
  }
}
