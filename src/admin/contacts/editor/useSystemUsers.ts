import { shallowRef } from 'vue'
import { list, row, texts } from '@/records/rowReader'
import { requestJson } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { allowedLevels, levelOfRole } from '../levels'
import type { ContactForm } from './contactForm'

const readSystemUser = row({
  ...texts('id', 'full_name', 'role_key', 'email', 'phone', 'district_code', 'poe_code'),
  already_added: isFlagSet,
})
const readLookup = row({ users: list(readSystemUser) })

type SystemUser = ReturnType<typeof readSystemUser>

/** The accounts at a contact's place, from which its form can be filled. */
export function useSystemUsers() {
  const user = useUser()
  const users = shallowRef<SystemUser[]>([])
  const { run, cancel, loading } = useLatest()

  function forget() {
    cancel()
    users.value = []
  }

  /** A lookup that fails finds nobody: the form can be filled by hand. */
  function loadSystemUsersForContact({ district_code, poe_code }: ContactForm) {
    if (!district_code && !poe_code) return forget()
    const query = { user_id: user.id, district_code, poe_code }
    void run(
      signal => requestJson('/poe-contacts/system-users', { query, signal }),
      ({ data }) => (users.value = readLookup(data).users),
    )
  }

  function prefillFromSystemUser(form: ContactForm, account: SystemUser) {
    form.full_name = account.full_name || form.full_name
    form.email = account.email || form.email
    form.phone = account.phone || form.phone
    form.district_code ||= account.district_code
    form.poe_code ||= account.poe_code
    const level = levelOfRole(account)
    if (allowedLevels(user).includes(level)) form.level = level
  }

  return { users, loading, forget, loadSystemUsersForContact, prefillFromSystemUser }
}
