/*
 * Derives the account list's view from the shared accounts: totals, choices for the filters, and
 * the rows that pass them, cut to the pages opened so far. The role and place filters belong to
 * the accounts object, while search, status, damaged-only and page live here. Everything is
 * computed anew when the accounts or a filter change, and such a change also returns to the first
 * page.
 */
import { watchDebounced } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { percentOf } from '@/records/numbers'
import { matchesSearch } from '@/shell/lists/matchesSearch'
import { NO_VALUE } from '@/shell/wording'
import { USER_ROLE_OPTIONS } from '../accountRoles'
import { isRefused, isUploaded, type UserAccount } from '../store/account'
import type { Accounts } from '../store/useAccounts'
import { headCount } from './headCount'

const USERS_PAGE_SIZE = 50
const TYPING_PAUSE_MS = 280

function searchedTexts({ full_name, username, email, phone, role_key, assignment }: UserAccount) {
  return [
    full_name,
    username,
    email,
    phone,
    role_key,
    assignment.poe_code,
    assignment.district_code,
  ]
}

/** What the screen counts, and which accounts it shows. */
export function useAccountList(accounts: Accounts) {
  const { all, isTold, pending, damaged, roleFilter, poeFilter } = accounts
  const search = ref('')
  const statusFilter = ref<'' | '1' | '0'>('')
  const damagedOnly = ref(false)
  const page = ref(1)
  /** The keys of the one expanded card, and of the account whose action sheet is open. */
  const expandedKey = ref<string | null>(null)
  const sheetKey = ref<string | null>(null)

  const count = (counts: (account: UserAccount) => boolean) => all.value.filter(counts).length

  const counters = computed(() => {
    const total = all.value.length
    // Counted over all accounts, whatever filters are set, so the totals do not move while
    // searching.
    const uploaded = count(isUploaded)
    return {
      total,
      uploaded,
      pending: pending.value.length,
      queued: count(isRefused),
      active: count(account => account.is_active),
      syncedPercent: percentOf(uploaded, total),
    }
  })

  /** A dash while nobody has told of any account. */
  const countText = (counted: number) => (isTold.value ? headCount(counted) : NO_VALUE)

  const roles = computed(() =>
    USER_ROLE_OPTIONS.map(role => ({
      ...role,
      count: count(account => account.role_key === role.value),
    })),
  )

  const poeChoices = computed(() => {
    // Only accounts with an id offer their point of entry; one still without an id adds no choice.
    // Repeated and empty codes are dropped.
    const codes = all.value.filter(({ id }) => id).map(({ assignment }) => assignment.poe_code)
    return [...new Set(codes)].filter(Boolean).sort()
  })

  // An empty filter lets every account pass. The status '0' is a non-empty string and so still
  // filters, for inactive accounts.
  const filtered = computed(() =>
    (damagedOnly.value ? damaged : all).value.filter(
      account =>
        matchesSearch(search.value, searchedTexts(account)) &&
        (!roleFilter.value || account.role_key === roleFilter.value) &&
        (!statusFilter.value || account.is_active === (statusFilter.value === '1')) &&
        (!poeFilter.value || account.assignment.poe_code === poeFilter.value),
    ),
  )

  // Also read by isFiltered, so a filter added to this list both resets the page and counts as
  // active.
  const choices = [roleFilter, statusFilter, poeFilter, damagedOnly] as const
  const showFirstPage = () => (page.value = 1)
  watch([all, ...choices], showFirstPage)
  // The rows follow each keystroke at once; only the return to the first page waits for a pause in
  // typing.
  watchDebounced(search, showFirstPage, { debounce: TYPING_PAUSE_MS })

  function clearFilters() {
    search.value = roleFilter.value = poeFilter.value = statusFilter.value = ''
    damagedOnly.value = false
    // Called directly, since the watcher on the search would act only after the pause.
    showFirstPage()
  }

  return {
    search,
    statusFilter,
    damagedOnly,
    expandedKey,
    sheetKey,
    counters,
    countText,
    roles,
    poeChoices,
    filtered,
    shown: computed(() => filtered.value.slice(0, page.value * USERS_PAGE_SIZE)),
    isFiltered: computed(() => search.value.trim() !== '' || choices.some(({ value }) => value)),
    // Pages add up: after two calls the first 150 matching accounts are shown.
    showMore: () => page.value++,
    showInactive: () => (statusFilter.value = '0'),
    toggleDamagedOnly: () => (damagedOnly.value = !damagedOnly.value),
    clearFilters,
  }
}
