import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { isOnline } from '@/shell/screen/isOnline'
import type { Reloading } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { type NoticeTone, notify } from '../../notify'
import { isDamagedUser, isPending, type UserAccount } from './account'
import { fetchAllUsers, fetchServerUsers } from './accountRequests'
import { readAccounts, upsertServerUsers } from './storedAccounts'

export type Accounts = ReturnType<typeof useAccounts>

/** The accounts on this phone, kept up with the server's list. */
export function useAccounts() {
  const user = useUser()
  const all = shallowRef<UserAccount[]>([])
  /** These two also narrow what the server is asked for. */
  const roleFilter = ref('')
  const poeFilter = ref('')
  const listFailed = ref(false)
  const hasAnswered = ref(false)
  const reading = useLatest()
  const pulling = useLatest()
  let seriesUnderWay = 0
  let hasEnded = false

  onScopeDispose(() => (hasEnded = true))

  const showStored = () => reading.run(readAccounts, rows => (all.value = rows))

  async function pull(signal: AbortSignal) {
    await showStored()
    if (!isOnline.value) return
    const poe_code = user.poe_code && (poeFilter.value || user.poe_code)
    const query = { user_id: user.id, poe_code, role_key: roleFilter.value }
    const listed = await fetchServerUsers(query, { signal })
    if (!signal.aborted) listFailed.value = !listed
    hasAnswered.value ||= listed !== null
    if (!listed?.length) return
    await upsertServerUsers(listed)
    await showStored()
  }

  const loadUsers = (how?: Reloading) => pulling.run(pull, undefined, how)

  /** The server's present accounts, whatever the list is narrowed to. Without an answer all stays. */
  async function refreshAll() {
    const listed = isOnline.value ? await fetchAllUsers(user) : null
    if (!listed?.length) return
    await upsertServerUsers(listed)
    await showStored()
  }

  /** After an operation: its outcome shows at once, and nobody waits for the server's list. */
  async function reload() {
    await showStored()
    if (!seriesUnderWay) void loadUsers()
  }

  /** Works on one account after the other, while the screen lives; asks for the list once, at the end. */
  async function inTurn<T>(accounts: readonly T[], work: (account: T) => unknown) {
    seriesUnderWay++
    try {
      for (const account of accounts) if (!hasEnded) await work(account)
    } finally {
      seriesUnderWay--
    }
    await reload()
  }

  /** A late outcome is no news to whoever has signed in since. */
  function report(text: string, tone: NoticeTone, show = notify) {
    if (!hasEnded) show(text, tone)
  }

  return {
    all,
    pending: computed(() => all.value.filter(isPending)),
    damaged: computed(() => all.value.filter(isDamagedUser)),
    loading: pulling.loading,
    /** Until then an empty list says nothing. */
    isTold: computed(() => hasAnswered.value || all.value.length > 0),
    hasFailed: computed(() => listFailed.value && isOnline.value),
    roleFilter,
    poeFilter,
    loadUsers,
    refreshAll,
    showStored,
    reload,
    inTurn,
    report,
  }
}
