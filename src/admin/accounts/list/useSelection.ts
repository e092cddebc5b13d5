/*
 * Keeps the set of accounts ticked in select mode and changes the status of them together. The set
 * holds identities, not rows, so a tick still fits when a reload shows the other row of an account
 * the server knows. A bulk change picks its targets from the loaded accounts, asks once, hands
 * them to `turnAll` and names those it left unchanged.
 */
import { reactive, ref, watch } from 'vue'
import { t, tf, tn } from '@/shell/language/translate'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { notifyLonger } from '../../notify'
import { accountIdentity, type UserAccount } from '../store/account'
import type { AccountActions } from '../store/useAccountActions'
import type { Accounts } from '../store/useAccounts'

const MOST_NAMES_ASKED = 6
const MOST_NAMES_TOLD = 10

function namesOf(accounts: readonly UserAccount[], most: number) {
  const names = accounts.slice(0, most).map(each => each.full_name || each.username)
  return names.join(', ') + (accounts.length > most ? '…' : '')
}

function confirmChange(targets: UserAccount[], active: boolean) {
  return confirmSheet({
    title: active
      ? tn(targets.length, 'Activate {n} account?', 'Activate {n} accounts?')
      : tn(targets.length, 'Deactivate {n} account?', 'Deactivate {n} accounts?'),
    message: namesOf(targets, MOST_NAMES_ASKED),
    confirmText: active ? t('Activate') : t('Deactivate'),
    destructive: !active,
  })
}

/** Select mode, and the change of several accounts at once. */
export function useSelection({ all, report }: Accounts, { turnAll }: AccountActions) {
  const isSelecting = ref(false)
  const selected = reactive(new Set<string>())
  const busy = ref(false)

  // Runs on entering and on leaving, so no tick carries over into the next round.
  watch(isSelecting, () => selected.clear())

  const isSelected = (account: UserAccount) => selected.has(accountIdentity(account))

  function toggle(account: UserAccount) {
    // `delete` tells whether the identity was there: only when it was not is it added.
    if (!selected.delete(accountIdentity(account))) selected.add(accountIdentity(account))
  }

  async function bulkSetActive(active: boolean) {
    // `turnAll` is not told which status is wanted, so accounts that have it already must stay
    // out. Of four ticked with one inactive, Deactivate asks about three.
    const targets = all.value.filter(account => isSelected(account) && account.is_active !== active)
    if (!targets.length) {
      const text = active
        ? t('All selected accounts are already active.')
        : t('All selected accounts are already inactive.')
      return report(text, 'warning')
    }
    if (!(await confirmChange(targets, active))) return
    busy.value = true
    try {
      const unchanged = await turnAll(targets)
      if (!unchanged.length) return
      const names = namesOf(unchanged, MOST_NAMES_TOLD)
      report(tf('Not changed on the server: {names}', { names }), 'warning', notifyLonger)
    } finally {
      // Runs after a throw, too. Leaving select mode also clears the ticks, through the watcher.
      busy.value = isSelecting.value = false
    }
  }

  return { isSelecting, selected, busy, isSelected, toggle, bulkSetActive }
}
