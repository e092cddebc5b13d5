import { useIntervalFn, useTimeoutFn } from '@vueuse/core'
import { formatTime } from '@/records/time/timeText'
import { tf } from '@/shell/language/translate'
import { hapticCritical, hapticLight } from '@/shell/plugins/haptics'
import { playTone } from '@/shell/plugins/tone'
import { useView } from '@/shell/screen/useView'
import type { ReadAloud } from '../aids/readAloud'
import type { ShiftHistory } from '../aids/shiftHistory'
import type { ScanState } from '../scanState'
import type { ResultCard } from './resultCard'

export const DWELL_MS = 2600
const DWELL_CHECK_MS = 250

/** Nothing has come of these yet, so they are no scan of the shift. */
const UNDECIDED = new Set<ResultCard['nextAction']>(['VERIFY_ONLY', 'DECIDE', 'OFFLINE'])

const playResultTone = (hertz: number, ms: number) =>
  playTone(hertz, ms, 0, 'sine', { gain: 0.05, steady: true })

const SIGNALS: Record<NonNullable<ResultCard['signal']>, () => void> = {
  saved: hapticLight,
  cleared() {
    hapticLight()
    playResultTone(880, 120)
  },
  referred() {
    hapticCritical()
    setTimeout(hapticCritical, 180)
  },
  stop: hapticCritical,
  invalid: () => playResultTone(240, 220),
}

interface Needs {
  history: ShiftHistory
  readAloud: ReadAloud
  /** The screen is in front, and the application too. */
  isWatched(): boolean
  nextTraveller(): void
}

/** Shows a card, and takes it away again if it is one that needs no answer. */
export function useCardDisplay(state: ScanState, needs: Needs) {
  const { history, readAloud } = needs
  const timer = useTimeoutFn(endDwell, DWELL_MS, { immediate: false })
  // A dwell that ran out in the background ends as soon as the officer looks again.
  const check = useIntervalFn(endDwell, DWELL_CHECK_MS, { immediate: false })
  const { isShown } = useView({ leave: stopDwell })

  function stopDwell() {
    timer.stop()
    check.pause()
  }

  function endDwell() {
    if (timer.isPending.value || !needs.isWatched()) return
    stopDwell()
    if (state.screen === 'result') needs.nextTraveller()
  }

  function presentCard(card: ResultCard) {
    stopDwell()
    const { ref, title, kind, rows = [] } = card
    const earlier = history.earlierScan(ref)
    const seen =
      earlier &&
      tf('You scanned this pass at {time} — {verdict}', {
        time: formatTime(earlier.t),
        verdict: earlier.verdict,
      })
    if (ref && !UNDECIDED.has(card.nextAction)) {
      history.recordHistory(ref, title, kind, Boolean(earlier))
    }
    if (card.signal) SIGNALS[card.signal]()
    readAloud.speakResult([title, ...rows.map(({ k, v }) => `${k}: ${v}`)].join('. '))
    state.card = { ...card, seen }
    state.screen = 'result'
    if (card.dwell && isShown.value) {
      timer.start()
      check.resume()
    }
  }

  return { presentCard, stopDwell, isDwelling: check.isActive }
}
