/*
 * Derives the points and the country name from the bundle in use, so a refreshed bundle recomputes
 * the list and its filtered view. Opening a point shows the bundle's copy at once. For a national
 * admin who is online, a lookup then fetches the server's copy beside it.
 */
import { computed, reactive, shallowRef } from 'vue'
import { isNationalAdmin } from '@/records/access/roles'
import { refreshPoeBundle } from '@/reference/pointsOfEntry'
import { usePoeBundle } from '@/reference/usePoeBundle'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { bundleCountryName, type PointOfEntry, pointsOfEntry } from '../places'
import { findServerPoe, type GeoPoeRow } from './editor/geoRequests'
import { filterPoes, type PoeFilters } from './poeList'

const NO_FILTERS: PoeFilters = { mode: 'ALL', flag: 'ALL', search: '' }

export type PoeList = ReturnType<typeof usePoeList>

/** The home country's points of entry, as the bundle in use has them, and the one that is open. */
export function usePoeList() {
  const isAdmin = isNationalAdmin(useUser())
  const bundle = usePoeBundle()
  const poes = computed(() => pointsOfEntry(bundle.value))
  const country = computed(() => bundleCountryName(bundle.value))
  // A copy, so that changing a filter leaves NO_FILTERS intact for clearFilters to assign back.
  const filters = reactive({ ...NO_FILTERS })

  const selected = shallowRef<PointOfEntry | null>(null)
  /** Only the server knows when a point was entered and changed. */
  const serverCopy = shallowRef<GeoPoeRow | null>(null)
  const lookup = useLatest()

  useFollowing(() => isOnline.value && refreshPoeBundle(), { everyMs: 0 })

  function selectPoe(poe: PointOfEntry | null) {
    // Comes before the early return, so a lookup for the previous point is dropped even when no
    // new one starts.
    lookup.cancel()
    selected.value = poe
    serverCopy.value = null
    // For everyone else, and while offline, serverCopy simply stays null.
    if (!poe || !isAdmin || !isOnline.value) return
    void lookup.run(
      () => findServerPoe(poe, country.value),
      ({ copy }) => (serverCopy.value = copy),
    )
  }

  return {
    isAdmin,
    bundle,
    country,
    poes,
    filters,
    filtered: computed(() => filterPoes(poes.value, filters)),
    isFiltered: computed(
      () => filters.mode !== 'ALL' || filters.flag !== 'ALL' || filters.search.trim() !== '',
    ),
    clearFilters: () => Object.assign(filters, NO_FILTERS),
    selected,
    serverCopy,
    selectPoe,
  }
}
