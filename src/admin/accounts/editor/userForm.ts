/*
 * Turns an account into the editor's form, the form into the details that are saved, and the form
 * into its error texts. The password lives only in the form: it starts empty and is left out of
 * the saved details. Errors and checked values share the same field names, which lets the editor
 * drop a complaint when its own field changes.
 */
import { tenantCountryCode } from '@/records/countryRules'
import { t } from '@/shell/language/translate'
import { roleRequires } from '../accountRoles'
import { readAccount, type UserAccount } from '../store/account'
import type { AccountDetails } from '../store/accountRequests'

export type UserForm = AccountDetails & { password: string }

const MIN_PASSWORD_LENGTH = 8
const USERNAME = /^[A-Za-z0-9._-]+$/
const EMAIL = /^\S+@\S+\.\S+$/

/** The form of an account, or of a new one. It always belongs to the build's country. */
export function userFormOf(account: UserAccount = readAccount({ is_active: true })): UserForm {
  const { full_name, username, email, phone, role_key, is_active } = account
  const { province_code, pheoc_code, district_code, poe_code } = account.assignment
  const country_code = tenantCountryCode()
  return {
    full_name,
    username,
    email,
    phone,
    password: '',
    role_key: role_key || 'SCREENER',
    is_active,
    country_code,
    assignment: {
      country_code,
      province_code,
      pheoc_code: pheoc_code || province_code,
      district_code,
      poe_code,
    },
  }
}

/** What is saved of the form, as it stands at this moment: everything but the password. */
export function savedDetails(form: UserForm): AccountDetails {
  // Text is trimmed only here, not while typing, and 'M.Daka' is saved as 'm.daka'. The assignment
  // is copied, so filling in its PHEOC code leaves the form alone.
  const { role_key, is_active, country_code, assignment } = form
  return {
    full_name: form.full_name.trim(),
    username: form.username.trim().toLowerCase(),
    email: form.email.trim(),
    phone: form.phone.trim(),
    role_key,
    is_active,
    country_code,
    assignment: { ...assignment, pheoc_code: assignment.pheoc_code || assignment.province_code },
  }
}

/** The form's values, by the names under which their errors stand. */
export function checkedValues({ assignment, ...fields }: UserForm) {
  // Places are flattened to names such as 'assignment.district_code', matching the keys that
  // validateUserForm sets.
  const places = Object.entries(assignment).map(
    ([code, name]) => [`assignment.${code}`, name] as const,
  )
  return new Map<string, unknown>([...Object.entries(fields), ...places])
}

/** The text for each wrong field, by the names that the server uses too. */
export function validateUserForm(form: UserForm, isNew: boolean) {
  const { username, password, email, role_key: role, assignment } = form
  const errors: Record<string, string> = {}
  if (form.full_name.trim().length < 2)
    errors.full_name = t('Full name required (min 2 characters)')
  if (username.trim().length < 4) errors.username = t('Username required (min 4 characters)')
  // Tested as typed, unlike the length above, so a space at the end counts as a wrong character.
  // For 'ab ' this text replaces the one about length.
  if (username && !USERNAME.test(username)) {
    errors.username = t('Only letters, numbers, dots, underscores, hyphens')
  }
  if (!role) errors.role_key = t('Role is required')
  // Seven characters fail either way. An empty password is wrong only for a new account; for an
  // existing one it passes.
  if (password.length < MIN_PASSWORD_LENGTH) {
    if (isNew) errors.password = t('Password required (min 8 characters)')
    else if (password) errors.password = t('Password must be at least 8 characters')
  }
  // The email may stay empty; only one that was typed is checked.
  if (email && !EMAIL.test(email)) errors.email = t('Invalid email format')
  // Which places are compulsory depends on the role alone: a DISTRICT_SUPERVISOR without any place
  // gets two errors and none for the point of entry.
  if (roleRequires(role, 'province_or_pheoc') && !assignment.province_code) {
    errors['assignment.province_code'] = t('Provincial PHEOC required for this role')
  }
  if (roleRequires(role, 'district_code') && !assignment.district_code) {
    errors['assignment.district_code'] = t('District required for this role')
  }
  if (roleRequires(role, 'poe_code') && !assignment.poe_code) {
    errors['assignment.poe_code'] = t('POE required for this role')
  }
  return errors
}
