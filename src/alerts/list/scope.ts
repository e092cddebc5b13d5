import type { SessionUser } from '@/records/access/session'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { looseText } from '@/records/values'
import { lookupPoeName } from '@/shell/wording'
import { alertRoleScope } from '../escalation/ladder'

/** A shorter key would lie in too many names by chance. */
const SHORTEST_PART = 4

type Placed = ServerAlertRow | SessionUser

/** The place that decides for each kind of scope; the nation needs none. */
const PLACE_OF = new Map<string, (of: Placed) => unknown>([
  ['POE', of => of.poe_code],
  ['DISTRICT', of => of.district_code],
  ['PHEOC', of => of.province_code || of.pheoc_code],
])

function placeKey(text: string) {
  return text.toLowerCase().replace(/\b(?:district|province)\b|[^a-z0-9]/g, '')
}

const keysOf = (place: string) => [place, lookupPoeName(place)].map(placeKey).filter(Boolean)
const liesIn = (part: string, whole: string) => part.length >= SHORTEST_PART && whole.includes(part)

/** Codes and names of one place are written in many ways. An empty place matches every place. */
export function placesMatch(a: string, b: string) {
  if (!a || !b) return true
  return keysOf(a).some(x => keysOf(b).some(y => x === y || liesIn(x, y) || liesIn(y, x)))
}

/** Makes the test of which stored alerts a user sees; it compares each place only once. */
export function scopeTestFor(user: SessionUser) {
  const placeOf = PLACE_OF.get(alertRoleScope(user).kind)
  const verdicts = new Map<string, boolean>()
  const isUser = (id: unknown) => String(id) === String(user.id)

  return function isAlertInUserScope(alert: ServerAlertRow) {
    const isOwn =
      isUser(alert.cached_for_user_id) || (!alert.id && isUser(alert.created_by_user_id))
    if (isOwn || !placeOf) return true
    const place = looseText(placeOf(alert))
    const verdict = verdicts.get(place) ?? placesMatch(place, looseText(placeOf(user)))
    verdicts.set(place, verdict)
    return verdict
  }
}
