/*
 * Saves the names of a template, publishes, retires, locks or deletes it, each by a request that
 * must be accepted before the screen's shared state is touched. That state belongs to
 * useTemplateAdmin: small changes are written into the tab, while a new status or a deletion has
 * the list loaded again. Retiring and deleting ask for confirmation first, and deleting asks a
 * second time when the server reports submissions.
 */
import { isRecord } from '@/records/guards'
import { readCount } from '@/records/values'
import { t, tf, tn } from '@/shell/language/translate'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import type { AggregatedTemplate } from '../model/template'
import { sendChange, TEMPLATES } from '../templateRequests'
import { isTaken, toast } from './toast'
import { useTemplateAdmin } from './useTemplateAdmin'

/** Null when the administrator steps back on hearing that reports were made on the template. */
async function deleteOnServer({ id, template_name: name }: AggregatedTemplate) {
  // The first request goes without cascade, so a template with reports is refused and the server's
  // count can be put to the administrator.
  const answer = await sendChange('DELETE', `${TEMPLATES}/${id}`)
  const refusal = answer.status === 409 ? answer.body?.error : null
  const reports = isRecord(refusal) && readCount(refusal.submissions_count)
  // A 409 without a count, or any other answer, goes back as it is: the caller then reports it as
  // a success or a failure.
  if (!reports) return answer
  const isConfirmed = await confirmSheet({
    title: tn(
      reports,
      '"{name}" has {n} submission on record',
      '"{name}" has {n} submissions on record',
      { name },
    ),
    message: t(
      'The submissions will be kept (template_id is preserved for audit) but the template itself will be permanently deleted.',
    ),
    confirmText: t('Delete anyway'),
    destructive: true,
  })
  const cascade = { cascade: true, confirm: 'DELETE_WITH_SUBMISSIONS' }
  return isConfirmed ? sendChange('DELETE', `${TEMPLATES}/${id}?cascade=true`, cascade) : null
}

/** What can be done to a template as a whole. */
export function useTemplateActions() {
  const { loadList, reopen, forget, updateTab } = useTemplateAdmin()

  async function saveNames({ id, template_name, description }: AggregatedTemplate) {
    const answer = await sendChange('PATCH', `${TEMPLATES}/${id}`, { template_name, description })
    if (!isTaken(answer, t('Save failed'))) return
    // Only the tab needs the new name, as the template passed in already holds it.
    updateTab(id, { template_name })
    toast(t('Saved'))
  }

  async function changeStatus(id: number, action: string, done: string, failed: string) {
    if (!isTaken(await sendChange('POST', `${TEMPLATES}/${id}/${action}`), failed)) return
    // The status stands both in the list and in the open template, so both are read again before
    // the success is told.
    await loadList()
    await reopen(id)
    toast(done)
  }

  function publish({ id }: AggregatedTemplate) {
    return changeStatus(id, 'publish', t('Published to all POEs'), t('Publish failed'))
  }

  async function retire({ id, template_name: name }: AggregatedTemplate) {
    const isConfirmed = await confirmSheet({
      title: tf('Retire "{name}"?', { name }),
      message: t('POE users will stop seeing it. Historical submissions are preserved.'),
      confirmText: t('Retire template'),
      destructive: true,
    })
    if (isConfirmed) await changeStatus(id, 'retire', t('Template retired'), t('Retire failed'))
  }

  async function toggleLock(template: AggregatedTemplate) {
    // The present lock decides the request: a locked template sends unlock as true and ends with
    // locked false, an open one the reverse.
    const { id, locked: unlock } = template
    const answer = await sendChange('POST', `${TEMPLATES}/${id}/lock`, { unlock })
    if (!isTaken(answer, t('Lock toggle failed'))) return
    template.locked = !unlock
    // Who locked it and when are cleared on unlocking only. After locking they stay as they were
    // until the template is opened again.
    if (unlock) template.locked_by_user_id = template.locked_at = ''
    updateTab(id, { locked: !unlock })
    toast(unlock ? t('Template unlocked — edits allowed') : t('Template locked'))
  }

  async function remove(template: AggregatedTemplate) {
    // Refused here without a question or a request, as no confirmation could make it possible.
    if (template.is_default) return toast(t('The default template cannot be deleted.'), 'danger')
    const isConfirmed = await confirmSheet({
      title: tf('Delete "{name}" permanently?', { name: template.template_name }),
      message: t(
        'The template disappears from every POE at the next sync. Historical submissions are preserved for audit.',
      ),
      confirmText: t('Delete template'),
      destructive: true,
    })
    // False when the first question was declined and null when the second was: both end without a
    // word.
    const answer = isConfirmed && (await deleteOnServer(template))
    if (!answer || !isTaken(answer, t('Delete failed'))) return
    toast(answer.message || t('Template deleted'))
    // Forgetting comes before loading: it clears the selection when this template was the one in
    // view, and loadList opens another only if nothing is selected.
    forget(template.id)
    await loadList()
  }

  return { saveNames, publish, retire, toggleLock, remove }
}
