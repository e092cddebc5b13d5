import {
  boardingPassPicture,
  cardPicture,
  codePicture,
  type Holder,
  type Journey,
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

export const JOURNEY: Journey = {
  name: 'WANJIRU/GRACE',
  from: 'FIH',
  to: 'NBO',
  carrier: 'KQ',
  flight: '555',
  seat: '23C',
}

export const PASS_TOKEN = 'QVB3N8W5DYJ6FG.5f0c9a7e41d2b863'

interface PracticeDocument {
  title: string
  /** As SVG. */
  draw(): string | Promise<string>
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
  pass: { title: 'A health pass', draw: () => codePicture(PASS_TOKEN) },
} satisfies Record<string, PracticeDocument>
