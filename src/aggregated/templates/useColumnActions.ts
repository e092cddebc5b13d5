/*
 * Changes, adds and removes columns of the template held by useTemplateAdmin, and sends each step
 * to the server. A change is shown before the server answers and undone on refusal, while a
 * removal is shown only after the server has agreed. An addition is not put into the list here:
 * the template is opened again to fetch it. Refusals are told by toast, except those of addColumn,
 * which go back to the caller as text.
 */
import { t, tf } from '@/shell/language/translate'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import type { AggregatedTemplateColumn } from '../model/template'
import { isColumnKey, type NewColumn } from '../newColumn'
import { sendChange, TEMPLATES } from '../templateRequests'
import { isTaken, toast } from './toast'
import { useTemplateAdmin } from './useTemplateAdmin'

const COLUMNS = '/aggregated-template-columns'

type Changeable =
  'is_enabled' | 'column_label' | 'dashboard_visible' | 'report_visible' | 'aggregation_fn'

/** What can be done to the columns of the open template. */
export function useColumnActions() {
  const { template, mayEdit, reopen } = useTemplateAdmin()

  /** Shows the change at once, and takes it back when the server does not have it. */
  async function changeColumn<Field extends Changeable>(
    column: AggregatedTemplateColumn,
    field: Field,
    value: AggregatedTemplateColumn[Field],
  ) {
    if (!template.value) return
    // The id is taken before the first wait, since another template may be open by the time the
    // answer comes.
    const { id, locked } = template.value
    if (!mayEdit) return toast(t('Only NATIONAL_ADMIN can edit columns'), 'warning')
    if (locked) {
      toast(t('Template is locked — unlock it first'), 'warning')
      return reopen(id)
    }
    const before = column[field]
    column[field] = value
    // The server gets flags as numbers: switching a column off sends is_enabled as 0.
    const sent = { [field]: typeof value === 'boolean' ? Number(value) : value }
    const answer = await sendChange('PATCH', `${COLUMNS}/${column.id}`, sent)
    if (isTaken(answer, tf('Update failed (HTTP {status})', { status: answer.status || '?' })))
      return
    // The old value is put back before reopening, because reopen does nothing once another
    // template is in view and may itself fail when the server is out of reach.
    column[field] = before
    await reopen(id)
  }

  /** Gives the words of a refusal; empty when the column was added. */
  async function addColumn(column: NewColumn & { aggregation_fn: string; is_required: boolean }) {
    if (!isColumnKey(column.column_key)) {
      return t(
        'Key must be lowercase letters/digits/underscores, 2-60 chars, starting with a letter.',
      )
    }
    if (!column.column_label) return t('Label is required.')
    const id = template.value?.id
    if (!id) return t('Add failed')
    const { accepted, message } = await sendChange('POST', `${TEMPLATES}/${id}/columns`, column)
    if (!accepted) return message || t('Add failed')
    // Not waited for, so the caller learns of the success without the delay of a second request.
    void reopen(id)
    toast(t('Column added'))
    return ''
  }

  async function removeColumn({ id, column_label: label }: AggregatedTemplateColumn) {
    const isConfirmed = await confirmSheet({
      title: tf('Delete column "{label}"?', { label }),
      message: t('Submissions already using it will keep their data.'),
      confirmText: t('Delete column'),
      destructive: true,
    })
    if (!isConfirmed) return
    if (!isTaken(await sendChange('DELETE', `${COLUMNS}/${id}`), t('Delete failed'))) return
    // Read again after both waits: by now the template may be gone or be another one.
    const shown = template.value
    if (shown) shown.columns = shown.columns.filter(column => column.id !== id)
    toast(t('Column deleted'))
  }

  return { changeColumn, addColumn, removeColumn }
}
