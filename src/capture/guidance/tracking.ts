import { InstructionDwell } from './guideCapture'
import { QuadTracker } from './quadTracker'
import { TextSteadiness } from './textSteadiness'

/** A time that lies far back on any clock. */
export const NEVER = Number.NEGATIVE_INFINITY

const untracked = () => ({
  outline: new QuadTracker(),
  text: new TextSteadiness(),
  dwell: new InstructionDwell(),
  /** One automatic capture a document: the next needs the outline to be lost first. */
  armed: true,
  lastPartialAt: NEVER,
  partialRunAt: NEVER,
  /** When a health pass was last seen that is recorded already. */
  donePassAt: NEVER,
  /** What the last frames read as, and how many in a row. */
  streak: { key: '', count: 0 },
})

/** What the guidance remembers from frame to frame. */
export const tracking = untracked()

export function resetTracking() {
  Object.assign(tracking, untracked())
}

/** For another look at what is before the camera. */
export function rearm() {
  tracking.armed = true
  tracking.dwell = new InstructionDwell()
}
