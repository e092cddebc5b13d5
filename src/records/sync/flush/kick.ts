import { errorText } from '../../logger/errorText'
import { mayBeOnline } from '../engineState'
import { debugLine } from '../syncEvents'

const KICK_DEBOUNCE_MS = 350

type Flush = (reason: string) => Promise<unknown>

let flush: Flush | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** The flush runs the pushes, and a push may ask for a flush: so it is handed in. */
export function kickRuns(run: Flush) {
  flush = run
}

/** Asks for a flush soon. A burst of requests makes one flush, with the reason of the first. */
export function kick(reason = 'kick') {
  if (!mayBeOnline() || timer !== undefined) return
  timer = setTimeout(async () => {
    timer = undefined
    try {
      await flush?.(reason)
    } catch (error) {
      debugLine('flush threw', errorText(error))
    }
  }, KICK_DEBOUNCE_MS)
}
