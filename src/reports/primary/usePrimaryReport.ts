import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isNationalAdmin } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'
import { STORES } from '@/records/database/stores'
import { deviceStorage } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { periodRange } from '../periodRange'
import { placeName } from '../placeName'
import { type Load, type LoadFailure, noAnswer } from '../reportGet'
import { loadReportPeriod } from '../reportPeriod'
import { ALL_POES, areaOfUser, POE_NOT_NAMED, poesOf, type ReportScope } from '../reportScope'
import { storeUnseenRows } from '../serverRows'
import { useLiveLoad } from '../useLiveLoad'
import { rowsOfUser } from '../usersArea'
import { type Answer, askServer, type Question } from './askServer'
import { primaryFigures, type Totals } from './figures'
import { PRIMARY_REPORT_DEFAULTS, rowsInScope } from './filters'
import { mergeServerScreenings, type ScreeningRow } from './screeningRows'
import { readPeriodFirst, readStored } from './storedRows'

/** What the server said of a period as a whole. It holds only for the question that it answers. */
interface PeriodAnswer {
  question: string
  totals: Totals | null
  /** Whether the list of screenings has come with them. */
  isListed: boolean
  /** Set when the server holds more screenings than were fetched. */
  partial: { shown: number; total: number } | null
}

const cutDayKey = ({ id }: AuthSession) => `psr_cut_day:${id}`

export type PrimaryReport = ReturnType<typeof usePrimaryReport>

/** The screenings of a period: first those on the phone, then the server's with its totals. */
export function usePrimaryReport() {
  const user = useUser()
  const isNational = isNationalAdmin(user)
  const readCutDay = () => deviceStorage.get(cutDayKey(user))
  const filters = reactive({
    ...PRIMARY_REPORT_DEFAULTS,
    period: loadReportPeriod(PRIMARY_REPORT_DEFAULTS.period),
  })
  const rows = shallowRef<readonly ScreeningRow[]>([])
  const lastAnswer = shallowRef<PeriodAnswer | null>(null)
  const loadError = shallowRef<LoadFailure | null>(null)
  /** Whether the last load has ended with all that it asked the server for. */
  const hasFullAnswer = ref(false)
  const ready = ref(false)
  /** When the last full answer came. */
  const answeredAt = ref<number | null>(null)
  const lastLoadedAt = ref<number | null>(null)
  /** Moved on by each load: a page that stays open must not call yesterday today. */
  const now = ref(Date.now())

  const range = computed(() => periodRange(filters.period, { now: now.value }))
  const question = computed((): Question => ({ range: range.value, poe: filters.poe }))
  const answer = computed(() =>
    lastAnswer.value?.question === JSON.stringify(question.value) ? lastAnswer.value : null,
  )
  /** The server knows none of the phone's own filters. */
  const totals = computed(() =>
    filters.direction || filters.symptoms || filters.gender ? null : (answer.value?.totals ?? null),
  )

  /** Of this day and those before it screenings may be missing, until a newer list has come. */
  const cutDay = ref(readCutDay())

  /** That of the last list of all posts is kept: without a network nothing else tells it. */
  function followCutDay(newer: string | null, { poe }: Question) {
    if (newer !== null && !poe) deviceStorage.set(cutDayKey(user), newer)
    cutDay.value = newer ?? (poe ? null : readCutDay()) ?? cutDay.value
  }

  async function load({ signal, goOn }: Load) {
    now.value = Date.now()
    hasFullAnswer.value = false
    const asked = question.value
    const mayAsk = isOnline.value && globalThis.SERVER_URL && user.id
    let early: Totals | null = null
    const asking = mayAsk ? askServer(user, asked, { signal, goOn: stopWaiting }, takeTotals) : null

    function stopWaiting() {
      goOn()
      showTotals()
    }

    function takeTotals(totals: Totals | null) {
      early = totals
      showTotals()
    }

    /** Whoever has been told of no answer need not wait for a long list as well. */
    function showTotals() {
      if (signal.aborted || !loadError.value || answer.value?.totals) return
      if (early) show(local, { totals: early })
    }

    const show = (local: readonly ScreeningRow[], fresh: Partial<Answer> | null) => {
      const { listed = [], totals = null, partial = null, cutDay = null } = fresh ?? {}
      rows.value = mergeServerScreenings(local, listed)
      const isListed = cutDay !== null
      lastAnswer.value = { question: JSON.stringify(asked), totals, isListed, partial }
      followCutDay(cutDay, asked)
      ready.value = true
    }

    const isFirstLoad = !ready.value
    let local: readonly ScreeningRow[] = []
    const showLocal = (stored: readonly ScreeningRow[]) => {
      local = rowsOfUser(stored, user)
      if (rows.value.length === 0) rows.value = local
      if (local.length > 0) ready.value = true
    }
    async function readPhone() {
      const first = isFirstLoad ? await readPeriodFirst(asked.range) : []
      if (!signal.aborted) showLocal(first)
      return readStored()
    }

    // A store that cannot be read must not keep the server's figures off the screen.
    const reading = readPhone().catch(() => [])
    // Nor must a full one, whose first reading takes a phone seconds.
    const first = asking && (await Promise.race([asking, reading.then(() => null)]))
    if (first?.listed.length && isFirstLoad && !signal.aborted) show(local, first)

    const stored = await reading
    if (signal.aborted) return
    showLocal(stored)
    const fresh = await asking
    if (signal.aborted) return
    show(local, fresh)
    const { listed = [], failure = null } = fresh ?? {}
    loadError.value = failure
    hasFullAnswer.value = fresh !== null && !failure
    lastLoadedAt.value = Date.now()
    if (hasFullAnswer.value) answeredAt.value = lastLoadedAt.value
    void storeUnseenRows(STORES.PRIMARY_SCREENINGS, listed, stored, '[PSR]')
  }

  const {
    loading,
    reload: loadPrimaryReport,
    startOver,
  } = useLiveLoad(
    async asking => {
      await load(asking).catch(error => console.warn('[PSR] load error', errorText(error)))
      if (!asking.signal.aborted) ready.value = true
    },
    {
      alsoOffline: true,
      onLate() {
        loadError.value = noAnswer()
        ready.value = true
      },
    },
  )
  watch([() => filters.period, () => filters.poe], startOver)

  function poeLabel(code: string | null | undefined) {
    if (!code) return ALL_POES
    return placeName(code === user.poe_code ? user.poe_name : null, code, POE_NOT_NAMED)
  }

  const figures = computed(() => {
    const inScope = rowsInScope(rows.value, filters)
    const isListed = answer.value?.isListed ?? false
    const all = primaryFigures(inScope, range.value, totals.value, cutDay.value, isListed)
    return isNational ? all : { ...all, poeRows: [] }
  })

  const poeOptions = computed(() =>
    isNational
      ? poesOf(rows.value)
          .map(value => ({ value, label: poeLabel(value) }))
          .sort((a, b) => a.label.localeCompare(b.label))
      : null,
  )

  const scope = computed((): ReportScope => {
    const poe = isNational ? filters.poe : user.poe_code
    if (poe) return { level: 'POE', label: poeLabel(poe) }
    return isNational ? { level: 'NATIONAL', label: ALL_POES } : areaOfUser(user)
  })

  return reactive({
    filters,
    range,
    scope,
    poeOptions,
    figures,
    partial: computed(() => answer.value?.partial ?? null),
    totalsInUse: computed(() => totals.value !== null),
    /** The screenings in hand are only the newest of the period. */
    newestOnly: computed(() => (cutDay.value ?? '') >= range.value.from),
    hasFullAnswer,
    answeredAt,
    loading,
    ready,
    loadError,
    lastLoadedAt,
    loadPrimaryReport,
    poeLabel,
  })
}
