/*
 * Makes up travel documents together with the text that a scanner must find in them. Each picture
 * and its expected answers come from the same holder or journey, so they cannot drift apart. All
 * choices are drawn from one seeded source, so adding, removing or moving a draw changes the
 * documents that follow it.
 */
import { fillerToBlanks } from '@/recognition/mrz/characters'
import { cardLines, passportLines } from '@/recognition/mrz/testDocuments'
import { randomFrom } from '@/records/testingRandom'
import {
  boardingPassPayload,
  boardingPassPicture,
  cardPicture,
  codePicture,
  type Holder,
  passportPicture,
  printedDate,
} from '../app-server/documents/pictures'
import { JOURNEY } from '../app-server/documents/practiceDocuments'

/** A made-up document and what must be read from it. */
export interface ScannerCase {
  svg: string
  zone?: string[]
  values?: string[]
  code?: string
}

const SURNAMES = ['OKELLO', 'MUHAMMAD', 'VAN<DER<WALT', 'NKURUNZIZA', 'QUEIROZ', 'JOHNSON', 'XU']
const GIVEN_NAMES = ['AMINA', 'JEAN<BAPTISTE', 'FEYI', 'WILHELM', 'ODILE<PHOEBE', 'SYLVIA']
const STATES = ['UGA', 'TZA', 'MOZ', 'COD', 'BDI', 'UTO']

/** So many documents with a zone, and as many with a code; the same ones every time. */
export async function madeUpCases(count: number): Promise<ScannerCase[]> {
  const random = randomFrom(20)
  // A whole number from 0 up to, but not including, the limit.
  const upTo = (limit: number) => Math.floor(random() * limit)
  const oneOf = (items: string | string[]) => items[upTo(items.length)] ?? ''
  const some = (length: number, of: string) => Array.from({ length }, () => oneOf(of)).join('')
  // Six digits, year first: year 85, month 3 and day 7 give 850307. Days stop at 28, so the date
  // exists in every month.
  const date = (year: number) =>
    [year, 1 + upTo(12), 1 + upTo(28)].map(part => String(part).padStart(2, '0')).join('')

  // Names are kept as a zone writes them, with < between their parts; the printed values have it
  // replaced. The personal number is either empty or ten digits long.
  function identity(isCard: boolean): ScannerCase {
    const state = oneOf(STATES)
    const holder: Holder = {
      issuer: state,
      nationality: state,
      surname: oneOf(SURNAMES),
      givenNames: oneOf(GIVEN_NAMES),
      number: some(2, 'ABCDEFGHJKLMNPRSTUVWXYZ') + some(7, '0123456789'),
      birth: date(50 + upTo(50)),
      sex: upTo(2) ? 'F' : 'M',
      expiry: date(28 + upTo(10)),
      personalNumber: some(10 * upTo(2), '0123456789'),
    }
    const { surname, givenNames, number, birth } = holder
    return {
      svg: isCard ? cardPicture(holder) : passportPicture(holder),
      zone: isCard ? cardLines(holder) : passportLines(holder),
      values: [fillerToBlanks(surname), fillerToBlanks(givenNames), number, printedDate(birth)],
    }
  }

  // Kinds 0 to 2 pick a format; 3 and 4 find none and get the boarding pass picture instead. All
  // random draws come before the first `await`, so starting many of these at once still draws in a
  // fixed order.
  async function coded(kind: number): Promise<ScannerCase> {
    const journey = { ...JOURNEY, name: `${oneOf(SURNAMES)}/A`, flight: some(3, '123456789') }
    const code = boardingPassPayload(journey)
    const format = (['QRCode', 'Aztec', 'DataMatrix'] as const)[kind]
    const svg = format ? codePicture(code, 'BOARDING PASS', format) : boardingPassPicture(journey)
    return { svg: await svg, code }
  }

  const numbers = Array.from({ length: count }, (_, at) => at)
  const codes = await Promise.all(numbers.map(at => coded(at % 5)))
  // Every third document with a zone is a card, so 60 give 40 passports and 20 cards.
  return [...numbers.map(at => identity(at % 3 === 2)), ...codes]
}
