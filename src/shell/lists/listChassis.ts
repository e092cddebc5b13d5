import { computed, type MaybeRefOrGetter, onScopeDispose, ref, toValue, watch } from 'vue'
import type { ClockMode } from '@/records/time/timestamps'
import { t } from '@/shell/language/translate'
import { groupByDay } from './dayGroups'
import { LIST_WINDOW_SIZE, type ListMemory, readListMemory, writeListMemory } from './listMemory'
import { hasEveryWord } from './matchesSearch'

export const LIST_SEARCH_DEBOUNCE_MS = 250

/** The rows of a list may still be arriving when its scroll offset is restored. */
const SCROLL_ATTEMPTS = 13
const SCROLL_TOLERANCE_PX = 4

interface ListOptions<Row> {
  /** Names the list in the session's memory. */
  key: string
  /** The rows after the screen's own filters, in the order in which they are shown. */
  items: MaybeRefOrGetter<Row[]>
  /** The values that a search looks in. */
  searchFields: (row: Row) => unknown[]
  dateOf: (row: Row) => unknown
  clockOf?: (row: Row) => ClockMode
  /** Rows that count no more step back. */
  recededOf?: (row: Row) => boolean
  getFilters?: () => Record<string, unknown>
  setFilters?: (filters: Record<string, unknown>) => void
}

/** What a long list of records needs: search, a growing window, day groups and a memory. */
export function useListChassis<Row>(options: ListOptions<Row>) {
  const search = useSearch(() => toValue(options.items), options.searchFields)
  const { query, applied, searched } = search

  const limit = ref(LIST_WINDOW_SIZE)
  // At once, so that a recalled window can follow a recalled search.
  watch(applied, () => (limit.value = LIST_WINDOW_SIZE), { flush: 'sync' })
  const windowed = computed(() => searched.value.slice(0, limit.value))
  const hasMoreWindow = computed(() => searched.value.length > limit.value)
  const groups = computed(() => groupByDay(windowed.value, options))

  const isFiltered = computed(
    () =>
      applied.value.trim() !== '' || Object.values(options.getFilters?.() ?? {}).some(isFilterSet),
  )
  const exportText = computed(() => {
    if (isFiltered.value) {
      const count = searched.value.length
      return `${t('Export')} ${count} ${count === 1 ? t('filtered record') : t('filtered records')}`
    }
    const count = toValue(options.items).length
    return `${t('Export all')} ${count} ${count === 1 ? t('record') : t('records')}`
  })

  const scroll = useScrollOffset()

  /** Keeps how the list is left, but for what is given. */
  function remember(instead: Partial<ListMemory> = {}) {
    writeListMemory(options.key, {
      top: scroll.offset(),
      query: query.value,
      filters: options.getFilters?.() ?? null,
      limit: limit.value,
      ...instead,
    })
  }

  /** Brings back how the list was left; `restoreScroll` follows once its rows are there. */
  function recall(): ListMemory | null {
    const memory = readListMemory(options.key)
    if (!memory) return null
    if (memory.filters) options.setFilters?.(memory.filters)
    search.apply(memory.query)
    limit.value = Math.max(memory.limit, LIST_WINDOW_SIZE)
    return memory
  }

  return {
    query,
    applied,
    searched,
    windowed,
    groups,
    hasMoreWindow,
    growWindow() {
      if (hasMoreWindow.value) limit.value += LIST_WINDOW_SIZE
    },
    receded: (row: Row) => options.recededOf?.(row) ?? false,
    isFiltered,
    exportText,
    bindScroller: scroll.bind,
    remember,
    recall,
    restoreScroll: (memory: ListMemory | null) => scroll.restore(memory?.top ?? 0),
    /** Searches without waiting for more keystrokes. */
    search: search.apply,
    clearSearch: () => search.apply(''),
  }
}

function isFilterSet(value: unknown) {
  return !['', false, 'all', 'ALL', null, undefined].some(none => none === value)
}

function useSearch<Row>(items: () => Row[], searchFields: (row: Row) => unknown[]) {
  const query = ref('')
  const applied = ref('')

  let timer: ReturnType<typeof setTimeout> | undefined
  watch(query, text => {
    clearTimeout(timer)
    timer = setTimeout(() => (applied.value = text), LIST_SEARCH_DEBOUNCE_MS)
  })
  onScopeDispose(() => clearTimeout(timer))

  function apply(text: string) {
    query.value = text
    applied.value = text
  }

  const searched = computed(() => {
    if (!applied.value.trim()) return items()
    const isFound = hasEveryWord(applied.value)
    return items().filter(row => {
      const values = searchFields(row).filter(value => value !== null && value !== undefined)
      return isFound(values.join(' ').toLowerCase())
    })
  })

  return { query, applied, searched, apply }
}

function useScrollOffset() {
  let scroller: HTMLElement | null = null
  let lastOffset = 0
  const follow = () => {
    lastOffset = scroller?.scrollTop ?? lastOffset
  }

  function bind(element: HTMLElement | null) {
    scroller?.removeEventListener('scroll', follow)
    scroller = element
    scroller?.addEventListener('scroll', follow, { passive: true })
  }
  onScopeDispose(() => bind(null))

  function restore(offset: number, attempts = SCROLL_ATTEMPTS, lastHeight = 0) {
    if (!offset || !attempts) return
    requestAnimationFrame(() => {
      if (!scroller) return
      scroller.scrollTop = offset
      const isThere = Math.abs(scroller.scrollTop - offset) <= SCROLL_TOLERANCE_PX
      const height = scroller.scrollHeight
      const isGrowing = height > lastHeight
      if (!isThere) restore(offset, isGrowing ? attempts : attempts - 1, height)
    })
  }

  return { bind, restore, offset: () => scroller?.scrollTop ?? lastOffset }
}
