import type { FieldDecision } from '../fieldEvidence'
import { isSignatureLine } from '../printed/signatureLine'
import { holdsWords } from '../textMatching'
import { type CapturedValue, type CapturePass, passesOfSession } from './capturePass'
import { decideFields } from './fieldDecisions'
import { normalizeFieldValue } from './fieldValues'

type Decisions = Record<string, FieldDecision>

const NAME_FIELDS = ['surname', 'givenNames', 'fullName']

/** Whether the readers know something else than a guess. */
function isOverruled({ key, value }: CapturedValue, known: Decisions): boolean {
  const own = known[key]?.value
  if (own) return normalizeFieldValue(key, own) !== normalizeFieldValue(key, value ?? '')
  return NAME_FIELDS.includes(key) && NAME_FIELDS.some(field => known[field]?.value)
}

/** A guess that is overruled is only offered. */
function withGuessSettled(pass: CapturePass, known: Decisions): CapturePass {
  if (!pass.isGuess) return pass
  const values = pass.values.map(guess =>
    guess.value && isOverruled(guess, known)
      ? { ...guess, value: null, alternatives: [guess.value] }
      : guess,
  )
  return { ...pass, values }
}

/**
 * Many cards print SURNAME and NAMES. What then reads as a whole name is the part that is missing,
 * unless it holds the other one.
 */
function missingNamePart(readers: CapturePass[], known: Decisions) {
  const [surname, givenNames, fullName] = NAME_FIELDS.map(field => known[field]?.value)
  const part = surname || givenNames
  const isPrinted = readers
    .filter(({ values }) => values.some(({ key, value }) => key === 'fullName' && value))
    .every(({ source }) => source === 'viz')
  const hasZone = readers.some(({ source }) => source === 'mrz' || source === 'chip')
  if (hasZone || !isPrinted || !part || !fullName || (surname && givenNames)) return null
  return holdsWords(fullName, part) ? null : { key: surname ? 'givenNames' : 'surname', part }
}

/** The passes of one capture, with each value where the capture as a whole shows that it belongs. */
export function settledPasses(passes: CapturePass[], session: string | null): CapturePass[] {
  const ofSession = passesOfSession(passes, session)
  const readers = ofSession.filter(({ source, isGuess }) => source !== 'manual' && !isGuess)
  const known = decideFields(readers, session)
  const missing = missingNamePart(readers, known)
  return ofSession.map(pass => {
    const settled = withGuessSettled(pass, known)
    if (!missing || pass.source !== 'viz') return settled
    const values = settled.values.flatMap(reading => {
      const { key, value } = reading
      if (key !== 'fullName' || !value || holdsWords(value, missing.part)) return reading
      return isSignatureLine(value) ? [] : { ...reading, key: missing.key }
    })
    return { ...settled, values }
  })
}
