import { useDocumentVisibility, whenever } from '@vueuse/core'
import { serverToday } from '@/records/time/calendar'
import { localDateKey } from '@/records/time/timeText'
import { isOnline } from './isOnline'
import { usePoll } from './usePoll'
import { useView } from './useView'

const FOLLOW_MS = 30_000

/** For `run` of `useLatest`: nobody has asked for what follows by itself. */
export interface Reloading {
  silent?: boolean
}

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
 * All but the showings are silent: what is typed, opened or scrolled to stays. Without a network a
 * reload shows the phone's own copy and asks nobody.
 */
export function useFollowing(
  reload: (how?: Reloading) => unknown,
  { enter = reload, everyMs = FOLLOW_MS }: Following = {},
) {
  const visibility = useDocumentVisibility()
  const isAwake = () => visibility.value === 'visible'
  let dayShown = ''
  let running = 0

  async function show(work: () => unknown) {
    dayShown = today()
    running += 1
    try {
      await work()
    } finally {
      running -= 1
    }
  }

  const { isShown } = useView({ enter: () => show(() => enter()) })
  const follow = () => show(() => reload({ silent: true }))
  whenever(
    () => isAwake() && isOnline.value,
    () => isShown.value && follow(),
  )
  usePoll(() => {
    // On a slow line, turns that begin the reading anew would never let it end.
    if (running > 0) return
    const isDue = everyMs > 0 && isAwake() && isOnline.value
    return (isDue || dayShown !== today()) && follow()
  }, everyMs || FOLLOW_MS)
  return { isShown }
}
