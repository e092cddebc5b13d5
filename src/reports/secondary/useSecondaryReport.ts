/*
 * Joins the loaded cases, the filters and the user's role into one reactive object for the
 * report's screen. Cases pass through `filterCases` and `secondaryFigures` into `counted`, and
 * `figures` then puts names in place of codes. A change of period starts a new load as well as a
 * recount; the other filters only recount what is loaded.
 */
import { computedAsync } from '@vueuse/core'
import { computed, reactive } from 'vue'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { isNationalAdmin } from '@/records/access/roles'
import { poeDisplayName } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import { useUser } from '@/shell/screen/useUser'
import { lookupPoeName } from '@/shell/wording'
import { countChangedFields, loadReportPeriod } from '../reportPeriod'
import { ALL_POES, areaOfUser, POE_NOT_NAMED, poesOf, type ReportScope } from '../reportScope'
import { secondaryFigures } from './figures/secondaryFigures'
import { filterCases, SECONDARY_REPORT_DEFAULTS } from './filters'
import { useReportCases } from './useReportCases'

export type SecondaryReport = ReturnType<typeof useSecondaryReport>

/** The filters of the case report, and the figures of the cases that pass them. */
export function useSecondaryReport() {
  const user = useUser()
  const isNational = isNationalAdmin(user)
  // The spread makes a copy, so that changing a filter leaves the shared defaults as they are.
  const filters = reactive({
    ...SECONDARY_REPORT_DEFAULTS,
    period: loadReportPeriod(SECONDARY_REPORT_DEFAULTS.period),
  })
  // These three are taken out so that `...load` below does not hand out the raw lists; `now`
  // leaves under the name `readAt`.
  const { cases, suspectedDiseases, now, ...load } = useReportCases(user, () => filters.period)

  // Until the catalogue is there, and when it cannot be loaded, diseases go by their codes.
  const catalogue = computedAsync(() => loadDiseaseEngine().catch(() => null), null)
  const diseaseName = (code: string) =>
    catalogue.value?.getDiseaseById(code, { includeLegacy: true })?.name

  const reportPoeName = (code: string) => poeDisplayName(code, user, lookupPoeName) || POE_NOT_NAMED

  // Kept apart from `figures` so that the arrival of the catalogue only renames rows and counts
  // nothing again.
  const counted = computed(() => {
    const filtered = filterCases(cases.value, filters, now.value)
    return secondaryFigures(filtered, suspectedDiseases.value, filters.period, now.value)
  })
  const figures = computed(() => {
    const { diseaseRows, poeRows } = counted.value
    // A comparison needs a national admin and two rows or more; otherwise the list is empty.
    const compared = isNational && poeRows.length > 1 ? poeRows : []
    return {
      ...counted.value,
      diseaseRows: diseaseRows.map(row => ({ ...row, label: diseaseName(row.code) || row.label })),
      poeRows: compared.map(row => ({ ...row, label: reportPoeName(row.poe) })),
    }
  })

  // One post comes first, whether chosen by a national admin or the user's own. Only without one
  // does the label widen to all posts or to the user's area.
  const scope = computed((): ReportScope => {
    const poe = isNational ? filters.poe : user.poe_code
    if (poe) return { level: 'POE', label: reportPoeName(poe) }
    return isNational ? { level: 'NATIONAL', label: ALL_POES } : areaOfUser(user)
  })

  // Taken from the cases before filtering, so that choosing one post does not remove the others
  // from the list. Sorted by code, not by label; null for users who may not choose.
  const poeOptions = computed(() =>
    isNational
      ? poesOf(cases.value)
          .sort()
          .map(value => ({ value, label: reportPoeName(value) }))
      : null,
  )

  // A failure with status 503 gives "The server answered 503"; one without a status means that no
  // answer came.
  const reportFailurePhrase = computed(() => {
    const error = load.serverError.value
    if (!error) return ''
    if (error === 'offline') return t('This phone is offline')
    const { status } = error
    return status ? tf('The server answered {status}', { status }) : t('The server did not answer')
  })

  return reactive({
    ...load,
    readAt: now,
    filters,
    activeFilters: computed(() => countChangedFields(filters, SECONDARY_REPORT_DEFAULTS)),
    /** Before filtering. */
    casesLoaded: computed(() => cases.value.length),
    figures,
    scope,
    poeOptions,
    reportFailurePhrase,
    // The `period` given here overrides that of the defaults, so a caller can clear the other
    // filters and keep its period.
    resetFilters(period = SECONDARY_REPORT_DEFAULTS.period) {
      Object.assign(filters, SECONDARY_REPORT_DEFAULTS, { period })
    },
  })
}
