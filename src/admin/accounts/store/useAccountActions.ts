import { formatCount } from '@/records/numbers'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t, tf, tn } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { DAMAGED_ATTEMPTS, isUploaded, type UserAccount } from './account'
import { isUnanswered, sendStatus } from './accountRequests'
import { changeAccount, uploadedFields } from './storedAccounts'
import type { Accounts } from './useAccounts'
import type { Uploads } from './useUploads'

export type AccountActions = ReturnType<typeof useAccountActions>

/** The status call carries nothing but the status, so an edit that waited before still waits. */
function stateAfterStatus(before: UserAccount) {
  if (isUploaded(before)) return uploadedFields()
  return { sync_status: before.sync_status, last_sync_error: before.last_sync_error || null }
}

/** Activating, deactivating and repairing: on the phone first, then on the server. */
export function useAccountActions(accounts: Accounts, uploads: Uploads) {
  const { showStored, reload, inTurn, report } = accounts
  const user = useUser()

  /** Turns over the status that the administrator sees. */
  async function setUserActive(shown: UserAccount) {
    const key = shown.client_uuid
    let before = shown
    const account = await changeAccount(key, stored => {
      before = stored
      return { is_active: !shown.is_active, sync_status: 'UNSYNCED', updated_at: sqlTimestampNow() }
    })
    await showStored()
    if (!account) return
    if (!account.id) {
      return report(t('Status updated offline. Will sync when server available.'), 'warning')
    }

    const answer = await sendStatus(account, user)
    if (isUnanswered(answer)) return report(t('Status saved offline.'), 'warning')
    if (answer.accepted) {
      await changeAccount(key, ({ record_version }) =>
        record_version === account.record_version ? stateAfterStatus(before) : null,
      )
      report(account.is_active ? t('User activated.') : t('User deactivated.'), 'success')
      return reload()
    }

    const { status, message } = answer
    const last_sync_error = message || tf('Status update failed (HTTP {status})', { status })
    await changeAccount(key, ({ record_version }) => ({ last_sync_error, record_version }))
    report(t('Status saved offline — will retry sync.'), 'warning')
    void uploads.uploadPendingUsers()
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
