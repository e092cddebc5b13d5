import { computed, reactive, ref, shallowRef } from 'vue'
import { readSession } from '@/records/access/session'
import type { AggregatedSubmission, ReportDraft } from '@/records/kinds/others'
import { t } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { useUser } from '@/shell/screen/useUser'
import { type Period, recentReportingPeriods } from '../model/periods'
import { draftEntries, type FilledReport, isHubDraft, reportDraftKey } from '../model/reportRows'
import { firstOpenPeriod, submissionPeriod } from '../model/submissions'
import {
  type AggregatedTemplate,
  type AggregatedTemplateColumn,
  enabledColumns,
} from '../model/template'
import {
  blankReportValues,
  derivedColumnKeys,
  type ReportValue,
  type ReportValues,
  validateReportValues,
} from '../model/values'
import {
  draftOfPeriod,
  latestDraft,
  savedAtOf,
  storeDraft,
  submissionsOfTemplate,
} from '../reportStore'
import { useAutosave, useLastChance } from '../useAutosave'
import { useSteps } from '../useSteps'
import { checkReportField } from './fieldChecks'
import { useFormPeriod } from './useFormPeriod'

const AUTOSAVE_MS = 600

const isSamePeriod = (one: Period, other: Period | null) =>
  one.start === other?.start && one.end === other.end

const isSameDraft = (stored: ReportDraft, last: ReportDraft | null) =>
  stored.notes === last?.notes &&
  JSON.stringify(stored.draft_values) === JSON.stringify(last.draft_values)

export const FORM_STEPS = [
  { key: 'period', label: () => t('Period') },
  { key: 'fill', label: () => t('Fill') },
  { key: 'notes', label: () => t('Notes') },
  { key: 'review', label: () => t('Review (step)', 'Review') },
] as const

/** The report under way, and the one draft that follows it from period to period. */
export const [provideFormReport, useFormReport] = defineScreenState(() => {
  const user = useUser()
  const steps = useSteps(FORM_STEPS)
  const { dates, period, reportPeriod, periodMessages, checkPeriod, setPeriod } = useFormPeriod()
  const template = shallowRef<AggregatedTemplate | null>(null)
  const values = shallowRef<ReportValues>(new Map())
  const note = ref('')
  /** The fields that show their message, since they were changed or checked. */
  const checkedKeys = reactive(new Set<string>())
  /** The fields that hold what was counted for the report's period, as nobody has changed it. */
  const countedKeys = new Set<string>()
  /** Of every post on this phone, the latest period first. */
  const earlierReports = shallowRef<AggregatedSubmission[]>([])
  const draft = shallowRef<ReportDraft | null>(null)
  /** The phone could not store the last changes. */
  const isDraftLost = ref(false)
  const autosave = useAutosave(saveFormDraft, AUTOSAVE_MS)
  let draftWrites = Promise.resolve()

  const columns = computed(() => enabledColumns(template.value))
  const filled = computed((): FilledReport | null => {
    if (!template.value || !reportPeriod.value) return null
    return {
      template: template.value,
      period: reportPeriod.value,
      values: values.value,
      note: note.value,
    }
  })

  function saveFormDraft() {
    const [signedIn, report, step] = [readSession(), filled.value, steps.step.value]
    if (!signedIn || !report) return
    // One after the other, so that each knows the draft that it replaces.
    draftWrites = draftWrites.then(async () => {
      const key = reportDraftKey(signedIn, report.template.id, report.period)
      const isOfHub = draft.value?.client_uuid === key && isHubDraft(draft.value)
      const options = isOfHub ? {} : { step, replaces: movingDraftKey() }
      const stored = await storeDraft(signedIn, report, options)
      isDraftLost.value = !stored
      if (stored) draft.value = stored
    })
  }

  /** The key of the draft that goes when this report lies elsewhere. */
  const movingDraftKey = () =>
    draft.value && !isHubDraft(draft.value) ? draft.value.client_uuid : null

  /** Ends the saving of this report's draft, and gives the key of one that its end leaves behind. */
  async function settleDraft() {
    autosave.cancel()
    await draftWrites
    return movingDraftKey()
  }

  /**
   * Makes the report one of the period that the dates now name. The draft of that period is shown;
   * where there is none, the report moves there, but one of the hub stays and a blank one begins.
   */
  function takeDates() {
    autosave.flush()
    const [signedIn, chosen, step] = [readSession(), period.value, steps.step.value]
    draftWrites = draftWrites.then(async () => {
      if (!chosen || isSamePeriod(chosen, reportPeriod.value)) return
      if (draft.value && isHubDraft(draft.value)) clearReport()
      reportPeriod.value = chosen
      dropCounts()
      if (!signedIn || !filled.value) return
      const options = { step, replaces: movingDraftKey(), givesWay: true }
      const stored = await storeDraft(signedIn, filled.value, options)
      if (stored) showDraft(stored)
    })
    return draftWrites
  }

  /** Takes what the hub has written for this period since the form was left. */
  function followStoredDraft() {
    draftWrites = draftWrites.then(async () => {
      if (!filled.value) return
      const { template, period } = filled.value
      const key = reportDraftKey(user, template.id, period)
      const stored = await draftOfPeriod(user, template.id, period)
      if (stored && !isSameDraft(stored, draft.value)) showDraft(stored)
      else if (stored) draft.value = stored
      // The hub has submitted it: its figures must not move on to another period.
      else if (draft.value?.client_uuid === key) await begin(template)
    })
  }

  function clearReport() {
    values.value = blankReportValues(columns.value)
    note.value = ''
    draft.value = null
    isDraftLost.value = false
    checkedKeys.clear()
    countedKeys.clear()
  }

  /** Counts of one period are wrong for every other one. */
  function dropCounts() {
    const blanks = [...blankReportValues(columns.value)].filter(([key]) => countedKeys.has(key))
    values.value = new Map([...values.value, ...blanks])
    countedKeys.clear()
  }

  function showDraft(stored: ReportDraft) {
    clearReport()
    draft.value = stored
    note.value = stored.notes ?? ''
    values.value = new Map([...values.value, ...draftEntries(stored)])
    // An older build's draft is written anew, in the present form and under its period's key.
    if (stored.sync_status !== 'DRAFT') saveFormDraft()
  }

  /**
   * An empty report on the draft of the period that was asked for, or on the template's newest one,
   * or else for its first open period.
   */
  async function begin(chosen: AggregatedTemplate, asked: Period | null = null) {
    const [earlier, newest, ofAsked] = await Promise.all([
      submissionsOfTemplate(chosen.id),
      latestDraft(user, chosen.id),
      asked && draftOfPeriod(user, chosen.id, asked),
    ])
    const stored = ofAsked ?? newest
    template.value = chosen
    earlierReports.value = earlier
    steps.step.value = 'period'
    clearReport()
    setPeriod(stored && submissionPeriod(stored))
    if (stored) showDraft(stored)
    if (dates.start) return
    const periods = recentReportingPeriods(chosen.reporting_frequency)
    setPeriod(firstOpenPeriod(periods, earlier, chosen.id))
  }

  /** A newer copy of the template leaves what was typed, and gives new columns their blank. */
  async function initialiseReportForm(newer: AggregatedTemplate, asked: Period | null = null) {
    if (!template.value) return begin(newer, asked)
    template.value = newer
    values.value = new Map([...blankReportValues(columns.value), ...values.value])
  }

  function setValues(entries: [string, ReportValue][]) {
    values.value = new Map([...values.value, ...entries])
    for (const [key] of entries) {
      checkedKeys.add(key)
      countedKeys.delete(key)
    }
    autosave.schedule()
  }

  function setCounts(entries: [string, ReportValue][]) {
    setValues(entries)
    for (const [key] of entries) countedKeys.add(key)
  }

  function setNote(text: string) {
    note.value = text
    autosave.schedule()
  }

  const messages = computed(() => {
    const checked = columns.value.filter(({ column_key }) => checkedKeys.has(column_key))
    const messageOf = (column: AggregatedTemplateColumn) =>
      checkReportField(column, values.value.get(column.column_key))
    const own = new Map(checked.map(column => [column.column_key, messageOf(column)]))
    if ([...own.values()].some(Boolean)) return own
    const ofHub = [...validateReportValues(columns.value, values.value)]
    // A total is sent as it follows from other fields: what is wrong with these comes first.
    const derived = derivedColumnKeys(columns.value)
    const causes = ofHub.filter(([key]) => !derived.has(key))
    return new Map((causes.length ? causes : ofHub).filter(([key]) => checkedKeys.has(key)))
  })

  /** Whether every field passes; those that do not now say why. */
  function checkFields() {
    for (const { column_key } of columns.value) checkedKeys.add(column_key)
    return ![...messages.value.values()].some(Boolean)
  }

  useLastChance(takeDates)

  return {
    ...steps,
    template,
    columns,
    dates,
    period,
    values,
    note,
    filled,
    earlierReports,
    /** Empty while the last change is not stored. */
    draftSavedAt: computed(() => {
      if (!draft.value || autosave.isPending.value || isDraftLost.value) return ''
      return savedAtOf(draft.value)
    }),
    isDraftLost,
    periodMessages,
    messages,
    begin,
    initialiseReportForm,
    setValues,
    setCounts,
    setNote,
    checkPeriod,
    takeDates,
    checkFields,
    settleDraft,
    followStoredDraft,
  }
})
