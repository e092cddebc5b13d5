/*
 * Runs the editor sheet and the deletion of points on the POE screen. Opening a form first looks
 * up what it needs, saving validates and sends it, and a successful change reloads the directories
 * and the bundle. `current` holds the one open form, or null. Requests can outlast the sheet they
 * came from, so after waiting the code checks which form and which point are open before it
 * touches them.
 */
import { ref, watch } from 'vue'
import { APP_CONFIG } from '@/records/appConfig'
import { isRecord } from '@/records/guards'
import { refreshBundle } from '@/reference/pointsOfEntry'
import { t, tf } from '@/shell/language/translate'
import { useLatest } from '@/shell/screen/useLatest'
import { useView } from '@/shell/screen/useView'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { notify } from '../../notify'
import type { PointOfEntry } from '../../places'
import type { PoeList } from '../usePoeList'
import {
  blankEntityForm,
  buildEntityPayload,
  type EntityErrors,
  type EntityForm,
  formOfPoe,
  type GeoEntityKind,
  validateEntityForm,
} from './entityForm'
import { addedText } from './entityWording'
import { findServerPoe, type GeoFailure, type GeoPoeRow, geoRequest } from './geoRequests'
import { useDirectories } from './useDirectories'

export interface EntityEditorState {
  entity: GeoEntityKind
  /** The server's id of what is edited; null for something new. */
  editingId: string | null
  form: EntityForm
  errors: EntityErrors
  saving: boolean
  /** While saving, until the wait has been long; the outcome is then told wherever the user is. */
  mustStay: boolean
  failure: GeoFailure | null
}

/** Changes the reference data straight on the server, and brings each change into the bundle. */
export function useReferenceEditor({ isAdmin, country, poes, selected, selectPoe }: PoeList) {
  const directories = useDirectories(country)
  const current = ref<EntityEditorState | null>(null)

  /** What the server is asked before a form or a question opens. It lapses when the user moves on. */
  const preparation = useLatest()
  // Choosing another point or leaving the screen drops a lookup under way, so its form does not
  // open over something else.
  watch(selected, preparation.cancel)
  useView({ enter: () => isAdmin && directories.loadDirectories(), leave: preparation.cancel })

  // Starts with a new state object each time; `saveEntity` relies on that to tell this form from
  // one opened later.
  function open(entity: GeoEntityKind, form: EntityForm, editingId: string | null = null) {
    current.value = {
      entity,
      editingId,
      form,
      errors: {},
      saving: false,
      mustStay: false,
      failure: null,
    }
  }

  function closeEditor() {
    current.value = null
  }

  function openCreateEditor(kind: GeoEntityKind) {
    return preparation.run(directories.ensureDirectories, () => open(kind, blankEntityForm()))
  }

  function openPoeEditor(poe: PointOfEntry) {
    const lookUp = () =>
      directories.ensureDirectories().then(() => findServerPoe(poe, country.value))
    // A failed read also comes without a copy, so the failure has to be looked at first. The id
    // passed on is the server's own, not the one in the bundle.
    return preparation.run(lookUp, ({ copy, failure }) => {
      if (failure) notify(tf('Load failed — {message}', { message: failure.message }), 'danger')
      else if (!copy) notify(t('POE record not found in DB.'), 'danger')
      else open('poe', formOfPoe(copy), copy.id)
    })
  }

  const reloadAll = () => Promise.all([directories.loadDirectories(), refreshBundle()])

  async function saveEntity() {
    // Held for the whole save, because `current` may be null or another form by the time the
    // answer comes.
    const editing = current.value
    // A second press while the first is under way sends nothing.
    if (!editing || editing.saving) return
    const { entity, editingId, form } = editing
    editing.errors = validateEntityForm(entity, form, directories.districts.value)
    if (Object.keys(editing.errors).length) {
      return notify(t('Please complete the required fields.'), 'warning')
    }

    editing.saving = editing.mustStay = true
    editing.failure = null
    // Ends only the hold on the user. `saving` stays true, so the same form still cannot be sent
    // twice.
    const patience = setTimeout(() => (editing.mustStay = false), APP_CONFIG.SYNC_TIMEOUT_MS)
    // Noted before the wait, to see afterwards whether the user has meanwhile gone to another
    // point.
    const sheetBelow = selected.value
    const payload = buildEntityPayload(entity, form)
    // Without an id a province is posted to "provinces"; a POE with id 12 is patched at "poes/12".
    const { data, failure } = await (editingId === null
      ? geoRequest('POST', `${entity}s`, payload)
      : geoRequest('PATCH', `${entity}s/${encodeURIComponent(editingId)}`, payload))
    clearTimeout(patience)
    editing.saving = editing.mustStay = false
    if (failure) {
      editing.failure = failure
      const seeForm = t('Not saved — see the message in the form.')
      // The message points at the form only if that form is still open; otherwise it gives the
      // server's reason itself.
      return notify(current.value === editing ? seeForm : failure.message, 'danger')
    }

    notify(editingId === null ? addedText(entity) : t('Updated POE.'), 'success')
    if (current.value === editing) closeEditor()
    await reloadAll()
    // The sheet below shows a row of the old bundle. It is exchanged only after a POE was saved,
    // and only if the same sheet is still open.
    if (entity !== 'poe' || !sheetBelow || selected.value !== sheetBelow) return
    // The bundle's `id` is the server's `external_id`. If the answer names none that is found, the
    // name just sent decides; if that fails too, the sheet closes.
    const saved =
      poes.value.find(({ id }) => isRecord(data) && id === data.external_id) ??
      poes.value.find(({ poe_name }) => poe_name === payload.poe_name)
    selectPoe(saved ?? null)
  }

  function askDeletePoe(poe: PointOfEntry) {
    const lookUp = () => findServerPoe(poe, country.value)
    // The lookup ends once the question is up; it does not wait for the user's answer.
    return preparation.run(lookUp, ({ copy, failure }) => {
      if (copy) void confirmDeletion(poe, copy)
      else notify(failure?.message ?? t('POE record not found.'), 'danger')
    })
  }

  /** The question stays up until the server has deleted it, but not when the wait gets long. */
  async function confirmDeletion(poe: PointOfEntry, copy: GeoPoeRow) {
    // The signal goes to the question alone, not to the request: a long wait takes the question
    // away while the deletion runs on.
    const longWait = new AbortController()
    let isDeleted = false
    await confirmSheet({
      title: t('Delete poe'),
      subtitle: poe.poe_name,
      message: t(
        'This action is permanent. Dependents (districts, POEs) must be removed first. Continue?',
      ),
      confirmText: t('Delete'),
      destructive: true,
      mayFail: true,
      signal: longWait.signal,
      action: async () => {
        const patience = setTimeout(() => longWait.abort(), APP_CONFIG.SYNC_TIMEOUT_MS)
        isDeleted = await deleteEntity(copy)
        clearTimeout(patience)
        // After a refusal, false keeps the question open for another try.
        return isDeleted
      },
    })
    // Still false when the user has cancelled, so nothing is reloaded then.
    if (!isDeleted) return
    await reloadAll()
    // A point opened in the meantime keeps its sheet.
    if (selected.value === poe) selectPoe(null)
  }

  return {
    current,
    directories,
    isPreparing: preparation.loading,
    openCreateEditor,
    openPoeEditor,
    closeEditor,
    saveEntity,
    askDeletePoe,
  }
}

/** False when the server did not delete it. */
async function deleteEntity({ id }: GeoPoeRow) {
  const { failure } = await geoRequest('DELETE', `poes/${encodeURIComponent(id)}`)
  if (failure) notify(tf('Delete failed — {message}', { message: failure.message }), 'danger')
  else notify(t('POE deleted.'), 'success')
  return !failure
}
