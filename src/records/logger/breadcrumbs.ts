/*
 * Keeps the latest steps in one module-wide list, redacted or cut on the way in, so that log
 * entries can carry them.
 */
import { capAndRedact, capText, safeSerialise } from './redaction'

/** One of the last steps before an entry. */
export interface Breadcrumb {
  t: string
  category: string
  message: string | null
  data: string | null
}

const TRAIL_LENGTH = 30
const trail: Breadcrumb[] = []

export function leaveBreadcrumb(category: string, message: string, data?: unknown) {
  trail.push({
    t: new Date().toISOString(),
    category: (category || 'misc').slice(0, 32),
    message: capAndRedact(message, 400),
    data: capText(safeSerialise(data ?? undefined), 1000),
  })
  // Runs after the push, so the 31st step drops the oldest and 30 remain.
  if (trail.length > TRAIL_LENGTH) trail.shift()
}

export function currentTrail(): Breadcrumb[] {
  // A copy, so that an entry already built does not change when later steps come in.
  return [...trail]
}
