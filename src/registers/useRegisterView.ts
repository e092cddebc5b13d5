import { until, useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, reactive, toRefs, watch } from 'vue'
import { type LocationQuery, useRoute } from 'vue-router'
import { trimmedText } from '@/records/values'
import { linkedFilters } from '@/shell/lists/linkedFilters'
import type { useListChassis } from '@/shell/lists/listChassis'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { usePoll } from '@/shell/screen/usePoll'
import { useRefusalNews } from '@/shell/screen/useRefusalNews'
import { useView } from '@/shell/screen/useView'
import type { RegisterRow } from './rowSync'
import type { RegisterRows } from './useRegisterRows'

const POLL_MS = 60_000
/** A network that has just returned, or a phone that has just woken, needs a moment. */
const SETTLING_MS = 500
const SEARCH_RELOAD_MS = 350

export type Chassis<Row> = ReturnType<typeof useListChassis<Row>>

/** The query of the screen's own address: a kept page sees every other one too. */
export function useOwnQuery(routeName: string) {
  const route = useRoute()
  const isOwnRoute = computed(() => route.name === routeName)
  const query = computed<LocationQuery>(last => (isOwnRoute.value ? route.query : (last ?? {})))
  return { query, isOwnRoute }
}

interface RegisterView<Row extends RegisterRow> {
  list: RegisterRows<Row>
  chassis: Chassis<Row>
  query: Readonly<Ref<LocationQuery>>
  bulkSending: Readonly<Ref<boolean>>
  filters: object
  /** All filters as a link wants them; null for an address that asks for none. */
  filtersOfLink(query: LocationQuery): object | null
  /** Opens the record that the address names. */
  openFromQuery(name: string): Promise<void>
  /** The named record may be among the rows that the reload brings. */
  opensAfterReload?: boolean
}

/** The dates of a filter are one choice. */
const PERIOD = ['datePreset', 'customDateFrom', 'customDateTo', 'monthFilter', 'yearFilter']

/** The life of a register: what it does on entry and on leaving, and what keeps it current. */
export function useRegisterView<Row extends RegisterRow>(register: RegisterView<Row>) {
  const { list, chassis, query } = register
  const named = computed(() => trimmedText(query.value.open))
  const choices: Record<string, unknown> = reactive({
    ...toRefs(register.filters),
    search: chassis.query,
  })
  const link = linkedFilters(choices, PERIOD)
  const pulls = useLatest()
  let followedLink = ''
  let isReturn = false

  const isBusy = () => !isShown.value || register.bulkSending.value
  async function pull() {
    const isFutile = !isOnline.value || list.hasFailed.value || pulls.loading.value
    if (!isBusy() && !isFutile) await pulls.run(list.backgroundServerSync)
  }
  async function follow() {
    if (!isBusy()) await list.followRegister()
    await pull()
  }
  const later = (work: () => unknown, ms: number) => useTimeoutFn(work, ms, { immediate: false })
  const followSoon = later(follow, SETTLING_MS)
  const reloadAfterTyping = later(list.reloadForNewFilters, SEARCH_RELOAD_MS)

  async function openNamed() {
    if (isShown.value && named.value) await register.openFromQuery(named.value)
  }

  function followLink() {
    const asked = register.filtersOfLink(query.value)
    // A way back leads to the same place in the history, and finds the list as it was left.
    const place = asked ? JSON.stringify([history.state?.position, asked]) : ''
    if (place === followedLink) return
    followedLink = place
    if (asked) link.narrow({ ...asked, search: trimmedText(query.value.q) })
    else link.release()
    chassis.search(chassis.query.value)
  }

  async function enterRegister() {
    const memory = isReturn ? null : chassis.recall()
    isReturn = true
    followLink()
    void until(list.loading)
      .toBe(false)
      .then(() => chassis.restoreScroll(memory))
    if (!register.opensAfterReload) void openNamed()
    await list.followRegister()
    if (register.opensAfterReload) void openNamed()
    await pull()
  }

  function leave() {
    reloadAfterTyping.stop()
    const { search, ...filters } = link.chosen()
    chassis.remember({ query: String(search), filters, ...(followedLink && { top: 0 }) })
  }

  const { isShown } = useFollowing(followSoon.start, { enter: enterRegister, everyMs: 0 })
  useView({ leave })
  useRefusalNews(() => isShown.value && list.refreshIdbStats())
  usePoll(() => list.loading.value || (list.hasFailed.value ? follow() : pull()), POLL_MS)
  watch(chassis.query, () => reloadAfterTyping.start())
  watch(chassis.applied, list.showFirstPage)
  watch(named, openNamed)
  /** For who clears a link's filters, and does not want the earlier ones back. */
  return { endLink: link.release }
}
