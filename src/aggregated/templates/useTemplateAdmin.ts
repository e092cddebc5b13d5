/*
 * Holds the state that the template screen shares: the list for the user's country, the selected
 * id and the template in view. loadList fills the list and opens a first template when none is
 * selected; open fetches one in full. Listing and opening run apart from each other. The actions
 * elsewhere call reopen, forget and updateTab after a change, so that list and template keep in
 * step with the server.
 */
import { computed, ref, shallowRef } from 'vue'
import { isNationalAdmin } from '@/records/access/roles'
import { adminApi } from '@/records/server/adminApi'
import { t } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { type AggregatedTemplate, readTemplate, templateRow, templateRows } from '../model/template'
import { countryOf } from '../requests'
import { TEMPLATES } from '../templateRequests'
import { toast } from './toast'

export const ALL_CATEGORIES = 'ALL'

/** The country's templates and the one that is open, as the server has them. */
export const [provideTemplateAdmin, useTemplateAdmin] = defineScreenState(() => {
  const user = useUser()
  const country = countryOf(user)
  const mayEdit = isNationalAdmin(user)
  const listed = shallowRef<AggregatedTemplate[]>([])
  /** Every action is about this one, which after a failed opening is not the selected one. */
  const template = ref<AggregatedTemplate | null>(null)
  const selectedId = ref<number | null>(null)
  const category = ref(ALL_CATEGORIES)
  const hasFailed = ref(false)
  const listing = useLatest()
  const opening = useLatest()

  function loadList(how?: Reloading) {
    return listing.run(
      signal => adminApi(TEMPLATES, { query: { country_code: country }, signal }),
      ({ accepted, data, message }) => {
        const rows = accepted ? templateRows(data) : null
        // A silent reload that fails leaves the list and the failure mark as they were.
        if (!rows && how?.silent) return
        hasFailed.value = !rows
        // The server's message is used only for a refusal; an accepted answer without readable
        // rows gets the general text.
        if (!rows) return toast((!accepted && message) || t('Failed to load templates'), 'danger')
        listed.value = rows.map(readTemplate)
        // An active template is preferred, else the first of the list. With one already selected,
        // a reload does not pull the administrator away from it.
        const first = listed.value.find(({ is_active }) => is_active) ?? listed.value[0]
        if (first && selectedId.value === null) void open(first.id)
      },
      how,
    )
  }

  function open(id: number) {
    // The selection moves at once but the template only when a readable answer arrives, so after a
    // failure the two differ.
    selectedId.value = id
    return opening.run(
      signal => adminApi(`${TEMPLATES}/${id}`, { signal }),
      ({ data }) => {
        const sent = templateRow(data)
        if (!sent) return toast(t('Failed to load template'), 'danger')
        template.value = readTemplate(sent)
        category.value = ALL_CATEGORIES
      },
    )
  }

  const isTurningTo = (id: number) => opening.loading.value && selectedId.value === id

  /** Shows what became of a change, unless the administrator has turned to another template. */
  async function reopen(id: number) {
    // While an opening is under way its target counts, otherwise the template in view. With 1 in
    // view and 2 being opened, reopen(1) does nothing and reopen(2) asks again.
    if (opening.loading.value ? isTurningTo(id) : template.value?.id === id) await open(id)
  }

  function forget(id: number) {
    if (isTurningTo(id)) opening.cancel()
    if (template.value?.id === id) template.value = null
    // Cleared only when nothing is in view or on its way, so that the next loadList may choose.
    if (!template.value && !opening.loading.value) selectedId.value = null
    listed.value = listed.value.filter(each => each.id !== id)
  }

  function updateTab(id: number, changes: Partial<AggregatedTemplate>) {
    // The list is a shallow ref: a change inside a row would go unnoticed, so a new row and a new
    // array are made.
    listed.value = listed.value.map(each => (each.id === id ? { ...each, ...changes } : each))
  }

  useFollowing(loadList, { everyMs: 0 })

  return {
    country,
    mayEdit,
    listed,
    template,
    selectedId,
    category,
    isEditable: computed(() => mayEdit && !template.value?.locked),
    isListing: listing.loading,
    isOpening: opening.loading,
    hasFailed,
    loadList,
    open,
    reopen,
    forget,
    updateTab,
  }
})
