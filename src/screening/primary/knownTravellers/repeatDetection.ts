import { alpha2, trimmedText } from '@/records/values'
import { birthDate, documentKey, nameKey, sexLetter } from './identityValues'
import type { TravellerIdentity } from './travellerKey'

/** A traveller saved again within this time is probably the same person, still at the desk. */
export const REPEAT_WINDOW_MS = 5 * 60_000

export interface TravellerCrossing extends TravellerIdentity {
  traveler_direction?: string | null
  record_status?: string | null
}

interface RepeatOptions<Stored> {
  now?: number
  windowMs?: number
  /** When a record was captured, in epoch milliseconds. */
  timeOf: (record: Stored) => number
}

/** A value that only one side has tells nothing. */
const differ = (a: string | null, b: string | null) => Boolean(a && b && a !== b)

/** A name too short for a key is compared as it is written. */
const comparableName = ({ traveler_full_name: name }: TravellerIdentity) =>
  nameKey(name) ?? trimmedText(name).toLowerCase()

function knownSex({ gender }: TravellerIdentity) {
  const letter = sexLetter(gender)
  return letter === 'X' ? null : letter
}

/** Whether a stored record and the form show one traveller who crosses the same way. */
export function isRepeatOf(
  stored: TravellerCrossing | null | undefined,
  form: TravellerCrossing | null | undefined,
): boolean {
  if (!stored || !form || stored.record_status === 'VOIDED') return false
  if (stored.traveler_direction !== form.traveler_direction) return false
  const nationality = alpha2(form.traveler_nationality_country_code)
  if (differ(alpha2(stored.traveler_nationality_country_code), nationality)) return false

  const storedDocument = documentKey(stored.travel_document_number)
  const document = documentKey(form.travel_document_number)
  if (storedDocument && document) return storedDocument === document

  const name = comparableName(form)
  if (name.length < 2 || name !== comparableName(stored)) return false
  return (
    !differ(birthDate(stored.traveler_dob), birthDate(form.traveler_dob)) &&
    !differ(knownSex(stored), knownSex(form))
  )
}

/** The newest record of the last minutes that shows the traveller on the form. */
export function findRecentRepeat<Stored extends TravellerCrossing>(
  records: readonly Stored[] | null | undefined,
  form: TravellerCrossing,
  { now = Date.now(), windowMs = REPEAT_WINDOW_MS, timeOf }: RepeatOptions<Stored>,
): Stored | null {
  let newest: Stored | null = null
  let newestTime = now - windowMs
  for (const record of records ?? []) {
    const time = timeOf(record)
    const isNewer = newest ? time > newestTime : time >= newestTime
    if (!isNewer || !isRepeatOf(record, form)) continue
    newest = record
    newestTime = time
  }
  return newest
}
