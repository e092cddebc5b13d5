/*
 * Holds the contact form that is open and takes it from opening to a finished save. Each opening
 * puts a new object into `current`, and the refresh and the save keep to the object they started
 * with, so a late answer cannot alter an editor opened since. Editing reloads the roster behind
 * the form, and a save waits for that before it checks and sends anything.
 */
import { computed, ref } from 'vue'
import { adminApi } from '@/records/server/adminApi'
import { usePoeBundle } from '@/reference/usePoeBundle'
import { t } from '@/shell/language/translate'
import { useUser } from '@/shell/screen/useUser'
import { refusalReason, updateUntouched } from '../../answers'
import { notify } from '../../notify'
import { bundleCountryName, pointsOfEntry } from '../../places'
import type { PoeContact } from '../contact'
import { allowedLevels, levelOfRole } from '../levels'
import type { RosterFilters } from '../list/groupContacts'
import type { Roster } from '../useRoster'
import { BLANK_CONTACT, type ContactForm, contactBody, contactFormError } from './contactForm'
import { normalizeDistrictName } from './contactOptions'
import { useSystemUsers } from './useSystemUsers'

/** One opening of the editor. An answer belongs to the opening that asked for it. */
interface Editing {
  form: ContactForm
  /** Ends once the form is up to date, or the server does not answer. */
  refreshed?: Promise<void>
  saving: boolean
  failure: { message: string; status: number | '' } | null
}

export function useContactEditor({ contacts, meta, loadContacts }: Roster, filters: RosterFilters) {
  const user = useUser()
  const bundle = usePoeBundle()
  const systemUsers = useSystemUsers()
  const current = ref<Editing | null>(null)

  /** Only a PHEOC officer is held to a list of districts. */
  const managedDistricts = computed(() =>
    user.role_key === 'PHEOC_OFFICER' ? meta.value.your_scope.managed_districts : [],
  )

  /** That of the contact's district; before it has one, that of the districts the user manages. */
  function provinceOf({ country_code, district_code }: PoeContact) {
    // The first match decides. Without a district code and without managed districts nothing
    // matches, and the province stays empty.
    const poe = pointsOfEntry(bundle.value, country_code).find(({ district }) =>
      district_code
        ? district === district_code
        : managedDistricts.value.includes(normalizeDistrictName(district)),
    )
    return poe?.admin_level_1 ?? ''
  }

  const formOf = (contact: PoeContact): ContactForm => ({
    ...contact,
    province_code: provinceOf(contact),
  })

  function open(contact: PoeContact) {
    systemUsers.forget()
    current.value = { form: formOf(contact), saving: false, failure: null }
    // Read back from the ref, which gives the reactive object: changes made to the plain one would
    // not reach the screen.
    return current.value
  }

  function openEditContact(contact: PoeContact) {
    const editing = open(contact)
    editing.refreshed = refresh(editing, contact)
  }

  /** The list may be hours old, and a save writes the whole contact. */
  async function refresh({ form }: Editing, before: PoeContact) {
    await loadContacts({ silent: true })
    const now = contacts.value.find(({ id }) => id === before.id)
    // Both states pass through `formOf`, so the province is compared as well. A contact that is
    // gone from the roster leaves the form as it stands.
    if (now) updateUntouched(form, formOf(before), formOf(now))
  }

  function openNewContact() {
    // The user's own district and point go before those chosen in the filters.
    const { form } = open({
      ...BLANK_CONTACT,
      level: levelOfRole(user),
      country_code: meta.value.your_scope.country_label || bundleCountryName(bundle.value),
      district_code: user.district_code || filters.district_code,
      poe_code: user.poe_code || filters.poe_code,
    })
    systemUsers.loadSystemUsersForContact(form)
  }

  function closeEditor() {
    current.value = null
  }

  async function saveContact() {
    const editing = current.value
    if (!editing || editing.saving) return
    const { form } = editing
    // Set before the first await, so that a second press returns above instead of sending twice.
    editing.saving = true
    // Checking sooner would judge and send values that the reload is about to replace. A new
    // contact has no refresh to wait for.
    await editing.refreshed
    const error = contactFormError(form, allowedLevels(user))
    editing.failure = error ? { message: error, status: '' } : null
    if (error) {
      editing.saving = false
      return
    }

    const body = { user_id: user.id, ...contactBody(form) }
    const answer = await (form.id === null
      ? adminApi('/poe-contacts', { body })
      : adminApi(`/poe-contacts/${form.id}`, { method: 'PATCH', body }))
    editing.saving = false

    // Compared before `closeEditor` clears `current`. If the editor was closed or replaced
    // meanwhile, a failure goes to a notification, as its form is no longer on screen.
    const isStillOpen = current.value === editing
    if (answer.accepted) {
      if (isStillOpen) closeEditor()
      // Runs even when the editor is gone, since the list has to show the saved contact either
      // way.
      await loadContacts()
      return notify(t('Saved'), 'success')
    }
    const message = refusalReason(answer) || t('Save failed')
    if (isStillOpen) editing.failure = { message, status: answer.status || '' }
    else notify(message, 'danger')
  }

  return {
    current,
    systemUsers,
    managedDistricts,
    openNewContact,
    openEditContact,
    closeEditor,
    saveContact,
  }
}
