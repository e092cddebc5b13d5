/*
 * Loads one report template by its id for a form. The phone's copy goes to `take` first, so the
 * form can open before the server answers, and the server's version follows through the same
 * `take`. A bad id, a withdrawn template or no copy anywhere ends in `giveUp`, which shows a toast
 * and starts the timer back to the hub. Entering the view starts the load, and leaving it stops
 * both load and timer.
 */
import { useTimeoutFn } from '@vueuse/core'
import { ref } from 'vue'
import { askPatiently } from '@/records/server/askPatiently'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { type AggregatedTemplate, readTemplate, templateRow } from '../model/template'
import { HUB_PATH } from '../paths'
import { countryOf } from '../requests'
import { cachedTemplate, cacheTemplate } from '../templateCache'
import { toast } from '../toast'
import { useLeave } from '../useLeave'

const RETURN_MS = 800
const RETURN_WHEN_RETIRED_MS = 1200

/** Hands over the phone's copy and then the server's; without either, leads back to the hub. */
export function useFormTemplate(id: number, take: (template: AggregatedTemplate) => Promise<void>) {
  const user = useUser()
  const leaveFor = useLeave()
  const { run, cancel } = useLatest()
  const isLoading = ref(true)
  const returnMs = ref(RETURN_MS)
  const wayBack = useTimeoutFn(() => leaveFor(HUB_PATH, { replace: true }), returnMs, {
    immediate: false,
  })

  function giveUp(why: string, colour: 'danger' | 'warning' = 'danger', afterMs = RETURN_MS) {
    toast(why, colour)
    // Must be set before `start`, which reads the delay at that moment.
    returnMs.value = afterMs
    wayBack.start()
  }

  /** Null when the server says nothing of use: the phone's copy then stands. */
  async function askServer(signal: AbortSignal) {
    if (!isOnline.value) return null
    const answer = await askPatiently(`/aggregated-templates/${id}`, {
      query: { user_id: user.id },
      signal,
    })
    const sent = templateRow(answer.data)
    // Without a row the status becomes the text 'undefined', which is not in the list, so an
    // unreadable answer does not count as a withdrawal.
    const isWithdrawn = answer.status === 404 || ['DRAFT', 'RETIRED'].includes(String(sent?.status))
    return isWithdrawn ? 'withdrawn' : sent
  }

  async function loadReportTemplate(signal: AbortSignal) {
    // Turns away NaN, Infinity, zero and negative ids before the cache or the server is asked.
    if (!(Number.isFinite(id) && id > 0)) {
      return giveUp(t('Report form not found · Going back to Reports'))
    }
    const cached = await cachedTemplate(id)
    if (cached) {
      await take(cached)
      isLoading.value = false
    }
    const sent = await askServer(signal)
    // After leaving, a late answer must not show a toast or start the timer.
    if (signal.aborted) return
    if (sent === 'withdrawn') {
      const why = t('This report form was retired by your administrator · Going back to Reports')
      giveUp(why, 'warning', RETURN_WHEN_RETIRED_MS)
    } else if (sent) {
      // A copy that cannot be kept is only missed the next time without a network.
      cacheTemplate(sent, countryOf(user)).catch(() => {})
      await take(readTemplate(sent))
    } else if (!cached) {
      giveUp(t('Report form not on this phone yet · Going back to Reports — refresh there'))
    }
  }

  useView({
    enter: () => run(loadReportTemplate, () => (isLoading.value = false)),
    leave() {
      cancel()
      wayBack.stop()
    },
  })
  return { isLoading }
}
