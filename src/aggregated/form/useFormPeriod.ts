import { computed, reactive, ref, shallowRef } from 'vue'
import { isDateKey } from '@/records/time/calendar'
import { localDateKey } from '@/records/time/timeText'
import { t } from '@/shell/language/translate'
import type { Period } from '../model/periods'

export const today = () => localDateKey(Date.now())

/** The two dates of the form, as typed and as far as they make a period. */
export function useFormPeriod() {
  const dates = reactive<Period>({ start: '', end: '' })
  /** The period of the figures. Dates that are being changed count once they are taken. */
  const reportPeriod = shallowRef<Period | null>(null)
  const isChecked = ref(false)

  // A date that is typed gets past the input's own limit.
  const isAhead = (date: string) => date !== '' && (!isDateKey(date) || date > today())
  const isTaken = (date: string) => date !== '' && !isAhead(date)
  const areTaken = () => isTaken(dates.start) && isTaken(dates.end)
  const period = computed(() => (areTaken() && dates.start <= dates.end ? { ...dates } : null))

  function messageOf(date: string) {
    if (isAhead(date)) return t('Cannot be after today')
    return isChecked.value && date === '' ? t('Required') : ''
  }

  const periodMessages = computed(() => {
    const isReversed = isChecked.value && areTaken() && !period.value
    return {
      start: messageOf(dates.start),
      end: isReversed ? t('Must be on or after the start date') : messageOf(dates.end),
    }
  })

  /** The period when it is sound; from now on the dates say what is wrong with them. */
  function checkPeriod() {
    isChecked.value = true
    return period.value
  }

  function setPeriod(chosen: Period | null) {
    reportPeriod.value = chosen
    dates.start = chosen?.start ?? ''
    dates.end = chosen?.end ?? ''
    isChecked.value = false
  }

  return { dates, period, reportPeriod, periodMessages, checkPeriod, setPeriod }
}
