/*
 * Wires the case register together: one reactive filter object and one search feed the rows, the
 * list chassis, the detail sheet, the sending and the view. Filter changes are written into that
 * shared object and then followed by a reload, which builds its request from it. The order of
 * setup matters, since the sheet needs the list, and sending needs the sheet's changeDetail.
 */
import { reactive, ref } from 'vue'
import { useListChassis } from '@/shell/lists/listChassis'
import { toggled } from '../filterValues'
import { type Chassis, useOwnQuery, useRegisterView } from '../useRegisterView'
import { type CaseFilters, filtersOfLink, readFilters } from './filters'
import type { SecondaryRegisterRow } from './rows'
import { useCaseDetail } from './sheet/useCaseDetail'
import { useCaseSending } from './useCaseActions'
import { useCaseRows } from './useCaseRows'

/** The register of cases. Every change of a filter or of the search reloads it. */
export function useCaseRegister() {
  const filters = reactive(readFilters())
  // Assigns into the same object instead of replacing it, because the rows and the view hold a
  // reference to it.
  const setFilters = (saved?: Record<string, unknown>) => Object.assign(filters, readFilters(saved))
  const filterPanelOpen = ref(false)
  const address = useOwnQuery('PrimaryScreeningRecords')

  // The chassis needs the list and the list needs the chassis's search, so the search goes in as a
  // function. Calling it before the chassis below is assigned would throw.
  const cases = useCaseRows(filters, () => chassis)
  const { list } = cases
  const chassis: Chassis<SecondaryRegisterRow> = useListChassis({
    key: 'secondary-records',
    items: list.filtered,
    searchFields: row => [row.searchText],
    dateOf: row => row.time,
    recededOf: row => ['CLOSED', 'VOIDED'].includes(row.case_status),
    // A copy, so that what the chassis receives does not change with later filter choices.
    getFilters: () => ({ ...filters }),
    setFilters,
  })

  const sheet = useCaseDetail(list, address)
  const sending = useCaseSending(list, sheet.changeDetail)

  const { endLink } = useRegisterView({
    list,
    chassis,
    query: address.query,
    bulkSending: sending.bulkSending,
    filters,
    filtersOfLink,
    openFromQuery: sheet.handleOpenQuery,
    opensAfterReload: true,
  })

  // The filters must change before the reload, which reads them for its request.
  function reloadWith(changes: Partial<CaseFilters>) {
    Object.assign(filters, changes)
    void list.reloadRegister()
  }

  function choose(changes: Partial<CaseFilters>) {
    filterPanelOpen.value = false
    reloadWith(changes)
  }

  return {
    ...cases,
    ...sending,
    filters,
    filterPanelOpen,
    chassis,
    sheet,
    toggleRiskFilter: (risk: CaseFilters['riskFilter']) =>
      choose({ riskFilter: toggled(filters.riskFilter, risk) }),
    toggleStatusFilter: (status: CaseFilters['statusFilter']) =>
      choose({ statusFilter: toggled(filters.statusFilter, status) }),
    // Drops the status filter too, and leaves the filter panel as it is.
    toggleUnsyncedOnly: () =>
      reloadWith({ showUnsynced: !filters.showUnsynced, statusFilter: null }),
    // The reload inside choose comes last, after the link and the search have been dealt with.
    clearAllFilters() {
      endLink()
      chassis.clearSearch()
      choose(readFilters())
    },
  }
}
