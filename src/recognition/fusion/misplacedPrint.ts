import type { FieldObservation } from './fieldObservations'

type Observations = Map<string, FieldObservation[]>

/** Tells a printed reading that belongs elsewhere, by what else was printed. */
type MisplacedTest = (
  reading: FieldObservation,
  printed: (field: string) => FieldObservation[],
) => boolean

/** An identity number gives only the year of birth, and the whole date stands beside it. */
const isBareYear: MisplacedTest = ({ norm }, printed) =>
  norm.endsWith('-00-00') &&
  printed('dateOfBirth').some(
    other => !other.norm.includes('-00') && other.norm.startsWith(norm.slice(0, 4)),
  )

/** A vaccination certificate has a number of its own beside that of its holder's document. */
const isOfCertificate: MisplacedTest = ({ norm }, printed) => {
  const isOwn = (number: string) =>
    printed('certificateNumber').some(certificate => certificate.norm.endsWith(number))
  const framesWith = (number: string) =>
    new Set(printed('documentNumber').flatMap(seen => (seen.norm === number ? seen.frame : [])))
      .size
  return (
    isOwn(norm) &&
    printed('documentNumber').some(
      other => !isOwn(other.norm) && framesWith(other.norm) >= framesWith(norm),
    )
  )
}

/** Below SURNAME and NAMES side by side, the lines alone give one name for both. */
const isOfOtherLabel =
  (field: string, ...otherFields: string[]): MisplacedTest =>
  ({ norm, frame }, printed) => {
    const inPhoto = (key: string) =>
      printed(key).flatMap(seen => (seen.frame === frame ? seen.norm : []))
    return (
      otherFields.flatMap(inPhoto).includes(norm) && inPhoto(field).some(other => other !== norm)
    )
  }

const MISPLACED_TESTS = new Map([
  ['dateOfBirth', isBareYear],
  ['documentNumber', isOfCertificate],
  ['surname', isOfOtherLabel('surname', 'givenNames', 'fullName')],
  ['givenNames', isOfOtherLabel('givenNames', 'surname')],
  ['fullName', isOfOtherLabel('fullName', 'surname')],
])

export function isMisplacedPrint(
  field: string,
  reading: FieldObservation,
  observations: Observations,
): boolean {
  const isPrinted = ({ source }: FieldObservation) => source === 'viz'
  const test = isPrinted(reading) ? MISPLACED_TESTS.get(field) : undefined
  return test?.(reading, key => (observations.get(key) ?? []).filter(isPrinted)) ?? false
}
