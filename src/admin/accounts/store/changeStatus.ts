import type { AuthSession } from '@/records/access/session'
import type { JsonAnswer } from '@/records/server/requestJson'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { NoticeTone } from '../../notify'
import { hasWaitingEdit, isUploaded, nameInOpenCreate, type UserAccount } from './account'
import { isUnanswered, sendStatus } from './accountRequests'
import { changeAccount, uploadedFields } from './storedAccounts'

interface StatusOutcome {
  text: string
  tone: NoticeTone
  /** The server did not take the status, and may do so at the next try. */
  goesAgain?: boolean
}

/** The status call carries nothing but the status, so an edit that waited before still waits. */
function stateAfterStatus(before: UserAccount) {
  if (!hasWaitingEdit(before)) return uploadedFields()
  return { sync_status: before.sync_status, last_sync_error: before.last_sync_error || null }
}

function stateBeforeStatus(before: UserAccount) {
  const { is_active, sync_status, updated_at, author_id, record_version, before_status } = before
  return { is_active, sync_status, updated_at, author_id, record_version, before_status }
}

const accepted = ({ is_active }: UserAccount): StatusOutcome => ({
  text: is_active ? t('User activated.') : t('User deactivated.'),
  tone: 'success',
})

export const refusalText = ({ message, status }: JsonAnswer) =>
  message || tf('Status update failed (HTTP {status})', { status })

/**
 * Turns over the status that the administrator sees, on the phone first. `showStored` draws the list
 * again before the server is asked. Null when the row is gone.
 */
export async function changeStatus(
  shown: UserAccount,
  user: AuthSession,
  showStored: () => Promise<unknown>,
): Promise<StatusOutcome | null> {
  const key = shown.client_uuid
  const ownId = readCount(user.id)
  const waitsForAnother = ({ author_id }: UserAccount) => author_id !== null && author_id !== ownId
  let before = shown
  const account = await changeAccount(key, stored => {
    before = stored
    if (waitsForAnother(stored)) return null
    const { is_active, updated_at, before_status } = stored
    return {
      is_active: !shown.is_active,
      sync_status: 'UNSYNCED',
      updated_at: sqlTimestampNow(),
      author_id: isUploaded(stored) ? ownId : stored.author_id,
      before_status: stored.id && isUploaded(stored) ? { is_active, updated_at } : before_status,
      created_as: nameInOpenCreate(stored),
    }
  })
  if (!account) return null
  if (waitsForAnother(before))
    return joinWaitingChange({ ...account, is_active: !shown.is_active }, user)
  await showStored()
  if (!account.id) {
    return {
      text: t('Status updated offline. Will sync when server available.'),
      tone: 'warning',
    }
  }

  const answer = await sendStatus(account, user.id)
  if (isUnanswered(answer)) return { text: t('Status saved offline.'), tone: 'warning' }
  if (answer.accepted) {
    await changeAccount(key, ({ record_version }) =>
      record_version === account.record_version ? stateAfterStatus(before) : null,
    )
    return accepted(account)
  }
  if (answer.status === 403) {
    await changeAccount(key, () => stateBeforeStatus(before))
    return { text: refusalText(answer), tone: 'danger' }
  }
  const last_sync_error = refusalText(answer)
  await changeAccount(key, ({ record_version }) => ({ last_sync_error, record_version }))
  return { text: t('Status saved offline — will retry sync.'), tone: 'warning', goesAgain: true }
}

/** What waits goes with its author's rights, so only a status that the server has taken joins it. */
async function joinWaitingChange(account: UserAccount, user: AuthSession): Promise<StatusOutcome> {
  const answer = account.id ? await sendStatus(account, user.id) : null
  if (answer?.accepted) {
    await changeAccount(account.client_uuid, stored => ({
      ...(stored.before_status && uploadedFields()),
      is_active: account.is_active,
    }))
    return accepted(account)
  }
  if (answer?.status === 403) return { text: refusalText(answer), tone: 'danger' }
  return { text: t('Status not changed.'), tone: 'warning' }
}
