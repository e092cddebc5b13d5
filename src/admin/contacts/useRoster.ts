/*
 * Loads the alert contacts, and switches or deletes single ones through the server. A load runs
 * through useLatest into takeList, which replaces the list and then the summary drawn from it.
 * Switching and deleting wait for an accepted answer before they change the same shared refs, so
 * the list never runs ahead of the server.
 */
import { ref, shallowRef } from 'vue'
import { isRecord } from '@/records/guards'
import { number, row, text, words } from '@/records/rowReader'
import { adminApi } from '@/records/server/adminApi'
import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { listedRows } from '../answers'
import { notify } from '../notify'
import { type PoeContact, readContact } from './contact'

const readMeta = row({
  total: number,
  editable_here: number,
  // Anything but a record gives an empty map, so a missing breakdown is not an error.
  by_level: counts =>
    new Map(Object.entries(isRecord(counts) ? counts : {}).map(([key, n]) => [key, number(n)])),
  your_scope: row({
    country_label: text,
    // Lower-cased here, so a district name must be lower-cased too before it is looked up.
    managed_districts: names => words(names).map(name => name.toLowerCase()),
  }),
})

/** What the server says about the whole list, or what the list itself says in its place. */
function summaryOf(contacts: PoeContact[], meta: unknown) {
  // A total of 0 gives way to the length of the list, so 0 beside five contacts becomes 5. An
  // editable_here of 0 stands, because only null or undefined is replaced by the count.
  const { total, editable_here, ...rest } = readMeta(meta)
  return {
    ...rest,
    total: total || contacts.length,
    editable_here: editable_here ?? contacts.filter(contact => contact.can_edit_by_me).length,
  }
}

export type Roster = ReturnType<typeof useRoster>

/** The contacts as the server has them. The phone keeps no copy. */
export function useRoster() {
  const user_id = useUser().id
  const contacts = shallowRef<PoeContact[]>([])
  /** Its figures are null until the server has told them. */
  const meta = shallowRef(readMeta(null))
  const hasFailed = ref(false)

  const { run, loading } = useLatest()
  const loadContacts = (how?: Reloading) =>
    run(
      signal => adminApi('/poe-contacts', { signal }),
      answer => takeList(answer, how),
      how,
    )

  function takeList(answer: JsonAnswer, how?: Reloading) {
    const rows = listedRows(answer)
    // A silent reload that fails leaves the list, its figures and hasFailed as they were, and
    // shows no toast.
    if (!rows && how?.silent) return
    hasFailed.value = !rows
    if (!rows) return notifyFailure(answer, t('Failed to load contacts'))
    // Set before the summary, which counts these contacts where the server gave no figures.
    contacts.value = rows.map(readContact)
    meta.value = summaryOf(contacts.value, answer.body?.meta)
  }

  async function setContactActive({ id }: PoeContact, is_active: boolean) {
    const body = { user_id, is_active }
    const answer = await adminApi(`/poe-contacts/${id}`, { method: 'PATCH', body })
    if (!answer.accepted) return notifyFailure(answer, t('Toggle failed'))
    // A new array with a new object for the changed contact: a shallowRef notices only that its
    // value is replaced, not a change inside it.
    contacts.value = contacts.value.map(other =>
      other.id === id ? { ...other, is_active } : other,
    )
    notify(is_active ? t('Activated') : t('Deactivated'), 'success')
  }

  async function deleteContact({ id, full_name: name }: PoeContact) {
    const isConfirmed = await confirmSheet({
      title: t('Delete contact?'),
      message: tf('Remove "{name}" from alert routing? This cannot be undone.', { name }),
      confirmText: t('Delete'),
      destructive: true,
    })
    // Nothing is sent to the server until the user has confirmed.
    if (!isConfirmed) return
    const answer = await adminApi(`/poe-contacts/${id}`, { method: 'DELETE', body: { user_id } })
    if (!answer.accepted) return notifyFailure(answer, t('Delete failed'))
    contacts.value = contacts.value.filter(other => other.id !== id)
    // Lowered by hand because no reload follows; an unknown total counts as 0, and the floor keeps
    // it from turning negative.
    meta.value = { ...meta.value, total: Math.max(0, (meta.value.total ?? 0) - 1) }
    notify(t('Contact removed from alert routing.'), 'success')
  }

  useFollowing(loadContacts, { everyMs: 0 })
  return { contacts, meta, loading, hasFailed, loadContacts, setContactActive, deleteContact }
}

/** The message of an accepted answer is no reason for a failure. */
function notifyFailure({ accepted, message }: JsonAnswer, fallback: string) {
  notify((!accepted && message) || fallback, 'danger')
}
