import { until, useTimeoutFn, whenever } from '@vueuse/core'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { APP_CONFIG } from '@/records/appConfig'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { PATIENCE_MS } from '@/records/server/askPatiently'
import type { JsonAnswer } from '@/records/server/requestJson'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { refusalReason } from '../../answers'
import { isPending, isUploaded, type UserAccount } from './account'
import {
  authorOf,
  isNameTaken,
  isUnanswered,
  reconcileUsernameConflict,
  sendAccount,
  sendStatus,
} from './accountRequests'
import { refusalText } from './changeStatus'
import {
  changeAccount,
  markAccepted,
  markAccount,
  markNotAccepted,
  noteStatus,
  takeBackStatus,
} from './storedAccounts'
import type { Accounts } from './useAccounts'

export type Uploads = ReturnType<typeof useUploads>

const goesAgain = ({ status }: JsonAnswer) => status >= 500 || status === 429

/** Sends the accounts that wait, and tries again. The sync engine never sends accounts. */
export function useUploads({ pending, showStored, reload, inTurn, report }: Accounts) {
  const user = useUser()
  /** By key, until the server has the account. They are nowhere else, and end with the screen. */
  const pendingPasswords = new Map<string, string>()
  const uploadsInFlight = shallowRef<ReadonlySet<string>>(new Set())
  /** Ends what an upload still asks the server, by the account's key. */
  const questions = new Map<string, AbortController>()
  const progress = ref<{ done: number; total: number } | null>(null)
  const retry = useTimeoutFn(retryPending, APP_CONFIG.SYNC_RETRY_MS, { immediate: false })
  let hasEnded = false

  whenever(isOnline, uploadPendingUsers)
  onScopeDispose(() => {
    hasEnded = true
    pendingPasswords.clear()
  })

  function scheduleUserRetry() {
    if (!hasEnded) retry.start()
  }

  async function retryPending() {
    if (!pending.value.length) return
    if (isOnline.value) await uploadPendingUsers()
    else scheduleUserRetry()
  }

  /** Two requests for one account never overlap: `work` waits for the one under way. */
  async function holding<T>(key: string, work: () => Promise<T>) {
    const isFree = () => !uploadsInFlight.value.has(key)
    while (!isFree()) await until(isFree).toBe(true)
    uploadsInFlight.value = new Set([...uploadsInFlight.value, key])
    try {
      return await work()
    } finally {
      uploadsInFlight.value = new Set([...uploadsInFlight.value].filter(other => other !== key))
    }
  }

  /** For the administrator's changes, which wait for an upload no longer than for an answer. */
  async function holdingSoon<T>(key: string, work: () => Promise<T>) {
    const timer = setTimeout(() => questions.get(key)?.abort(), APP_CONFIG.SYNC_TIMEOUT_MS)
    return holding(key, () => {
      clearTimeout(timer)
      return work()
    })
  }

  /** Nobody waits for an upload, so a slow answer counts, too. */
  const patienceFor = ({ client_uuid }: UserAccount) => ({
    timeoutMs: PATIENCE_MS,
    signal: questions.get(client_uuid)?.signal,
  })

  /** True when the account needs nothing more. */
  async function uploadUser({ client_uuid: key }: UserAccount) {
    return !uploadsInFlight.value.has(key) && tryUpload(key, () => upload(key))
  }

  /** For a run: the request that was under way may have settled the account. */
  function uploadIfPending({ client_uuid: key }: UserAccount) {
    return tryUpload(key, async () => {
      const stored = await changeAccount(key, () => null)
      return stored !== null && isPending(stored) && upload(key)
    })
  }

  async function tryUpload(key: string, work: () => Promise<boolean>) {
    try {
      return await holding(key, () => {
        questions.set(key, new AbortController())
        return work()
      })
    } catch (error) {
      logger.warn('[Users] uploadUser', { extra: { error: errorText(error) } })
      scheduleUserRetry()
      return false
    }
  }

  const lacksPassword = ({ id, client_uuid }: UserAccount) =>
    id === null && !pendingPasswords.has(client_uuid)

  function startAttempt(stored: UserAccount) {
    if (isUploaded(stored)) return null
    const updated_at = sqlTimestampNow()
    if (!lacksPassword(stored)) {
      return { sync_attempt_count: stored.sync_attempt_count + 1, updated_at }
    }
    const last_sync_error = t(
      'Password not in session memory. Open the user record and re-enter the password to retry upload.',
    )
    return { sync_status: 'FAILED', last_sync_error, updated_at }
  }

  /** Null unless the server has the account from a create that it never answered. */
  async function reconcile(account: UserAccount) {
    const known = await reconcileUsernameConflict(account, user, patienceFor(account))
    if (!known) return null
    if (known.waits) return upload(account.client_uuid)
    report(t('User already on server — record reconciled.'), 'success')
    return true
  }

  async function upload(key: string): Promise<boolean> {
    const stored = await changeAccount(key, () => null)
    // It cannot be created again without its password, and need not where the server has it.
    if (stored?.open_creates && lacksPassword(stored)) {
      const isOnServer = await reconcile(stored)
      if (isOnServer !== null) {
        await reload()
        return isOnServer
      }
    }

    const account = await markAccount(key, startAttempt)
    if (!account || isUploaded(account)) return true
    if (lacksPassword(account)) {
      await reload()
      return false
    }

    const answer = await send(account)
    if (isUnanswered(answer)) {
      await markAccount(key, () => ({ sync_status: 'UNSYNCED', updated_at: sqlTimestampNow() }))
      scheduleUserRetry()
      await showStored()
      return false
    }

    const isOnServer = await takeAnswer(account, answer)
    if (isOnServer) pendingPasswords.delete(key)
    await reload()
    return isOnServer
  }

  /** A status goes first and alone, so that no refusal of what waits beside it holds it up. */
  async function send(account: UserAccount) {
    const patience = patienceFor(account)
    if (account.id && account.sets_status) {
      const answer = await sendStatus(account, authorOf(account, user), patience)
      if (account.before_status || isUnanswered(answer) || goesAgain(answer)) return answer
      if (answer.accepted) await noteStatus(account, account.is_active)
    }
    return sendAccount(account, user, pendingPasswords.get(account.client_uuid), patience)
  }

  async function takeAnswer(account: UserAccount, answer: JsonAnswer) {
    if (answer.accepted) {
      await markAccepted(account, answer.data)
      report(t('User uploaded successfully.'), 'success')
      return true
    }
    const key = account.client_uuid
    const nameTaken = isNameTaken(account, answer)
    const isOnServer = nameTaken ? await reconcile(account) : null
    if (isOnServer !== null) return isOnServer

    const reason = refusalReason(answer) ?? `HTTP ${answer.status}`
    if (nameTaken) {
      const advice = tf('{reason} Choose a different username, then retry.', { reason })
      await markNotAccepted(key, 'FAILED', advice)
      report(tf('Upload rejected: {reason}', { reason }), 'danger')
    } else if (goesAgain(answer)) {
      await markNotAccepted(key, 'UNSYNCED', reason)
      scheduleUserRetry()
      report(t('Server error — will retry automatically.'), 'danger')
    } else if (account.before_status) {
      await takeBackStatus(key)
      report(refusalText(answer), 'danger')
    } else {
      await markNotAccepted(key, 'FAILED', reason)
      const text = tf('Upload rejected: {reason}. The record is kept — open it to fix and retry.', {
        reason: reason.replace(/\.$/, ''),
      })
      report(text, 'danger')
    }
    return false
  }

  async function uploadPendingUsers() {
    // The run under way does not know what was changed since it began.
    if (progress.value) return scheduleUserRetry()
    if (!pending.value.length) return
    const total = pending.value.length
    let done = 0
    progress.value = { done, total }
    try {
      await inTurn(pending.value, async account => {
        await uploadIfPending(account)
        progress.value = { done: ++done, total }
      })
    } finally {
      progress.value = null
    }
  }

  return {
    pendingPasswords,
    uploadsInFlight,
    progress,
    holding: holdingSoon,
    uploadUser,
    uploadPendingUsers,
    retryPending,
    scheduleUserRetry,
  }
}
