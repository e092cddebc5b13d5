/*
 * Runs the account editor from opening to closing: it fills a form, keeps it up to date with the
 * list, and saves it. A save waits for the refresh, checks the form, stores the edit on the phone,
 * and only then sends it, so that a lost answer costs no work. The answer then marks the stored
 * row and decides whether the editor closes, shows a credential or shows a failure. Every step
 * after the press works on the opening it began with, which may no longer be the current one.
 */
import { onScopeDispose, reactive, shallowRef, watch } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { newClientUuid } from '@/records/recordEnvelope'
import type { JsonAnswer } from '@/records/server/requestJson'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import { useUser } from '@/shell/screen/useUser'
import { fieldComplaints, refusalReason, updateUntouched } from '../../answers'
import type { NoticeTone } from '../../notify'
import {
  accountIdentity,
  hasWaitingEdit,
  hasWaitingRole,
  hasWaitingStatus,
  nameInOpenCreate,
  PLACE_CODES,
  type UserAccount,
} from '../store/account'
import {
  buildUserPayload,
  isNameTaken,
  isUnanswered,
  reconcileUsernameConflict,
  sendAccount,
  type UserUploadPayload,
} from '../store/accountRequests'
import {
  describedFields,
  markAccepted,
  markNotAccepted,
  writeAccount,
} from '../store/storedAccounts'
import type { Accounts } from '../store/useAccounts'
import type { Uploads } from '../store/useUploads'
import {
  checkedValues,
  savedDetails,
  type UserForm,
  userFormOf,
  validateUserForm,
} from './userForm'

const CLOSE_WHEN_ACCEPTED_MS = 900
const CLOSE_WHEN_KEPT_MS = 1100

/** One opening of the editor. A late answer reaches the opening that it belongs to, and no other. */
export interface Editing {
  /** Stays the same through every save of this opening. */
  key: string
  /** As the server last gave it; missing for a new account. */
  account?: UserAccount
  form: UserForm
  /** Ends once `account` is up to date, or the server does not answer. */
  refreshed?: Promise<void>
  /**
   * Keyed as in checkedValues, so a place stands under a name such as 'assignment.poe_code'.
   */
  errors: Record<string, string>
  failure?: { message: string; status?: number }
  saving: boolean
  /** The last word of a save; the editor takes no further one. */
  successLine?: string
  /**
   * Set after saving a new account, and wiped on closing, so the password is shown only while this
   * opening lasts.
   */
  credential?: { username: string; password: string }
}

/** What one press of the save button sent. */
interface Save {
  editing: Editing
  row: UserAccount
  password: string
}

/**
 * The place counts as part of the role here. A missing code in the payload equals an empty one in
 * the form, so null against '' is no change.
 */
function hasSameRole({ role_key, assignment }: UserUploadPayload, before: UserAccount) {
  const was = savedDetails(userFormOf(before))
  const isSame = (code: (typeof PLACE_CODES)[number]) =>
    (assignment[code] ?? '') === was.assignment[code]
  return role_key === was.role_key && PLACE_CODES.every(isSame)
}

/** `before` is the account that the form was filled from. */
function storeEdit(payload: UserUploadPayload, before?: UserAccount) {
  const now = sqlTimestampNow()
  // False for a new account. An earlier status change that still waits keeps the flag set, even if
  // this save does not touch the status.
  const sets_status =
    before !== undefined &&
    (hasWaitingStatus(before) || Number(before.is_active) !== payload.is_active)
  const sets_role = !before || hasWaitingRole(before) || !hasSameRole(payload, before)
  // Writes over the row of the same key and keeps its id, creation time and last login. The sync
  // fields start afresh, so an earlier refusal is forgotten and the row counts as unsent.
  return writeAccount(payload.client_uuid, stored => ({
    id: stored?.id ?? null,
    ...describedFields(payload),
    sets_status,
    sets_role,
    author_id: payload.user_id ?? null,
    created_as: stored ? nameInOpenCreate(stored) : '',
    created_at: stored?.created_at || now,
    updated_at: now,
    last_login_at: stored?.last_login_at || null,
    sync_status: 'UNSYNCED',
    synced_at: null,
    sync_attempt_count: 0,
    last_sync_error: null,
    before_status: null,
  }))
}

export function useUserEditor(accounts: Accounts, uploads: Uploads) {
  const { all, refreshAll, showStored, reload, report } = accounts
  const user = useUser()
  // Holds the reactive object itself, so comparing it with a save's own `editing` tells whether
  // that opening is still shown.
  const current = shallowRef<Editing | null>(null)

  onScopeDispose(closeUserEditor)

  // A complaint is about what the field held, and goes when that is changed.
  watch(
    () => current.value && checkedValues(current.value.form),
    (values, before) => {
      for (const [field, value] of values ?? []) {
        if (value !== before?.get(field)) delete current.value?.errors[field]
      }
    },
    { flush: 'sync' },
  )

  // A colleague may have changed the account since the list was loaded.
  watch(all, rows => {
    const editing = current.value
    const before = editing?.account
    if (!before) return
    const now = rows.find(row => accountIdentity(row) === accountIdentity(before))
    // An account with a waiting edit is skipped, since its row holds this phone's changes and not
    // just the server's word.
    if (!now || hasWaitingEdit(now)) return
    // Needs the account that the form was filled from, to tell typed fields from untouched ones.
    // That account then moves on to the new row, so the next refresh compares with what the form
    // now holds.
    updateUntouched(editing.form, userFormOf(before), userFormOf(now))
    editing.account = now
  })

  function openUserEditor(account?: UserAccount) {
    const key = account?.client_uuid ?? newClientUuid()
    // The form opens at once from the listed row, while the fetch runs on. An account without an
    // id is not on the server yet, so there is nothing to fetch for it.
    const refreshed = account?.id ? refreshAll() : undefined
    const form = userFormOf(account)
    current.value = reactive({ key, account, form, refreshed, errors: {}, saving: false })
  }

  function closeUserEditor() {
    if (!current.value) return
    current.value.form.password = ''
    current.value.credential = undefined
    current.value = null
  }

  async function saveUserForm() {
    const editing = current.value
    if (!editing || editing.saving || editing.successLine) return
    editing.failure = undefined
    editing.saving = true
    try {
      // Without this wait, an old copy of the fields that nobody touched would be stored and sent
      // over newer ones.
      await editing.refreshed
      editing.errors = validateUserForm(editing.form, !editing.account)
      if (Object.keys(editing.errors).length) {
        return fail(editing, t('Please fix the highlighted fields.'))
      }

      const { key, account, form } = editing
      const { password } = form
      const payload = buildUserPayload(key, savedDetails(form), user.id)
      await uploads.holding(key, async () => {
        const row = await storeEdit(payload, account)
        if (!row) return
        // Kept before sending, so that a retry after a lost answer can still create the account
        // with its password.
        if (password && !row.id) uploads.pendingPasswords.set(key, password)
        await showStored()
        await takeAnswer({ editing, row, password }, await send(row, password))
      })
      await reload()
    } catch (error) {
      fail(editing, errorText(error))
    } finally {
      // Runs after a failed check too, so the button is freed and the retry planned however the
      // save ends.
      editing.saving = false
      uploads.scheduleUserRetry()
    }
  }

  /** What was created by an earlier save, which got no answer, is updated. */
  async function send(row: UserAccount, password: string) {
    const answer = await sendAccount(row, user, password)
    // If an earlier create arrived but its answer was lost, sending it again finds its own
    // username taken. The account is then looked up and sent again as an update under the found
    // id. `row` keeps no id, so takeAnswer still treats it as new.
    if (!row.created_as || !isNameTaken(row, answer)) return answer
    const known = await reconcileUsernameConflict(row, user)
    return known?.waits ? sendAccount({ ...row, id: known.id }, user, password) : answer
  }

  async function takeAnswer(save: Save, answer: JsonAnswer) {
    const { editing, row } = save
    if (answer.accepted) {
      await markAccepted(row, answer.data)
      uploads.pendingPasswords.delete(editing.key)
      const text = row.id ? t('User updated and uploaded.') : t('User created and uploaded.')
      return finishUserSave(save, text, 'success', CLOSE_WHEN_ACCEPTED_MS)
    }
    // The row needs no mark here: storeEdit has already left it UNSYNCED.
    if (isUnanswered(answer))
      return keepForLater(save, t('Saved offline. Will upload when online.'))

    const { status } = answer
    const reason = refusalReason(answer) ?? tf('Server error {status}', { status })
    // A 503 leaves the row waiting for another try; a 403 or 409 marks it FAILED.
    await markNotAccepted(editing.key, status >= 500 ? 'UNSYNCED' : 'FAILED', reason)
    if (status >= 500) {
      return keepForLater(save, t('Saved offline. Will upload when connection improves.'), status)
    }
    // Only a 422 is read for complaints about fields. Each field shows its first text. An empty
    // reason, unlike a missing one, gets past `??` and gives way to the fallback below.
    const complaints = status === 422 ? fieldComplaints(answer) : null
    for (const { field, texts } of complaints ?? []) editing.errors[field] = texts[0] ?? ''
    const fallback = complaints
      ? t('Please fix the highlighted fields.')
      : t('The server rejected this record.')
    fail(editing, reason || fallback, status)
  }

  /** A later upload carries a password only for a new account. */
  function keepForLater(save: Save, text: string, status?: number) {
    if (!save.row.id || !save.password) {
      return finishUserSave(save, text, 'warning', CLOSE_WHEN_KEPT_MS)
    }
    const message = t(
      'The other changes are kept on this phone, but not the new password. Save again when the server answers.',
    )
    fail(save.editing, message, status)
  }

  function fail(editing: Editing, message: string, status?: number) {
    editing.failure = { message, status }
    // With the editor closed or showing another account, the failure would go unseen, so it is
    // reported as a notice.
    if (current.value !== editing) report(message, 'danger')
  }

  function finishUserSave(save: Save, text: string, tone: NoticeTone, delayMs: number) {
    const { editing, row, password } = save
    report(text, tone)
    if (current.value !== editing) return
    editing.successLine = text
    // A new account's password can be read only here, so the editor waits for the user. Otherwise
    // it closes after the delay, unless another opening has taken its place.
    if (!row.id && password) editing.credential = { username: row.username, password }
    else setTimeout(() => current.value === editing && closeUserEditor(), delayMs)
  }

  const openNewUserEditor = () => openUserEditor()
  return { current, openUserEditor, openNewUserEditor, closeUserEditor, saveUserForm }
}
