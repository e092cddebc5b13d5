import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage } from '@/records/keyValueStorage'

export type TourIcon = 'sparkles' | 'settings' | 'call' | 'lock' | 'information-circle'

/** One card of a tour. Its texts are English: the card translates them. */
export interface TourStep {
  /** The element that the card points at, by its id or else by a style selector. */
  elementId: string | null
  selector: string | null
  title: string
  body: string
  icon: TourIcon | null
  ctaLabel: string
}

export type TourEvent = { type: 'run'; steps: TourStep[] } | { type: 'dismiss' }

const TOUR_EVENT = 'tour-event'

/** Leads through the steps, from any screen. A running tour gives way. */
export function runTour(steps: readonly Partial<TourStep>[]) {
  if (!Array.isArray(steps) || !steps.length) return
  const filled = steps.map(
    (step: Partial<TourStep> | undefined, index): TourStep => ({
      elementId: step?.elementId ?? null,
      selector: step?.selector ?? null,
      title: step?.title ?? '',
      body: step?.body ?? '',
      icon: step?.icon ?? null,
      ctaLabel: step?.ctaLabel || (index === steps.length - 1 ? 'Got it' : 'Next'),
    }),
  )
  emitAppEvent(TOUR_EVENT, { type: 'run', steps: filled } satisfies TourEvent)
}

export function dismissTour() {
  emitAppEvent(TOUR_EVENT, { type: 'dismiss' } satisfies TourEvent)
}

/** Shows a hint the first time that this phone comes by; false when it was shown before. */
export function showSpotlightOnce(id: string, step: Partial<TourStep>): boolean {
  const key = `tour.seen.${id}`
  if (!id || wasSeen(key)) return false
  runTour([step])
  deviceStorage.set(key, '1')
  return true
}

/** A phone that cannot remember would show the same hint at every visit: it counts as seen. */
function wasSeen(key: string) {
  try {
    return localStorage.getItem(key) === '1'
  } catch {
    return true
  }
}

/** Listens for tours that start and end; the result stops that. */
export function onTourEvent(listener: (event: TourEvent) => void): () => void {
  return onAppEvent(TOUR_EVENT, detail => {
    if (!isTourEvent(detail)) return
    try {
      listener(detail)
    } catch {
      // A tour must never disturb the screen that started it.
    }
  })
}

function isTourEvent(detail: unknown): detail is TourEvent {
  if (!isRecord(detail)) return false
  return detail.type === 'dismiss' || (detail.type === 'run' && Array.isArray(detail.steps))
}
