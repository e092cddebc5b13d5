/*
 * Sends a finished design to the server in a fixed order: the template, then its columns one by
 * one, then the publishing if it was asked for. Later requests need the id that the first one
 * gives. A failure to create the template ends the run with an error to show, while failed columns
 * or a refused publishing end it with a warning. Only a full success discards the design.
 */
import { ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { useView } from '@/shell/screen/useView'
import { readTemplate } from '../model/template'
import { HUB_PATH, TEMPLATES_PATH } from '../paths'
import { sendChange, TEMPLATES } from '../templateRequests'
import { toast } from '../toast'
import { useLeave } from '../useLeave'
import type { TemplateForm, WorkingColumn } from './design'
import type { useWizard } from './useWizard'

/** Gives the new template's id, or fails with the server's reason. */
async function createTemplate(form: TemplateForm) {
  const { accepted, data, message } = await sendChange('POST', TEMPLATES, {
    country_code: form.country_code,
    template_name: form.template_name,
    template_code: form.template_code,
    description: form.description,
    reporting_frequency: form.reporting_frequency,
    icon: form.icon,
    colour: form.colour,
    clone_default_columns: false,
  })
  // The id decides, not the acceptance: a refusal that still carries a template with an id counts
  // as created.
  const { id } = readTemplate(data)
  // The server's message is used only for a refusal; an accepted answer without an id gets the
  // general text.
  if (!id) throw new Error((!accepted && message) || t('Could not create template'))
  return id
}

/**
 * Picks what is sent, so marks such as _local_new and is_core stay behind. The two visibility
 * flags go as numbers, true as 1.
 */
function columnFields(column: WorkingColumn) {
  return {
    column_key: column.column_key,
    column_label: column.column_label,
    category: column.category,
    data_type: column.data_type,
    is_required: column.is_required,
    is_enabled: column.is_enabled,
    min_value: column.min_value,
    max_value: column.max_value,
    help_text: column.help_text,
    placeholder: column.placeholder,
    dashboard_visible: Number(column.dashboard_visible),
    report_visible: Number(column.report_visible),
    aggregation_fn: column.aggregation_fn,
  }
}

/** One after the other, which is their order in the template. Gives the keys of those that failed. */
async function createColumns(templateId: number, columns: ReturnType<typeof columnFields>[]) {
  const failedKeys: string[] = []
  for (const column of columns) {
    const answer = await sendChange('POST', `${TEMPLATES}/${templateId}/columns`, column)
    // A 409 means that the column conflicts with one already there, so it is not reported as lost.
    const isThere = answer.accepted || answer.status === 409
    if (isThere) continue
    console.warn('[Wizard] add column failed', column.column_key, answer.body)
    failedKeys.push(column.column_key)
  }
  return failedKeys
}

/** Makes a template of the design. What only half succeeds keeps the design on this phone. */
export function useWizardSave(wizard: ReturnType<typeof useWizard>) {
  const leaveFor = useLeave()
  const { isShown } = useView()
  const isSaving = ref(false)
  const saveError = ref('')

  function finish(text: string, colour: 'success' | 'warning', path: string) {
    toast(text, colour)
    // The user may have left during the requests; the toast still tells the result, but the screen
    // they are on now stays.
    if (isShown.value) leaveFor(path, { replace: true })
  }

  async function create(isPublishing: boolean) {
    // Core columns are sent even when switched off, with is_enabled telling so; other columns that
    // are off are left out.
    const columns = wizard.columns.value.filter(each => each.is_enabled || each.is_core)
    const id = await createTemplate(wizard.form.value)
    // Noted before the columns are sent, so the design already has its id if a later request
    // throws.
    wizard.form.value.id = id
    const failedKeys = await createColumns(id, columns.map(columnFields))
    // Stays false when only a draft is wanted, and the check below is then skipped. Failed columns
    // do not hold back the publishing; if that is refused too, only the refusal is told.
    const published = isPublishing && (await sendChange('POST', `${TEMPLATES}/${id}/publish`))
    if (published && !published.accepted) {
      const reason = published.message || t('server')
      finish(tf('Saved as draft (publish failed: {reason})', { reason }), 'warning', TEMPLATES_PATH)
    } else if (failedKeys.length > 0) {
      const keys = failedKeys.join(', ')
      finish(tf('Saved without these columns: {keys}', { keys }), 'warning', TEMPLATES_PATH)
    } else {
      // Empties the form and the columns as well, so nothing after this may read the design.
      wizard.discard()
      finish(published ? t('Published to all POEs') : t('Saved as draft'), 'success', HUB_PATH)
    }
  }

  async function save({ isPublishing = false } = {}) {
    // A second tap during a save does nothing. The checks of next() are repeated because a kept
    // design can reopen at the last step. The first that fails ends the attempt, so only one step
    // is shown.
    if (isSaving.value || !wizard.isPurposeSound() || !wizard.hasEnabledColumn()) return
    if (!wizard.hasSoundLimits()) return
    isSaving.value = true
    saveError.value = ''
    try {
      await create(isPublishing)
    } catch (error) {
      saveError.value = errorText(error)
    } finally {
      // Runs after a failure too, so that the user can try again.
      isSaving.value = false
    }
  }

  return { isSaving, saveError, save }
}
