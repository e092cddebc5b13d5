const either = (...forms: string[]) => `(?:${forms.join('|')})`
/** What stands between the words of a name: on one line, or also where a heading goes on. */
const GAP = '[^A-Z\\n]*'
const LONG_GAP = '[^A-Z]*'
const initials = (letters: string) => letters.split('').join('[^A-Z\\n]{0,2}')
const smallWords = (gap: string) =>
  `(?:${gap}${either('REP(?:UBLI[A-Z]+)?', 'OF', 'THE', 'D[EUO]', 'LA')}(?![A-Z]))*${gap}`

const CONGO = 'CONGO(?:L[AE][A-Z]+)?'
const DEMOCRATIC = 'DEM(?:OCRATI[A-Z]+)?'
const DRC = either(initials('DRC'), initials('RDC'))
const OF_KINSHASA = either(DRC, initials('DR'), initials('RD'), 'COD', 'KINSHASA', 'ZAIRE')
const SUDAN = `${either('SO?UDAN', 'SUDAO')}[A-Z]*`
const GUINEA = 'GUIN[EA][A-Z]*'
const EQUATORIAL = either('E[CQ]U?ATORIA[A-Z]+', 'EQ')
const KOREA = '[CK]ORE[A-Z]+'
const PEOPLES = `DEM(?:OCRATIC)?${GAP}PEOPLE.?S${GAP}REP(?:UBLIC)?`
const NORTHERN = either('NORTH', 'NOR[DT]E?', 'DPRK?', initials('DPR'), PEOPLES)
const NO_WORD_FOLLOWS = `(?=\\)|${GAP}(?:\\n|$))`

/**
 * The usual names, in English, French and Portuguese, of the states whose name holds that of another
 * one, as patterns for folded text.
 */
const NAMES = {
  COD: [
    `${DEMOCRATIC}${smallWords(LONG_GAP)}${CONGO}`,
    `${OF_KINSHASA}${smallWords(GAP)}${CONGO}`,
    `${CONGO}${smallWords(GAP)}(?:EX${GAP})?${either(DEMOCRATIC, OF_KINSHASA)}`,
    DRC,
  ],
  SSD: [
    `${either('SOUTH(?:ERN)?', 'STH', 'SUD', 'SUL')}${LONG_GAP}${SUDAN}`,
    `S[^A-Z\\n]{0,2}${SUDAN}`,
    `${SUDAN}${GAP}D(?:[UO]|EL)${GAP}SU[DLR]`,
    // South Kordofan and South Darfur lie in Sudan.
    `${SUDAN}${smallWords(GAP)}${either('SOUTH', 'SUD', 'SUL')}${NO_WORD_FOLLOWS}`,
  ],
  GNB: [`${GUINEA}${GAP}BISSAU`, `BISSAU${GAP}${GUINEA}`],
  GNQ: [`${GUINEA}${GAP}${EQUATORIAL}`, `${EQUATORIAL}${GAP}${GUINEA}`, `EQUATO${GAP}${GUINEA}`],
  PRK: [`${NORTHERN}${smallWords(GAP)}${KOREA}`, `${KOREA}${smallWords(GAP)}${NORTHERN}`, 'DPRK'],
}

export type Namesake = keyof typeof NAMES

/** A pattern's source, for whole words. */
export const namesakePattern = (a3: Namesake) => `(?<![A-Z0-9])${either(...NAMES[a3])}(?![A-Z])`

const NAMESAKES = new Map(
  (['COD', 'SSD', 'GNB', 'GNQ', 'PRK'] as const).map(a3 => [a3, new RegExp(namesakePattern(a3))]),
)

/** Which of these states a folded text names: to be asked before the other one is looked for. */
export function namesakeIn(folded: string): Namesake | undefined {
  return [...NAMESAKES].find(([, pattern]) => pattern.test(folded))?.[0]
}
