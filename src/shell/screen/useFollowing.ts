import { useDocumentVisibility, whenever } from '@vueuse/core'
import { serverToday } from '@/records/time/calendar'
import { localDateKey } from '@/records/time/timeText'
import { isOnline } from './isOnline'
import { usePoll } from './usePoll'
import { useView } from './useView'

const FOLLOW_MS = 30_000

interface Following {
  /** Runs in place of `reload` at the first showing and at each return. */
  enter?: () => unknown
  /** 0 asks again only when something calls for it. */
  everyMs?: number
}

const today = () => `${serverToday()} ${localDateKey(Date.now())}`

/**
 * Keeps a screen true of what others can change: it reloads at each showing, when the network
 * returns, when the phone wakes, at the start of a new day and, with a network, every `everyMs`.
 * A reload is silent: what is typed, opened or scrolled to stays. Without a network it shows the
 * phone's own copy and asks nobody.
 */
export function useFollowing(
  reload: () => unknown,
  { enter = reload, everyMs = FOLLOW_MS }: Following = {},
) {
  const visibility = useDocumentVisibility()
  const isAwake = () => visibility.value === 'visible'
  let dayShown = ''

  function show(work: () => unknown) {
    dayShown = today()
    return work()
  }

  const { isShown } = useView({ enter: () => show(enter) })
  whenever(
    () => isAwake() && isOnline.value,
    () => isShown.value && show(reload),
  )
  usePoll(() => {
    const isDue = everyMs > 0 && isAwake() && isOnline.value
    return (isDue || dayShown !== today()) && show(reload)
  }, everyMs || FOLLOW_MS)
  return { isShown }
}
