import { computed, ref, shallowRef } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { type ReportingPeriod, recentReportingPeriods } from '../model/periods'
import { firstOpenPeriod, isRefused } from '../model/submissions'
import { useReportNews } from '../useReportNews'
import type { useHubReport } from './useHubReport'
import { usePublishedTemplates } from './usePublishedTemplates'

const CHOSEN_TEMPLATE_KEY = 'agg_hub_template'

/** Keeps the templates fresh, and decides which template and period the hub has open. */
export function useReportHub(hubReport: ReturnType<typeof useHubReport>) {
  const { report, submission, submissions, reloadSubmissions, openReportPeriod, close, follow } =
    hubReport
  const { templates, readCache, pullPublishedTemplates, ...standing } = usePublishedTemplates()
  const periods = shallowRef<ReportingPeriod[]>([])
  const isFirstLoad = ref(true)
  const runningRefreshes = ref(0)
  const isRefreshing = computed(() => runningRefreshes.value > 0)
  let chosenId: number | null = null
  let runningLoad: Promise<void> | null = null

  function currentTemplate() {
    if (templates.value.length === 1) return templates.value[0]
    const withId = (id: unknown) => templates.value.find(template => template.id === Number(id))
    const chosen = withId(chosenId) ?? withId(deviceStorage.get(CHOSEN_TEMPLATE_KEY))
    // The only one, which nobody had to choose, stays open when others join it.
    return chosen ?? withId(report.value?.template.id)
  }

  async function chooseTemplateAndPeriod() {
    const template = currentTemplate()
    if (!template) return close()
    const latest = periods.value[0]?.key
    periods.value = recentReportingPeriods(template.reporting_frequency)
    // A report that is sent makes way once the next one is due.
    const isDone = submission.value && latest !== periods.value[0]?.key
    const isStillOffered = periods.value.some(({ key }) => key === report.value?.period.key)
    if (isStillOffered && !isDone && report.value?.template.id === template.id) {
      return follow(template)
    }
    // A refused report is still due.
    const sent = submissions.value.filter(report => !isRefused(report))
    const period = firstOpenPeriod(periods.value, sent, template.id)
    if (period) await openReportPeriod(template, period)
  }

  async function pullAndChoose() {
    await pullPublishedTemplates()
    await reloadSubmissions()
    await chooseTemplateAndPeriod()
  }

  async function load() {
    await reloadSubmissions()
    await readCache()
    isFirstLoad.value = templates.value.length === 0 && isOnline.value
    // Both at once: the phone's copy is usable however long the server takes.
    await Promise.all([chooseTemplateAndPeriod(), pullAndChoose()])
    isFirstLoad.value = false
  }

  function loadReportHub() {
    runningLoad ??= load().finally(() => (runningLoad = null))
    return runningLoad
  }

  async function refresh() {
    runningRefreshes.value += 1
    await pullAndChoose().finally(() => (runningRefreshes.value -= 1))
  }

  function openPeriod(period: ReportingPeriod) {
    if (report.value) void openReportPeriod(report.value.template, period)
  }

  /** Null brings the choice back. */
  function chooseTemplate(id: number | null) {
    chosenId = id
    if (id === null) {
      deviceStorage.remove(CHOSEN_TEMPLATE_KEY)
      close()
    } else deviceStorage.set(CHOSEN_TEMPLATE_KEY, String(id))
    void chooseTemplateAndPeriod()
  }

  function enter() {
    // The form may have changed this period's draft, or submitted it.
    if (report.value) openPeriod(report.value.period)
    if (runningLoad) void reloadSubmissions()
    return loadReportHub()
  }

  useFollowing(() => isRefreshing.value || pullAndChoose(), { enter })
  useReportNews(reloadSubmissions)

  return {
    ...standing,
    templates,
    periods,
    isFirstLoad,
    isRefreshing,
    refresh,
    openPeriod,
    chooseTemplate,
  }
}
