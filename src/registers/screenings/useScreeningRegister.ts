/*
 * Joins the parts of the screenings register around one reactive filters object and one list. The
 * rows feed the chassis, which holds the search and hands it back to the rows, while sheet and
 * sending both work on the same list. Sending also gets the sheet's `changeDetail`, so that an
 * open record can follow what is sent.
 */
import { computed, reactive, ref } from 'vue'
import { useListChassis } from '@/shell/lists/listChassis'
import { toggled } from '../filterValues'
import { type Chassis, useOwnQuery, useRegisterView } from '../useRegisterView'
import { clearedFilters, filtersOfLink, type PrimaryRegisterFilters, readFilters } from './filters'
import { isVoided, type PrimaryRegisterRow } from './rows'
import { useScreeningDetail } from './sheet/useScreeningDetail'
import { useScreeningExport } from './useScreeningExport'
import { useScreeningRows } from './useScreeningRows'
import { useScreeningSending } from './useScreeningSending'

/**
 * Any other `from` in the query finds no entry and gives undefined, so the query's own text is not
 * used as a path.
 */
const BACK_TARGETS = new Map<unknown, string>([
  ['dashboard', '/screening-dashboard'],
  ['report', '/primary-screening/report'],
])

type QuickFilter = 'symptoms_present' | 'referral_created' | 'sync_status'

/** The register of primary screenings. Every change of a filter or of the search reloads it. */
export function useScreeningRegister() {
  const filters = reactive(readFilters())
  // The saved values are written into the existing object, because the rows, the export and the
  // watchers all hold on to that one.
  const setFilters = (saved?: Record<string, unknown>) => Object.assign(filters, readFilters(saved))
  const filterPanelOpen = ref(false)
  const { query } = useOwnQuery('SecondaryRecords')

  // Rows and chassis need each other, so the rows get a function instead of the chassis itself.
  // Nothing may call it before the `const chassis` below is assigned, or it throws; the list
  // therefore reads the search only inside computeds, watchers and later calls.
  const screenings = useScreeningRows(filters, () => chassis)
  const { list } = screenings
  const chassis: Chassis<PrimaryRegisterRow> = useListChassis({
    key: 'primary-records',
    items: list.filtered,
    searchFields: row => [row.searchText, row.record_status],
    dateOf: row => row.time,
    recededOf: isVoided,
    // A copy, so that later changes of the filters do not reach whoever keeps it.
    getFilters: () => ({ ...filters }),
    setFilters,
  })

  const sheet = useScreeningDetail(list)
  const sending = useScreeningSending(list, sheet.changeDetail)

  const { endLink } = useRegisterView({
    list,
    chassis,
    query,
    bulkSending: sending.bulkSending,
    filters,
    filtersOfLink,
    openFromQuery: sheet.openRecordFromQuery,
  })

  // The reload notes the new filters before it first waits. The list's own watcher on the filters
  // runs after that, finds them already noted and starts no second reload.
  function choose(changes: Partial<PrimaryRegisterFilters>) {
    Object.assign(filters, changes)
    filterPanelOpen.value = false
    void list.reloadRegister()
  }

  return {
    ...screenings,
    ...sending,
    ...useScreeningExport(filters, chassis, list),
    filters,
    filterPanelOpen,
    chassis,
    sheet,
    backTarget: computed(() => BACK_TARGETS.get(query.value.from)),
    setStatusTab: (record_status: typeof filters.record_status) => choose({ record_status }),
    toggleQuickFilter<Field extends QuickFilter>(field: Field, value: (typeof filters)[Field]) {
      choose({ [field]: toggled(filters[field], value) })
    },
    clearAllFilters() {
      endLink()
      chassis.clearSearch()
      // This comes last because its reload takes the filters and the search as they stand at that
      // moment.
      choose(clearedFilters(filters))
    },
  }
}
