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

const PREFILLED = ['full_name', 'email', 'phone', 'district_code', 'poe_code', 'level'] as const

/** The accounts at a contact's place, from which its form can be filled. */
export function useSystemUsers() {
  const user = useUser()
  const users = shallowRef<SystemUser[]>([])
  const { run, cancel, loading } = useLatest()
  /** Each form before and after an account was last tapped. */
  const fillings = new WeakMap<ContactForm, { before: ContactForm; after: ContactForm }>()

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

  /** What the account tapped before has filled in is not this one's; what was typed since stays. */
  function takeBackPrefill(form: ContactForm) {
    const filling = fillings.get(form)
    for (const field of filling ? PREFILLED : []) {
      if (form[field] === filling?.after[field])
        Object.assign(form, { [field]: filling.before[field] })
    }
  }

  function prefillFromSystemUser(form: ContactForm, account: SystemUser) {
    takeBackPrefill(form)
    const before = { ...form }
    form.full_name = account.full_name || form.full_name
    form.email = account.email || form.email
    form.phone = account.phone || form.phone
    form.district_code ||= account.district_code
    form.poe_code ||= account.poe_code
    const level = levelOfRole(account)
    if (allowedLevels(user).includes(level)) form.level = level
    fillings.set(form, { before, after: { ...form } })
  }

  return { users, loading, forget, loadSystemUsersForContact, prefillFromSystemUser }
}
