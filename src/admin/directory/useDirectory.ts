/*
 * Loads the staff accounts page by page and keeps list, filters and address in step. Each load
 * goes through the same useLatest, so a newer one takes the place of one still running. Pages that
 * arrive are appended by takePage, whose count also decides which page is asked for next. Coming
 * back to the screen renews the pages shown, while a new role, search or address starts again from
 * the first.
 */
import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { adminApi } from '@/records/server/adminApi'
import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { hapticLight } from '@/shell/plugins/haptics'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useView } from '@/shell/screen/useView'
import { toaster } from '@/shell/widgets/toaster'
import { listedRows, listTotal } from '../answers'
import { readStaffMember, type StaffMember } from './staffMember'

export const DIRECTORY_ROLE_CHIPS = [
  { value: '', label: 'Everyone' },
  { value: 'NATIONAL_ADMIN', label: 'National' },
  { value: 'PHEOC_OFFICER', label: 'PHEOC' },
  { value: 'DISTRICT_SUPERVISOR', label: 'District' },
  { value: 'POE_ADMIN', label: 'POE Admin' },
  { value: 'POE_OFFICER', label: 'POE Officer' },
]

const PAGE_SIZE = 30
const SEARCH_PAUSE_MS = 280
const TOAST_MS = 1800

export const notifyBriefly = toaster(TOAST_MS)

function failureReason({ ok, status, message, failureText }: JsonAnswer) {
  // An HTTP error is named by its status even if the answer has a message; without a status the
  // texts are tried in turn.
  if (status && !ok) return `HTTP ${status}`
  return message || failureText || t('unknown')
}

/** The accounts of the user's scope, page by page. Nothing of them stays on the phone. */
export function useDirectory() {
  const route = useRoute()
  const members = shallowRef<StaffMember[]>([])
  const total = ref(0)
  const search = ref('')
  const role = ref('')
  const hasFailed = ref(false)
  /** Counts only the pages that arrived, so that a failed one is asked for again. */
  let loadedPages = 0

  const { run, cancel, loading } = useLatest()

  function askPage(page: number, signal: AbortSignal) {
    const query = {
      per_page: PAGE_SIZE,
      page,
      role_key: role.value,
      search: search.value.trim(),
    }
    return adminApi('/users', { query, signal })
  }

  function loadDirectoryPage(reset: boolean) {
    if (reset) {
      // Cleared before the request: the page number is taken from the count, and takePage appends
      // to whatever the list holds.
      members.value = []
      total.value = loadedPages = 0
    }
    // With two pages loaded this asks for page 3; if that fails the count stays at 2, and the next
    // call asks for page 3 again.
    return run(signal => askPage(loadedPages + 1, signal), takePage)
  }

  function takePage(answer: JsonAnswer) {
    const rows = listedRows(answer)
    hasFailed.value = !rows
    if (!rows) {
      const reason = failureReason(answer)
      return notifyBriefly(tf('Could not load directory: {reason}', { reason }), 'danger')
    }
    loadedPages += 1
    members.value = [...members.value, ...rows.map(readStaffMember)]
    // Without a total from the server the rows of this page stand in for it, so hasMore turns
    // false and no further page is offered.
    total.value = listTotal(answer) ?? rows.length
  }

  const reload = () => loadDirectoryPage(true)

  async function askAllShown(signal: AbortSignal) {
    const answers: JsonAnswer[] = []
    // Asked one after another, which keeps the answers in page order for takePage.
    for (let page = 1; page <= loadedPages; page++) answers.push(await askPage(page, signal))
    return answers
  }

  /** Asks anew for the pages that are shown, and replaces them only by a full answer. */
  async function renew() {
    // With nothing on the screen there is nothing to preserve, so a plain reload may show its
    // failure.
    if (!members.value.length) return reload()
    return run(
      askAllShown,
      answers => {
        // One unusable answer is enough to keep the old pages, without a toast.
        if (!answers.every(listedRows)) return
        members.value = []
        // Back to 0 because takePage counts each page again as it is appended; three answers bring
        // it back to 3.
        loadedPages = 0
        answers.forEach(takePage)
      },
      { silent: true },
    )
  }

  function chooseRole(key: string) {
    if (key === role.value) return
    // Set before the reload, since askPage reads the role when it builds its query.
    role.value = key
    hapticLight()
    void reload()
  }

  // Each change of the search text starts the pause anew, so only the last one within 280 ms leads
  // to a request.
  const typingPause = useTimeoutFn(reload, SEARCH_PAUSE_MS, { immediate: false })
  watch(search, () => typingPause.start())

  const { isShown } = useView({
    leave() {
      typingPause.stop()
      cancel()
    },
  })

  // A link to another role may also be followed while the screen is in front.
  let shownAddress = ''
  // Gives false while the screen is hidden or another route is open, so coming back counts as a
  // change even at the same address.
  watch(
    () => isShown.value && route.name === 'Directory' && route.fullPath,
    address => {
      if (!address) return
      // The same address only renews, which keeps a role chosen by chip; that choice never reaches
      // the address.
      if (address === shownAddress) return void renew()
      shownAddress = address
      // A role that has no chip falls back to everyone.
      role.value = DIRECTORY_ROLE_CHIPS.find(({ value }) => value === route.query.role)?.value ?? ''
      void reload()
    },
  )
  // Entering does nothing here, as the watcher above already loads at that moment.
  useFollowing(renew, { enter: () => {}, everyMs: 0 })

  return {
    members,
    search,
    role,
    loading,
    hasFailed,
    hasMore: computed(() => members.value.length < total.value),
    chooseRole,
    reload,
    loadMore: () => loadDirectoryPage(false),
  }
}
