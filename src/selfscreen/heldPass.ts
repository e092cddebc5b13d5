import { referenceOf } from './passText'

/** Longer than a camera fails to read a code that is held before it. */
const GONE_MS = 4000
/** While the officer read the card, no camera looked; but nobody holds a pass up for longer. */
const LONGEST_CARD_MS = 120_000

/** The last pass that was recorded or saved, and when a camera may last have had it in view. */
let done: { ref: string; seenAt: number } | null = null

/** Its traveller may still hold it up when the next one is looked for. */
export function passIsDone(ref: string) {
  done = { ref, seenAt: Date.now() }
}

/** For a camera that begins to look: it cannot know yet whether the pass has gone. */
export function beginLooking() {
  if (done && Date.now() - done.seenAt < LONGEST_CARD_MS) done.seenAt = Date.now()
}

/** Whether what a camera saw at that time is the pass that is done, and had not been away since. */
export function isStillHeldUp(token: string, seenAt = Date.now()) {
  if (done?.ref !== referenceOf(token)) return false
  const wasGone = seenAt - done.seenAt > GONE_MS
  done.seenAt = seenAt
  return !wasGone
}
