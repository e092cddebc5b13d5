import { useTimeoutFn, whenever } from '@vueuse/core'
import { computed, type Ref, watch } from 'vue'
import { type LocationQuery, useRoute } from 'vue-router'
import { trimmedText } from '@/records/values'
import type { useListChassis } from '@/shell/lists/listChassis'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'
import type { RegisterRow } from './rowSync'
import type { RegisterRows } from './useRegisterRows'

const POLL_MS = 60_000
const PULL_AFTER_RECONNECT_MS = 500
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
  resetFilters(): void
  applyDrillDownQuery(query: LocationQuery): void
  /** Opens the record that the address names. */
  openFromQuery(name: string): Promise<void>
  /** The named record may be among the rows that the reload brings. */
  opensAfterReload?: boolean
  /** Fetches what has changed on the server. */
  backgroundServerSync(signal: AbortSignal): Promise<void>
  pullAfterEntryMs?: number
  /** Runs before the list is remembered. */
  leave?(): void
}

/** The life of a register: what it does on entry and on leaving, and what keeps it current. */
export function useRegisterView<Row extends RegisterRow>(register: RegisterView<Row>) {
  const { list, chassis, query } = register
  const named = computed(() => trimmedText(query.value.open))
  const pulls = useLatest()

  async function pull() {
    if (!isShown.value || !isOnline.value || register.bulkSending.value) return
    await pulls.run(register.backgroundServerSync)
  }
  const later = (work: () => unknown, ms: number) => useTimeoutFn(work, ms, { immediate: false })
  const pullAfterEntry = later(pull, register.pullAfterEntryMs ?? 0)
  const pullAfterReconnect = later(pull, PULL_AFTER_RECONNECT_MS)
  const reloadAfterTyping = later(list.reloadForNewFilters, SEARCH_RELOAD_MS)

  async function openNamed() {
    if (isShown.value && named.value) await register.openFromQuery(named.value)
  }

  async function enterRegister() {
    const memory = chassis.recall()
    if (memory && !memory.filters) register.resetFilters()
    register.applyDrillDownQuery(query.value)
    if (register.pullAfterEntryMs) pullAfterEntry.start()
    if (!register.opensAfterReload) void openNamed()
    if (await list.reloadRegister()) chassis.restoreScroll(memory)
    if (register.opensAfterReload) await openNamed()
  }

  const { isShown } = useView({
    enter: enterRegister,
    leave() {
      reloadAfterTyping.stop()
      register.leave?.()
      chassis.remember()
    },
  })
  usePoll(() => list.loading.value || pull(), POLL_MS)
  whenever(isOnline, () => pullAfterReconnect.start())
  watch(chassis.query, () => reloadAfterTyping.start())
  watch(chassis.applied, list.showFirstPage)
  watch(named, openNamed)
}
