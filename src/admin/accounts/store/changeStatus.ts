import type { AuthSession } from '@/records/access/session'
import type { JsonAnswer } from '@/records/server/requestJson'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { NoticeTone } from '../../notify'
import { hasWaitingEdit, isUploaded, nameInOpenCreate, type UserAccount } from './account'
import { isUnanswered, sendStatus } from './accountRequests'
import { changeAccount, markAccount, uploadedFields } from './storedAccounts'

interface StatusOutcome {
  text: string
  tone: NoticeTone
  /** The server did not take the status, and may do so at the next try. */
  goesAgain?: boolean
}

/** The status call carries nothing but the status, so an edit that waited before still waits. */
function stateAfterStatus(before: UserAccount) {
  if (!hasWaitingEdit(before)) return uploadedFields()
  const { sync_status, last_sync_error } = before
  return { sync_status, last_sync_error: last_sync_error || null, sets_status: false }
}

function stateBeforeStatus(before: UserAccount) {
  const { is_active, sets_status, before_status, ...row } = before
  const { sync_status, updated_at, author_id, record_version } = row
  return {
    is_active,
    sets_status,
    before_status,
    sync_status,
    updated_at,
    author_id,
    record_version,
  }
}

const accepted = ({ is_active }: UserAccount): StatusOutcome => ({
  text: is_active ? t('User activated.') : t('User deactivated.'),
  tone: 'success',
})

export const refusalText = ({ message, status }: JsonAnswer) =>
  message || tf('Status update failed (HTTP {status})', { status })

/** A status that was turned over on the phone, and that the server has yet to hear. */
export interface TurnedStatus {
  account: UserAccount
  before: UserAccount
  /** Another user's change waits there: the phone keeps the status only once the server has it. */
  joinsAnother: boolean
}

/** Turns over the status that the administrator sees. Null when the row is gone. */
export async function turnStatus(
  shown: UserAccount,
  user: AuthSession,
): Promise<TurnedStatus | null> {
  const ownId = readCount(user.id)
  const is_active = !shown.is_active
  let before = shown
  let joinsAnother = false
  const account = await changeAccount(shown.client_uuid, stored => {
    before = stored
    joinsAnother = stored.author_id !== null && stored.author_id !== ownId
    if (joinsAnother) return null
    const { is_active: wasActive, updated_at, before_status } = stored
    const nothingWaited = stored.id !== null && isUploaded(stored)
    return {
      is_active,
      sets_status: true,
      sync_status: 'UNSYNCED',
      updated_at: sqlTimestampNow(),
      author_id: isUploaded(stored) ? ownId : stored.author_id,
      before_status: nothingWaited ? { is_active: wasActive, updated_at } : before_status,
      created_as: nameInOpenCreate(stored),
    }
  })
  return account && { account: { ...account, is_active }, before, joinsAnother }
}

export async function tellStatus(
  { account, before, joinsAnother }: TurnedStatus,
  user: AuthSession,
): Promise<StatusOutcome> {
  if (joinsAnother) return joinWaitingChange(account, user)
  if (!account.id) {
    return {
      text: t('Status updated offline. Will sync when server available.'),
      tone: 'warning',
    }
  }

  const key = account.client_uuid
  const answer = await sendStatus(account, user.id)
  if (isUnanswered(answer)) {
    return { text: t('Status saved offline.'), tone: 'warning', goesAgain: true }
  }
  if (answer.accepted) {
    await markAccount(key, ({ record_version }) =>
      record_version === account.record_version ? stateAfterStatus(before) : null,
    )
    return accepted(account)
  }
  if (answer.status === 403) {
    await markAccount(key, () => stateBeforeStatus(before))
    return { text: refusalText(answer), tone: 'danger' }
  }
  const last_sync_error = refusalText(answer)
  await markAccount(key, ({ record_version }) => ({ last_sync_error, record_version }))
  return { text: t('Status saved offline — will retry sync.'), tone: 'warning', goesAgain: true }
}

/** What waits goes with its author's rights, so only a status that the server has taken joins it. */
async function joinWaitingChange(account: UserAccount, user: AuthSession): Promise<StatusOutcome> {
  const answer = account.id ? await sendStatus(account, user.id) : null
  if (answer?.accepted) {
    await markAccount(account.client_uuid, stored => ({
      ...(stored.before_status && uploadedFields()),
      is_active: account.is_active,
      sets_status: false,
    }))
    return accepted(account)
  }
  if (answer?.status === 403) return { text: refusalText(answer), tone: 'danger' }
  return { text: t('Status not changed.'), tone: 'warning' }
}
