import { promiseTimeout } from '@vueuse/core'
import { APP_CONFIG } from '@/records/appConfig'
import { formatCount } from '@/records/numbers'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { tf, tn } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { accountIdentity, DAMAGED_ATTEMPTS, hasWaitingStatus, type UserAccount } from './account'
import { type TurnedStatus, tellStatus, turnStatus } from './changeStatus'
import { changeAccount, readAccounts } from './storedAccounts'
import type { Accounts } from './useAccounts'
import type { Uploads } from './useUploads'

export type AccountActions = ReturnType<typeof useAccountActions>

/** Activating, deactivating and repairing: on the phone first, then on the server. */
export function useAccountActions(accounts: Accounts, uploads: Uploads) {
  const { showStored, reload, inTurn, report } = accounts
  const user = useUser()

  async function setUserActive(account: UserAccount) {
    const change = async () => {
      const turned = await turnStatus(account, user)
      await showStored()
      return turned && tellStatus(turned, user)
    }
    const outcome = await (account.id ? uploads.holding(account.client_uuid, change) : change())
    await reload()
    if (!outcome) return
    report(outcome.text, outcome.tone)
    if (outcome.goesAgain) void uploads.retryPending()
    else uploads.scheduleUserRetry() // An upload that was under way may have left it waiting.
  }

  /**
   * Turns over the status of several accounts, and gives those that the server has not changed in the
   * end. All are stored before the first is sent: what this screen does not get round to, the next
   * one sends.
   */
  async function turnAll(targets: readonly UserAccount[]) {
    const turned: TurnedStatus[] = []
    for (const account of targets) {
      const one = await turnStatus(account, user)
      if (one) turned.push(one)
    }
    await showStored()
    await inTurn(turned, async each => {
      const tell = () => tellStatus(each, user)
      const { text, tone } = await uploads.holding(each.account.client_uuid, tell)
      await showStored()
      report(text, tone)
    })
    // The second try may take longer, but the administrator does not wait for that.
    const usualMs = APP_CONFIG.SYNC_TIMEOUT_MS * turned.length
    await Promise.race([uploads.retryPending(), promiseTimeout(usualMs)])

    const stored = await readAccounts()
    return targets.filter(target => {
      const now = stored.find(row => accountIdentity(row) === accountIdentity(target))
      return !now || now.is_active === target.is_active || hasWaitingStatus(now)
    })
  }

  async function repairUser(account: UserAccount) {
    await changeAccount(account.client_uuid, () => ({
      sync_status: 'UNSYNCED',
      sync_attempt_count: 0,
      last_sync_error: null,
      updated_at: sqlTimestampNow(),
    }))
    await showStored()
    const n = DAMAGED_ATTEMPTS
    report(tf('Record repaired — {n} more attempts will be made automatically.', { n }), 'warning')
    if (isOnline.value) await uploads.uploadUser(account)
  }

  async function repairAllDamaged() {
    const damaged = accounts.damaged.value
    await inTurn(damaged, repairUser)
    const n = formatCount(damaged.length)
    report(tn(damaged.length, '{n} record repaired.', '{n} records repaired.', { n }), 'success')
  }

  return { setUserActive, turnAll, repairUser, repairAllDamaged }
}
