import { readSession } from '@/records/access/session'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import type { AggregatedTemplate } from './model/template'
import { draftRefusedReport } from './reportStore'
import { toast } from './toast'

/** Begins the correction of a refused report. False, with the reason told, when the phone cannot. */
export async function correctReport(
  template: AggregatedTemplate,
  report: Parameters<typeof draftRefusedReport>[2],
) {
  const user = readSession()
  try {
    if (!user) throw new Error(t('Session expired. Log in again.'))
    await draftRefusedReport(user, template, report)
    return true
  } catch (error) {
    toast(tf("Couldn't save: {message}", { message: errorText(error) }), 'danger')
    return false
  }
}
