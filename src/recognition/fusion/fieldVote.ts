/*
 * Weighs all readings of a capture against each other and reports, for each field, a winner with
 * its confidence, status and rivals. Readings are first tallied into candidates by their
 * comparison form, so spellings that differ only in case or spacing add up. Once the tally is
 * complete, a merged candidate may join for printed text, and the heaviest wins unless the chip or
 * held check digits prove another. Confidence and status are worked out last, because they need
 * the weights of all candidates. The tallies live only for one call.
 */
import {
  type DraftSource,
  type FieldCheck,
  type FieldEvidence,
  makeFieldEvidence,
} from '../fieldEvidence'
import { type CapturedValue, type CapturePass, passesOfSession } from './capturePass'
import { DATE_FIELDS, normalizeFieldValue } from './fieldValues'

const SOURCE_WEIGHTS: Record<DraftSource, number> = {
  chip: 1,
  mrz: 0.9,
  barcode: 0.8,
  viz: 0.55,
  manual: 1,
  derived: 0.4,
  none: 0,
}
/**
 * Names one source for a value that several read: the first of these that is among them.
 */
const LEADING_SOURCES: DraftSource[] = ['chip', 'manual', 'mrz', 'barcode', 'viz', 'derived']
/**
 * Only these can raise a conflict, on either side; printed and derived readings can't, however
 * heavy.
 */
const STRONG_SOURCES: DraftSource[] = ['chip', 'mrz', 'barcode', 'manual']

/** Fields that a machine-readable zone proves by its check digits. */
const PROVEN_FIELDS = ['documentNumber', 'dateOfBirth', 'dateOfExpiry', 'sex', 'nationality']

const FAILED_CHECK_FACTOR = 0.35
const ALTERNATIVE_FACTOR = 0.1
const MERGED_FACTOR = 0.6
/** A rival with this share of the winner's weight is a conflict. */
const CONFLICT_SHARE = 0.6

/** All readings of a field that come to the same value. */
interface Candidate {
  value: string
  raw: string
  weight: number
  /** Empty while the value is only what a reader might have taken another one for. */
  frames: Set<string>
  sources: Set<DraftSource>
  methods: Set<string>
  checks: FieldCheck[]
}

interface FieldTally {
  /**
   * Counts values actually read; alternatives a reader merely considered are not included.
   */
  readings: number
  candidates: Map<string, Candidate>
}

/** The weighted vote: for each field the value with the most behind it, and its rivals. */
export function voteFields(
  passes: CapturePass[],
  session: string | null,
): Record<string, FieldEvidence> {
  const tallies = new Map<string, FieldTally>()
  for (const pass of passesOfSession(passes, session)) {
    for (const value of pass.values) addReading(tallies, pass, value)
  }
  return Object.fromEntries(
    [...tallies].map(([field, tally]) => [field, evidenceOf(field, tally, session)]),
  )
}

/**
 * A zone reading without a stated confidence weighs 0.9 × 0.7 = 0.63. One failed check is enough
 * to bring it down to about 0.22, and further failures cost nothing more.
 */
export function readingWeight(pass: CapturePass, { confidence, checks = [] }: CapturedValue) {
  const usualConfidence = pass.source === 'chip' || pass.source === 'manual' ? 1 : 0.7
  const passWeight = SOURCE_WEIGHTS[pass.source] * (pass.weight ?? 1)
  const factor = checks.some(check => !check.ok) ? FAILED_CHECK_FACTOR : 1
  return passWeight * (confidence ?? usualConfidence) * factor
}

function addReading(tallies: Map<string, FieldTally>, pass: CapturePass, reading: CapturedValue) {
  const { key, value, raw, checks = [], alternatives = [] } = reading
  // A guess may come without a value and still bring in its alternatives; other passes without a
  // value add nothing.
  if (!value && !pass.isGuess) return
  const tally = tallies.get(key) ?? { readings: 0, candidates: new Map() }
  tallies.set(key, tally)

  // Finds or creates the candidate for a text. The raw text of the first reading stays, and later
  // ones with the same form add to it without replacing it.
  function candidateFor(text: string, firstRaw: string) {
    const form = normalizeFieldValue(key, text)
    const candidate = tally.candidates.get(form) ?? {
      value: form,
      raw: firstRaw,
      weight: 0,
      frames: new Set(),
      sources: new Set([pass.source]),
      methods: new Set([pass.method]),
      checks: [],
    }
    tally.candidates.set(form, candidate)
    return candidate
  }

  const weight = readingWeight(pass, reading)
  const read = value ? candidateFor(value, raw || value) : null
  if (read) {
    tally.readings += 1
    read.weight += weight
    // Frames form a set: two passes of the same frame both add weight but count as one frame for
    // the agreement and the confidence.
    read.frames.add(pass.frame ?? pass.id)
    read.sources.add(pass.source)
    read.methods.add(pass.method)
    read.checks.push(...checks)
  }
  for (const alternative of alternatives) {
    const rival = candidateFor(alternative, alternative)
    // An alternative that normalizes to the value just read gets no bonus, so a reader can't back
    // its own reading twice. Others get a tenth: 0.063 from a zone reading of 0.63.
    if (rival !== read) rival.weight += weight * ALTERNATIVE_FACTOR
  }
}

const isRead = (candidate: Candidate) => candidate.frames.size > 0
const sumOfWeights = (candidates: Candidate[]) =>
  candidates.reduce((sum, { weight }) => sum + weight, 0)

/** The text with the heaviest character at each place; null unless all are of one length. */
function mergeByCharacter(candidates: Candidate[]): string | null {
  const [first] = candidates
  if (!first || candidates.some(({ value }) => value.length !== first.value.length)) return null
  return Array.from({ length: first.value.length }, (_, index) => {
    const weights = new Map<string, number>()
    for (const { value, weight } of candidates) {
      const character = value.charAt(index)
      weights.set(character, (weights.get(character) ?? 0) + weight)
    }
    // The sort is stable, so on equal weights the character met first stays ahead.
    const [heaviest] = [...weights].sort(([, a], [, b]) => b - a)
    return heaviest?.[0]
  }).join('')
}

/** Printed text misread at a different place in each frame: the places outvote one another. */
function mergedCandidate(field: string, candidates: Candidate[]): Candidate | null {
  // Values that another source read as well are left out, so only purely printed ones are merged.
  const printed = candidates.filter(
    candidate => isRead(candidate) && [...candidate.sources].join() === 'viz',
  )
  if (DATE_FIELDS.includes(field) || printed.length < 2) return null
  const value = mergeByCharacter(printed)
  // A merge that only arrives at an existing candidate adds nothing, even if that one was merely
  // an alternative; a second entry would split its weight.
  if (value === null || candidates.some(candidate => candidate.value === value)) return null
  return {
    value,
    raw: value,
    weight: MERGED_FACTOR * sumOfWeights(printed),
    frames: new Set(printed.flatMap(({ frames }) => [...frames])),
    sources: new Set(['viz']),
    methods: new Set(['char-merge']),
    checks: [],
  }
}

/** The value that wins whatever its weight: the chip's, or one whose check digits hold. */
function provenCandidate(field: string, candidates: Candidate[]): Candidate | undefined {
  // Works on the checks of all readings of the value, before they are merged by name, so a single
  // failed one is enough to lose the proof. A value without checks isn't proven either.
  const isProven = ({ checks, sources }: Candidate) =>
    checks.length > 0 && checks.every(({ ok }) => ok) && (sources.has('mrz') || sources.has('chip'))
  const read = candidates.filter(isRead)
  // The chip wins in any field, even with a failed check; evidenceOf then marks it uncertain. The
  // candidates arrive sorted by weight, so the heaviest fitting one is found.
  const fromChip = read.find(({ sources }) => sources.has('chip'))
  return fromChip ?? (PROVEN_FIELDS.includes(field) ? read.find(isProven) : undefined)
}

/** One check a name; it holds when it held once. */
function mergeChecks(checks: FieldCheck[]): FieldCheck[] {
  const merged = new Map<string, boolean>()
  // A misread check in one frame is thereby forgiven once another frame confirms it.
  for (const { name, ok } of checks) merged.set(name, ok || (merged.get(name) ?? false))
  return [...merged].map(([name, ok]) => ({ name, ok }))
}

const leadingSource = ({ sources }: Candidate) =>
  LEADING_SOURCES.find(source => sources.has(source)) ?? 'none'

const isStrong = ({ sources }: Candidate) => STRONG_SOURCES.some(source => sources.has(source))

function evidenceOf(field: string, tally: FieldTally, session: string | null): FieldEvidence {
  const read = [...tally.candidates.values()]
  const merged = mergedCandidate(field, read)
  const byWeight = [...read, ...(merged ? [merged] : [])].sort((a, b) => b.weight - a.weight)
  const proven = provenCandidate(field, byWeight)
  const winner = proven ?? byWeight[0]
  if (!winner) return makeFieldEvidence({ session })

  const rivals = byWeight.filter(candidate => candidate !== winner)
  // Unread alternatives are left out of the total, but they can win when nothing was read; the
  // winner's own weight then serves as the total and its share is 1.
  const total = sumOfWeights(byWeight.filter(isRead)) || winner.weight
  const share = (weight: number) => (total ? weight / total : 0)
  const frames = winner.frames.size
  const checks = mergeChecks(winner.checks)
  // The share is scaled by 0.6 with no frame, 0.8 with one and 1 from two on, so a single
  // unopposed reading reaches 0.8 at most.
  const confidence = Math.min(1, share(winner.weight)) * Math.min(1, 0.6 + 0.2 * frames)
  const source = leadingSource(winner)

  const status = (): FieldEvidence['status'] => {
    const isRival = (rival: Candidate) =>
      isRead(rival) && isStrong(rival) && rival.weight >= CONFLICT_SHARE * winner.weight
    const checksHold = checks.every(({ ok }) => ok)
    // Tested before the proof, so even a winner whose check digits hold is reported as a conflict
    // when a strong rival has 60 percent of its weight.
    if (isStrong(winner) && rivals.some(isRival)) return 'conflict'
    if (winner === proven && checksHold) return 'ok'
    // Printed text needs two frames whatever its confidence.
    const isWeak = confidence < 0.6 || (source === 'viz' && frames < 2)
    return checksHold && !isWeak ? 'ok' : 'uncertain'
  }

  return makeFieldEvidence({
    value: winner.value,
    raw: winner.raw,
    source,
    method: [...winner.methods].join('+'),
    checks,
    confidence,
    agreement: { agree: frames, total: Math.max(tally.readings, frames) },
    alternatives: rivals.map(rival => ({
      value: rival.value,
      source: leadingSource(rival),
      method: [...rival.methods].join('+') || null,
      weight: share(rival.weight),
    })),
    status: status(),
    session,
  })
}
