/*
 * Holds the chosen period of the dashboard and derives its date range and labels from it. Presets
 * and custom dates both end in `choose`, which closes the panel and then calls `onChosen` to load.
 * The range depends on the stored `now`, so it moves with the day when `followClock` is called and
 * not by itself.
 */
import { computed, reactive, ref } from 'vue'
import { ALL_TIME_START, isDateKey, MONTH_OPTIONS, serverToday } from '@/records/time/calendar'
import { t } from '@/shell/language/translate'
import { formatShortDay, yearOf } from '../../dayText'
import { type CustomPeriod, periodRange } from '../../periodRange'

export const PERIOD_LABELS = {
  today: 'Today',
  '7d': 'Last 7 days',
  '14d': 'Last 14 days',
  '30d': 'Last 30 days',
  '90d': 'Last 90 days',
  all: 'All time',
  this_month: 'This month',
  last_month: 'Last month',
  this_year: 'This year',
}

type PresetPeriod = keyof typeof PERIOD_LABELS

const USUAL_PERIOD = '30d'

/**
 * A function, so that each reset gets a new object and none shares the reactive one.
 */
const noDates = (): Required<CustomPeriod> => ({
  date: '',
  month: null,
  year: null,
  from: '',
  to: '',
})

/** The dashboard's period. `onChosen` hears each choice that is meant to be loaded. */
export function usePeriodFilter(onChosen: () => Promise<void>) {
  const activeFilter = ref<PresetPeriod | 'custom'>(USUAL_PERIOD)
  const showAdvFilter = ref(false)
  // The range reads these fields directly. While "custom" is in force, a change to them moves the
  // range before it is applied.
  const custom = reactive(noDates())
  const now = ref(Date.now())

  const todayKey = computed(() => serverToday(now.value))
  const range = computed(() => periodRange(activeFilter.value, { now: now.value, custom }))
  const shortDay = (key: string) => formatShortDay(key, todayKey.value)

  function labelIn(language: (english?: string) => string) {
    if (activeFilter.value !== 'custom') return language(PERIOD_LABELS[activeFilter.value])
    const { date, month, year } = custom
    if (isDateKey(date)) return shortDay(date)
    // A month is compared with null so that a month of 0 is kept. February without a year gives
    // just its name; with neither, the two ends of the range are named.
    const monthAndYear = [month !== null && language(MONTH_OPTIONS[month]), year].filter(Boolean)
    return monthAndYear.join(' ') || `${shortDay(range.value.from)} – ${shortDay(range.value.to)}`
  }

  function periodDayLabel(key: string) {
    // A start in 2000 or earlier stands for "no limit" and is not shown as a date.
    return key && yearOf(key) <= yearOf(ALL_TIME_START) ? t('the first record') : shortDay(key)
  }

  function choose(key: PresetPeriod | 'custom') {
    // Set before `onChosen` is called, so that the load it starts sees the new range.
    activeFilter.value = key
    showAdvFilter.value = false
    return onChosen()
  }

  function setFilter(key: PresetPeriod) {
    // A preset forgets the custom dates, so the panel is empty when it is next opened.
    Object.assign(custom, noDates())
    return choose(key)
  }

  return {
    activeFilter,
    showAdvFilter,
    custom,
    todayKey,
    range,
    filterLabel: computed(() => labelIn(t)),
    englishLabel: computed(() => labelIn((english = '') => english)),
    periodDayLabel,
    setFilter,
    clearFilters: () => setFilter(USUAL_PERIOD),
    // Unlike a preset, this keeps the dates, as they are the choice.
    applyCustomPeriod: () => choose('custom'),
    /** A page that is kept over midnight must not call yesterday "Today". */
    followClock() {
      now.value = Date.now()
    },
  }
}
