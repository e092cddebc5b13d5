/*
 * Turns the raw events of the sync engine into lines ready to show, each with a time, a name, a
 * detail and a tone. The events are filtered, cut to a maximum and put in reverse order before any
 * text is made. Payloads are of unknown shape, so they are checked or softened to text on the way.
 */
import { isRecord } from '@/records/guards'
import type { SyncEvent } from '@/records/sync'
import { looseText } from '@/records/values'
import type { Tone } from '@/shell/theme/tone'
import { shortId } from '../centreStores'

const MOST_LINES = 50

/** The first that the event's name matches. */
const TONES: [RegExp, Tone][] = [
  [/synced|phase/, 'success'],
  [/aborted|skipped/, 'warning'],
  [/flush-start/, 'info'],
  [/flush-end/, 'success'],
]

/**
 * A name that fits no pattern is neutral.
 */
const syncEventTone = (name: string) => TONES.find(([part]) => part.test(name))?.[1] ?? 'neutral'

/** HH:MM:SS of an ISO text, and so in UTC. */
export const utcTime = (iso: string) => iso.slice(11, 19)

/**
 * A payload that is no record becomes an empty one, so callers can destructure it without a check.
 */
const fieldsOf = ({ payload }: SyncEvent) => (isRecord(payload) ? payload : {})

/**
 * Errors are named only for a key that pushed nothing. Keys with neither add no part, and if none
 * is left the text is "no work".
 */
function describeTallies(stats: Record<string, unknown>) {
  const parts = Object.entries(stats).flatMap(([key, tally]) => {
    if (!isRecord(tally)) return []
    if (tally.pushed) return `${key}: pushed ${tally.pushed}`
    return tally.errored ? `${key}: failed ${tally.errored}` : []
  })
  return parts.join(' · ') || 'no work'
}

function describeSyncEvent(event: SyncEvent) {
  const { stats, client_uuid, server_id, reason, why } = fieldsOf(event)
  if (event.event === 'flush-end' && isRecord(stats)) return describeTallies(stats)
  if (!client_uuid) return looseText(reason) || looseText(why)
  const record = shortId(looseText(client_uuid))
  return server_id ? `${record} → ${server_id}` : record
}

/** The newest events first, of one record or of all. */
export function eventLines(events: readonly SyncEvent[], clientUuid: string | null) {
  // The filter comes before the cut, so one record gets its own latest 50 lines, not just its
  // share of the latest 50 overall. Taking the end of the list and then reversing it relies on
  // events arriving oldest first.
  return events
    .filter(event => !clientUuid || fieldsOf(event).client_uuid === clientUuid)
    .slice(-MOST_LINES)
    .reverse()
    .map(event => ({
      time: utcTime(event.at),
      name: event.event,
      detail: describeSyncEvent(event),
      tone: syncEventTone(event.event),
    }))
}
