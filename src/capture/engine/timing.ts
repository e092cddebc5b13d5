import { cap } from './state'

const LOGGED = ['draft', 'saved', 'enriched']

let origin = 0

export function restartTiming() {
  origin = performance.now()
  cap.timing = { start: 0 }
}

/** Only the first time that a capture session reaches a milestone counts. */
export function markTiming(name: string) {
  if (name in cap.timing) return
  cap.timing = { ...cap.timing, [name]: Math.round(performance.now() - origin) }
  if (!LOGGED.includes(name)) return
  console.info(`scan-timing ${JSON.stringify({ session: cap.session, ...cap.timing })}`)
}
