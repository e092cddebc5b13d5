/*
 * Holds the one report being filled in, from opening a period through typing and draft saving to
 * storing the submission. Opening a period shows blank values at once and lays the period's draft
 * over them when it has been read; an edit then replaces the report and schedules a draft save.
 * Whether the report counts as submitted is derived from the list of submissions, so submitting
 * reloads that list before and after the write. A submission in view blocks draft saves and a
 * second submit, but a refused one steps aside once its period has a draft.
 */
import { computed, ref, shallowRef } from 'vue'
import { type AuthSession, readSession } from '@/records/access/session'
import type { AggregatedSubmission } from '@/records/kinds/others'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { correctReport } from '../correctReport'
import { periodLabelShort } from '../model/periodLabels'
import type { ReportingPeriod } from '../model/periods'
import { draftEntries, type FilledReport, isBegun } from '../model/reportRows'
import { findSubmissionForPeriod, isRefused } from '../model/submissions'
import { type AggregatedTemplate, enabledColumns } from '../model/template'
import {
  blankReportValues,
  type ReportValue,
  reportsNobody,
  validateReportValues,
} from '../model/values'
import { draftOfPeriod, storeDraft, storeSubmission, submissionsOfUser } from '../reportStore'
import { toast } from '../toast'
import { useAutosave } from '../useAutosave'

const AUTOSAVE_MS = 500

interface OpenReport extends FilledReport {
  period: ReportingPeriod
}

/** A template's blank values, but for those that `known` has too. */
function valuesFor(template: AggregatedTemplate, known: Iterable<[string, ReportValue]> = []) {
  // Blanks come first so that known figures with the same key win. With columns a and b, known
  // figures b = 3 and c = 9 give a blank and b = 3, while c is dropped.
  const blanks = blankReportValues(enabledColumns(template))
  return new Map([...blanks, ...[...known].filter(([key]) => blanks.has(key))])
}

/**
 * The report in view. Template, period and figures are one value that is replaced whole, so that
 * no figure can be saved under another template or period than it was typed for.
 */
export const [provideHubReport, useHubReport] = defineScreenState(() => {
  const user = useUser()
  // Shallow, so only assigning a new object updates the screen; changing a key inside `values` in
  // place would go unnoticed.
  const report = shallowRef<OpenReport | null>(null)
  const submissions = shallowRef<AggregatedSubmission[]>([])
  /** Whether a report was begun for the period before it was opened. */
  const hasDraft = ref(false)
  /** The phone could not store the last changes. */
  const isDraftLost = ref(false)
  const isSubmitTried = ref(false)
  const isAskingZero = ref(false)
  const isSaving = ref(false)
  const submitError = ref('')
  const draftRead = useLatest()
  const autosave = useAutosave(saveHubDraft, AUTOSAVE_MS)

  const columns = computed(() => enabledColumns(report.value?.template))
  const stored = computed(() => report.value && submissionFor(report.value.period))
  const refusedReport = computed(() =>
    stored.value && isRefused(stored.value) ? stored.value : null,
  )
  /** A refused report gives way to its period's draft. */
  const submission = computed(() => (refusedReport.value && hasDraft.value ? null : stored.value))
  // Empty until the first submit try. From then on it is worked out anew after an edit, so a
  // message goes once its field is corrected.
  const messages = computed(() =>
    report.value && isSubmitTried.value
      ? validateReportValues(columns.value, report.value.values)
      : new Map<string, string>(),
  )

  function submissionFor(period: ReportingPeriod) {
    const template = report.value?.template
    return template ? findSubmissionForPeriod(submissions.value, template.id, period) : null
  }

  async function reloadSubmissions() {
    submissions.value = await submissionsOfUser(user)
  }

  async function saveHubDraft() {
    const signedIn = readSession()
    // Stores nothing when signed out, with no report open or with a submission in view;
    // `isDraftLost` then keeps its earlier value.
    if (!signedIn || !report.value || submission.value) return
    isDraftLost.value = !(await storeDraft(signedIn, report.value))
  }

  function close() {
    // Has to run before `report` is cleared, because the save reads `report.value` when it runs
    // and would find nothing to store.
    autosave.flush()
    draftRead.cancel()
    report.value = null
    hasDraft.value = isDraftLost.value = isSubmitTried.value = isAskingZero.value = false
    submitError.value = ''
  }

  async function openReportPeriod(template: AggregatedTemplate, period: ReportingPeriod) {
    close()
    report.value = { template, period, values: valuesFor(template), note: '' }
    await draftRead.run(
      () => draftOfPeriod(user, template.id, period),
      draft => {
        if (!draft || !report.value) return
        hasDraft.value = isBegun(draft)
        // Takes the template from the open report, not from the parameter: `follow` may have put a
        // newer copy there while the draft was being read.
        const values = valuesFor(report.value.template, draftEntries(draft))
        report.value = { ...report.value, values, note: draft.notes ?? '' }
      },
    )
  }

  /** Takes a newer copy of the same template: the figures stay, and new columns begin blank. */
  function follow(template: AggregatedTemplate) {
    if (!report.value) return
    // Figures whose column is not enabled in the newer copy drop out here. No draft save is
    // scheduled, since nobody typed anything.
    report.value = { ...report.value, template, values: valuesFor(template, report.value.values) }
  }

  function change(changes: Partial<OpenReport>) {
    if (!report.value) return
    report.value = { ...report.value, ...changes }
    autosave.schedule()
  }

  function setValue(key: string, value: ReportValue) {
    // The question whether zero is meant was asked about the former figures, so a new figure
    // withdraws it.
    isAskingZero.value = false
    // Copies the map, so the report object being replaced keeps its own figures.
    change({ values: new Map(report.value?.values).set(key, value) })
  }

  async function submitHubReport({ isZeroConfirmed = false } = {}) {
    const filled = report.value
    if (isSaving.value || !filled || submission.value) return
    submitError.value = ''
    // Must be set before `messages` is read below. Until then `messages` is empty, and a first try
    // with a missing required figure would pass as correct.
    isSubmitTried.value = true
    isAskingZero.value = false
    const signedIn = readSession()
    if (messages.value.size > 0) {
      submitError.value = t('Not sent yet · Check the fields marked in red.')
    } else if (!isZeroConfirmed && reportsNobody(columns.value, filled.values)) {
      // Stops here without an error. The screen answers by calling again with `isZeroConfirmed`,
      // and that call goes through the field checks once more.
      isAskingZero.value = true
    } else if (!signedIn) {
      submitError.value = t('Not saved · You are signed out · Sign in again, then submit.')
    } else {
      await store(signedIn, filled)
    }
  }

  async function store(signedIn: AuthSession, filled: OpenReport) {
    isSaving.value = true
    // Drops a scheduled draft save, which could otherwise run while the same report is being
    // stored.
    autosave.cancel()
    try {
      // Another tab may have submitted the period meanwhile: its report then shows in this one's place.
      await reloadSubmissions()
      // Worked out from the list just reloaded. A refused report whose period has a draft counts
      // as null here, which lets its correction through.
      if (submission.value) {
        const period = periodLabelShort(filled.period)
        toast(tf('A report for {period} is already saved on this phone.', { period }), 'warning')
        return
      }
      await storeSubmission(signedIn, filled)
      // With `hasDraft` off, `submission` no longer hides a refused report, so whatever the reload
      // finds for the period comes into view.
      hasDraft.value = isDraftLost.value = false
      await reloadSubmissions()
    } catch (error) {
      const message = errorText(error)
      submitError.value = tf('Could not save the report · {message} · Try again.', { message })
    } finally {
      isSaving.value = false
    }
  }

  async function correctSubmission() {
    // Both are taken before the wait, so the template and period reopened below are those the
    // correction was asked for.
    const [opened, refused] = [report.value, refusedReport.value]
    if (!opened || !refused) return
    if (!(await correctReport(opened.template, refused))) return
    // Reopening reads the period's draft again. If one is begun, `hasDraft` turns true and the
    // refused report gives way to it.
    await openReportPeriod(opened.template, opened.period)
  }

  return {
    report,
    columns,
    submissions,
    submission,
    refusedReport,
    messages,
    isDraftLost,
    isAskingZero,
    isSaving,
    submitError,
    submissionFor,
    reloadSubmissions,
    openReportPeriod,
    close,
    follow,
    setValue,
    // A note changes no figure, so unlike `setValue` it leaves a zero question standing.
    setNote: (note: string) => change({ note }),
    submitHubReport,
    correctSubmission,
  }
})
