import { formatCount } from '@/records/numbers'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { tf, tn } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { DAMAGED_ATTEMPTS, type UserAccount } from './account'
import { changeStatus } from './changeStatus'
import { changeAccount } from './storedAccounts'
import type { Accounts } from './useAccounts'
import type { Uploads } from './useUploads'

export type AccountActions = ReturnType<typeof useAccountActions>

/** Activating, deactivating and repairing: on the phone first, then on the server. */
export function useAccountActions(accounts: Accounts, uploads: Uploads) {
  const { showStored, reload, inTurn, report } = accounts
  const user = useUser()

  async function setUserActive(account: UserAccount) {
    const change = () => changeStatus(account, user, showStored)
    const outcome = await (account.id ? uploads.holding(account.client_uuid, change) : change())
    await reload()
    if (!outcome) return
    report(outcome.text, outcome.tone)
    if (outcome.goesAgain) void uploads.uploadPendingUsers()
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

  return { setUserActive, repairUser, repairAllDamaged }
}
