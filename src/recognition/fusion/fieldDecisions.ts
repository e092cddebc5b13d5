/*
 * Settles one value for each field of a capture by fixed rules instead of a weighted vote. The
 * passes of the session are regrouped as observations by field, and a context of issuer, document
 * code, personal numbers and earlier dates is drawn from them before any field is answered. Each
 * field then goes through the same path: an officer's entry ends the matter, otherwise unfit
 * readings are dropped and the remaining sources are judged by the kind of field. The rule number
 * in the result tells which branch answered. Nothing is kept between calls.
 */
import type { FieldDecision } from '../fieldEvidence'
import { type CapturePass, passesOfSession } from './capturePass'
import {
  collectObservations,
  type FieldObservation,
  isFromZone,
  type RankedValue,
  rankObservations,
} from './fieldObservations'
import {
  HEALTH_FIELDS,
  isKnownCode,
  isPlausibleValue,
  normalizeFieldValue,
  TRAVEL_FIELDS,
} from './fieldValues'
import { isMisplacedPrint } from './misplacedPrint'

const NUMBER_AND_DATE_FIELDS = ['documentNumber', 'dateOfBirth', 'dateOfExpiry']
const NAME_AND_CODE_FIELDS = [
  'surname',
  'givenNames',
  'fullName',
  'sex',
  'nationality',
  'issuingState',
]

/** Decided in every capture, even when nothing read them. */
export const DECIDED_FIELDS = [...NUMBER_AND_DATE_FIELDS, ...NAME_AND_CODE_FIELDS, 'personalNumber']

/** What the whole capture tells about the document. */
interface DocumentContext {
  observations: Map<string, FieldObservation[]>
  issuerCode: string | null
  documentCode: string | null
  /** In the comparison form of a document number. */
  personalNumbers: string[]
  /** Of birth and of issue: no document expires on them. */
  earlierDates: (string | null)[]
}

type Verdict = Pick<FieldDecision, 'value' | 'state' | 'rule'>

const verdict = (
  ranked: RankedValue | undefined,
  state: FieldDecision['state'],
  rule: number,
): Verdict => ({ value: ranked?.value ?? null, state, rule })

/** The rules' answer for each field: which value counts, and how far it may be trusted. */
export function decideFields(
  passes: CapturePass[],
  session: string | null,
): Record<string, FieldDecision> {
  const inSession = passesOfSession(passes, session)
  const observations = collectObservations(inSession)
  const context = documentContext(inSession, observations)
  // The fixed fields come first, so a field nobody read still gets an answer, with state missing;
  // fields that were read but aren't in the list are added after them.
  const fields = new Set([...DECIDED_FIELDS, ...observations.keys()])
  return Object.fromEntries(
    [...fields].map(field => [field, decideField(field, observations.get(field) ?? [], context)]),
  )
}

function documentContext(
  passes: CapturePass[],
  observations: Map<string, FieldObservation[]>,
): DocumentContext {
  // Taken from the passes, not the observations, because the code as it was read is preferred to
  // the value. When readings differ, the first in code unit order counts, so the order of the
  // passes can't change the result.
  const issuers = passes
    .filter(({ source }) => source === 'mrz' || source === 'chip')
    .flatMap(({ values }) => values)
    .flatMap(({ key, value, raw }) => (key === 'issuingState' && value ? [raw || value] : []))
  const codes = (observations.get('documentCode') ?? []).filter(isFromZone)
  const personalNumbers = observations.get('personalNumber') ?? []
  // The context is built in two steps because decideField needs one to decide the dates that
  // belong in it. The empty list does no harm meanwhile: only dateOfExpiry looks at earlierDates,
  // and the dates decided here are those of birth and issue.
  const context: DocumentContext = {
    observations,
    issuerCode: issuers.sort()[0] ?? null,
    documentCode: rankObservations(validOrAll(codes))[0]?.value ?? null,
    personalNumbers: personalNumbers.map(({ value }) =>
      normalizeFieldValue('documentNumber', value),
    ),
    earlierDates: [],
  }
  const earlierDates = ['dateOfBirth', 'dateOfIssue'].map(
    field => decideField(field, observations.get(field) ?? [], context).value,
  )
  return { ...context, earlierDates }
}

/**
 * Narrows to checked readings where there are some; without them the list comes back as it was, so
 * it is empty only for empty input.
 */
function validOrAll(observations: FieldObservation[]): FieldObservation[] {
  const valid = observations.filter(observation => observation.valid)
  return valid.length > 0 ? valid : observations
}

function decideField(
  field: string,
  observations: FieldObservation[],
  context: DocumentContext,
): FieldDecision {
  const typed = observations.filter(({ source }) => source === 'manual')
  if (typed.length > 0) {
    // The highest counter wins, so pass 3 replaces pass 2 whatever the array order. Observations
    // hold no empty values, so an entry that was cleared doesn't count here and an earlier typed
    // value stays in force.
    const latest = typed.reduce((last, entry) => (entry.seq > last.seq ? entry : last))
    const others = observations.filter(({ source }) => source !== 'manual')
    // Earlier typed values are left out of the alternatives; only what other sources read is
    // offered beside the officer's value.
    return withAlternatives({ value: latest.value, state: 'typed', rule: 1 }, others, latest.norm)
  }
  // Dropped readings are gone for good: they can neither win nor show up among the alternatives.
  const admitted = observations
    .filter(observation => isAdmitted(field, observation, context))
    .filter(observation => !isMisplacedPrint(field, observation, context.observations))
  const decided = decideBySources(field, admitted, context)
  return withAlternatives(decided, admitted, normalizeFieldValue(field, decided.value ?? ''))
}

function withAlternatives(
  decided: Verdict,
  observations: FieldObservation[],
  decidedNorm: string,
): FieldDecision {
  const others = rankObservations(observations).filter(({ norm }) => norm !== decidedNorm)
  return { ...decided, alternatives: others.map(({ value }) => value) }
}

function isAdmitted(field: string, { source, norm }: FieldObservation, context: DocumentContext) {
  // A personal number printed on the page is easily taken for the document's.
  if (field === 'documentNumber') return source !== 'viz' || !context.personalNumbers.includes(norm)
  // So is the date that stands beside the expiry.
  if (field === 'dateOfExpiry') return source !== 'viz' || !context.earlierDates.includes(norm)
  // Health fields count only from a barcode or the chip, so a printed vaccine leaves the field
  // missing. Fields of other kinds pass from any source.
  return !HEALTH_FIELDS.includes(field) || source === 'barcode' || source === 'chip'
}

function decideBySources(
  field: string,
  observations: FieldObservation[],
  context: DocumentContext,
): Verdict {
  const [first] = rankObservations(observations)
  if (!first) return verdict(undefined, 'missing', 9)
  // Comes before the chip and check digit rules, so a travel field takes the top ranked value and
  // never gets beyond the state read.
  if (TRAVEL_FIELDS.includes(field)) return verdict(first, 'read', 7)

  const byChip = chipProvenDecision(observations)
  if (byChip) return byChip
  if (NUMBER_AND_DATE_FIELDS.includes(field))
    return decideNumberOrDate(field, observations, context)
  if (NAME_AND_CODE_FIELDS.includes(field)) return decideNameOrCode(field, observations)
  return verdict(first, 'read', HEALTH_FIELDS.includes(field) ? 8 : 2)
}

function chipProvenDecision(observations: FieldObservation[]): Verdict | null {
  // Two different values that are both proven contradict each other, so the better ranked one is
  // only read, under rule 3; a single one is verified.
  const [first, second] = rankObservations(observations.filter(({ chipProven }) => chipProven))
  if (!first) return null
  return second ? verdict(first, 'read', 3) : verdict(first, 'verified', 1)
}

function decideNumberOrDate(
  field: string,
  observations: FieldObservation[],
  { issuerCode, documentCode }: DocumentContext,
): Verdict {
  const isPlausible = ({ norm }: RankedValue) =>
    isPlausibleValue(field, norm, issuerCode, documentCode)
  // Held checks count only from the zone or the chip here; a barcode or printed reading with
  // checks can still win below, but never as verified.
  const valid = rankObservations(observations.filter(seen => seen.valid && isFromZone(seen)))
  const [first] = valid

  if (!first) {
    // Without a checked value, the best ranked plausible one is taken. If none is plausible the
    // best ranked stays, so a reading is still reported rather than lost.
    const read = rankObservations(observations)
    return verdict(read.find(isPlausible) ?? read[0], 'read', 2)
  }
  if (valid.length === 1) {
    // Either a second frame or plausibility is enough. With 2026-03-01 as today, an expiry of
    // 2099-12-31 lies beyond the 20 year limit: seen in one frame it is read, in two it is
    // verified.
    const isCertain = first.frames >= 2 || isPlausible(first)
    return verdict(first, isCertain ? 'verified' : 'read', 2)
  }
  return verdict(settleValidValues(valid, observations) ?? first, 'read', 3)
}

/** Of several values whose check digits hold, the only one with a further point in its favour. */
function settleValidValues(
  valid: RankedValue[],
  observations: FieldObservation[],
): RankedValue | undefined {
  const printed = observations.filter(({ source }) => source === 'viz').map(({ norm }) => norm)
  const points: ((candidate: RankedValue) => boolean)[] = [
    candidate => candidate.observations.some(({ source }) => source === 'chip'),
    candidate => printed.includes(candidate.norm),
    candidate => candidate.observations.some(({ repairs }) => repairs === 0),
  ]
  // The points are tried in order, and one that fits no value or several is passed over. For AB1
  // and AB7, both checked in the zone, with AB7 also printed, the chip point fits neither and the
  // print point fits only AB7, which wins. If no point singles one out, the caller falls back to
  // the best ranked.
  return points.map(hasPoint => valid.filter(hasPoint)).find(({ length }) => length === 1)?.[0]
}

function decideNameOrCode(field: string, observations: FieldObservation[]): Verdict {
  // Existence goes before source strength: with KEM from the zone and KEN in print, only KEN is a
  // state, so the zone's reading is set aside. Names pass this test unchanged, as only states and
  // sex are restricted.
  const known = observations.filter(({ norm }) => isKnownCode(field, norm))
  const kept = known.length > 0 ? known : observations
  // Checked zone readings come first, then zone readings of any kind, and other sources only when
  // the zone gave nothing that was kept.
  const fromZone = validOrAll(kept.filter(isFromZone))
  const [first] = rankObservations(fromZone.length > 0 ? fromZone : kept)
  return verdict(first, 'read', 4)
}
