/*
 * Joins the accounts, their uploads and the actions on them into one screen state, so that the
 * list, the selection and the editor work on the same loaded accounts. Each call of `enter` loads
 * the list, and the first goes on to upload what is pending if the phone is online.
 */
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useUserEditor } from './editor/useUserEditor'
import { useAccountList } from './list/useAccountList'
import { useSelection } from './list/useSelection'
import { useAccountActions } from './store/useAccountActions'
import { useAccounts } from './store/useAccounts'
import { useUploads } from './store/useUploads'

export const [provideUsers, useUsers] = defineScreenState(() => {
  const accounts = useAccounts()
  const uploads = useUploads(accounts)
  const actions = useAccountActions(accounts, uploads)
  let isFirstEntry = true

  async function enter() {
    // Read and cleared before the first await, so that a second entry during a slow load does not
    // upload too.
    const uploadsToo = isFirstEntry
    isFirstEntry = false
    await accounts.loadUsers()
    if (uploadsToo && isOnline.value) await uploads.uploadPendingUsers()
  }
  useFollowing(accounts.loadUsers, { enter, everyMs: 0 })

  return {
    accounts,
    uploads,
    actions,
    list: useAccountList(accounts),
    selection: useSelection(accounts, actions),
    editor: useUserEditor(accounts, uploads),
  }
})
