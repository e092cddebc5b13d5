/*
 * Leads the form from step to step and, at the review, turns the filled-in report into a stored
 * submission. `next` checks the current step before moving on and hands the review to
 * `submitReportForm`, which wraps `store` in the saving flag and the error text. The stored
 * submission stays in `submitted`, which blocks further submits until another report is begun.
 * While it is set, news of reports and entering the view read it again from the phone.
 */
import { ref, shallowRef, watch } from 'vue'
import { readSession } from '@/records/access/session'
import type { AggregatedSubmission } from '@/records/kinds/others'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { useView } from '@/shell/screen/useView'
import { correctReport } from '../correctReport'
import { periodLabelShort } from '../model/periodLabels'
import type { Period } from '../model/periods'
import { findSubmissionForPeriod, submissionPeriod } from '../model/submissions'
import { reportsNobody } from '../model/values'
import { canReplace, storeSubmission, submissionsOfTemplate } from '../reportStore'
import { toast } from '../toast'
import { useReportNews } from '../useReportNews'
import type { useFormReport } from './useFormReport'

/** The main button: it leads through the steps, and at their end stores the report. */
export function useFormSubmit(form: ReturnType<typeof useFormReport>) {
  const submitted = shallowRef<AggregatedSubmission | null>(null)
  const isSaving = ref(false)
  const isAskingZero = ref(false)
  const submitError = ref('')

  /** Gives the words of a refusal; nothing when the report was stored or a question is open. */
  async function store(isZeroConfirmed: boolean) {
    const [user, report] = [readSession(), form.filled.value]
    if (!form.checkPeriod() || !form.checkFields() || !report)
      return t('Some fields need attention')
    if (!user) return t('Session expired. Log in again.')
    const earlier = await submissionsOfTemplate(report.template.id)
    form.earlierReports.value = earlier
    // Rows that `canReplace` allows are left out, so an earlier report that this user may replace
    // does not block the period.
    const standing = earlier.filter(row => !canReplace(user, row))
    if (findSubmissionForPeriod(standing, report.template.id, report.period)) {
      return tf('A report for {period} is already saved on this phone. Open Reports to see it.', {
        period: periodLabelShort(report.period),
      })
    }
    // A report of nobody raises the question first: the empty string leaves `submitError` blank
    // and nothing is stored. The call with `isZeroConfirmed` set to true gets past this point.
    isAskingZero.value = !isZeroConfirmed && reportsNobody(form.columns.value, report.values)
    if (isAskingZero.value) return ''
    submitted.value = await storeSubmission(user, report, await form.settleDraft())
    return ''
  }

  async function submitReportForm({ isZeroConfirmed = false } = {}) {
    if (isSaving.value || submitted.value) return
    isSaving.value = true
    isAskingZero.value = false
    submitError.value = ''
    try {
      submitError.value = await store(isZeroConfirmed)
    } catch (error) {
      submitError.value = tf("Couldn't save: {message}", { message: errorText(error) })
    } finally {
      isSaving.value = false
    }
  }

  async function next() {
    const step = form.step.value
    if (step === 'review') return submitReportForm()
    if (step === 'period') {
      if (!form.checkPeriod()) return
      await form.takeDates()
    }
    if (step === 'fill' && !form.checkFields()) {
      return toast(t('Fix the highlighted fields'), 'danger')
    }
    // Two taps during the wait must not skip a step.
    if (form.step.value === step) form.goOn()
  }

  async function beginAnother(asked?: Period) {
    // `submitted` is cleared after `begin` has finished, so until then the stored report stays in
    // view and a further submit is turned away.
    if (form.template.value) await form.begin(form.template.value, asked)
    submitted.value = null
  }

  /** The server answers while the report is still shown. */
  async function followSubmitted() {
    if (!submitted.value) return
    const { client_uuid, template_id } = submitted.value
    const stored = await submissionsOfTemplate(template_id)
    // Another report may have been begun during the read; without this check the old one would
    // come back into `submitted`.
    if (submitted.value?.client_uuid !== client_uuid) return
    submitted.value = stored.find(report => report.client_uuid === client_uuid) ?? submitted.value
  }

  async function correctSubmitted() {
    // Both are taken before the wait, so the new form opens for the period of the refused report
    // even if the refs change meanwhile.
    const [template, refused] = [form.template.value, submitted.value]
    if (!template || !refused) return
    if (await correctReport(template, refused)) await beginAnother(submissionPeriod(refused))
  }

  useReportNews(followSubmitted)
  useView({ enter: () => (submitted.value ? followSubmitted() : form.followStoredDraft()) })

  // Both belong to the review, and would not hold for what is changed before the next one.
  watch(form.step, () => {
    isAskingZero.value = false
    submitError.value = ''
  })

  return {
    submitted,
    isSaving,
    isAskingZero,
    submitError,
    next,
    submitReportForm,
    // Passes no argument on, so an event from a button cannot arrive as the asked period.
    submitAnother: () => beginAnother(),
    correctSubmitted,
  }
}
