/*
 * Holds the people, the journey and the passes behind the practice papers, and pairs each paper
 * with a title and a function that draws it. Nothing is drawn on loading; the work starts when
 * `draw` is called. Holders and journey are exported on their own too, so that their data can be
 * checked without a picture. The health passes take token and name from the practice data.
 */
import { NAMED_PASSES, type NamedPass } from '../practice/data/passes'
import {
  boardingPassPicture,
  cardPicture,
  type Holder,
  type Journey,
  passPicture,
  passportPicture,
} from './pictures'

export const PASSPORT_HOLDER: Holder = {
  issuer: 'KEN',
  nationality: 'KEN',
  surname: 'WANJIRU',
  givenNames: 'GRACE<NJERI',
  number: 'AK0512345',
  birth: '900214',
  sex: 'F',
  expiry: '340630',
  personalNumber: '',
}

/** She has filled in a self-screening, which the server finds by her passport. */
export const PASS_HOLDER: Holder = {
  issuer: 'FRA',
  nationality: 'FRA',
  surname: 'MOREAU',
  givenNames: 'CAMILLE',
  number: 'QP4410027',
  birth: '871103',
  sex: 'F',
  expiry: '330418',
  personalNumber: '',
}

/**
 * In the names of a holder `<` stands for a blank, as in the machine-readable lines; the printed
 * fields turn it back.
 */
export const CARD_HOLDER: Holder = {
  issuer: 'PRT',
  nationality: 'PRT',
  surname: 'TAVARES',
  givenNames: 'RUI<MIGUEL',
  number: '318452967',
  birth: '780925',
  sex: 'M',
  expiry: '350112',
  personalNumber: '',
}

/**
 * Short values are fine here, as the payload pads them: flight 555 is encoded as "0555 ".
 */
export const JOURNEY: Journey = {
  name: 'WANJIRU/GRACE',
  from: 'FIH',
  to: 'NBO',
  carrier: 'KQ',
  flight: '555',
  seat: '23C',
}

/**
 * The same token that the `pass` document draws, so a check of this one holds for that picture.
 */
export const PASS_TOKEN = NAMED_PASSES.well.token

/**
 * `draw` may answer at once or later, so a caller has to await it; pictures with a barcode are the
 * late ones.
 */
interface PracticeDocument {
  title: string
  /** As SVG. */
  draw(): string | Promise<string>
}

function healthPass(title: string, { token, name }: NamedPass): PracticeDocument {
  return { title, draw: () => passPicture(token, name) }
}

/** Invented papers of invented people, for newcomers and for the browser tests. */
export const PRACTICE_DOCUMENTS = {
  passport: { title: 'A passport', draw: () => passportPicture(PASSPORT_HOLDER) },
  passportWithPass: {
    title: 'The passport of a traveller who has a health pass',
    draw: () => passportPicture(PASS_HOLDER),
  },
  card: { title: 'An identity card', draw: () => cardPicture(CARD_HOLDER) },
  boardingPass: { title: 'A boarding pass', draw: () => boardingPassPicture(JOURNEY) },
  pass: healthPass('The health pass of a traveller who is well', NAMED_PASSES.well),
  feverishPass: healthPass('The health pass of a traveller with a fever', NAMED_PASSES.feverish),
  flaggedPass: healthPass('A health pass flagged for the journey alone', NAMED_PASSES.flagged),
  revokedPass: healthPass('A health pass that was revoked', NAMED_PASSES.revoked),
  otherPostPass: healthPass('A health pass for another post', NAMED_PASSES.otherPost),
  foreignPass: healthPass('A health pass for another country', NAMED_PASSES.otherCountry),
} satisfies Record<string, PracticeDocument>
