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

/**
 * Whether what a camera reads is the pass that is done, which had not been out of view when the
 * picture was taken. While that was being read, no other one was looked at.
 */
export function isStillHeldUp(token: string, takenAt = Date.now()) {
  if (done?.ref !== referenceOf(token)) return false
  const wasGone = takenAt - done.seenAt > GONE_MS
  done.seenAt = Date.now()
  return !wasGone
}
