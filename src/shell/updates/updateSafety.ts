import { CAPTURE_DRAFT_KEY, CASE_DRAFT_PREFIX } from '@/records/storageKeys'
import { isSafeRoute, isScreenBlocked, watchPrinting } from './screenState'

const IDLE_MS = 120_000
const INTERACTIONS = ['pointerdown', 'keydown', 'touchstart', 'input']

/** When an update is tried: right after the start, or later while nobody uses the phone. */
export type UpdateMoment = 'launch' | 'idle'

let hasInteracted = false
let lastInteractionAt = Date.now()

function noteInteraction() {
  hasInteracted = true
  lastInteractionAt = Date.now()
}

export function watchActivity() {
  for (const name of INTERACTIONS)
    window.addEventListener(name, noteInteraction, { capture: true, passive: true })
  watchPrinting()
}

/** Whether the application can start again without anybody losing work or noticing much. */
export function isSafeToApplyUpdate(moment: UpdateMoment) {
  if (!isSafeRoute() || hasDraft() || isScreenBlocked()) return false
  return moment === 'launch' ? !hasInteracted : Date.now() - lastInteractionAt >= IDLE_MS
}

/** Doubt counts as a draft. */
function hasDraft() {
  try {
    const { length } = sessionStorage
    if (!Number.isFinite(length)) return true
    return Array.from({ length }, (_, index) => sessionStorage.key(index) ?? '')
      .filter(key => key === CAPTURE_DRAFT_KEY || key.startsWith(CASE_DRAFT_PREFIX))
      .some(key => sessionStorage.getItem(key))
  } catch {
    return true
  }
}
